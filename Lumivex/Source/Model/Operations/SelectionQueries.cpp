/*
 * Answers questions about what is selected or highlighted by walking the project and gathering
 * pointers or totals under a read lock. The selection lists come out sorted by SelectionStamp with
 * a stable sort, so objects with equal stamps stay in the order of the walk. Totals do not depend
 * on order and are added up during the walk itself, through a chain of helpers that starts at
 * AddEquipment.
 */
#include "Model/Operations/SelectionQueries.h"

#include <algorithm>

#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Optics/FrameList.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/ReportItem.h"
#include "Model/Base/Scenery/Truss.h"
#include "Model/Operations/Walk.h"
#include "Model/Wizards/FlatScreen.h"
#include "Model/Wizards/Panel.h"
#include "Model/Wizards/StageDeck.h"

namespace Model::Operations {

using namespace Base;

namespace {

class OutermostSelectedVisitor final : public Visitor {
public:
    OutermostSelectedVisitor() : Visitor(VisitorFilter::Selected) {}

    void Visit(Object& object) override {
        // The depth test leaves out what lies inside a selected group. A selected group with three
        // selected lamps gives one entry, the group, where CollectInSelectionOrder makes no such
        // test.
        if (SelectedGroupDepth == 0 && !IsLabelOrHandle(object))
            Objects.push_back(&object);
    }

    std::vector<Object*> Objects;
};

// Takes in what any kind of fixture has. AddEquipment calls it for lamps too, before AddFittings
// adds what is special to them.
void AddFixture(Information& information, const Fixture& fixture) {
    ++information.FixtureCount;
    information.AddChannel(static_cast<uint16_t>(fixture.Channel));
    for (const FixtureController* controller : fixture.Controllers) {
        // A controller without a universe gives no patch entry, but its fixture still counts with
        // its channel, weight and rating.
        if (const DmxUniverse* universe = controller->Patch.Get())
            information.AddPatchInfo(universe, controller->Patch.Channel);
    }
    information.TotalWeight += fixture.Weight;
    information.TotalRating += fixture.Rating;
}

// The rating of the active optics comes on top of the fixture's own, once for each light source. A
// lamp with two sources adds two such ratings.
void AddFittings(Information& information, const LightingFixture& lamp) {
    for (const LightingFixtureLightSource* source : lamp.LightSources) {
        if (const LightingFixtureOptics* optics = source->GetActiveOptics())
            information.TotalRating += optics->Rating;
    }
    for (const FrameList::Frame* frame : lamp.SlotFrames->Frames) {
        // A frame without a filter adds nothing.
        if (const Filter* filter = frame->Filter.Get())
            information.AddFilterInfo(filter->Code, filter->GetDisplayName());
    }
}

// The first class that matches decides, and an object of none of these classes adds nothing. A new
// class goes into the chain as a branch of its own, before any more general class that would catch
// it.
void AddEquipment(Information& information, const Object& object) {
    if (const auto* fixture = As<Fixture>(object)) {
        AddFixture(information, *fixture);
        if (const auto* lamp = As<LightingFixture>(fixture))
            AddFittings(information, *lamp);
    } else if (const auto* truss = As<Truss>(object)) {
        information.TotalWeight += truss->Weight;
    } else if (const auto* item = As<ReportItem>(object)) {
        // One report item can stand for several pieces: with a Multiplier of 4 and a Weight of 2.5
        // it adds 10.
        information.TotalWeight += static_cast<float>(item->Multiplier) * item->Weight;
        information.TotalRating += static_cast<float>(item->Multiplier) * item->Rating;
    } else if (const auto* panel = As<Wizards::Panel>(object)) {
        information.TotalWeight += panel->Weight;
        information.TotalRating += panel->Rating;
    } else if (const auto* screen = As<Wizards::FlatScreen>(object)) {
        information.TotalWeight += screen->Weight;
    } else if (const auto* deck = As<Wizards::StageDeck>(object)) {
        information.TotalWeight += deck->Weight;
    }
}

}  // namespace

std::vector<Object*> GetSelectionObjectsOperation::Execute(Project& project) {
    const DocumentReadTransactionLock lock(&project);
    OutermostSelectedVisitor visitor;
    visitor.Walk(project);
    std::ranges::stable_sort(visitor.Objects, {}, &Object::SelectionStamp);
    // The list is a member of the visitor and not a local variable, so without the move it would
    // be copied.
    return std::move(visitor.Objects);
}

std::vector<Fixture*> GetSelectionFixturesOperation::Execute(Project& project) {
    const DocumentReadTransactionLock lock(&project);
    return CollectInSelectionOrder<Fixture>(project);
}

std::vector<UniversePatchable*> GetSelectionUniversePatchablesOperation::Execute(
    Project& project, bool allControllers) {
    const DocumentReadTransactionLock lock(&project);
    std::vector<UniversePatchable*> patchables;
    for (Object* object : CollectInSelectionOrder(project)) {
        if (const auto* fixture = As<Fixture>(object)) {
            for (FixtureController* controller : fixture->Controllers) {
                patchables.push_back(controller);
                // Leaves the loop over the controllers and not the one over the selection. A
                // fixture without controllers adds nothing either way.
                if (!allControllers)
                    break;
            }
        } else if (auto* device = As<UniversePatchable>(object)) {
            patchables.push_back(device);
        }
    }
    return patchables;
}

// Makes one pass over the selected objects. There is no test of group depth as in
// OutermostSelectedVisitor, so selected members of a selected group are counted themselves.
Information GetSelectionInformationOperation::Execute(Project& project) {
    const DocumentReadTransactionLock lock(&project);
    Information information;
    ForEach(project, VisitorFilter::Selected, [&](const Object& object) {
        const Layer* layer = object.Layer.Get();
        // Layers are listed once, in the order in which the walk first meets them. This comes
        // before the test for labels, so a selected label still brings in its layer although it
        // adds no weight or rating.
        if (layer && std::ranges::find(information.Layers, layer) == information.Layers.end())
            information.Layers.push_back(layer);
        if (!IsLabelOrHandle(object))
            AddEquipment(information, object);
    });
    return information;
}

std::vector<Object*> GetHighlightedObjectsOperation::Execute(Project& project) {
    const DocumentReadTransactionLock lock(&project);
    std::vector<Object*> objects = Collect(project, VisitorFilter::Highlighted);
    // Removes labels and handles after the walk; the rest keep their order, as nothing is sorted
    // by stamp here.
    std::erase_if(objects, [](const Object* object) { return IsLabelOrHandle(*object); });
    return objects;
}

}  // namespace Model::Operations
