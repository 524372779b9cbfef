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
#include "Model/Base/Dmx/DmxUniverseFeedbackBuffer.h"
#include "Model/Base/Objects/ProjectVisitor.h"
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

// Gives each fixture levels, lets time pass, and asks of it what the user may.
class Player final : public ProjectVisitor {
    bool VisitLightingFixture(LightingFixture& lamp) override {
        lamp.AimAt({1, -5, 2}, &buffer, false);
        return false;
    }

    bool VisitFixture(Fixture& fixture) override {
        for (uint32_t code = 0; code <= uint32_t(Feature::EffectLevel); ++code) {
            const float value = fixture.GetFeatureValue(Feature(code), 0).value_or(1);
            fixture.SetFeatureValue(Feature(code), 0, value, &buffer);
        }
        for (const uint32_t now : {16, 32, 2000})
            fixture.GetMechanicalState().Advance(now, 16);
        if (fixture.GetType() == NodeType::MotionFixture)
            static_cast<MotionFixture&>(fixture).UpdateMotionTransformation();
        return true;
    }

    DmxUniverseFeedbackBuffer buffer;
};

void Play(Project& project, uint8_t seed) {
    const DocumentWriteTransactionLock lock(&project);
    DmxUniverse::Levels levels;
    for (uint8_t& level : levels)
        level = seed = uint8_t(seed * 5 + 57);
    for (DmxUniverse* universe : project.DmxUniverses)
        universe->ApplyFeedbackLevels(levels, ~std::bitset<DmxUniverse::channelCount>());
    Player player;
    project.Accept(player, true);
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
        if (const auto project =
                tree ? Project::DeserializeBlockTree(context, *tree, choice % 4 == 0, code)
                     : nullptr)
            Play(*project, choice);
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
        Play(*project, choice);
        Buffer again;
        MemoryStreamWriter writer(again);
        ProjectSerializationContext writing;
        project->Serialize(writing, writer);
    }
    return 0;
}
