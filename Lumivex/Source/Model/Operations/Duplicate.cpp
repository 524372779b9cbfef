/*
 * Makes a series of copies of the selected top-level objects and hands the selection on to them.
 * Each copy is placed from the originals by a matrix of its own, not from the copy before it.
 */
#include "Model/Operations/Duplicate.h"

#include <vector>

#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/CloneSelectionOperation.h"

namespace Model::Base::Selection {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr float radiansPerDegree = 0.017453294f;

}  // namespace

Matrix4f GetDuplicateMatrix(const Vector3f& offset, const Vector3f& rotation,
                            const Vector3f& pivot) {
    if (rotation == Vector3f())  // spares the positions the rounding of the way to the pivot
        return Matrix4f::FromTranslation(offset);
    Matrix4f turn;
    turn.SetEulerRotation(Vector3f{rotation.x, -rotation.y, -rotation.z} * radiansPerDegree);
    // Applied from left to right. With the pivot at x = 1, an offset of 2 and a half turn about z,
    // a point at x = 3 goes to 2, then -2, then 1.
    return Matrix4f::FromTranslation(-pivot) * turn * Matrix4f::FromTranslation(pivot + offset);
}

void Duplicate(Project& project, const Vector3f& offset, const Vector3f& rotation,
               const Vector3f& pivot, uint32_t count) {
    namespace Clone = Operations::CloneSelectionOperation;
    // Gathered beforehand, as the copies join project.Objects and are selected too.
    std::vector<Object*> originals;
    for (Object* object : project.Objects) {
        if (!object->Selected)
            continue;
        originals.push_back(object);
        SetVisitor(false, true).WalkNode(*object);
    }
    for (uint32_t copyNumber = 1; copyNumber <= count; ++copyNumber) {
        // Multiplied rather than added up, so rounding does not build up from copy to copy.
        const auto k = static_cast<float>(copyNumber);
        Clone::Execute(originals, &project, project, Clone::LayerMode::None,
                       Clone::SelectionMode::Select,
                       GetDuplicateMatrix(offset * k, rotation * k, pivot));
    }
}

}  // namespace Model::Base::Selection
