// What files hold of a static, and what is made of the meshes of older ones.

#include <algorithm>
#include <cmath>
#include <functional>

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Objects/Group.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"
#include "Model/Base/Scenery/Static.h"

namespace Model::Base {

using Core::IO::BlockTree;
using Core::Types::Ref;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;

namespace {

constexpr uint32_t firstVersionWithDrawingName = 230000007;
constexpr uint32_t firstVersionWithStaticLabels = 2020000016;
constexpr uint32_t firstVersionWithoutSpareMatrix = 2024000008;
// Before, an empty slot showed the colour of the mesh's block.
constexpr uint32_t firstVersionWithoutBlockColors = 2024000024;

// The mesh of the oldest files: an element for each triangle. Null when there is none.
Ref<BodyModel> ReadPolygons(ProjectDeserializationContext& context, const BlockTree& element) {
    BodyModelBuilder builder;
    for (const auto& child : element.GetChildren()) {
        Core::Types::Triangle triangle;
        if (child->GetName() != U"Polygon" ||
            !child->ReadData(context, U"V", triangle.corners, sizeof triangle.corners))
            continue;
        // The flags are optional: when they are missing the triangle is still added. The corners
        // are not, and a polygon without them is skipped.
        child->ReadUInt8(context, U"E", triangle.edgeFlags);
        // The file has no normal, so it is worked out from the corners just read.
        triangle.UpdateNormal();
        builder.AddTriangle(triangle);
    }
    return builder.Model->GetTriangleCount() > 0 ? builder.Finish() : nullptr;
}

std::unique_ptr<Material> ConvertBlock(ProjectDeserializationContext& context, Project* project,
                                       const BodyModel::PolygonBlockInfo& block) {
    return context.Materials.ConvertLegacyMaterial(project, block.Image, block.Color,
                                                   block.Roughness, block.Metallic);
}

float GetLargestScale(const Matrix4f& placement) {
    // The rows are the object's axes, so their lengths are its scale along each. A scale of (2, 3,
    // 1) gives 3.
    return std::max({placement.GetRow(0).GetLength(), placement.GetRow(1).GetLength(),
                     placement.GetRow(2).GetLength()});
}

// Each part costs an object, a material and a copy of all animations, and a file may have any
// number of blocks. A mesh with too many stays whole.
bool ShouldBeSplit(const BodyModel& model) {
    // A still mesh of 200 blocks becomes 200 parts, but one with a rig or animations stays whole,
    // since 200 is more than 128. A single block needs no group.
    constexpr uint32_t maxParts = 4096, maxAnimatedParts = 128;
    const uint32_t blocks = model.PolygonBlocks.GetCount();
    return blocks > 1 &&
           blocks <= (model.Rig || !model.Animations.empty() ? maxAnimatedParts : maxParts);
}

// Changes where an object that is being read stands in all scenes, wherever the file keeps that.
void ChangeAllStates(ProjectDeserializationContext& context, Object& object,
                     const std::function<void(Matrix4f& placement, bool& hidden)>& change) {
    // While a file is read, the placement may be in the object, in its scene states or in data the
    // context still holds. The function is called for each of these, so it must work from the
    // placement it is given and from values fixed beforehand.
    change(object.Transformation.Edit(), object.Hidden.Edit());
    for (Object::SceneState* state : object.SceneStates)
        change(state->Transformation.Edit(), state->Hidden.Edit());
    context.ForEachSceneData(object.Identifier,
                             [&](auto& state) { change(state.Transformation, state.Hidden); });
}

// Gives the heir the settings of an object that is being read and its states in all scenes.
void Inherit(ProjectDeserializationContext& context, Object& heir, const Object& source) {
    // Assigning the identity overwrites the identifier. The heir's own is put back before the
    // scene data is copied, as that is stored under the identifier and several heirs may come from
    // one source.
    const Uuid identifier = heir.Identifier;
    heir.Object::Assign(source, Object::AssignIdentity | Object::AssignSettings);
    heir.Identifier = identifier;
    context.CopySceneData(source.Identifier, identifier);
}

}  // namespace

bool Static::CanSerialize(const ProjectSerializationContext& context) const {
    const BodyModel* model = GetModel();
    if (!model)
        return false;
    // Skin weights, a rig or animations each demand a version that knows rigs. For other meshes
    // only tangents can rule out an older version.
    if (!model->SkinWeights.IsEmpty() || model->Rig || !model->Animations.empty())
        return context.Version >= firstVersionWithRigs;
    return context.Version >= firstVersionWithTangents || model->Tangents.IsEmpty();
}

void Static::VisitRecord(RecordVisitor& record) {
    // Writing, copying and reading all run through this method, so the order of the visits is the
    // layout of the file. A new field needs a version test, or older files would be read out of
    // step.
    record.VisitObject(*this);
    record.Visit(DrawingUnit, U"DrawingUnit");
    if (record.Has(firstVersionWithDrawingName))
        record.Visit(DrawingName);
    record.Visit(DrawingBlockName, U"DrawingBlock");
    Matrix4f unused;
    // Files before this version have a matrix here. It is read and dropped, or written with its
    // default value, so that what follows stays in its place.
    if (!record.Has(firstVersionWithoutSpareMatrix))
        record.Visit(unused);
    if (record.IsTagged())
        return ReadTaggedBody(record);
    if (record.IsWriting()) {
        // Relies on there being a mesh, so CanSerialize, which refuses a static without one, has
        // to be asked before writing.
        Body->Model.Get()->Write(record.GetWriting(), record.GetWriter());
    } else if (record.IsCopying()) {
        // The mesh is copied to the project of this object, which may differ from that of the
        // source.
        Body->Model.Edit() =
            StoredBodyModel::CopyToProject(record.GetSource(Body)->Model, GetProject());
        // A copy does not go through FinishReading, which sets the scale of a static read from a
        // file.
        Body->Scale.Edit() = DrawingUnit;
    } else {
        Body->Model.Edit() =
            StoredBodyModel::Read(record.GetReading(), record.GetReader(), GetProject());
    }
    record.VisitMaterial(MaterialSlot);
    if (record.Has(firstVersionWithRigs)) {
        record.Visit(Animation);
        record.Visit(AnimationSpeed);
    }
    if (record.Has(firstVersionWithStaticLabels))
        record.VisitPart(Annotation);
}

void Static::ReadTaggedBody(RecordVisitor& record) {
    ProjectDeserializationContext& context = record.GetReading();
    const BlockTree& element = record.GetElement();
    // The material comes before the transparency, because the conversion below starts from the
    // material in the slot.
    record.VisitMaterial(MaterialSlot, U"Material");
    // Stays at zero, and so changes nothing, when the file is newer or does not have the value.
    float transparency = 0;
    if (context.Version < firstVersionWithTransparentMaterials)
        record.Visit(transparency, U"Transparency");
    if (transparency > 0)
        MaterialSlot.Material.Set(
            context.Materials.ConvertMaterial(GetProject(), MaterialSlot.Material.Get(),
                                              {255, 255, 255}, transparency),
            false);
    auto& model = Body->Model.Edit();
    model =
        StoredBodyModel::ReadBlockTree(context, element, GetProject(), U"Body", U"BodyModelHash");
    // Only when there is no stored mesh are the single triangles of the oldest files gathered.
    if (!model)
        model = StoredBodyModel::FindOrCreate(ReadPolygons(context, element), GetProject());
}

std::unique_ptr<Object> Static::Deserialize(ProjectDeserializationContext& context,
                                            Core::IO::StreamReader& reader, Project* project) {
    auto object = std::make_unique<Static>(project);
    RecordVisitor record(context, reader);
    object->VisitRecord(record);
    // A failure of the reader is handed to the context, which is all that FinishReading looks at.
    context.HasFailedWith(reader);
    return FinishReading(context, std::move(object));
}

std::unique_ptr<Object> Static::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                     const BlockTree& element, Project* project) {
    if (element.GetName() != U"Static")
        return nullptr;
    auto object = std::make_unique<Static>(project);
    RecordVisitor record(context, element);
    object->VisitRecord(record);
    return FinishReading(context, std::move(object));
}

