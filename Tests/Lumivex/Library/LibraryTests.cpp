/*
 * Builds a library archive byte by byte, loads it through LibraryManager and checks lookups,
 * loading and refusal of damaged files. Archive compresses each entry on its own and remembers
 * where it starts. Finish, called once after the last Add, appends the compressed directory and
 * then its offset, which lets a reader start from the end of the file. The test adds a camera, an
 * image and an index that refers to the camera, and reuses the same bytes for the truncated
 * copies.
 */
#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

#include "Core/IO/Buffer.h"
#include "Core/IO/DeflateStreamWriter.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Types/StringFormatter.h"
#include "Library/LibraryManager.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Views/Camera.h"
#include "Support/PrintString.h"
#include "Support/TemporaryFolder.h"

namespace Library {
namespace {

using Core::Imaging::Image;
using Core::IO::StreamWriter;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;
using Write = std::function<void(StreamWriter&)>;

// Lays out an archive as the library reads it.
class Archive {
public:
    void Add(const String& path, const Write& write) {
        Core::IO::Buffer content;
        Core::IO::MemoryStreamWriter writer(content);
        write(writer);
        // Noted before Compress, which lengthens the file: the offset must be where this entry
        // begins. The size is that of the content before compression.
        entries.push_back({path, file.length, content.length});
        Compress([&](StreamWriter& out) { out.Write(content.data, content.length); });
    }
    std::string Finish() {
        // Also taken before compressing, since the directory starts where the last entry ends.
        const uint32_t directory = file.length;
        Compress([&](StreamWriter& out) {
            out.WriteUInt32(uint32_t(entries.size()));
            for (const Entry& entry : entries) {
                out.WriteString(entry.path);
                out.WriteUInt32(entry.offset);
                out.WriteUInt32(entry.size);
            }
        });
        Core::IO::MemoryStreamWriter writer(file);
        writer.WriteUInt32(directory);
        writer.WriteUInt32(0x4C39565A);
        return {reinterpret_cast<const char*>(file.data), file.length};
    }

private:
    struct Entry {
        String path;
        uint32_t offset, size;
    };
    void Compress(const Write& write) {
        Core::IO::MemoryStreamWriter writer(file);
        Core::IO::DeflateStreamWriter compressed(writer);
        write(compressed);
        // Ends the compressed stream before the next one is appended to the same buffer.
        compressed.Finish();
    }

    Core::IO::Buffer file;
    std::vector<Entry> entries;
};

TEST(LibraryTest, FindsAndLoadsItsItems) {
    const Uuid item = Uuid::CreateRandom(), picture = Uuid::CreateRandom();
    Archive archive;
    archive.Add(U"Models/Camera", [](StreamWriter& writer) {
        Model::Base::Camera camera(nullptr);
        camera.VerticalFieldOfView.Edit() = 30;
        Core::IO::Buffer record;
        Core::IO::MemoryStreamWriter recordWriter(record);
        Model::Base::ProjectSerializationContext context;
        camera.Object::Serialize(context, recordWriter);
        // The length counts the whole block: 4 bytes for itself, 4 for the version and then the
        // record, hence + 8.
        writer.WriteUInt32(record.length + 8);
        writer.WriteUInt32(context.Version);
        writer.Write(record.data, record.length);
    });
    const String name = picture.ToString();
    // Images lie in folders named after the first two characters of their identifier.
    archive.Add(String::FormatWithString(U"Images/{0}/{1}.img", name.Substring(0, 2))
                    .AddArgument(name)
                    .ToString(),
                [&](StreamWriter& writer) { Image::Create(picture, 3, 2)->Serialise(writer); });
    archive.Add(U"Index.v9t", [&](StreamWriter& writer) {
        writer.WriteUInt32(3);
        // Three revisions of one item, the newest in the middle, so neither the first nor the last
        // position gives the right answer. Only revision 5 points to content that exists, and its
        // backslash must match the slash in the archive.
        for (const uint32_t revision : {3u, 5u, 4u}) {
            writer.WriteUInt32(2);
            writer.WriteString(revision == 5 ? String(U"Models\\Camera") : String(U"Models/None"));
            writer.WriteUuid(item);
            writer.WriteUInt32(revision);
            writer.WriteString(U"Maker");
            writer.WriteString(U"Name");
            writer.WriteUInt32(0);
        }
    });
    const TemporaryFolder folder;
    const std::string bytes = archive.Finish();
    folder.Put("Library.v9z", bytes);
    folder.Put("secret", "x");
    const String path = folder.Get("Library.v9z");
    LibraryManager library(path, folder.Get("own"));
    ASSERT_TRUE(library.Load());

    TableEntry* newest = library.FindModelEntry(item);
    ASSERT_TRUE(newest);
    EXPECT_EQ(newest->Revision, 5u);
    const auto* camera = static_cast<const Model::Base::Camera*>(library.LoadObject(*newest));
    ASSERT_TRUE(camera);
    EXPECT_EQ(camera->VerticalFieldOfView, 30);
    // The second call returns the same object, not a new one.
    EXPECT_EQ(library.LoadObject(*newest), camera);
    // The three entries share these names, and the one found here is not the newest. Its content
    // does not exist, so loading yields null.
    EXPECT_FALSE(library.LoadObject(*library.FindModelEntryByNames(U"Maker", U"Name")));
    EXPECT_FALSE(library.FindModelEntryByNames(nullptr, U"Name"));
    EXPECT_EQ(library.LoadImage(picture)->width, 3u);
    // The file does exist, so the refusal is due to the path leaving the library's own folder.
    EXPECT_FALSE(library.OpenEntry(folder.Get("own/../secret"))) << "outside of the folder";

    // Tries every eleventh length from 0, so cuts fall in the entries as well as in the directory.
    // The closing numbers are then missing or incomplete, and Load must return false.
    for (size_t length = 0; length < bytes.size(); length += 11) {
        folder.Put("Library.v9z", bytes.substr(0, length));
        EXPECT_FALSE(LibraryManager(path).Load()) << length;
    }
}

}  // namespace
}  // namespace Library
