/*
 * Moves objects by a matrix, or takes their adjustments in a plot back. The walk picks the matrix
 * for each object: outside a group the caller's own with the caller's mode, inside a group one
 * matrix worked out on entering the outermost group, so that its members keep their places to each
 * other.
 */
#include "Model/Operations/TransformOperation.h"

#include "Model/Base/Drafting/Annotation.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/GetCenterOperation.h"
#include "Model/Operations/Walk.h"

namespace Model::Operations {

using namespace Base;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

class TransformVisitor final : public Visitor {
public:
    TransformVisitor(const Matrix4f& matrix, const TransformOperation::Options& options)
        : Visitor(options.Filter), matrix(matrix), options(options) {}

    bool Accepts(Object& object) override {
        // Done on the way into the group, before its members move, because the centre is taken
        // from where they still are. A nested group is met at a greater depth and keeps the matrix
        // of the outer one.
        if (object.Kind == ObjectKind::Group && GroupDepth == 0)
            groupMatrix = GetGroupMatrix(object);
        return Visitor::Accepts(object);
    }

    void Visit(Object& object) override {
        if (GroupDepth > 0 && !IsLabelMovedAlone(object))
            object.Transform(options.Target, groupMatrix, TransformationMode::World,
                             options.RecordUndo);
        else
            object.Transform(options.Target, matrix, options.Mode, options.RecordUndo);
    }

private:
    // True for a label whose owner does not match the filter of this walk. Such a label is moved
    // by the caller's matrix and mode even inside a group.
    bool IsLabelMovedAlone(const Object& object) const {
        const auto* label = As<Annotation>(object);
        return label && !label->Owner.Matches(WalkFilter);
    }

    Matrix4f GetGroupMatrix(Object& group) const {
        if (options.Mode == TransformationMode::World)
            return matrix;
        // A group without a centre uses the origin.
        const Vector3f centre = GetCenterOperation::Execute(group).value_or(Vector3f());
        // The group is shifted as far as its centre would move, without turning or scaling. A
        // matrix that doubles lengths takes a centre at x = 2 to 4, so all members move by 2.
        if (options.Mode == TransformationMode::Position)
            return Matrix4f::FromTranslation(matrix.TransformPoint(centre) - centre);
        // Applied from left to right: centre to the origin, the matrix, and back. For a half turn
        // about z and a centre at x = 2, a point at x = 3 goes to 1, -1 and then 1.
        return Matrix4f::FromTranslation(-centre) * matrix * Matrix4f::FromTranslation(centre);
    }

    const Matrix4f matrix;
    const TransformOperation::Options options;
    Matrix4f groupMatrix;  // for all within the outermost group that the walk is in
};

}  // namespace

void TransformOperation::Execute(Project& project, const Matrix4f& matrix, const Options& options) {
    const DocumentWriteTransactionLock lock(&project);
    TransformVisitor(matrix, options).Walk(project);
}

void TransformOperation::ExecuteOn(Object& object, const Matrix4f& matrix, const Options& options) {
    const DocumentWriteTransactionLock lock(object.GetDocument());
    TransformVisitor(matrix, options).WalkNode(object);
}

void ResetTransformationOperation::Execute(Project& project, TransformationTarget plot) {
    const DocumentWriteTransactionLock lock(&project);
    // Walks all objects and not just the selected, as an accessory that is not selected itself
    // would otherwise never be reached.
    ForEach(project, VisitorFilter::All, [&](Object& object) {
        // An accessory has moved with its host, selected or not, and so it returns.
        const auto* lamp = As<LightingFixture>(object);
        if (object.Selected || (lamp && lamp->Host && lamp->Host->Selected))
            object.ResetPlotTransformation(plot, true);
    });
}

}  // namespace Model::Operations
