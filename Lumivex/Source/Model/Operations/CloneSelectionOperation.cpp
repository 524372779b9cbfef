/*
 * Copies objects within a project or into another one, along with what they refer to. Execute
 * keeps a fixed order: layers, then the items that ReferencedItemCloner lists in the target, then
 * the copies themselves, and last the links to motion fixtures. Things are matched by identifier
 * throughout, so what the target already lists is not added again, and a copy finds its way back
 * to its original by CopiedFrom.
 */
#include "Model/Operations/CloneSelectionOperation.h"

#include <map>
#include <memory>
#include <unordered_set>

#include "Model/Base/Bodies/Material.h"
#include "Model/Base/Drafting/PlotSymbol.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Media/TextureGenerator.h"
#include "Model/Base/Objects/Marking.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Optics/FrameList.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/TransformOperation.h"
#include "Model/Operations/Walk.h"

namespace Model::Operations::CloneSelectionOperation {

using namespace Base;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;

namespace {

// OfSelection goes by what is selected in the source, not by the objects that Execute was given.
void CloneLayers(Project& source, Project& target, LayerMode mode) {
    std::unordered_set<const Layer*> ofSelection;
    ForEach(source, VisitorFilter::Selected,
            [&](const Object& object) { ofSelection.insert(object.Layer.Get()); });
    for (Layer* layer : source.Layers) {
        const bool isWanted = mode == LayerMode::All || ofSelection.contains(layer);
        if (isWanted && !target.Layers.FindByIdentifier(layer->Identifier)) {
            FilterSet::IncludeInFlaggedSets(target.LayerSets,
                                            *target.Layers.Add(layer->Clone(&target, true)));
        }
    }
}

// Lists in the target what objects use, under the same identifiers.
class ReferencedItemCloner final : public ProjectVisitor {
public:
    ReferencedItemCloner(const Project* source, Project& target) : source(source), target(target) {}

    // Unlike the kinds below, a material is listed even if the source does not list it. Its
    // generator goes in first, as a copy looks for its generators when it is made.
    void VisitMaterial(Material& material) override {
        if (target.Materials.FindByIdentifier(material.Identifier))
            return;
        const TextureGenerator* generator = material.TextureGenerator.Get();
        if (generator && !target.TextureGenerators.FindByIdentifier(generator->Identifier))
            target.TextureGenerators.Add(generator->Clone(&target, false));
        target.Materials.Add(material.Clone(&target, false));
    }
    void VisitGobo(Gobo& gobo) override { CloneIfListed(&Project::Gobos, gobo); }
    void VisitFrameList(FrameList& list) override { CloneIfListed(&Project::FrameLists, list); }
    void VisitPlotSymbol(PlotSymbol& symbol) override {
        CloneIfListed(&Project::PlotSymbols, symbol);
    }

private:
    // What came with a fixture, and the source does not list, stays within the fixture.
    template <typename Item>
    void CloneIfListed(DocumentNodeList<Item> Project::*list, const Item& item) {
        // Without a source nothing is listed. If source and target are the same project the two
        // tests exclude each other, so nothing is added either.
        if (source && (source->*list).FindByIdentifier(item.Identifier) &&
            !(target.*list).FindByIdentifier(item.Identifier))
            (target.*list).Add(item.Clone(&target));
    }

    const Project* const source;
    Project& target;
};

// Three passes tied together by identifiers: from each original fixture to its copy, from each
// carried original to the copy of its carrier, and from there to the copy of what is carried. If
// fixture F carries lamp L and both are copied, the copy of L ends up on the copy of F. If only L
// is copied, its link stays as Clone left it.
void FollowCopiedMotionFixtures(std::span<Object* const> originals,
                                std::span<Object* const> copies) {
    std::map<Uuid, MotionFixture*> copyOfFixture;
    for (Object* copy : copies) {
        ForEach<MotionFixture>(*copy, VisitorFilter::All, [&](MotionFixture& fixture) {
            // The first copy of a fixture counts, as emplace keeps an entry that is there.
            copyOfFixture.emplace(fixture.CopiedFrom, &fixture);
        });
    }
    std::map<Uuid, MotionFixture*> newCarrier;  // by the original that is carried
    for (Object* original : originals) {
        ForEach(*original, VisitorFilter::All, [&](const Object& object) {
            if (object.MotionFixture && copyOfFixture.contains(object.MotionFixture->Identifier))
                newCarrier[object.Identifier] = copyOfFixture[object.MotionFixture->Identifier];
        });
    }
    for (Object* copy : copies) {
        ForEach(*copy, VisitorFilter::All, [&](Object& object) {
            // Recorded, as undo cuts the link when it takes the fixture away.
            if (const auto found = newCarrier.find(object.CopiedFrom); found != newCarrier.end())
                object.MotionFixture.Set(found->second, true);
        });
    }
}

}  // namespace

std::vector<Object*> Execute(std::span<Object* const> objects, Project* source, Project& target,
                             LayerMode layerMode, SelectionMode selectionMode,
                             const Matrix4f& matrix) {
    const DocumentWriteTransactionLock lock(&target);
    const DocumentReadTransactionLock sourceLock(source);
    // A copy looks for its layer and its generators as it is made.
    if (source && layerMode != LayerMode::None)
        CloneLayers(*source, target, layerMode);
    // Goes through all the objects before the first is cloned, so each copy finds the listed items
    // in the target.
    ReferencedItemCloner cloner(source, target);
    for (Object* object : objects)
        object->AcceptVisitor(cloner);

    // May end up shorter than `objects`, as what yields no clone is skipped. Do not pair the two
    // by index.
    std::vector<Object*> copies;
    for (const Object* object : objects) {
        std::unique_ptr<Object> made = object->Clone(&target);
        if (!made)
            continue;
        // Moved while the target does not own it yet, so there is nothing to record: undoing the
        // addition takes the whole copy away. The filter is All because the selection is only set
        // further down.
        if (matrix != Matrix4f()) {
            TransformOperation::ExecuteOn(*made, matrix,
                                          {.Filter = VisitorFilter::All, .RecordUndo = false});
        }
        Object& copy = *copies.emplace_back(target.Objects.Add(std::move(made)));
        if (selectionMode == SelectionMode::Select)
            Selection::Select(copy);
        else if (selectionMode == SelectionMode::Mark)
            Marking::SetVisitor(true, true).WalkNode(copy);
    }
    // Has to wait for the last copy, as a carrier may come after what it carries.
    FollowCopiedMotionFixtures(objects, copies);
    return copies;
}

}  // namespace Model::Operations::CloneSelectionOperation
