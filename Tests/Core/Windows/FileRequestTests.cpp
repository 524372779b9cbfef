/*
 * Operates the file dialogs as a user would and checks the path and format they return. The
 * dialogs block the calling thread, so a second thread waits for the window, found by its title,
 * and sends the keys. The title is the name of the running test, and each test works in a
 * temporary folder of its own.
 */
#include "Core/Windows/Dialogs/FileRequest.h"

#include <signal.h>
#include <unistd.h>

#include <memory>
#include <string>
#include <thread>

#include "Support/Desktop.h"
#include "Support/PrintString.h"
#include "Support/TemporaryFolder.h"

namespace {

using namespace Core::Windows::Dialogs::FileRequest;
using Core::Types::String;

class FileRequestTests : public DesktopTest {
protected:
    FileRequestTests() {
        // The order matters: format 0 is JPEG and format 1 is PNG in the tests below.
        formats.Add(std::make_unique<FileFormat>(U"JPEG image", U"*.jpg;*.jpeg"));
        formats.Add(std::make_unique<FileFormat>(U"PNG image", U"*.png"));
        folder.Put("old.png", "");
        folder.Put("other.png", "");
    }

    // Acts on the dialog as soon as it is there.
    std::jthread Answer(const std::string& actions) {
        // The actions are copied, as the thread outlives this call. A jthread joins when it is
        // destroyed, so a test cannot end before its user has finished.
        return std::jthread([=, this] {
            // A search fails when a window goes away under it.
            Run("until xdotool search --onlyvisible --name " + name +
                " windowactivate --sync windowfocus --sync; do sleep 0.05; done");
            Do(actions);
        });
    }
    // Returns when the dialog asks whether to replace it.
    void ChooseExistingFile() {
        // The thread is joined at once, so Return has been sent before the question is looked for.
        Answer("key Return").join();
        // The question carries the same title, so two visible windows match once it is open.
        Run("until [ $(xdotool search --onlyvisible --name " + name +
            " | wc -l) = 2 ]; do sleep 0.05; done");
    }

    // Differs, because the last dialog may still be on its way out.
    std::string name = testing::UnitTest::GetInstance()->current_test_info()->name();
    String title = String::FromUtf8(name.c_str());
    TemporaryFolder folder;
    FileFormats formats;
};

TEST_F(FileRequestTests, NamesTheKindsOfFiles) {
    // Each format gives its description and its patterns, each closed by a #. ShowPatterns only
    // takes the patterns out of the description.
    EXPECT_EQ(BuildFilter(formats),
              String(U"JPEG image (*.jpg;*.jpeg)#*.jpg;*.jpeg#PNG image (*.png)#*.png#"));
    formats[0]->ShowPatterns = false;
    EXPECT_TRUE(BuildFilter(formats).StartsWith(U"JPEG image#*.jpg;*.jpeg#"));
}

TEST_F(FileRequestTests, CompletesTheNameOfANewFile) {
    String path = folder.Get("old.png");
    uint32_t format = 1;
    auto user = Answer("type --args 1 stage key Return");
    EXPECT_TRUE(ShowSaveDialog({}, title, {}, formats, path, &format));
    // The typed name has no ending, so it gets that of format 1.
    EXPECT_EQ(path, folder.Get("stage.png"));
    EXPECT_EQ(format, 1u);
}

TEST_F(FileRequestTests, CompletesANameWithADotAndRemembersTheFolder) {
    String path = folder.Get("old.png");
    uint32_t format = 1;
    {
        auto user = Answer("type --args 1 v1.2 key Return");
        EXPECT_TRUE(ShowSaveDialog({}, title, {}, formats, path, &format));
        // The ".2" is not taken for an ending, so ".png" is still added.
        EXPECT_EQ(path, folder.Get("v1.2.png"));
    }
    // The braces above have joined the first thread, which reads this name. Changing it earlier
    // would disturb its search.
    name += "Again";
    title = String::FromUtf8(name.c_str());
    path = {};
    auto user = Answer("type --args 1 stage.JPEG key Return");
    EXPECT_TRUE(ShowSaveDialog({}, title, {}, formats, path, &format));
    // The path was empty, so the folder comes from the dialog before. The typed ending is kept,
    // capitals included.
    EXPECT_EQ(path, folder.Get("stage.JPEG"));
}

TEST_F(FileRequestTests, GivesTheNameTheEndingOfTheChosenFormat) {
    String path = folder.Get("old.png");
    uint32_t format = 1;
    // Tab and Up choose the format before PNG, and alt+s saves. The old name then takes the first
    // ending of that format.
    auto user = Answer("key Tab Up alt+s");
    EXPECT_TRUE(ShowSaveDialog({}, title, {}, formats, path, &format));
    EXPECT_EQ(path, folder.Get("old.jpg"));
    EXPECT_EQ(format, 0u);
}

TEST_F(FileRequestTests, AsksBeforeAFileIsReplaced) {
    String path = folder.Get("old.png");
    std::jthread user([&] {
        ChooseExistingFile();
        Do("key alt+y");
    });
    EXPECT_TRUE(ShowSaveDialog({}, title, {}, formats, path));
    EXPECT_EQ(path, folder.Get("old.png"));
}

// The signal arrives while both the dialog and its question are open. Both must close without a
// choice, and PumpMessages then returns false because the program is to end.
TEST_F(FileRequestTests, IsGivenUpWithItsQuestionWhenTheProgramIsToEnd) {
    String path = folder.Get("old.png");
    std::jthread user([&] {
        ChooseExistingFile();
        kill(getpid(), SIGTERM);
    });
    EXPECT_FALSE(ShowSaveDialog({}, title, {}, formats, path));
    EXPECT_FALSE(process.PumpMessages());
}

TEST_F(FileRequestTests, LeavesThePathAloneWithoutAChoice) {
    String path = folder.Get("old.png");
    // No file begins like this, or a list of them would take the Escape.
    auto user = Answer("type --args 1 stage key Escape");
    EXPECT_FALSE(ShowOpenDialog({}, title, BuildFilter(formats), path));
    EXPECT_EQ(path, folder.Get("old.png"));
}

TEST_F(FileRequestTests, OpensExistingFiles) {
    String path = folder.Get("old.png");
    auto user = Answer("type --args 1 other.png key Return");
    EXPECT_TRUE(ShowOpenDialog({}, title, U"All files (*.*)#*.*#", path));
    EXPECT_EQ(path, folder.Get("other.png"));
}

TEST_F(FileRequestTests, EntersATypedFolder) {
    String path;
    // The first Return only enters the folder and leaves the dialog open, so the second name is
    // looked up inside it.
    auto user = Answer("type --args 1 " + folder.path.string() +
                       " key Return type --args 1 other.png key Return");
    EXPECT_TRUE(ShowOpenDialog({}, title, U"All files (*.*)#*.*#", path));
    EXPECT_EQ(path, folder.Get("other.png"));
}

}  // namespace
