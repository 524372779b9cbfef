/*
 * Times the playing of one snapshot frame against writing the same levels straight into the
 * universes. main patches 2,000 fixtures of 20 channels each and fills one record for each of
 * them, in the same order. Both timed bodies then work from these records.
 */
#include <memory>
#include <vector>

#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/PlaySnapshotOperation.h"
#include "Ratio.h"

using namespace Model::Base;

// Finding the fixtures and their records must add little to handing over the levels: the target
// is 4.
int main() {
    constexpr int fixtureCount = 2000, channelCount = 20, fixturesPerUniverse = 25;
    Project project;
    Snapshot::Frame frame;
    FixtureControllerMode mode;
    mode.Parameters.resize(channelCount);
    for (int index = 0; index < fixtureCount; ++index) {
        // Every 25th fixture opens a new universe and 25 x 20 = 500 channels of it get used, which
        // makes 80 universes. It must exist before the patch below looks it up.
        if (index % fixturesPerUniverse == 0)
            project.DmxUniverses.AddWithoutUndo(std::make_unique<DmxUniverse>(&project));
        auto lamp = std::make_unique<LightingFixture>(&project, LightingFixture::Types::MovingHead);
        FixtureController& controller = lamp->AddController();
        controller.AddMode(mode);
        // Fixture 27 lands in universe 1 at channel 2 x 20 = 40.
        controller.Patch.Set(project.DmxUniverses[index / fixturesPerUniverse],
                             index % fixturesPerUniverse * channelCount, false);
        lamp->Complete();
        auto& record = frame.DmxLevelsRecords.emplace_back();
        // Filled before lamp is moved into the project, which leaves the pointer null.
        record.Fixture = lamp->Identifier;
        record.Mode = controller.GetModeIdentifier();
        // The levels wrap at 256: fixture 250 stores 4 for channel 10.
        for (int channel = 0; channel < channelCount; ++channel)
            record.Levels.Append(uint8_t(index + channel));
        project.Objects.AddWithoutUndo(std::move(lamp));
    }

    const Snapshot snapshot(&project, 40, {frame});
    Model::Operations::PlaySnapshotOperation operation(project);
    const auto play = [&] { operation.Execute(snapshot, 0, [] { return true; }); };
    const auto setOverrides = [&] {
        for (int index = 0; index < fixtureCount; ++index) {
            // Records and fixtures share their index, so nothing has to be searched for here.
            project.DmxUniverses[index / fixturesPerUniverse]->SetOverrides(
                index % fixturesPerUniverse * channelCount,
                {frame.DmxLevelsRecords[index].Levels.GetData(), channelCount});
        }
    };
    return PrintRatio("A snapshot frame of 2,000 fixtures / its overrides", 6, play, setOverrides,
                      200)
               ? 0
               : 1;
}
