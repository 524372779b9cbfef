/*
 * Reworks the meshes of selected statics and adds handles to measures. The two mesh operations
 * differ only in the function that they give to RebuildSelectedStatics, which finds the statics,
 * calls it once for each mesh and unit, and puts the result in place. A mesh is not edited where
 * it is, since others may share it: the builder works on a copy. The split changes its measures
 * directly.
 */
#include "Model/Operations/GeometryOperations.h"

#include <algorithm>
#include <map>
#include <memory>
#include <utility>

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Drafting/Measure.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Operations/Walk.h"

namespace Model::Operations {

using namespace Base;
using Core::Types::Ref;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr float pipeDiameter = 0.05f;  // metres
constexpr uint32_t pipeSides = 8;
constexpr float longestSplitStep = 0.3f;  // metres from the selected handle to the new one

// `build` makes a new mesh of an old one in its drawing unit, or null to keep it. It is asked once
// for the statics that share both.
template <typename Build>
void RebuildSelectedStatics(Project& project, Build build) {
    const DocumentWriteTransactionLock lock(&project);
    // The unit is part of the key because a size in metres comes out differently in each.
    std::map<std::pair<const BodyModel*, float>, Ref<StoredBodyModel>> built;
    ForEach<Static>(project, VisitorFilter::Selected, [&](Static& object) {
        const BodyModel* const model = object.GetModel();
        if (!model)
            return;
        // What decides is whether the entry is new, not whether it is null, so a mesh that was
        // left as it is does not get built again for the next static.
        const auto [entry, isNew] = built.try_emplace({model, object.DrawingUnit});
        Ref<StoredBodyModel>& stored = entry->second;
        if (isNew)
            stored = StoredBodyModel::FindOrCreate(build(*model, object.DrawingUnit), &project);
        // A static that already has the resulting mesh is left alone, which spares an undo record.
        if (stored && stored->Model.Get() != model)
            object.Body->Model.Set(stored, true);
    });
}

// On the way to the next handle, or straight on behind the last.
Vector3f GetSplitPosition(const Measure& measure, uint32_t index) {
    // Needs two handles or more, as the unsigned subtraction would wrap around. With three, index
    // 2 gives min(2, 1) = 1, so the last segment sets the direction behind the last handle.
    const uint32_t segment = std::min(index, measure.Handles.GetCount() - 2);
    const Vector3f along =
        measure.Handles[segment + 1]->GetPosition() - measure.Handles[segment]->GetPosition();
    // At most half the segment, to stay short of the next handle: 0.4 m gives a step of 0.2 m, and
    // 2 m gives 0.3 m.
    const float step = std::min(along.GetLength() / 2, longestSplitStep);
    return measure.Handles[index]->GetPosition() + along.Normalized() * step;
}

void Split(Measure& measure, MeasureHandle& selected) {
    const uint32_t index = measure.Handles.IndexOf(&selected);
    // Worked out before the insertion, which changes the neighbours that it is based on.
    const Matrix4f placement = Matrix4f::FromTranslation(GetSplitPosition(measure, index));
    selected.SetSelected(false, false);

    auto made = std::make_unique<MeasureHandle>(measure);
    made->Transformation.SetWithoutUndo(placement);
    MeasureHandle& handle = *measure.Handles.InsertAt(std::move(made), index + 1);
    // Only within its measure does it know about scenes.
    handle.SetSceneTransformation(placement, false);
    // The index is held to the end of the list: with three handles and two labels, a split at the
    // last handle gives min(3, 2) = 2.
    measure.SegmentLabels.InsertAt(std::make_unique<MeasureAnnotation>(measure),
                                   std::min(index + 1, measure.SegmentLabels.GetCount()));
    handle.SetSelected(true, false);
}

}  // namespace

void EdgeRefineOperation::Execute(Project& project) {
    RebuildSelectedStatics(project, [&](const BodyModel& model, float /*unit*/) {
        BodyModelBuilder builder(model.CreateCopy(&project));
        builder.DetectEdges();
        return builder.Finish();
    });
}

void ConvertLinesToPipesOperation::Execute(Project& project) {
    RebuildSelectedStatics(project, [&](const BodyModel& model, float unit) -> Ref<BodyModel> {
        if (model.Lines.IsEmpty())  // the copy would lose its rig for nothing
            return nullptr;
        BodyModelBuilder builder(model.CreateGeometryCopy(&project));
        for (const BodyModel::Line& line : model.Lines) {
            // Line ends are in drawing units, so the diameter is converted: at 0.001 m per unit,
            // 0.05 m becomes 50.
            builder.AddCylinder({.from = line.Start,
                                 .to = line.End,
                                 .fromDiameter = pipeDiameter / unit,
                                 .toDiameter = pipeDiameter / unit,
                                 .noFromCap = true,
                                 .noToCap = true,
                                 .segments = pipeSides});
        }
        return builder.Finish();
    });
}

void SplitOperation::Execute(Project& project) {
    const DocumentWriteTransactionLock lock(&project);
    const auto isSelected = [](const MeasureHandle* handle) { return handle->Selected.Get(); };
    // Collected into a list first, so that the walk is over before handles are inserted.
    for (Measure* measure : Collect<Measure>(project, VisitorFilter::All)) {
        // With no selected handle or several, the measure stays as it is. The count of one also
        // ensures that find_if has a handle to return.
        if (measure->IsChain() && std::ranges::count_if(measure->Handles, isSelected) == 1)
            Split(*measure, **std::ranges::find_if(measure->Handles, isSelected));
    }
}

}  // namespace Model::Operations
