#include "Core/IO/Buffer.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "DemoShow/Desk.h"
#include "DemoShow/Show.h"
#include "Lumivex/UI/Gx/SceneTest.h"
#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Project/ModelResources.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Views/SimulatorView.h"

namespace DemoShow {
namespace {

class DemoShowTest : public UI::Gx::SceneTest {
protected:
    DemoShowTest() { BuildShow(*project); }

    UniversePatchProperty& GetPatch(const Snapshot::DmxLevelsRecord& record) {
        DocumentNode* device = project->FindNode(record.Fixture);
        if (device->GetType() == NodeType::TextureGenerator)
            return static_cast<TextureGenerator*>(device)->Patch;
        return static_cast<Fixture*>(device)->Controllers[0]->Patch;
    }

    // Fails when two devices share a channel.
    void Show(const Snapshot::Frame& frame) {
        DmxUniverseFeedbackBuffer buffer;
        size_t written = 0;
        for (const Snapshot::DmxLevelsRecord& record : frame.DmxLevelsRecords) {
            const UniversePatchProperty& patch = GetPatch(record);
            for (uint16_t i = 0; i < record.Levels.GetCount(); ++i, ++written)
                buffer.SetLevel(*patch.Get(), patch.Channel + i, record.Levels[i]);
        }
        for (const auto& universe : buffer.Universes)
            written -= universe.Changed.count();
        EXPECT_EQ(written, 0u);
        buffer.ApplyToUniverses();
        const DocumentWriteTransactionLock lock(project.get());
        Arrive(*project);
    }

    const std::unique_ptr<ModelResources> models = ModelResources::Load();
};

TEST_F(DemoShowTest, EveryLookLightsTheStageAndNoHeadJumps) {
    const bool forEyes = std::getenv("LUMIVEX_PHOTOS");
    camera.SetFromCamera(*project->SimulatorViews[0]->Camera.Get());
    options.qualityPreset = 2;
    for (int number = 1; const Snapshot* look : project->Snapshots) {
        Show(look->GetFrames().front());
        const UI::Gx::Picture picture = forEyes ? RenderPicture(1280, 720) : RenderPicture(128, 72);
        picture.Photograph("look-" + std::to_string(number++));
        const size_t lit = std::ranges::count_if(picture.pixels, [](const auto& pixel) {
            return pixel[0] + pixel[1] + pixel[2] > 0.1f;
        });
        EXPECT_GT(lit, picture.pixels.size() / 20);
    }

    // From each frame of the loop to the next, and from its last to its first.
    const auto& frames = project->Snapshots[0]->GetFrames();
    for (size_t device = 0; device < frames[0].DmxLevelsRecords.size(); ++device) {
        const auto* lamp = dynamic_cast<LightingFixture*>(
            project->FindNode(frames[0].DmxLevelsRecords[device].Fixture));
        for (size_t i = 0; lamp && lamp->CanMove() && i < frames.size(); ++i) {
            const int pan = frames[i].DmxLevelsRecords[device].Levels[0];
            const int next = frames[(i + 1) % frames.size()].DmxLevelsRecords[device].Levels[0];
            if (std::abs(next - pan) > 12) {
                ADD_FAILURE() << "channel " << lamp->Channel.Get() << " in frame " << i;
                break;
            }
        }
    }
}

TEST_F(DemoShowTest, OpensAgainWhole) {
    Core::IO::Buffer bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    ProjectSerializationContext writing;
    project->Serialize(writing, writer);

    Core::IO::MemoryStreamReader reader(bytes.data, bytes.length);
    ProjectDeserializationContext reading;
    Project::LoadResult result;
    const auto opened = Project::Deserialize(reading, reader, result);
    ASSERT_TRUE(opened);
    EXPECT_EQ(opened->Objects.GetCount(), project->Objects.GetCount());
    EXPECT_EQ(opened->Snapshots[0]->GetFrames().size(), project->Snapshots[0]->GetFrames().size());
}

}  // namespace
}  // namespace DemoShow
