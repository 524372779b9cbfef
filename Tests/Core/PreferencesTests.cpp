/*
 * Checks the text format of stored settings, and how that text survives editing by hand, cut off
 * files, failed saves and a new start. The format tests go through Write and Parse, which use
 * memory streams, so that they compare exact bytes without a disk. The tests of Load and Save work
 * in a temporary folder and look at the settings file together with its ".bak" neighbour. The last
 * test goes through NativePreferences, where each access opens the store anew. Groups are views on
 * one shared PreferencesFile, so what one view sets shows up in the whole text.
 */
#include <gtest/gtest.h>
#include <stdlib.h>

#include <string>

#include "Core/IO/File.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/NativePreferences.h"
#include "Core/PreferencesFile.h"
#include "Support/PrintString.h"
#include "Support/TemporaryFolder.h"

namespace Core {

using Types::Ref;
using Types::String;
using FilePreferences = PreferencesFile::FilePreferences;

namespace {

// The string is built from the whole range of bytes and not from a C string, so a zero byte in the
// output would show up in a comparison instead of ending it.
std::string Write(const PreferencesFile& file) {
    Preferences::Bytes bytes;
    IO::MemoryStreamWriter writer(bytes);
    file.WriteText(writer);
    return {bytes.begin(), bytes.end()};
}

// Whatever Parse reports is dropped here. A text that it refuses shows itself by the values that
// are missing from the returned object.
Ref<PreferencesFile> Parse(const std::string& text) {
    Ref<PreferencesFile> file(new PreferencesFile);
    IO::MemoryStreamReader reader(text.data(), static_cast<uint32_t>(text.size()));
    file->Parse(reader);
    return file;
}

// The leading "1" has to match for the rest to be read: a text that starts with "2" yields no
// values. The line with "!" is a comment.
const std::string header = "1\n\n! Don't manually edit this file\n\n";
// The "#" line marks the end. A text whose last line break is missing after it counts as cut off,
// as the cases for Load show.
const std::string footer = "\n#\n";

}  // namespace

TEST(PreferencesTests, FileHoldsOneLineForEachSetting) {
    Ref<PreferencesFile> file(new PreferencesFile);
    FilePreferences group(file, U"G");
    group.SetString(U"a", U"x=y");
    group.SetBool(U"b", true);
    // Binary values become pairs of upper-case hex digits, here 0AFF. The length is given because
    // the data may hold zero bytes.
    group.SetBinary(U"c", "\x0A\xFF", 2);
    group.SetString(U"removed", U"text");
    // In this store a null text takes the value away, so no line for it is expected below.
    group.SetString(U"removed", nullptr);
    FilePreferences unnamed(file, nullptr);
    // A single zero byte is written like a false flag, as "0 zero", because the short forms 0 and
    // 1 depend on the bytes and not on the setter used.
    unnamed.SetBinary(U"zero", "\0", 1);
    // A group that has lost its last value leaves no "c Emptied" line behind.
    FilePreferences emptied(file, U"Emptied");
    emptied.SetBool(U"b", true);
    EXPECT_TRUE(emptied.Remove(U"b"));
    EXPECT_FALSE(emptied.Remove(U"b"));
    // The unnamed group comes first although it was filled after "G". In "a=x=y" the first equals
    // sign ends the name, so the value may hold more of them.
    EXPECT_EQ(Write(*file), header + "\nc\n0 zero\n" + "\nc G\ns a=x=y\n1 b\nx c=0AFF\n" + footer);
}

TEST(PreferencesTests, TextsComeBackFromTheFile) {
    // A line break would end the line too early, so such a text is written as the hex digits of
    // its UTF-8 bytes: "two" gives 74776F and the break 0A. The text of the one character U+0001
    // is the byte 1 and so takes the short form of a true flag, yet still reads back as text. The
    // lone surrogate DCE4 is kept as the three bytes ED B3 A4.
    const struct {
        String text;
        const char* line;
    } cases[] = {
        {U"", "s t=\n"},
        {U"1", "s t=1\n"},
        {U" both sides ", "s t= both sides \n"},
        {U"B\u00FChne \U0001F3AD", "s t=B\xC3\xBChne \xF0\x9F\x8E\xAD\n"},
        {U"two\nlines", "x t=74776F0A6C696E6573\n"},
        {U"\u0001", "1 t\n"},
        {U"file\xDCE4", "s t=file\xED\xB3\xA4\n"},  // from a path that is no UTF-8
    };
    for (const auto& [text, line] : cases) {
        Ref<PreferencesFile> file(new PreferencesFile);
        FilePreferences(file, nullptr).SetString(U"t", text);
        const std::string written = Write(*file);
        EXPECT_EQ(written, header + "\nc\n" + line + footer);
        String read;
        EXPECT_TRUE(FilePreferences(Parse(written), nullptr).GetString(U"t", read)) << written;
        EXPECT_EQ(read, text);
    }
}

TEST(PreferencesTests, ReadsWhatItCanOfAnEditedFile) {
    // Values before the first "c" line belong to the unnamed group, and a bare "c" returns to it.
    // Blanks before a name are skipped but those behind it are part of it, hence "name  " below.
    // Lines after "#" are ignored, and the broken UTF-8 in between must not stop the lines that
    // follow.
    const auto file = Parse(
        "1\r\n! comment\r\ns early=1\r\nc \t Group\r\n\r\ns  name  =v\r\nx odd=0AF\r\nx "
        "lower=0aff\r\n"
        "s bad=\xFF\x80\r\n\xC3(\r\nsomething\r\n1   flag\r\nc\r\n0 flag\r\n#\r\ns late=1\r\n");
    const FilePreferences unnamed(file, nullptr), group(file, U"Group");
    String text;
    EXPECT_TRUE(unnamed.GetString(U"early", text));
    EXPECT_FALSE(unnamed.HasValue(U"late"));
    EXPECT_TRUE(group.GetString(U"name  ", text));
    EXPECT_EQ(text, U"v");
    // A line without a known kind is kept as the text of the value without a name.
    EXPECT_TRUE(group.GetString(nullptr, text));
    EXPECT_EQ(text, U"something");
    bool flag = false;
    // The same name holds true in one group and false in the other. The second call has to
    // overwrite the true that the first one left in the variable.
    EXPECT_TRUE(group.GetBool(U"flag", flag) && flag);
    EXPECT_TRUE(unnamed.GetBool(U"flag", flag) && !flag);
    Preferences::Bytes bytes;
    // Three digits are no whole number of bytes. The value is still found, but it is empty.
    EXPECT_TRUE(group.GetBinary(U"odd", bytes));
    EXPECT_TRUE(bytes.IsEmpty());
    uint8_t two[2] = {};
    EXPECT_TRUE(group.GetBinaryInto(U"lower", two, 2));
    EXPECT_EQ(two[1], 0xFF);

    EXPECT_FALSE(FilePreferences(Parse("2\ns a=1\n#\n"), nullptr).HasValue(U"a"));
}

TEST(PreferencesTests, ValuesOfAnotherSizeLeaveTheBufferAlone) {
    FilePreferences preferences(new PreferencesFile, nullptr);
    preferences.SetBinary(U"two", "ab", 2);
    uint32_t value = 7;
    // Two stored bytes do not fill the four of the variable. The call fails without a partial
    // copy, so a caller can put its default into the buffer beforehand.
    EXPECT_FALSE(preferences.GetBinaryInto(U"two", &value, sizeof value));
    EXPECT_FALSE(preferences.GetBinaryInto(U"none", &value, sizeof value));
    EXPECT_EQ(value, 7);
}

TEST(PreferencesTests, LoadsTheCompleteOneOfFileAndBackup) {
    const std::string file = "1\ns from=file\n#\n", backup = "1\ns from=backup\n#\n";
    // An empty text means that the file is not created at all. The first nine characters, "1\ns
    // from=", lack the end mark, so in the last case neither file is complete and the text stays
    // null.
    const struct {
        const char* what;
        std::string file;
        std::string backup;
        String from;
        bool backupStays;
    } cases[] = {
        {"both", file, backup, U"file", false},
        {"cut off", "1\ns from=file\n#", backup, U"backup", true},
        {"missing", "", backup, U"backup", true},
        {"other line ends", "1\r\ns from=file\r\n#\r\n", "", U"file", false},
        {"neither", file.substr(0, 9), backup.substr(0, 9), nullptr, true},
    };
    for (const auto& [what, file, backup, from, backupStays] : cases) {
        const TemporaryFolder folder;
        if (!file.empty())
            folder.Put("Settings.cfg", file);
        if (!backup.empty())
            folder.Put("Settings.cfg.bak", backup);
        Ref<PreferencesFile> loaded(new PreferencesFile);
        loaded->Load(folder.Get("Settings.cfg"));
        String text;
        FilePreferences(loaded, nullptr).GetString(U"from", text);
        EXPECT_EQ(text, from) << what;
        // The backup goes away once the main file has proved complete. It stays when it was the
        // source, or when nothing could be loaded.
        EXPECT_EQ(folder.Take("Settings.cfg.bak"), backupStays ? backup : "") << what;
        EXPECT_FALSE(loaded->IsModified());
    }
}

TEST(PreferencesTests, RemembersChangesUntilTheyAreSaved) {
    const TemporaryFolder folder;
    Ref<PreferencesFile> file(new PreferencesFile);
    FilePreferences preferences(file, nullptr);
    preferences.SetBool(U"flag", true);
    // The folder does not exist, so the save fails and the change has to stay marked, or a later
    // save could skip it.
    EXPECT_FALSE(file->Save(folder.Get("missing/Settings.cfg")));
    EXPECT_TRUE(file->IsModified());
    EXPECT_TRUE(file->Save(folder.Get("Settings.cfg")));
    // Setting the value that is already there is no change. Only a different one marks the file
    // again.
    preferences.SetBool(U"flag", true);
    EXPECT_FALSE(file->IsModified());
    // A successful save leaves neither a backup nor a temporary file beside the settings.
    EXPECT_EQ(folder.CountEntries(), 1);
    preferences.SetBool(U"flag", false);
    EXPECT_TRUE(file->IsModified());
}

TEST(PreferencesTests, AFailedSaveLeavesTheBackupOfAnEarlierOne) {
    const TemporaryFolder folder;
    folder.Put("Settings.cfg.bak", "1\n#\n");
    IO::File other(folder.Get("Settings.cfg.bak"));
    EXPECT_TRUE(other.OpenForReading());  // so that it cannot be written
    // Save gives up when it cannot write the backup, and the text of the earlier backup stays
    // whole.
    EXPECT_FALSE(Ref(new PreferencesFile)->Save(folder.Get("Settings.cfg")));
    EXPECT_EQ(folder.Take("Settings.cfg.bak"), "1\n#\n");
}

TEST(PreferencesTests, UserSettingsAreThereForTheNextOne) {
    const TemporaryFolder home;
    setenv("XDG_DATA_HOME", home.path.c_str(), 1);
    // Each call makes a new object, so a value that is found again must have passed through the
    // store.
    const auto open = [](const String& group) {
        return NativePreferences(U"Maker", U"Product", group);
    };
    String text;
    EXPECT_FALSE(open(U"Group").GetString(U"Language", text));
    EXPECT_TRUE(open(U"Group").SetString(U"Language", U"de"));
    // Unlike in FilePreferences, a null text is kept here as a value that reads back empty.
    EXPECT_TRUE(open(U"Group").SetString(U"Empty", nullptr));
    EXPECT_FALSE(open(nullptr).HasValue(U"Language"));
    EXPECT_TRUE(open(U"Group").GetString(U"Language", text));
    EXPECT_EQ(text, U"de");
    EXPECT_TRUE(open(U"Group").GetString(U"Empty", text));
    EXPECT_EQ(text, U"");
    EXPECT_TRUE(open(U"Group").Remove(U"Language"));
    EXPECT_FALSE(open(U"Group").Remove(U"Language"));
}

}  // namespace Core
