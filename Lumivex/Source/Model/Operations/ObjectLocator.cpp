/*
 * Searches for the nearest truss chord in two stages: bounding spheres, listed at the first search
 * and then reused, rule out distant trusses, and the exact distance to the chords decides among
 * the rest. For an object in a group it looks among trusses with the same parent, then repeats the
 * search for the parent itself, level by level. The list holds plain pointers, so the trusses must
 * outlive the locator's use.
 */
#include "Model/Operations/ObjectLocator.h"

#include <algorithm>

#include "Model/Base/Bodies/BodyModel.h"
#include "Model/Base/Drafting/Measure.h"
#include "Model/Base/Drafting/Symbol.h"
#include "Model/Base/Scenery/Truss.h"
#include "Model/Operations/Walk.h"
#include "Model/Wizards/Wizard.h"

namespace Model::Operations {

using namespace Base;
using Core::Types::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

// The least search distance, so that small objects still find a truss a little way off.
constexpr float shortestReach = 0.5f;  // metres
constexpr uint32_t otherLocatedSymbolType = 22003;

}  // namespace

bool ObjectLocator::IsLocated(const Object& object) {
    switch (object.Kind) {
        case ObjectKind::Fixture:
            return object.GetType() == NodeType::LightingFixture ||
                   object.GetType() == NodeType::LightingShape;
        case ObjectKind::Measure:
            return static_cast<const Measure&>(object).Type == Measure::Types::Cable;
        case ObjectKind::Symbol: {
            const PlotSymbol* symbol = static_cast<const Symbol&>(object).PlotSymbol.Get();
            return symbol && (symbol->Type == PlotSymbol::riggingPointType ||
                              symbol->Type == otherLocatedSymbolType);
        }
        case ObjectKind::Wizard:
            return static_cast<const Wizards::Wizard&>(object).WizardKind ==
                   Wizards::Wizard::Kinds::Panel;
        default:
            return object.Kind == ObjectKind::ReportItem;
    }
}

const std::vector<ObjectLocator::Candidate>& ObjectLocator::GetCandidates() {
    if (candidates)
        return *candidates;
    candidates.emplace();
    ForEach<Truss>(project, VisitorFilter::All, [&](const Truss& truss) {
        // Trusses without a model are left out, which lets FindClosestTruss use the model
        // unchecked.
        if (!truss.Body->Model.Get())
            return;
        const BodyModel& model = *truss.Body->Model.Get()->Model;
        const Matrix4f& placement = truss.GetSceneTransformation();
        // The longest row is the largest scale along an axis, so the sphere still encloses a truss
        // stretched along one: rows of length 1, 2 and 1 double the radius.
        const float scale =
            std::max({placement.GetRow(0).GetLength(), placement.GetRow(1).GetLength(),
                      placement.GetRow(2).GetLength()});
        candidates->push_back({&truss, placement.TransformPoint(model.BoundingSphereCenter),
                               model.BoundingSphereRadius * scale});
    });
    return *candidates;
}

template <typename Counts>
const Truss* ObjectLocator::FindClosestTruss(const Object& object, Counts counts) {
    const BoundingBox box = object.GetExtent({});
    const Vector3f point = object.Kind == ObjectKind::Measure && box.valid
                               ? (box.minimum + box.maximum) * 0.5f
                               : object.GetSceneTransformation().GetTranslation();
    float reach = std::max((box.maximum - box.minimum).GetLength(), shortestReach);
    const Truss* closest = nullptr;
    for (const auto& [truss, centre, radius] : GetCandidates()) {
        const Vector3f offset = centre - point;
        // Squares are compared to spare a root: with a reach of 0.5 and a radius of 2, a centre 3
        // away gives 9 > 6.25 and is skipped.
        if (offset.Dot(offset) > (reach + radius) * (reach + radius) || !counts(*truss))
            continue;
        const Matrix4f& placement = truss->GetSceneTransformation();
        for (const BodyModel::SnapEdge& chord : truss->Body->Model.Get()->Model->SnapEdges) {
            const Vector3f nearest = point.NearestPointOnSegment(
                placement.TransformPoint(chord.Start), placement.TransformPoint(chord.End));
            if (const float distance = (nearest - point).GetLength(); distance <= reach) {
                // A hit shortens the reach, so later chords must come at least as close; of two at
                // the same distance the later wins.
                reach = distance;
                closest = truss;
            }
        }
    }
    return closest;
}

const Truss* ObjectLocator::GetClosestTruss(const Object& object) {
    if (!IsInGroup(object)) {
        // The object can be a group handed up by the recursion below, whose own trusses must not
        // count.
        return FindClosestTruss(object,
                                [&](const Truss& truss) { return !truss.IsDescendantOf(&object); });
    }
    const DocumentNode* const parent = object.GetParent();
    const Truss* const sibling =
        FindClosestTruss(object, [&](const Truss& truss) { return truss.GetParent() == parent; });
    return sibling ? sibling : GetClosestTruss(static_cast<const Object&>(*parent));
}

}  // namespace Model::Operations
