#include "Model/Base/Project/Project.h"

#include <algorithm>
#include <vector>

#include "Model/Base/Bodies/BodyModelStore.h"
#include "Model/Base/Bodies/Material.h"
#include "Model/Base/Dmx/Snapshot.h"
#include "Model/Base/Drafting/PlotSymbol.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Media/MediaPlayer.h"
#include "Model/Base/Media/TextureGenerator.h"
#include "Model/Base/Media/VideoCapture.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Objects/Visitor.h"
#include "Model/Base/Optics/FrameList.h"
#include "Model/Base/Optics/LuminosityImageCache.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Scene.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Views/CameraPosition.h"
#include "Model/Base/Views/CameraPositionCatalog.h"
#include "Model/Base/Views/RenderingSettings.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Plots/Plot.h"
#include "Model/Plots/PlotStyle.h"
#include "Model/Reports/Report.h"
#include "Model/Wizards/PanelMaskTextureCache.h"

namespace Model::Base {

Project::Project()
    : luminosityImages(std::make_unique<LuminosityImageCache>()),
      bodyModelStore(new BodyModelStore),
      panelMasks(std::make_unique<Wizards::PanelMaskTextureCache>()) {
    RenderingSettings.Set(std::make_unique<Base::RenderingSettings>(this), false);
    Attach(nullptr, false, false);
}

Project::~Project() {
    // What the history keeps refers to the lists, and objects refer to what comes after them here.
    GetUndo().Clear();
    SimulatorViews.Clear();
    FixtureGroups.Clear();
    Objects.Clear();
    FrameLists.Clear();
    Plots.Clear();
    Reports.Clear();
    Materials.Clear();
    TextureGenerators.Clear();
    MediaPlayers.Clear();
    VideoCaptures.Clear();
    Filters.Clear();
    Gobos.Clear();
    PlotSymbols.Clear();
    PlotStyles.Clear();
    Snapshots.Clear();
    CameraPositionCatalogs.Clear();
    CameraPositions.Clear();
    MappingRegions.Clear();
    DmxUniverses.Clear();
    Scenes.Clear();
    LayerSets.Clear();
    Layers.Clear();
}

void Project::NotifyPropertyChanged(PropertyChange change) {
    const auto number = [](auto& list) {
        uint32_t index = 0;
        for (auto* node : list)
            node->Index = index++;
    };
    if (change.id == Layers.GetId()) {
        number(Layers);
    } else if (change.id == DmxUniverses.GetId()) {
        number(DmxUniverses);
        DmxBindingsOutdated = true;
    } else if (change.id == CurrentScene.GetId()) {
        // Objects that differ from scene to scene are now elsewhere.
        ObjectVisitor visitor([&](Object& object) {
            if (object.GetEffectiveIncludeInScenes()) {
                object.NotifyPropertyChanged(change.WithId(object.Hidden.GetId()));
                object.NotifyPropertyChanged(change.WithId(object.Transformation.GetId()));
            }
        });
        visitor.Walk(*this);
    }
    Document::NotifyPropertyChanged(change);
}

void Project::NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) {
    const NodeType type = child.GetType();
    if (change.id == Object::drawingChanged) {
        const bool isScenery = type != NodeType::Camera && type != NodeType::Smoke &&
                               type != NodeType::FocusPlane && type != NodeType::ReflectionPlane &&
                               type != NodeType::EnvironmentImage;
        hasChangedContent = hasChangedContent || isScenery;
    } else if (change.id == Selectable::selectedId) {
        SelectedByConsole = false;
    } else if (type == NodeType::DmxUniverse) {
        const auto& universe = static_cast<const DmxUniverse&>(child);
        if (change.IsOneOf(universe.Name, universe.PatchBase, universe.BlockAutoConnection))
            DmxBindingsOutdated = true;
    }
    Document::NotifyChildPropertyChanged(child, change);
}

void Project::OnTransactionEnd(bool /*committed*/, bool /*replay*/) {
    if (hasChangedContent && !isSuspended)
        TellContentChanged();
}

void Project::TellContentChanged() {
    NotifyPropertyChanged({.id = contentChanged});
    hasChangedContent = false;
}

void Project::SetChangeNotificationSuspended(bool suspended) {
    isSuspended = suspended;
    if (suspended || !hasChangedContent)
        return;
    const DocumentWriteTransactionLock lock(this);
    TellContentChanged();
}

