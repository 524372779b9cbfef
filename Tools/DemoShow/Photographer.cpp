/*
 * Loads a saved show, plays a snapshot on a simulated clock and renders a view into an image. Open
 * has to succeed first, since Play and Take use the project and the helpers it creates. Play moves
 * the clock on, and Take stamps its picture with the time reached, so a picture shows the state
 * after the last snapshot played.
 */
#include "DemoShow/Photographer.h"

#include "Model/Base/Media/MediaPlayer.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Operations/PlaySnapshotOperation.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Support/Show/ViewShot.h"

namespace DemoShow {

using namespace Model::Base;
using Core::Imaging::Image;
using Core::Types::Ref;
using UI::Support::ViewShot;

Project* Photographer::Open(const Core::Types::String& path) {
    ProjectDeserializationContext context;
    Project::LoadResult result;
    project = Project::Load(context, path, result);
    if (project) {
        sources = std::make_unique<SourceInput>(*project, network);
        viewport = std::make_unique<UI::Gx::ViewportRenderer>(*project, resources);
        for (MediaPlayer* player : project->MediaPlayers)
            player->Start();
    }
    return project.get();
}

void Photographer::Play(const Snapshot& snapshot) {
    constexpr int64_t step = 40, duration = 6000;  // milliseconds
    Model::Operations::PlaySnapshotOperation(*project).Execute(snapshot, 0, [] { return true; });
    for (DmxUniverse* universe : project->DmxUniverses)
        universe->ApplyOverrides();
    // The clock is static and does not go back: a first call runs from 0 to 6000 in 150 steps, the
    // next from 6000 to 12000. The simulation reads it through the function it was constructed
    // with.
    for (const int64_t end = now + duration; now < end; now += step) {
        sources->Update();
        simulation.Tick();
    }
}

Ref<Image> Photographer::Take(const SimulatorView& view, int32_t width, int32_t height) {
    // As a live view has it: the best quality takes minutes without a graphics card.
    const UI::Gx::RenderOptions options{.adaptiveQuality = false, .heightLimit = height};
    Ref<Image> image = Image::Create(Core::Types::Uuid::CreateRandom(), width, height);
    auto& scene = UI::Gx::ProjectRenderer::Get(*project, resources.renderer, resources);
    scene.BeginRealTimeFrame(true);
    {
        const DocumentReadTransactionLock lock(project.get());
        ViewShot shot(view, {width, height}, configuration);
        shot.HideAids();
        shot.view.timeStamp = uint32_t(now);
        // A failure clears the image instead of returning at once, so that EndRealTimeFrame still
        // follows.
        if (!shot.ReadBack(*viewport, resources.renderer, options, image->GetBgraPixels()))
            image = nullptr;
    }
    scene.EndRealTimeFrame();
    return image;
}

}  // namespace DemoShow
