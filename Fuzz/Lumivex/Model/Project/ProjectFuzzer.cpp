#include <string>
#include <vector>

#include "Lumivex/Model/Base/Files/ProjectBytes.h"
#include "Lumivex/Model/Base/Files/SampleProject.h"
#include "Lumivex/Model/Base/Files/SampleTree.h"
#include "Model/Base/Dmx/DmxUniverseFeedbackBuffer.h"
#include "Model/Base/Objects/ProjectVisitor.h"

// The input is one byte that chooses a sample with one of every class, and then changes to it: u24
// place and the new byte, four bytes each. The last choice takes the input itself as a tagged file.
//
// Changes are made to the content itself, and compression and checksums come after them.

using namespace Model::Base;
using namespace Model::Base::ProjectBytes;

namespace {

enum class Form { Plain, Packed, Tree };
struct Sample {
    Form form;
    Stream bytes;
};

std::vector<Sample> MakeSamples() {
    Project project;
    FillSampleProject(project);
    const std::string tree = MakeSampleTree();
    return {{Form::Plain, Write(project, 220000004)},
            {Form::Plain, Write(project, 240000003)},
            {Form::Plain, Write(project, lastUncompressed)},
            {Form::Packed, Unpack(Write(project))},
            {Form::Tree, {tree.begin(), tree.end()}}};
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
    static const std::vector<Sample> samples = MakeSamples();
    if (size < 1)
        return 0;
    const uint8_t choice = *data++;
    --size;
    const size_t index = choice % (samples.size() + 1);
    auto [form, bytes] =
        index < samples.size() ? samples[index] : Sample{Form::Tree, {data, data + size}};
    for (; index < samples.size() && size >= 4; data += 4, size -= 4)
        bytes[(data[0] | data[1] << 8 | data[2] << 16) % bytes.size()] = data[3];

    Project::LoadResult result;
    const auto project = form == Form::Tree
                             ? ReadTree(bytes.data(), bytes.size(), result.Code, choice > 127)
                             : Read(form == Form::Packed ? Pack(bytes) : bytes, result);
    if (project) {
        Play(*project, choice);
        Write(*project);
    }
    return 0;
}