std::unique_ptr<Object> Static::FinishReading(ProjectDeserializationContext& context,
                                              std::unique_ptr<Static> object) {
    // An error that is already there is kept, as it tells more than the missing mesh that came of
    // it.
    if (!object->GetModel() && !context.HasFailed())
        context.SetError(U"Model missing.");
    if (context.HasFailed())
        return nullptr;
    // Comes before the split, because the parts take over both the unit and the placements without
    // scale.
    object->FoldScaleIntoUnit(context);
    // Edit bypasses NotifyPropertyChanged, which would otherwise pass the unit on to the body.
    object->Body->Scale.Edit() = object->DrawingUnit;
    const auto& blocks = object->GetModel()->PolygonBlocks;
    if (ShouldBeSplit(*object->GetModel()))
        return object->SplitIntoGroup(context);
    auto& material = object->MaterialSlot.Material;
    // Only the first block counts here, for a mesh that stays whole has one material. In newer
    // files an empty slot stays empty.
    if (context.Version < firstVersionWithoutBlockColors && !blocks.IsEmpty() && !material)
        material.Set(ConvertBlock(context, object->GetProject(), blocks[0]), false);
    return object;
}

void Static::FoldScaleIntoUnit(ProjectDeserializationContext& context) {
    if (!GetSceneTransformation().HasScale())
        return;
    // Taken before any placement is changed, since the loop below also strips the one it is
    // measured from. With a unit of 0.01 and a scale of 2 the unit becomes 0.02. A scene that
    // shows the object at 3 keeps 3 / 2 = 1.5, and one at 2 keeps no scale.
    const float scale = GetLargestScale(GetSceneTransformation());
    const float unit = DrawingUnit * scale;
    // If the product overflows, the unit stays as it was read.
    if (std::isfinite(unit))
        DrawingUnit.Edit() = unit;
    // The unit serves all scenes. Those that show another size keep what it differs by.
    ChangeAllStates(context, *this, [&](Matrix4f& placement, bool&) {
        const float rest = GetLargestScale(placement) / scale;
        const Matrix4f resized = Matrix4f::FromScale(rest, rest, rest);
        placement = placement.WithoutScale();
        if (resized.HasScale()) {
            // Multiplied in front, so that the object is resized about its own origin before it is
            // turned and moved.
            placement.PreMultiply(resized);
            // A scale of zero or a broken number in the file can make the placement unusable.
            placement.ResetIfInvalid();
        }
    });
}

