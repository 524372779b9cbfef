/*
 * Builds the show once, saves it to a temporary folder and opens it again through the
 * Photographer. Most tests then look at that opened project: some check its data, such as
 * channels, texts and recorded levels, others render a view and measure how much of the picture
 * has an expected colour. The strobe test builds a small project of its own. Playing a snapshot
 * acts on the shared photographer, so a test that needs a certain look has to play it first.
 */
#include <set>

#include "DemoShow/Artwork.h"
#include "DemoShow/Building.h"
#include "DemoShow/FixtureTypes.h"
#include "DemoShow/Photographer.h"
#include "DemoShow/Show.h"
#include "Lumivex/Model/Base/Files/ProjectBytes.h"
#include "Lumivex/UI/Gx/GraphicsTest.h"
#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Media/TextureGenerator.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Support/TemporaryFolder.h"

namespace DemoShow {
namespace {

// All tests share the show, as it has been saved and opened.
class DemoShowTest : public UI::Gx::GraphicsTest {
protected:
    static void SetUpTestSuite() {
        folder = std::make_unique<TemporaryFolder>();
        folder->Put(laserFileName, MakeLaserFile());
        {
            // The built project ends with this block, before the file is opened; only its bytes
            // are kept for comparison.
            Project built;
            BuildShow(built);
            ProjectSerializationContext context;
            ASSERT_TRUE(built.Save(context, folder->Get("Demo.v9p")));
            saved = ProjectBytes::Write(built);
        }
        photographer = std::make_unique<Photographer>(*resources);
        project = photographer->Open(folder->Get("Demo.v9p"));
        ASSERT_TRUE(project);
        savedAgain = ProjectBytes::Write(*project);
    }
    static void TearDownTestSuite() {
        // The photographer goes first, as its project was opened from this folder.
        photographer.reset();
        folder.reset();
    }

    // The share of the picture whose colour is like that. With LUMIVEX_PHOTOS=folder it is written
    // there, large enough to be looked at.
    static float Measure(const SimulatorView& view, const std::string& name,
                         bool (*counts)(Color)) {
        const char* const album = std::getenv("LUMIVEX_PHOTOS");
        // 144 rows give 256 columns, and 1080 give 1920.
        const int32_t height = album ? 1080 : 144, width = height * 16 / 9;
        const auto image = photographer->Take(view, width, height);
        // A missing picture counts as 0, which fails the callers' checks for a share above a
        // positive limit.
        if (!image)
            return 0;
        if (album)
            image->SaveToFile(String::FromUtf8((std::string(album) + "/" + name + ".png").c_str()));
        const std::span pixels(image->GetBgraPixels(), size_t(width) * height);
        return float(std::ranges::count_if(pixels, counts, Color::FromArgb)) / float(pixels.size());
    }

