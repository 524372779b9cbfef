#include "Model/Wizards/SphereHull.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Wizards/FaceBuilder.h"
#include "Model/Wizards/WizardRecord.h"

namespace Model::Wizards {

namespace {

constexpr uint32_t maxSections = 360;  // each way

class Shell {
public:
    Shell(const SphereHull& hull, Base::BodyModelBuilder& builder) : hull(hull), builder(builder) {
        // Without rows there still are the two rims.
        const uint32_t bands = std::max(rows, 1u);
        for (uint32_t index = 0; index <= bands; ++index) {
            const double elevation =
                (hull.HeightRotationOffset + double(sweep) * index / bands) * radiansPerDegree;
            Ring ring{float(std::sin(elevation)), float(std::cos(elevation))};
            if (index > 0 && rows > 0) {
                const Ring& above = rings.back();
                ring.v = above.v - std::hypot(radii.y * (ring.cosine - above.cosine),
                                              radii.z * (ring.sine - above.sine));
            }
            rings.push_back(ring);
        }
    }

    void Add() {
        const uint32_t sections = LimitCount(hull.RotationSections, maxSections);
        const bool isBackwards = hull.Rotation < 0;
        builder.Model->Reserve(4 * (sections + 1) * (rows + 1));
        const Meridian first = GetMeridian(0, nullptr);
        Meridian last = first;
        for (uint32_t section = 1; section <= sections; ++section) {
            Meridian next = GetMeridian(double(hull.Rotation) * section / sections, &last);
            AddSection(isBackwards ? next : last, isBackwards ? last : next);
            last = std::move(next);
        }
        if (sections > 0 && std::abs(hull.Rotation) != 360) {
            AddSideRim(first, !isBackwards);
            AddSideRim(last, isBackwards);
        }
    }

private:
    using Vertex = FaceBuilder::Vertex;
    struct Ring {
        float sine, cosine;  // of its angle from the top
        float v = 0;
    };
    // A line of the grid from the top down, with a vertex on each ring.
    struct Meridian {
        Vector2f onEquator;
        float u = 0;
        std::vector<Vertex> outer, inner;
    };

    Meridian GetMeridian(double degrees, const Meridian* previous) const {
        const float sine = std::sin(degrees * radiansPerDegree),
                    cosine = std::cos(degrees * radiansPerDegree);
        Meridian meridian{{radii.x * sine, radii.z * cosine}, 0, {}, {}};
        // A picture runs the same way round, whichever way the shell does.
        if (previous)
            meridian.u =
                previous->u - std::copysign((meridian.onEquator - previous->onEquator).GetLength(),
                                            hull.Rotation.Get());
        meridian.outer.reserve(rings.size());
        meridian.inner.reserve(rings.size());
        for (const Ring& ring : rings) {
            const Vector3f normal{-ring.sine * sine, ring.cosine, ring.sine * cosine};
            const Vector3f point{radii.x * normal.x, radii.y * normal.y, radii.z * normal.z};
            const Vector2f texCoord{meridian.u, ring.v};
            meridian.outer.push_back({point, normal, {cosine, 0, sine, 1}, texCoord});
            meridian.inner.push_back({point - point.Normalized() * (hull.Thickness / 2),
                                      -normal,
                                      {cosine, 0, sine, -1},
                                      texCoord});
        }
        return meridian;
    }

    // `a` has the smaller angle.
    void AddSection(const Meridian& a, const Meridian& b) {
        if (hull.HeightRotationOffset > 0)
            AddLevelRim({b.outer.front(), b.inner.front(), a.inner.front(), a.outer.front()}, 1);
        for (uint32_t row = 0; row < rows; ++row) {
            faces.AddSmooth({a.outer[row], a.outer[row + 1], b.outer[row + 1], b.outer[row]});
            faces.AddSmooth({b.inner[row], b.inner[row + 1], a.inner[row + 1], a.inner[row]});
        }
        if (hull.HeightRotationOffset + sweep < 180)
            AddLevelRim({a.outer.back(), a.inner.back(), b.inner.back(), b.outer.back()}, -1);
    }

    void AddLevelRim(FaceBuilder::Four<Vertex> corners, float tangentSign) {
        for (Vertex& corner : corners)
            corner.tangent = Vector4f::From(corner.tangent.GetXyz() * tangentSign, 1);
        AddRim(corners);
    }

    void AddSideRim(const Meridian& meridian, bool hasSmallestAngle) {
        const auto& from = hasSmallestAngle ? meridian.outer : meridian.inner;
        const auto& to = hasSmallestAngle ? meridian.inner : meridian.outer;
        const auto across = [&](Vertex vertex, uint32_t ring) {
            vertex.tangent =
                Vector4f::From((from[ring].position - to[ring].position).Normalized(), 1);
            return vertex;
        };
        for (uint32_t row = 0; row < rows; ++row)
            AddRim({across(from[row], row), across(to[row], row), across(to[row + 1], row + 1),
                    across(from[row + 1], row + 1)});
    }

    void AddRim(FaceBuilder::Four<Vertex> corners) {
        const Vector3f normal = (corners[2].position - corners[0].position)
                                    .Cross(corners[1].position - corners[0].position)
                                    .Normalized();
        for (Vertex& corner : corners)
            corner.normal = normal;
        faces.AddSmooth(corners);
    }

    const SphereHull& hull;
    Base::BodyModelBuilder& builder;
    FaceBuilder faces{builder};
    const Vector3f radii{hull.Width / 2, hull.Height / 2, hull.Depth / 2};
    const float sweep =
        std::max(1.0f, std::min<float>(hull.HeightRotation, 180 - hull.HeightRotationOffset));
    const uint32_t rows = LimitCount(hull.HeightRotationSections, maxSections);
    std::vector<Ring> rings;
};

}  // namespace

void SphereHull::Accept(Base::ProjectVisitor& visitor) {
    if (!visitor.VisitSphereHull(*this))
        Wizard::Accept(visitor);
}

void SphereHull::VisitRecord(WizardRecord& record) {
    record.Visit(Height, U"Height");
    record.Visit(Width, U"Width");
    record.Visit(Depth, U"Depth");
    record.Visit(Thickness, U"Thickness");
    record.Visit(Rotation, U"Rotation");
    record.Visit(HeightRotation, U"HeightRotation");
    record.Visit(HeightRotationOffset, U"HeightRotationOffset");
    record.Visit(RotationSections, U"RotationSections");
    record.Visit(HeightRotationSections, U"HeightRotationSections");
    record.VisitMaterial(Surface);
    record.VisitOldestColor(Surface);
}

void SphereHull::AddToKey(Base::BodyModelKey& key) const {
    key.Add(Height, Width, Depth, Thickness, Rotation, HeightRotation, HeightRotationOffset,
            RotationSections, HeightRotationSections);
}

void SphereHull::BuildPart(const WizardPart&, Base::BodyModelBuilder& builder) const {
    Shell(*this, builder).Add();
    builder.DetectEdges();
}

}  // namespace Model::Wizards
