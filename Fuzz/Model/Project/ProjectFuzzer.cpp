#include <algorithm>
#include <cstring>
#include <vector>

#include "Core/IO/BlockTree.h"
#include "Core/IO/Buffer.h"
#include "Core/IO/CrcStreamWriter.h"
#include "Core/IO/DeflateStreamWriter.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Model/Base/ProjectDeserializationContext.h"
#include "Model/Base/ProjectSerializationContext.h"
#include "Model/Base/SampleProject.h"

// The input is one byte that chooses a version and then
//
//   odd    changes to a whole project: u16 place and the new byte, three bytes each
//   even   the tree of an older file
//
// Changes are made to the content itself, and compression and checksums come after them.

using namespace Core::IO;
using namespace Model::Base;

namespace {

// Old enough to stand uncompressed in the file, behind a byte and the version.
constexpr uint32_t plainVersion = 2019000002;
constexpr uint32_t versions[] = {220000004, 240000003, plainVersion};

std::vector<uint8_t> MakeProject(uint32_t version) {
    Project project;
    FillSampleProject(project);
    Buffer stream;
    MemoryStreamWriter writer(stream);
    ProjectSerializationContext context;
    context.Version = version;
    project.Serialize(context, writer);
    return {stream.data, stream.data + stream.length};
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const std::vector<uint8_t> projects[] = {
        MakeProject(versions[0]), MakeProject(versions[1]), MakeProject(versions[2])};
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
    std::vector<uint8_t> bytes = projects[choice / 2 % std::size(projects)];
    for (; size >= 3; data += 3, size -= 3) {
        const size_t place = data[0] | data[1] << 8;
        if (place < bytes.size())
            bytes[place] = data[2];
    }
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
