#include <algorithm>
#include <cstring>
#include <vector>

#include "Core/IO/BlockTree.h"
#include "Core/IO/Buffer.h"
#include "Core/IO/CrcStreamReader.h"
#include "Core/IO/CrcStreamWriter.h"
#include "Core/IO/DeflateStreamWriter.h"
#include "Core/IO/InflateStreamReader.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Lumivex/Model/Base/Files/SampleProject.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

// The input is one byte that chooses a version and then
//
//   odd    changes to a whole project: u16 place and the new byte, three bytes each
//   even   the tree of an older file
//
// Changes are made to the content itself, and compression and checksums come after them.

using namespace Core::IO;
using namespace Model::Base;

namespace {

constexpr uint32_t versions[] = {220000004, 240000003, 2019000002,
                                 ProjectSerializationContext::newestVersion};

constexpr bool IsPlain(uint32_t version) {
    return version < 2019000003;
}

// The content, with the flag and the version in front when it is stored plain.
std::vector<uint8_t> MakeProject(uint32_t version) {
    Project project;
    FillSampleProject(project);
    Buffer stream;
    MemoryStreamWriter writer(stream);
    ProjectSerializationContext context;
    context.Version = version;
    project.Serialize(context, writer);
    if (IsPlain(version))
        return {stream.data, stream.data + stream.length};
    MemoryStreamReader reader(stream.data + 5, stream.length - 5);
    CrcStreamReader checked(reader);
    checked.Read(nullptr, 5);  // a text and a flag
    InflateStreamReader inflated(checked);
    std::vector<uint8_t> content;
    for (uint8_t byte; inflated.ReadSome(&byte, 1) == 1;)
        content.push_back(byte);
    return content;
}

std::vector<uint8_t> Pack(std::vector<uint8_t> content, uint32_t version) {
    if (IsPlain(version))
        return content;
    Buffer stream;
    MemoryStreamWriter writer(stream);
    writer.WriteUInt8(0);
    writer.WriteUInt32(version);
    CrcStreamWriter checked(writer);
    checked.WriteString({});
    checked.WriteUInt8(0);
    DeflateStreamWriter compressed(checked);
    compressed.Write(content.data(), uint32_t(content.size()));
    compressed.Finish();
    checked.Finish();
    return {stream.data, stream.data + stream.length};
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const std::vector<uint8_t> projects[] = {
        MakeProject(versions[0]), MakeProject(versions[1]), MakeProject(versions[2]),
        MakeProject(versions[3])};
    if (size < 1)
        return 0;
    const uint8_t choice = *data++;
    --size;
    ProjectDeserializationContext context;
    if (choice % 2 == 0) {
        const auto tree = BlockTree::ReadFromMemory(data, uint32_t(size));
        Project::LoadCode code;
        if (tree)
            Project::DeserializeBlockTree(context, *tree, choice % 4 == 0, code);
        return 0;
    }
    const size_t version = choice / 2 % std::size(versions);
    std::vector<uint8_t> bytes = projects[version];
    for (; size >= 3; data += 3, size -= 3) {
        const size_t place = data[0] | data[1] << 8;
        if (place < bytes.size())
            bytes[place] = data[2];
    }
    bytes = Pack(std::move(bytes), versions[version]);
    Project::LoadResult result;
    MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
    const auto project = Project::Deserialize(context, reader, result);
    if (project) {
        Buffer again;
        MemoryStreamWriter writer(again);
        ProjectSerializationContext writing;
        project->Serialize(writing, writer);
    }
    return 0;
}
