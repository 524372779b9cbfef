/*
 * Moves the label from the object's origin to the centre of the mesh's bounding sphere, in
 * whichever scene is asked for.
 */
#include "Model/Base/Scenery/StaticAnnotation.h"

#include "Model/Base/Bodies/BodyModel.h"
#include "Model/Base/Scenery/Static.h"

namespace Model::Base {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

StaticAnnotation::StaticAnnotation(Static& owner)
    : Annotation(NodeType::StaticAnnotation, owner, Layout()) {}

Matrix4f StaticAnnotation::GetLabelOrientation(ViewClass view, const Scene* scene) const {
    const auto& owner = static_cast<const Static&>(Owner);
    const BodyModel* model = owner.GetModel();
    // The centre is in units of the mesh and needs the body's scale. Without a mesh the shift is
    // zero.
    const Vector3f centre = model ? model->BoundingSphereCenter * owner.Body->Scale : Vector3f();
    // The centre is transformed as a vector, which turns it without adding the object's position.
    return Annotation::GetLabelOrientation(view, scene) *
           Matrix4f::FromTranslation(owner.GetSceneTransformation(scene).TransformVector(centre));
}

}  // namespace Model::Base
