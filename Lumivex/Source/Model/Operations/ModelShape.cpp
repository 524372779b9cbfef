#include "Model/Operations/ModelShape.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <ranges>

#include "Core/Types/Composite/Matrix4f.h"
#include "Model/Base/Bodies/BodyModel.h"

namespace Model::Operations {

using Base::BodyModel;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

// The corners of a mesh and then the ends of its lines, as seen from the first of them.
class Points {
public:
    explicit Points(const BodyModel& model) : model(model), first(GetAbsolute(0)) {}

    static uint32_t Count(const BodyModel& model) {
        return model.Positions.GetCount() + 2 * model.Lines.GetCount();
    }
    Vector3f operator[](uint32_t index) const { return GetAbsolute(index) - first; }

private:
    Vector3f GetAbsolute(uint32_t index) const {
        if (index < model.Positions.GetCount())
            return model.Positions[index];
        const uint32_t end = index - model.Positions.GetCount();
        return end % 2 == 0 ? model.Lines[end / 2].Start : model.Lines[end / 2].End;
    }

    const BodyModel& model;
    const Vector3f first;
};

bool IsWithin(const Vector3f& offset, float tolerance) {
    return std::max({std::abs(offset.x), std::abs(offset.y), std::abs(offset.z)}) <= tolerance;
}

// Its x runs along the first edge of a triangle, and its z is normal to both.
Matrix4f GetTriangleFrame(const Vector3f& edge, const Vector3f& otherEdge) {
    Matrix4f frame;
    frame.SetRow(0, edge.Normalized());
    frame.SetRow(2, edge.Cross(otherEdge).Normalized());
    frame.SetRow(1, frame.GetRow(2).Cross(frame.GetRow(0)));
    return frame;
}

}  // namespace

bool HaveSameShape(const BodyModel& a, const BodyModel& b, float tolerance) {
    if (a.Positions.GetCount() != b.Positions.GetCount() ||
        a.Lines.GetCount() != b.Lines.GetCount() || Points::Count(a) == 0)
        return false;
    const Points p(a), q(b);
    const auto indices = std::views::iota(0u, Points::Count(a));
    const auto matchUnder = [&](const Matrix4f& turn) {
        return std::ranges::all_of(indices, [&](uint32_t i) {
            return IsWithin(turn.TransformVector(q[i]) - p[i], tolerance);
        });
    };
    if (matchUnder({}))
        return true;
    // Most meshes that differ fail here, at one of their first points.
    const bool haveSameSteps = std::ranges::all_of(indices, [&](uint32_t i) {
        const uint32_t before = i > 0 ? i - 1 : indices.back();
        return std::abs((p[i] - p[before]).GetLength() - (q[i] - q[before]).GetLength()) <=
               tolerance;
    });
    if (!haveSameSteps)
        return false;

    // The turn is taken from a large triangle: a small one magnifies the rounding of its corners.
    const uint32_t far = std::ranges::max(indices, {}, [&](uint32_t i) { return p[i].Dot(p[i]); });
    const Vector3f axis = p[far].Normalized();
    const auto getDistanceFromAxis = [&](uint32_t i) { return p[i].Cross(axis).GetLength(); };
    const uint32_t aside = std::ranges::max(indices, {}, getDistanceFromAxis);
    Matrix4f intoFrame = GetTriangleFrame(q[far], q[aside]);
    return getDistanceFromAxis(aside) > tolerance && intoFrame.Invert() &&
           matchUnder(intoFrame * GetTriangleFrame(p[far], p[aside]));
}

}  // namespace Model::Operations
