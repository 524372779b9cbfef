/*
 * Turns projects into bytes and back without touching the disk, for tests that inspect or damage
 * what is stored. Write and Read use the project's own stream format, ReadTree a block tree.
 * Unpack and Pack take off and put back the outer layers of a newest-version stream, so a test can
 * unpack, change the content, pack it with fresh checksums and pass it to Read.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "Core/IO/BlockTree.h"
#include "Core/IO/Buffer.h"
#include "Core/IO/CrcStreamReader.h"
#include "Core/IO/CrcStreamWriter.h"
#include "Core/IO/DeflateStreamWriter.h"
#include "Core/IO/InflateStreamReader.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

// Whole projects in memory.
namespace Model::Base::ProjectBytes {

using Stream = std::vector<uint8_t>;

constexpr uint32_t newest = ProjectSerializationContext::newestVersion;
constexpr uint32_t lastUncompressed = 2019000002;

// Empty for a failure.
inline Stream Write(Project& project, uint32_t version = newest) {
    Core::IO::Buffer stream;
    Core::IO::MemoryStreamWriter writer(stream);
    ProjectSerializationContext context;
    context.Version = version;
    project.Serialize(context, writer);
    return context.HasFailed() ? Stream() : Stream(stream.data, stream.data + stream.length);
}

inline std::unique_ptr<Project> Read(std::span<const uint8_t> bytes, Project::LoadResult& result) {
    Core::IO::MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
    ProjectDeserializationContext context;
    return Project::Deserialize(context, reader, result);
}

inline std::unique_ptr<Project> ReadTree(const void* bytes, size_t size, Project::LoadCode& code,
                                         bool isObjectFile = false) {
    const auto tree = Core::IO::BlockTree::ReadFromMemory(bytes, uint32_t(size));
    ProjectDeserializationContext context;
    // Preset because just the conversion writes it: when the bytes form no tree, the result is
    // null and the code still says Loaded.
    code = Project::LoadCode::Loaded;
    return tree ? Project::DeserializeBlockTree(context, *tree, isObjectFile, code) : nullptr;
}

// Damage to a stream of the newest version is caught by its checksums. To reach the readers, it is
// done to the content between these two.
inline Stream Unpack(const Stream& stream) {
    // A flag byte and a four-byte version precede the checked part. Inside that, an empty text
    // takes four bytes and another flag one. Pack writes the same layout, so the two must change
    // together.
    constexpr uint32_t flagAndVersion = 5, textAndFlag = 5;
    Core::IO::MemoryStreamReader reader(stream.data(), uint32_t(stream.size()));
    reader.Read(nullptr, flagAndVersion);
    Core::IO::CrcStreamReader checked(reader);
    checked.Read(nullptr, textAndFlag);
    Core::IO::InflateStreamReader inflated(checked);
    Stream content;
    for (uint8_t byte; inflated.ReadSome(&byte, 1) == 1;)
        content.push_back(byte);
    return content;
}

inline Stream Pack(std::span<const uint8_t> content) {
    Core::IO::Buffer stream;
    Core::IO::MemoryStreamWriter writer(stream);
    writer.WriteUInt8(0);
    writer.WriteUInt32(newest);
    Core::IO::CrcStreamWriter checked(writer);
    checked.WriteString({});
    checked.WriteUInt8(0);
    Core::IO::DeflateStreamWriter compressed(checked);
    compressed.Write(content.data(), uint32_t(content.size()));
    // The compressor has to finish before the checksum writer, because its last bytes must still
    // pass through the latter.
    compressed.Finish();
    checked.Finish();
    return {stream.data, stream.data + stream.length};
}

}  // namespace Model::Base::ProjectBytes
