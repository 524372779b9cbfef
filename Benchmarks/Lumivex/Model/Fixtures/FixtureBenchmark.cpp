#include <vector>

#include "Lumivex/Model/Base/Fixtures/SampleFixtures.h"
#include "Ratio.h"

using namespace Model::Base;
using namespace Model::RealTime;

namespace {

// What the tick does for a fixture that has changed.
void Update(LightingFixture& lamp) {
    lamp.GetMechanicalState().RequestUpdate();
    lamp.GetMechanicalState().Advance(0, 16);
}

// The target is 1.5.
bool MeasurePanel() {
    Project project;
    auto made = Samples::MakeProfile(&project);
    made->CellCount = 512;
    for (int32_t cell = 2; cell <= 512; ++cell)
        made->LightSources[0]->Apertures.Append({cell, {}, 0.01f});
    made->Complete();
    LightingFixture& panel = *project.Objects.AddWithoutUndo(std::move(made));
    for (uint32_t cell = 0; cell < 512; ++cell)
        panel.SetFeatureValue(Feature::Dimmer, cell, 0.5f);
    OpticalState out;
    return PrintRatio(
        "Tick and update of a panel of 512 cells / its outputs", 2, [&] { Update(panel); },
        [&] { panel.GetMechanicalState().GetCellOutputs(false, out); }, 500);
}

// It takes 7 on a quiet machine. A copy of all the bytes would measure the caches instead, and push
// the heads out of them.
bool MeasureHeads() {
    Project project;
    std::vector<LightingFixture*> heads;
    for (int i = 0; i < 1000; ++i) {
        auto head = Samples::MakeSpot(&project);
        head->Parts[1]->HostAxisMinTime = head->Parts[2]->HostAxisMinTime = 1e4f;
        heads.push_back(project.Objects.AddWithoutUndo(std::move(head)));
        for (const Feature feature : {Feature::Pan, Feature::Tilt, Feature::Dimmer})
            heads.back()->SetFeatureValue(feature, 0, 1);
    }
    LightBeamState state;
    return PrintRatio(
        "Tick and update of 1,000 moving heads / snapshots of their beams", 9,
        [&] {
            for (LightingFixture* head : heads)
                Update(*head);
        },
        [&] {
            for (const LightingFixture* head : heads)
                head->GetBeams()[0]->Snapshot(state);
        },
        50);
}

}  // namespace

int main() {
    const bool isPanelQuick = MeasurePanel();
    return MeasureHeads() && isPanelQuick ? 0 : 1;
}