    static inline std::unique_ptr<TemporaryFolder> folder;
    static inline std::unique_ptr<Photographer> photographer;
    static inline Project* project = nullptr;
    static inline ProjectBytes::Stream saved, savedAgain;
};

TEST_F(DemoShowTest, OpensAgainWhole) {
    // Compares the project as built with the project as opened, both written by the same function,
    // so a value that is lost or altered on the way shows up.
    EXPECT_TRUE(savedAgain == saved);
    EXPECT_EQ(project->CameraPositions.GetCount(), 5u);
    EXPECT_FALSE(project->Plots.IsEmpty() || project->Reports.IsEmpty());
}

TEST_F(DemoShowTest, NoTwoDevicesShareAChannel) {
    // A channel is known by its universe and number, so equal numbers in different universes do
    // not clash.
    std::set<std::pair<const DmxUniverse*, uint32_t>> used;
    for (const auto& record : project->Snapshots[0]->GetFrames()[0].DmxLevelsRecords) {
        DocumentNode* device = project->FindNode(record.Fixture);
        // A texture generator has its own patch. Other recorded devices are cast to Fixture
        // unchecked and use the patch of their first controller, so a new kind of device in the
        // records needs a case here.
        const UniversePatchProperty& patch =
            device->GetType() == NodeType::TextureGenerator
                ? static_cast<TextureGenerator*>(device)->Patch
                : static_cast<Fixture*>(device)->Controllers[0]->Patch;
        // A device at channel 10 with 4 levels claims 10 to 13; emplace reports false for one
        // already claimed.
        for (uint32_t i = 0; i < record.Levels.GetCount(); ++i)
            EXPECT_TRUE(used.emplace(patch.Get(), patch.Channel + i).second) << patch.Channel;
    }
}

TEST_F(DemoShowTest, EveryLampSaysWhereItHangs) {
    int count = 0;
    for (const Object* object : project->Objects) {
        if (const auto* lamp = As<LightingFixture>(*object)) {
            EXPECT_FALSE(lamp->GetInheritedText().IsEmpty()) << lamp->Channel;
            count += lamp->GetInheritedText() == U"LX 2";
        }
    }
    EXPECT_EQ(count, 12);
}

// From each frame of the loop to the next, and from its last to its first.
TEST_F(DemoShowTest, NoHeadJumps) {
    const auto& frames = project->Snapshots[0]->GetFrames();
    for (size_t device = 0; device < frames[0].DmxLevelsRecords.size(); ++device) {
        const auto* lamp = dynamic_cast<LightingFixture*>(
            project->FindNode(frames[0].DmxLevelsRecords[device].Fixture));
        // The cast gives null for devices that are not lamps, and the condition skips those as
        // well as lamps that cannot move.
        for (size_t i = 0; lamp && lamp->CanMove() && i < frames.size(); ++i) {
            const int pan = frames[i].DmxLevelsRecords[device].Levels[0];
            const int next = frames[(i + 1) % frames.size()].DmxLevelsRecords[device].Levels[0];
            // Levels are compared as plain numbers: from 250 to 5 is a jump of 245, not a short
            // step across the end of the range.
            if (std::abs(next - pan) > 12) {
                ADD_FAILURE() << "channel " << lamp->Channel.Get() << " in frame " << i;
                // One message for each lamp is enough.
                break;
            }
        }
    }
}

TEST_F(DemoShowTest, TheFastestStrobeGoesDarkerBetweenItsFlashes) {
    Project show;
    auto& universe = *show.DmxUniverses.AddWithoutUndo(std::make_unique<DmxUniverse>(&show));
    LightingFixture& strobe = Place(show, MakeStrobe(show), {});
    strobe.Controllers[0]->Patch.Set(&universe, 0, false);
    universe.SetLevel(1, 255);
    Model::RealTime::OpticalState state;
    std::set<float> closures;
    // Takes 13 samples, at 0, 16 and so on up to 192.
    for (int time = 0; time < 200; time += 16) {
        strobe.GetMechanicalState().Advance(time, 16);
        strobe.GetMechanicalState().GetCellOutputs(false, state);
        closures.insert(state.Cells[0].Closure);
    }
    // The set is sorted, so its ends are the largest and smallest closure. A shutter that never
    // moved would give 0.
    EXPECT_GT(*closures.rbegin() - *closures.begin(), 0.2f);
}

TEST_F(DemoShowTest, EveryLookHasItsColour) {
    // In the order of the project's snapshots, since the loop below pairs them by position. The
    // lambdas capture nothing, which lets them convert to function pointers.
    const struct {
        const char* name;
        bool (*counts)(Color);
    } looks[] = {
        {"northern-lights", [](Color c) { return c.blue > c.red + 30; }},
        {"ballad", [](Color c) { return c.blue > c.green + 20; }},
        {"furnace", [](Color c) { return c.red > 200 && c.red > c.blue + 60; }},  // of the flames
        {"laser-roof", [](Color c) { return c.green > c.red + 50; }},  // of the laser's own file
        {"finale", [](Color c) { return c.red + c.green + c.blue > 400; }},
    };
    for (uint32_t i = 0; const auto& [name, counts] : looks) {
        photographer->Play(*project->Snapshots[i++]);
        // At 256 by 144 the share of 0.02 means at least 738 of 36864 pixels.
        EXPECT_GT(Measure(*project->SimulatorViews[0], name, counts), 0.02f) << name;
    }
}

TEST_F(DemoShowTest, PlanShowsTheMovingLights) {
    // Lamps are small in the plan, so 0.003 is asked for, which is 111 pixels at the small size.
    // The colour sought is yellowish, with red and green both well above blue.
    EXPECT_GT(Measure(*project->SimulatorViews[1], "plan",
                      [](Color c) { return c.red > c.blue + 20 && c.green > c.blue + 20; }),
              0.003f);
}

}  // namespace
}  // namespace DemoShow
