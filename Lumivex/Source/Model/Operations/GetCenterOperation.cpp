/*
 * Averages the scene positions of an object and its parts, with a local visitor that sums and
 * counts them. Each visited object weighs the same, whatever its size.
 */
#include "Model/Operations/GetCenterOperation.h"

#include <cstdint>

#include "Model/Base/Objects/Object.h"
#include "Model/Base/Objects/ProjectVisitor.h"

namespace Model::Operations {

using Core::Types::Composite::Vector3f;

std::optional<Vector3f> GetCenterOperation::Execute(Base::Object& object) {
    struct : Base::ProjectVisitor {
        void VisitObject(Base::Object& visited) override {
            sum += visited.GetSceneTransformation().GetTranslation();
            ++count;
        }
        Vector3f sum;
        uint32_t count = 0;
    } visitor;
    object.AcceptVisitor(visitor);
    // Also keeps the division below from meeting a zero.
    if (visitor.count == 0)
        return std::nullopt;
    return visitor.sum * (1.0f / static_cast<float>(visitor.count));
}

}  // namespace Model::Operations
