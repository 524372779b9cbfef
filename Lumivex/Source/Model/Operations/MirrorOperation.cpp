/*
 * Mirrors the selected objects in one walk, giving each the placement of its mirror image without
 * making its axes left-handed. Accepts fixes one move for a whole group, and Visit applies it to
 * the members. Objects outside groups get their own placement mirrored, and some trusses an extra
 * turn. The whole walk runs under one write transaction.
 */
#include "Model/Operations/MirrorOperation.h"

#include <numbers>

#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Objects/Visitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Truss.h"

namespace Model::Operations::MirrorOperation {

using namespace Base;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

struct Plot {
    DocumentProperty<Matrix4f> Object::*adjustment;
    Vector3f right, up, axis;
    float (Matrix4f::*getAngle)() const;  // about that axis
};
constexpr Plot plots[] = {
    {&Object::PlotTopTransformation, {1, 0, 0}, {0, 0, -1}, {0, 1, 0}, &Matrix4f::GetAngleAboutY},
    {&Object::PlotFrontTransformation, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, &Matrix4f::GetAngleAboutZ},
    {&Object::PlotSectionTransformation,
     {0, 0, 1},
     {0, 1, 0},
     {1, 0, 0},
     &Matrix4f::GetAngleAboutX},
};

// A truss that is not symmetrical in its own x is turned about y until its legs are where those of
// its mirror image would be.
Matrix4f GetTurnOntoMirrorImage(const Truss& truss) {
    using enum TrussType;
    const TrussShape shape = truss.GetShape();
    // The built angle in degrees plus a half turn, in radians: 90 gives (0.5 + 1) * pi, that is
    // 270 degrees.
    if (shape.IsArc() || shape.IsAngledCorner()) {
        Matrix4f turn;
        turn.SetRotationY((shape.GetBuiltAngle() / 180 + 1) * std::numbers::pi_v<float>);
        return turn;
    }
    switch (shape.Type) {
        case TriangleCorner:
        case TriangleThreeWayApexAlongX:
        case TriangleThreeWayApexAlongZ:
        case DoubleTopCorner:
        case SquareCorner:
        case SquareThreeWay:
        case ApexUpThreeWayApexAlongX:
        case ApexUpThreeWayApexAlongZ:
        case FlatLadderCorner:
        case UprightLadderCorner:
            // A quarter turn about y. The rows are the images of the axes, so x goes to -z and z
            // to x.
            return {{{0, 0, -1, 0}, {0, 1, 0, 0}, {1, 0, 0, 0}, {0, 0, 0, 1}}};
        case TriangleTDown:
        case TriangleFourWayDown:
        case ApexUpTDown:
            return {{{-1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, -1, 0}, {0, 0, 0, 1}}};
        default:
            return {};
    }
}

class MirrorVisitor final : public Visitor {
public:
    MirrorVisitor(const Vector3f& point, const Vector3f& normal)
        : Visitor(VisitorFilter::Selected), point(point), normal(normal) {}

    bool Accepts(Object& object) override {
        // An unselected outermost group sets the identity, so that no move of an earlier group is
        // left over for its members.
        if (object.Kind == ObjectKind::Group && GroupDepth == 0)
            groupMatrix = object.Selected ? GetMoveToMirrorImage(object) : Matrix4f();
        const auto* lamp = As<LightingFixture>(object);
        return object.Selected && !(lamp && lamp->Host);
    }

    void Visit(Object& object) override {
        // These come first: with its new placement a lamp passes them on to its accessories.
        MirrorPlotAdjustments(object);
        if (object.Kind == ObjectKind::Annotation)  // follows its owner
            return;
        if (GroupDepth > 0) {
            object.Transform(TransformationTarget::Scene, groupMatrix, TransformationMode::World,
                             true);
            return;
        }
        Matrix4f placement = Mirror(object.GetSceneTransformation());
        // The turn is in the truss's own coordinates, so it must act before the placement.
        if (const auto* truss = As<Truss>(object))
            placement.PreMultiply(GetTurnOntoMirrorImage(*truss));
        object.SetSceneTransformation(placement, true);
    }

private:
    Vector3f Reflect(const Vector3f& vector) const {
        return vector - normal * (2 * vector.Dot(normal));
    }

    // Reflecting the three rows alone would give a left-handed frame; the minus on row 0 undoes
    // that. With the normal (1, 0, 0) and the point (2, 0, 0), an unturned object at (5, 1, 0)
    // lands at (-1, 1, 0), still unturned.
    Matrix4f Mirror(const Matrix4f& placement) const {
        Matrix4f image;
        image.SetRow(0, -Reflect(placement.GetRow(0)));
        image.SetRow(1, Reflect(placement.GetRow(1)));
        image.SetRow(2, Reflect(placement.GetRow(2)));
        image.SetTranslation(point + Reflect(placement.GetTranslation() - point));
        return image;
    }

    // Solves placement * move = mirrored placement, so that one move in the scene serves the group
    // and its members. A placement that cannot be inverted gives the identity.
    Matrix4f GetMoveToMirrorImage(const Object& object) const {
        Matrix4f inverse = object.GetSceneTransformation();
        return inverse.Invert() ? inverse * Mirror(object.GetSceneTransformation()) : Matrix4f();
    }

    void MirrorPlotAdjustments(Object& object) const {
        for (const Plot& plot : plots) {
            DocumentProperty<Matrix4f>& adjustment = object.*plot.adjustment;
            if ((normal != plot.right && normal != plot.up) || adjustment.Get() == Matrix4f())
                continue;
            // Only the angle about the plot's axis and the translation carry over. For the top
            // plot and the normal (1, 0, 0), 30 degrees with the offset (3, 0, 2) become -30
            // degrees with (-3, 0, 2). The offset is relative, so the point of the plane plays no
            // part.
            Matrix4f image;
            image.SetRotation(plot.axis, -(adjustment.Get().*plot.getAngle)());
            image.SetTranslation(Reflect(adjustment->GetTranslation()));
            adjustment.Set(image, true);
        }
    }

    const Vector3f point, normal;
    Matrix4f groupMatrix;  // for all within the outermost group that the walk is in
};

}  // namespace

void Execute(Project& project, const Vector3f& point, const Vector3f& normal) {
    const DocumentWriteTransactionLock lock(&project);
    MirrorVisitor(point, normal).Walk(project);
}

}  // namespace Model::Operations::MirrorOperation
