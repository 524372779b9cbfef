// Writes the project with which the program starts when the user has none yet: an empty stage, seen
// live and in the three directions of plots, and universes that follow the first of the network.
//
//   starter-project Starter.v9p

#include <cstdio>

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Views/SimulatorView.h"

using namespace Model::Base;
using Core::Types::String;

namespace {

constexpr int32_t universeCount = 4;

void Fill(Project& project) {
    const DocumentWriteTransactionLock lock(&project);
    project.ProjectName.SetWithoutUndo(U"Empty stage");
    Layer* layer = project.Layers.AddWithoutUndo(std::make_unique<Layer>(&project));
    layer->Name.SetWithoutUndo(U"Stage");
    project.CurrentDrawingLayer.Set(layer, false);
    FilterSet* all = project.LayerSets.AddWithoutUndo(std::make_unique<FilterSet>(&project));
    all->Name.SetWithoutUndo(U"All");
    all->AddItem(*layer, false);
    for (int32_t number = 1; number <= universeCount; ++number) {
        DmxUniverse* universe =
            project.DmxUniverses.AddWithoutUndo(std::make_unique<DmxUniverse>(&project));
        universe->Name.SetWithoutUndo(String::FormatWithInt(U"{0}", number).ToString());
        universe->PatchBase.SetWithoutUndo(number);
        all->AddItem(*universe, false);
    }
    SimulatorView* live = project.SimulatorViews.AddWithoutUndo(
        SimulatorView::CreateDefault(&project, 0, {0.0f, 5.0f, 18.0f}, {0.0f, 2.0f, 0.0f}));
    live->Type.SetWithoutUndo(SimulatorView::Types::Live);
    project.CreateDefaultSimulatorViews();
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 2) {
        std::fprintf(stderr, "Usage: %s FILE.v9p\n", argv[0]);
        return 2;
    }
    Project project;
    Fill(project);
    ProjectSerializationContext context;
    if (project.Save(context, String::FromUtf8(argv[1])))
        return 0;
    std::fprintf(stderr, "%s: cannot be written\n", argv[1]);
    return 1;
}