std::unique_ptr<Static> Static::ExtractBlock(ProjectDeserializationContext& context,
                                             uint32_t index) const {
    Project* const project = GetProject();
    auto part = std::make_unique<Static>(project);
    // Gives the part the static's placement and hidden state in all scenes under an identifier of
    // its own.
    Inherit(context, *part, *this);
    part->Unit.Edit() = {};  // the group has the label
    // Set and not edited like the others, so that the change reaches NotifyPropertyChanged and
    // with it the scale of the part's body.
    part->DrawingUnit.SetWithoutUndo(DrawingUnit);
    part->DrawingName.Edit() = DrawingName;
    part->DrawingBlockName.Edit() = DrawingBlockName;
    part->Animation.Edit() = Animation;
    part->AnimationSpeed.Edit() = AnimationSpeed;
    // A material of the static covers all its blocks. Only without one does each part get a
    // material made from its own block.
    if (MaterialSlot.Material)
        part->MaterialSlot.Assign(MaterialSlot);
    else
        part->MaterialSlot.Material.Set(
            ConvertBlock(context, project, GetModel()->PolygonBlocks[index]), false);
    part->Body->Model.Edit() =
        StoredBodyModel::FindOrCreate(GetModel()->ExtractPolygonBlock(index), project);
    return part;
}

std::unique_ptr<Group> Static::SplitIntoGroup(ProjectDeserializationContext& context) const {
    auto group = std::make_unique<Group>(GetProject());
    // The group starts out with the same placements as its members. They are moved to the pivot
    // only at the end, when the members exist and can be measured.
    Inherit(context, *group, *this);
    group->PendingMotionFixture = PendingMotionFixture;
    group->DrawingName.Edit() = DrawingName;
    group->DrawingBlockName.Edit() = DrawingBlockName;
    group->Annotation->Assign(*Annotation.Get(), AssignSettings);
    const auto& blocks = GetModel()->PolygonBlocks;
    for (uint32_t index = 0; index < blocks.GetCount(); ++index) {
        // Triangle counts of 0, 12, 0 and 5 give members for the blocks 0, 1 and 3.
        if (index == 0 || blocks[index].TriangleCount)  // the first one gets the lines
            group->Members.AddWithoutUndo(ExtractBlock(context, index));
    }

    // The pivot lies in the middle, and keeps its place among the members in every scene: they
    // follow it when they are moved.
    const auto box = group->GetMembersExtent();
    Matrix4f toObject = GetSceneTransformation();
    // Without a measurable extent, or with a placement that cannot be inverted, the pivot changes
    // nothing and the group stands where the static stood.
    const bool hasMiddle = box.valid && toObject.Invert();
    const Matrix4f pivot =
        hasMiddle ? Matrix4f::FromTranslation((box.minimum + box.maximum) * 0.5f) * toObject
                  : Matrix4f();
    ChangeAllStates(context, *group, [&](Matrix4f& placement, bool& hidden) {
        // If the static stands at (10, 0, 0) and the middle is at (12, 1, 0), the pivot is a shift
        // by (2, 1, 0). In a scene that has the static at (20, 0, 0) the group then stands at (22,
        // 1, 0).
        placement.PreMultiply(pivot);
        placement.ResetIfInvalid();
        hidden = false;  // the members know
    });
    return group;
}

}  // namespace Model::Base
