/*
 * Builds, copies, stores and loads the visible body of a fixture part. The constructor either
 * takes over a stored mesh or has one generated from the housing, and then derives the two
 * attachment points from whichever it used. Both ways of loading first gather the housing and the
 * optional mesh and construct the body at the end, so that damaged data never yields a half-made
 * one. One field list serves writing and reading alike, which keeps the formats in step.
 */
#include "Model/Base/Lighting/LightingFixtureBody.h"

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Core::Types::Ref;

namespace {

// The visitor decides whether the fields are read or written. In a stream their order is the
// layout, so moving or inserting one makes existing data unreadable. The names identify them in a
// block tree.
void VisitHousing(RecordVisitor&& fields, Housing& housing) {
    fields.Visit(housing.BodyModel, U"BodyModel");
    fields.Visit(housing.BodyColor, U"BodyColor");
    fields.Visit(housing.BodyWidth, U"BodyWidth");
    fields.Visit(housing.BodyHeight, U"BodyHeight");
    fields.Visit(housing.BodyLength, U"BodyLength");
    fields.Visit(housing.BodyApertureWidth, U"BodyApertureWidth");
}

}  // namespace

LightingFixtureBody::LightingFixtureBody(Project* project, const Base::Housing& housing,
                                         const Ref<StoredBodyModel>& storedModel)
    : Body(project), Housing(housing), HasStoredModel(storedModel) {
    if (storedModel)
        Model.Edit() = storedModel;
    else
        BuildBodyModel();
    // Has to follow the choice of the model, since the points of a stored mesh come from its
    // bounding box.
    UpdateBodyPoints();
}

void LightingFixtureBody::BuildBodyModel() {
    // Equal housings share a mesh through this key, so whatever changes the shape that AddTo
    // produces must change the key as well.
    Build(Housing.GetKey(), [&](BodyModelBuilder& builder) { Housing.AddTo(builder); });
}

void LightingFixtureBody::UpdateBodyPoints() {
    if (HasStoredModel) {
        // A stored mesh is taken to point down the y axis: a box from y = -0.4 to 0.1 puts the
        // aperture at -0.4 and the second point at 0.1, both at x = z = 0.
        const Core::Types::BoundingBox box = GetBoundingBox({});
        aperturePoint = {0, box.minimum.y, 0};
        secondPoint = {0, box.maximum.y, 0};
    } else {
        aperturePoint = Housing.GetAperturePoint();
        secondPoint = Housing.GetSecondPoint();
    }
}

std::unique_ptr<LightingFixtureBody> LightingFixtureBody::Clone(Project* target) const {
    // A stored mesh belongs to a project and must be copied into the target. A generated one is
    // left out here, because the constructor builds it again from the housing.
    return std::make_unique<LightingFixtureBody>(
        target, Housing, HasStoredModel ? StoredBodyModel::CopyToProject(Model, target) : nullptr);
}

void LightingFixtureBody::Serialize(ProjectSerializationContext& context,
                                    Core::IO::StreamWriter& writer) const {
    // The shared visitor needs a housing that it may change, and the member is const, hence the
    // copy.
    Base::Housing housing = Housing;
    VisitHousing(RecordVisitor(context, writer), housing);
    // This byte tells Deserialize whether a mesh follows. It must be written even when there is
    // none.
    writer.WriteUInt8(HasStoredModel);
    if (HasStoredModel)
        Model.Get()->Write(context, writer);
}

std::unique_ptr<LightingFixtureBody> LightingFixtureBody::Deserialize(
    ProjectDeserializationContext& context, Core::IO::StreamReader& reader, Project* project,
    const Vector3f& origin, ConnectorLocation connector) {
    // The origin and the connector aren't among the stored fields, so the caller has to supply
    // them again.
    Base::Housing housing{origin, connector};
    VisitHousing(RecordVisitor(context, reader), housing);
    const Ref<StoredBodyModel> model =
        reader.ReadUInt8() != 0 ? StoredBodyModel::Read(context, reader, project) : nullptr;
    // Checked before the constructor runs, which would otherwise generate a mesh from a housing
    // that was read only in part.
    if (context.HasFailedWith(reader))
        return nullptr;
    return std::make_unique<LightingFixtureBody>(project, housing, model);
}

std::unique_ptr<LightingFixtureBody> LightingFixtureBody::DeserializeBlockTree(
    ProjectDeserializationContext& context, const Core::IO::BlockTree& element,
    const Core::Types::String& name, Project* project, const Vector3f& origin,
    ConnectorLocation connector) {
    // Another name is no damage: the context isn't marked as failed here, so the caller can tell
    // the two null results apart.
    if (element.GetName() != name)
        return nullptr;
    Base::Housing housing{origin, connector};
    VisitHousing(RecordVisitor(context, element), housing);
    const Ref<StoredBodyModel> model = StoredBodyModel::ReadBlockTree(
        context, element, project, U"BodyGeometry", U"BodyGeometryHash");
    if (context.HasFailed())
        return nullptr;
    return std::make_unique<LightingFixtureBody>(project, housing, model);
}

}  // namespace Model::Base
