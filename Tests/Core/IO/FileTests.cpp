/*
 * Runs File and Path against real files in a temporary folder, so that what the system does with
 * links, permissions, groups and limits is part of the test. Most tests put files in place, act
 * through File or through the Save helper, and read the outcome back by another way than the code
 * under test. Counting the folder's entries at the end shows whether a helper file was left
 * behind. The Path tests come last; the first of them works on strings alone, the second needs a
 * folder to search.
 */
#include "Core/IO/File.h"

#include <gmock/gmock.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <csignal>

#include "Core/IO/FileStreamReader.h"
#include "Core/IO/FileStreamWriter.h"
#include "Core/IO/Path.h"
#include "Support/PrintString.h"
#include "Support/TemporaryFolder.h"

namespace Core::IO {
namespace {

using Types::String;

// The file is handed over unopened, so the writer has to open it, and a path that cannot be opened
// must come back as false from here.
bool Save(const String& path, const std::string& content) {
    File file(path);
    FileStreamWriter writer(file);
    writer.Write(content.data(), static_cast<uint32_t>(content.size()));
    writer.Finish();
    const bool written = !writer.HasFailed();
    // Close stands first so that it runs even after a failed write; the other way round, && would
    // skip it.
    return file.Close() && written;
}

TEST(File, ReplacesContentAndKeepsWhatBelongsToTheName) {
    const TemporaryFolder folder;
    // Longer than the new content, so an overwrite in place that did not cut the file would leave
    // a visible tail.
    folder.Put("real", "a long old content");
    // 0640 is not what a new file gets under the usual umask, which is 0644, so keeping it takes
    // an effort.
    std::filesystem::permissions(folder / "real", std::filesystem::perms(0640));
    std::filesystem::create_symlink("real", folder / "link");
    EXPECT_TRUE(Save(folder.Get("link"), "new"));
    EXPECT_EQ(folder.Take("real"), "new");
    EXPECT_TRUE(std::filesystem::is_symlink(folder / "link"));
    EXPECT_EQ(std::filesystem::status(folder / "real").permissions(), std::filesystem::perms(0640));
    // The target and the link. A third entry would be a temporary file left by the save.
    EXPECT_EQ(folder.CountEntries(), 2u);
}

// A limit on the size of files fails a write half-way, as a full disk does.
TEST(File, KeepsTheOldContentWhenTheDiskIsFull) {
    const TemporaryFolder folder;
    folder.Put("old", "old");
    rlimit limit;
    getrlimit(RLIMIT_FSIZE, &limit);
    // Only the soft limit goes down. The hard limit stays, because without privileges it could not
    // be raised again.
    const rlimit small{64 * 1024, limit.rlim_max};
    // By default this signal ends the process; when it is ignored, the write returns an error that
    // File can report.
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    // 1 MiB, sixteen times the limit of 64 KiB, so the write fails after part of the content has
    // gone out.
    const std::string content(1 << 20, 'x');
    const bool replaced = Save(folder.Get("old"), content);
    const bool created = Save(folder.Get("new"), content);
    // Three bytes fit under the limit. This works only if the failed save left the old file
    // readable and released it.
    const bool copied = File::Copy(folder.Get("old"), folder.Get("copy"));
    // The limit applies to the whole process, so it is lifted before the checks, whose output may
    // itself go to a file.
    setrlimit(RLIMIT_FSIZE, &limit);
    EXPECT_FALSE(replaced);
    EXPECT_FALSE(created);
    EXPECT_TRUE(copied);
    EXPECT_EQ(folder.Take("old"), "old");
    // These are "old" and "copy": the failed save to "new" must not leave a partial file under
    // that name.
    EXPECT_EQ(folder.CountEntries(), 2u);
}

TEST(File, IsUsedByOneWriterOrManyReaders) {
    const TemporaryFolder folder;
    folder.Put("file", "old");
    // Three objects for one path, so the exclusion has to work between File objects and not just
    // inside one.
    File first(folder.Get("file")), second(folder.Get("file")), third(folder.Get("file"));
    EXPECT_TRUE(first.OpenForReading());
    EXPECT_TRUE(second.OpenForReading());
    EXPECT_FALSE(third.OpenForWriting());
    first.Close();
    second.Close();
    EXPECT_TRUE(third.OpenForWriting());
    // The writer holds the file even against itself: an open File cannot be opened a second time
    // in another mode.
    EXPECT_FALSE(third.OpenForReading());
    EXPECT_FALSE(first.OpenForReading());
    EXPECT_FALSE(second.OpenForWriting());
    // This object was closed above and its last attempt to open failed, so there is nothing to
    // close and the answer is false.
    EXPECT_FALSE(second.Close());
    // Opening for writing leaves the old content visible under the name; it gives way when the
    // writer closes, here to nothing, as nothing was written.
    EXPECT_EQ(folder.Take("file"), "old");
    EXPECT_TRUE(third.Close());
    EXPECT_EQ(folder.Take("file"), "");
    EXPECT_TRUE(first.OpenForReading());
}

TEST(File, RefusesWhatIsNoRegularFile) {
    const TemporaryFolder folder;
    std::filesystem::create_directory(folder / "folder");
    // A plain open of a pipe waits for the other end, so a File that did it that way would hang
    // here instead of failing.
    mkfifo((folder / "pipe").c_str(), 0600);
    for (const char* name : {"folder", "pipe", "missing/file"}) {
        const String path = folder.Get(name);
        File file(path);
        EXPECT_FALSE(file.OpenForReading()) << name;
        EXPECT_FALSE(file.OpenForWriting()) << name;
        // Exists answers for regular files: the folder and the pipe are there, and it still says
        // false.
        EXPECT_FALSE(File::Exists(path)) << name;
        // A reader on a file that cannot be opened is failed from the start and has nothing to
        // offer, so callers may check once after reading.
        FileStreamReader reader(file);
        EXPECT_EQ(reader.GetRemaining(), 0u) << name;
        EXPECT_TRUE(reader.HasFailed()) << name;
        EXPECT_FALSE(Save(path, "text")) << name;
    }
}

TEST(File, OpensEveryNameTheSystemHas) {
    const TemporaryFolder folder;
    // Invalid, overlong, cut and surrogate sequences beside valid ones.
    const std::vector<std::string> names = {
        "\xE9t\xE9", "\xC0\xAF", "\xE2\x82", "\xED\xA0\x80", "\xF0\x9F\x8E\xAD \xC3\xA9\xFF",
        "a\\b"};
    for (const std::string& name : names)
        folder.Put(name, "old");
    // The names arrive as UTF-32 although some are not valid UTF-8, so the decoding has to keep
    // the odd bytes in a form that can be turned back.
    const auto listed =
        Platform::System::ListFolder(Platform::System::DecodePath(folder.path.native()));
    EXPECT_EQ(listed.size(), names.size());
    for (const std::u32string& name : listed) {
        const String path =
            Path::Join(String::FromUtf8(folder.path.c_str()), String::FromUtf32(name));
        EXPECT_TRUE(File::Exists(path));
        // If a name did not turn back into the same bytes, this would create a second file, and
        // the original would still say "old" in the last loop. The backslash in the last name must
        // likewise stay a plain character.
        EXPECT_TRUE(Save(path, "new"));
    }
    for (const std::string& name : names)
        EXPECT_EQ(folder.Take(name), "new");
}

TEST(File, CopiesAndMovesWithoutOverwriting) {
    const TemporaryFolder folder;
    folder.Put("a", "A");
    folder.Put("b", "B");
    EXPECT_FALSE(File::Copy(folder.Get("a"), folder.Get("b")));
    EXPECT_FALSE(File::Move(folder.Get("a"), folder.Get("b")));
    // Take reads without removing: "a" is copied and moved further down.
    EXPECT_EQ(folder.Take("a") + folder.Take("b"), "AB");
    EXPECT_TRUE(File::Copy(folder.Get("a"), folder.Get("c")));
    EXPECT_TRUE(File::Move(folder.Get("a"), folder.Get("d")));
    EXPECT_FALSE(File::Exists(folder.Get("a")));
    // Unlike Copy and Move, Replace accepts an existing destination. The content of "a" has come
    // to "b" by way of "d", and to "c" by the copy, hence "AA".
    EXPECT_TRUE(File::Replace(folder.Get("d"), folder.Get("b")));
    EXPECT_EQ(folder.Take("b") + folder.Take("c"), "AA");
    EXPECT_EQ(File::GetSize(folder.Get("b")), 1u);
    EXPECT_TRUE(File::Delete(folder.Get("b")));
    EXPECT_FALSE(File::Delete(folder.Get("b")));
    // Just "c" remains: "a" and "d" were moved away and "b" was deleted.
    EXPECT_EQ(folder.CountEntries(), 1u);
}

TEST(File, ReplacesAnotherWhenItIsWhole) {
    const TemporaryFolder folder;
    folder.Put("file", "old");
    const String path = folder.Get("~file");
    // A file of that name may already lie there, empty or with content longer than what is written
    // now; neither may block the save or show through.
    for (const char* leftover : {"", "of an interrupted save"}) {
        folder.Put("~file", leftover);
        File file(path);
        EXPECT_TRUE(file.OpenForWriting() && file.Write("new", 3));
        // The open File counts as a user, so the file stays.
        EXPECT_FALSE(File::DeleteUnused(path));
        // CloseOver gives the finished file the other's name, which is why one entry is left and
        // "~file" is gone.
        EXPECT_TRUE(file.CloseOver(folder.Get("file")));
        EXPECT_EQ(folder.Take("file"), "new");
        EXPECT_EQ(folder.CountEntries(), 1u);

        folder.Put("~file", leftover);
        EXPECT_TRUE(file.OpenForWriting() && file.Write("kept", 4));
        // The folder "no" does not exist. The content must survive under its own name, and the
        // file must be released all the same, or DeleteUnused below would refuse.
        EXPECT_FALSE(file.CloseOver(folder.Get("no/file")));
        EXPECT_EQ(folder.Take("~file"), "kept");
        EXPECT_TRUE(File::DeleteUnused(path));
    }
}

// Colleagues who share a folder keep their access when one of them saves.
TEST(File, KeepsTheGroupOfWhatItReplaces) {
    const TemporaryFolder folder;
    folder.Put("saved", "old");
    folder.Put("replaced", "old");
    // For root, group 1 differs from the group a new file would normally get, so a replacement
    // that did not carry the group over would show.
    const gid_t group = getuid() == 0 ? 1 : getgid();  // only root surely has another one
    // An owner of -1 tells chown to change the group alone.
    for (const char* name : {"saved", "replaced"})
        ASSERT_EQ(chown((folder / name).c_str(), uid_t(-1), group), 0);
    EXPECT_TRUE(Save(folder.Get("saved"), "new"));
    folder.Put("new", "new");
    EXPECT_TRUE(File::Replace(folder.Get("new"), folder.Get("replaced")));
    for (const char* name : {"saved", "replaced"}) {
        // The word struct is needed because the function stat hides the type of the same name.
        struct stat status;
        ASSERT_EQ(stat((folder / name).c_str(), &status), 0);
        EXPECT_EQ(status.st_gid, group) << name;
    }
}

TEST(File, ReplacesWhatALinkMeansAndKeepsItsPermissions) {
    namespace fs = std::filesystem;
    const TemporaryFolder folder;
    folder.Put("new", "new");
    folder.Put("private", "old");
    // Owner only, so a replacement that brought its own, usually wider permissions would expose
    // the content to others.
    fs::permissions(folder / "private", fs::perms::owner_read | fs::perms::owner_write);
    fs::create_symlink("private", folder / "link");
    // The link itself must stay: the file it points to is what gets replaced.
    EXPECT_TRUE(File::Replace(folder.Get("new"), folder.Get("link")));
    EXPECT_TRUE(fs::is_symlink(folder / "link"));
    EXPECT_EQ(folder.Take("private"), "new");
    EXPECT_EQ(fs::status(folder / "private").permissions(),
              fs::perms::owner_read | fs::perms::owner_write);
}

TEST(File, MovesToAnotherFileSystem) {
    const TemporaryFolder folder;
    folder.Put("a", "A");
    // Not const, because mkdtemp writes the name it chose over the X characters.
    std::string name = "/dev/shm/lumivex-test-XXXXXX";
    // Different capacities are taken as the sign of different file systems, between which a rename
    // fails and Move has to copy and delete. The order matters: space throws for a folder that was
    // not created.
    if (!mkdtemp(name.data()) ||
        std::filesystem::space(name).capacity == std::filesystem::space(folder.path).capacity)
        GTEST_SKIP() << "there is no other file system";
    const String destination = String::FromUtf8((name + "/a").c_str());
    EXPECT_TRUE(File::Move(folder.Get("a"), destination));
    EXPECT_EQ(File::GetSize(destination), 1u);
    EXPECT_EQ(folder.CountEntries(), 0u);
    // This folder lies outside the TemporaryFolder, so it has to be removed by hand.
    std::filesystem::remove_all(name);
}

TEST(Path, TakesPathsApart) {
    struct Case {
        String path, directory, name, extension, changed;
    };
    // Slashes at the end do not count, so "dir/file//" is the file "file" in "dir". The extension
    // follows the last dot of the name: "a.b//.tar.gz" has "gz", while the dot in the folder is
    // ignored. A dot that starts the name, as in ".hidden", or ends it, as in "name.", makes no
    // extension, yet ChangeExtension does not double the final one and gives "name.mtl".
    const Case cases[] = {
        {U"C:\\dir\\file", U"C:\\dir", U"file", nullptr, U"C:\\dir\\file.mtl"},
        {U"C:\\file", U"C:", U"file", nullptr, U"C:\\file.mtl"},
        {U"scene.obj", nullptr, U"scene.obj", U"obj", U"scene.mtl"},
        {U"/a.txt", U"/", U"a.txt", U"txt", U"/a.mtl"},
        {U"dir/file//", U"dir", U"file", nullptr, U"dir/file.mtl"},
        {U"/home/u/.config/Keys", U"/home/u/.config", U"Keys", nullptr,
         U"/home/u/.config/Keys.mtl"},
        {U"a.b//.tar.gz", U"a.b", U".tar.gz", U"gz", U"a.b//.tar.mtl"},
        {U"name.", nullptr, U"name.", nullptr, U"name.mtl"},
        {U".hidden", nullptr, U".hidden", nullptr, U".hidden.mtl"},
        {U"/", nullptr, U"/", nullptr, U".mtl"},
        {nullptr, nullptr, nullptr, nullptr, U".mtl"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::PrintToString(c.path));
        EXPECT_EQ(Path::GetDirectory(c.path), c.directory);
        EXPECT_EQ(Path::GetFileName(c.path), c.name);
        EXPECT_EQ(Path::GetExtension(c.path), c.extension);
        EXPECT_EQ(Path::ChangeExtension(c.path, U"mtl"), c.changed);
    }
    // A separator is added only where one is missing: not after the root, and not after a null
    // directory, which would turn a relative path into an absolute one.
    EXPECT_EQ(Path::Join(U"/", U"a"), U"/a");
    EXPECT_EQ(Path::Join(U"b", U"a"), U"b/a");
    EXPECT_EQ(Path::Join(nullptr, U"a"), U"a");
}

TEST(Path, FindsFilesNamedOnAnotherSystem) {
    const TemporaryFolder folder;
    std::filesystem::create_directory(folder / "Textures");
    // Differs from the next file by case alone, so the first lookup shows that an exact name wins
    // over one that matches loosely.
    folder.Put("Textures/Wood.PNG", "");
    folder.Put("Textures/wood.png", "");
    folder.Put("Textures/Stone.jpg", "");
    EXPECT_EQ(Path::FindFile(folder.Get("textures\\wood.png")), folder.Get("Textures/wood.png"));
    EXPECT_EQ(Path::FindFile(folder.Get("TEXTURES/stone.JPG")), folder.Get("Textures/Stone.jpg"));
    std::filesystem::create_directories(folder / "Models/Chairs");
    // Both kinds of separator are understood, and the steps up are kept as written instead of
    // being resolved.
    EXPECT_EQ(Path::FindFile(folder.Get("Models/Chairs/..\\..\\textures\\Stone.jpg")),
              folder.Get("Models/Chairs/../../Textures/Stone.jpg"));
    // A folder matches the name but is no file, so the result is null.
    EXPECT_EQ(Path::FindFile(folder.Get("textures")), nullptr);
    EXPECT_EQ(Path::FindFile(U"C:\\textures\\wood.png"), nullptr);
}

}  // namespace
}  // namespace Core::IO