void Project::Accept(ProjectVisitor& visitor, bool objectsOnly) {
    for (Object* object : Objects)
        object->AcceptVisitor(visitor);
    if (visitor.WalkScope == ProjectVisitor::Scope::None)
        return;
    for (SimulatorView* view : SimulatorViews) {
        visitor.VisitSimulatorView(*view);
        view->Camera->AcceptVisitor(visitor);
    }
    if (objectsOnly || visitor.WalkScope != ProjectVisitor::Scope::All)
        return;
    if (visitor.WalkFilter == VisitorFilter::All) {
        for (VideoCapture* capture : VideoCaptures)
            visitor.VisitVideoCapture(*capture);
        for (MediaPlayer* player : MediaPlayers)
            visitor.VisitMediaPlayer(*player);
    }
    for (TextureGenerator* generator : TextureGenerators)
        visitor.VisitTextureGenerator(*generator);
    for (Material* material : Materials)
        visitor.VisitMaterial(*material);
    for (FrameList* list : FrameLists)
        list->Accept(visitor);
    for (Gobo* gobo : Gobos)
        visitor.VisitGobo(*gobo);
    for (Model::Reports::Report* report : Reports)
        visitor.VisitReport(*report);
    for (Model::Plots::Plot* plot : Plots)
        plot->Accept(visitor);
}

void Project::RecreateVideoStreams() {
    class RecreateVideoStreamsVisitor final : public ProjectVisitor {
        bool VisitFixture(Fixture& fixture) override {
            fixture.RefreshMediaStream();
            return true;
        }
        void VisitMaterial(Material& material) override { material.RefreshMediaStream(); }
    } visitor;
    Accept(visitor);
}

void Project::CreateDefaultSimulatorViews() {
    const Vector3f eyes[] = {{0.0f, 20.0f, 0.0f}, {0.0f, 0.0f, 20.0f}, {-20.0f, 0.0f, 0.0f}};
    for (int32_t number = 1; const Vector3f& eye : eyes)
        SimulatorViews.AddWithoutUndo(SimulatorView::CreateDefault(this, number++, eye, {}));
}

void Project::NumberDmxUniverses() {
    std::vector<int32_t> used;
    std::vector<DmxUniverse*> unnumbered;
    for (DmxUniverse* universe : DmxUniverses) {
        if (universe->PatchBase != 0)
            used.push_back(universe->PatchBase);
        else
            unnumbered.push_back(universe);
    }
    std::ranges::stable_sort(unnumbered, [](const DmxUniverse* a, const DmxUniverse* b) {
        return IsUniverseBefore(*a, *b);
    });
    int32_t next = 1;
    for (DmxUniverse* universe : unnumbered) {
        while (std::ranges::find(used, next) != used.end())
            ++next;
        universe->PatchBase.SetWithoutUndo(next++);
    }
}

void Project::AddToLayerSets(const DmxUniverse& universe) {
    for (FilterSet* set : LayerSets) {
        if (!set->Contains(universe))
            set->AddItem(universe, false);
    }
}

void Project::ApplySceneStates(const ProjectDeserializationContext& context) {
    const Scene* const current = CurrentScene.Get();
    const auto forEachPlaced = [this](const std::function<void(Object&)>& function) {
        ObjectVisitor visitor([&](Object& object) {
            // Labels follow their objects.
            if (object.Kind != ObjectKind::Annotation && object.GetEffectiveIncludeInScenes())
                function(object);
        });
        visitor.Walk(*this);
    };
    // What such a file keeps with the object itself is its state in the current scene.
    forEachPlaced([&](Object& object) {
        for (const Scene* scene : Scenes) {
            if (scene == current)
                continue;
            const auto* state = context.FindSceneData(scene->Identifier, object.Identifier);
            Core::Types::Composite::Matrix4f placement =
                state ? state->Transformation : object.Transformation.Get();
            placement.ResetIfInvalid();
            object.SetSceneStateHidden(*scene, state ? state->Hidden : object.Hidden, placement,
                                       false);
        }
    });
    if (!current)
        return;
    forEachPlaced([&](Object& object) {
        object.SetSceneStateHidden(*current, object.Hidden, object.Transformation, false);
        // Files know nothing of them in other scenes.
        if (object.IsHandle())
            object.KeepRelativeToParent(object.Transformation, false);
    });
}

}  // namespace Model::Base
