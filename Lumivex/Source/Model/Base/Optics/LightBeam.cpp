/*
 * Condenses the apertures of a light source into fixed geometry and hands out the changing state
 * of its beam. The constructor works out cells, area, extents and shape once. What changes lives
 * in state, which is read here under the lock: Snapshot copies it whole and adds the current
 * picture from the broker, while GetCenter and GetDirection return single values.
 */
#include "Model/Base/Optics/LightBeam.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Model/Base/Media/MediaStreamBroker.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"
#include "Model/Base/Project/ModelResources.h"

namespace Model::Base {

using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr float circleTolerance = 1.015f;

float GetDiscArea(float diameter) {
    return std::numbers::pi_v<float> / 4 * diameter * diameter;
}

float GetArea(const Aperture& cell, ApertureShape shape) {
    switch (shape) {
        case ApertureShape::Circular:
            return GetDiscArea(cell.DimA);
        case ApertureShape::Rectangular:
            return cell.DimA * cell.DimB;
        case ApertureShape::Annular:
            // DimC and DimD bound the arc in degrees, DimA and DimB are the inner and outer
            // diameters. Diameters 2 and 4 with an arc from 0 to 180 give half of the full ring,
            // about 4.71. An arc beyond a full turn counts as 360.
            return std::min(cell.DimD - cell.DimC, 360.f) / 360 *
                   (GetDiscArea(cell.DimB) - GetDiscArea(cell.DimA));
        case ApertureShape::Tube:
            return cell.DimA;
        case ApertureShape::None:
            break;
    }
    return 0;
}

float GetVideoAspect(const LightingFixtureLightSource& source) {
    const auto height = float(source.VideoResolutionHeight);
    // A source without a video resolution counts as square, which also avoids a division by zero.
    return height != 0 ? float(source.VideoResolutionWidth) / height : 1;
}

}  // namespace

LightBeam::LightBeam(const LightingFixtureLightSource& source, const MediaStreamBroker& broker)
    : Kind(source.Kind),
      ApertureType(source.ApertureType),
      LampTechnology(source.LampTechnology),
      VideoAspect(GetVideoAspect(source)),
      mediaBroker(broker) {
    const ApertureShape shape = GetApertureShape(ApertureType);
    for (const Aperture& cell : source.Apertures) {
        const Vector2f extent = GetApertureExtent(cell, ApertureType);
        // A cell without width or height is left out of Cells and so of all the values below.
        if (extent.x == 0 || extent.y == 0)
            continue;
        Cells.push_back(cell);
        Area += GetArea(cell, shape);
        ExtentWidth = std::max(ExtentWidth, extent.x);
        ExtentHeight = std::max(ExtentHeight, extent.y);
        // Needs the push above: the first cell is compared with itself. Cells may share an index,
        // so several of them need not mean MultiCell.
        MultiCell |= cell.GetCellIndex() != Cells.front().GetCellIndex();
    }
    Extent = std::max(ExtentWidth, ExtentHeight);
    if (const float shorter = std::min(ExtentWidth, ExtentHeight); shorter > 0)
        AspectRatio = Extent / shorter;
    // Checks that each disc stays within a circle around the axis as wide as Extent, with 1.5
    // percent to spare. Four cells of diameter 0.5 at 0.25 to each side have an Extent of 1 but
    // reach 1.21 at the corners, so they do not fit.
    FitsCircle = shape == ApertureShape::Circular && std::ranges::all_of(Cells, [&](auto& cell) {
                     return 2 * std::hypot(cell.Center.x, cell.Center.y) + cell.DimA <=
                            circleTolerance * Extent;
                 });
}

Vector2f LightBeam::GetApertureExtent(const Aperture& cell, Base::ApertureType type) {
    const auto around = [&](float width, float height) {
        // Measures a box that is centred on the axis, not on the cell: a disc of 0.5 at x -0.25
        // and y 0 is 1 wide and 0.5 high.
        return Vector2f{2 * std::abs(cell.Center.x) + width, 2 * std::abs(cell.Center.y) + height};
    };
    switch (GetApertureShape(type)) {
        case ApertureShape::Circular:
        case ApertureShape::Tube:
            return around(cell.DimA, cell.DimA);
        case ApertureShape::Rectangular:
            return around(cell.DimA, cell.DimB);
        case ApertureShape::Annular:
            return around(cell.DimB, cell.DimB);
        case ApertureShape::None:
            break;
    }
    return {};
}

void LightBeam::Snapshot(LightBeamState& target) const {
    {
        // Held just for the copy, so that fetching pictures below does not keep others waiting for
        // the state.
        const std::scoped_lock guard(lock);
        target = state;
    }
    // Stays null unless the state asks for a test card, so the tests of it below cover both
    // conditions. A live picture takes precedence over the card.
    const ModelResources* testCards = target.DisplayTestCard ? ModelResources::Get() : nullptr;
    if (Kind == LightSourceKind::Video || Kind == LightSourceKind::VideoPanel) {
        target.Image = mediaBroker.GetImage();
        if (!target.Image && testCards)
            target.Image = testCards->GetTestCardImage();
        if (target.Image)
            target.ImageSequence = target.Image->revision;
    } else if (Kind == LightSourceKind::Laser) {
        target.LaserFrame = mediaBroker.GetLaserImage();
        if (!target.LaserFrame && testCards)
            target.LaserFrame = testCards->LaserTestCard;
        if (target.LaserFrame) {
            // The counter belongs to the laser frame, which has a lock of its own.
            const auto frameLock = target.LaserFrame->Lock();
            target.LaserFrameCount = target.LaserFrame->FrameCounter;
        }
    }
}

Vector3f LightBeam::GetCenter() const {
    // A centre and a direction fetched by separate calls may come from different states; Snapshot
    // gets both from one.
    const std::scoped_lock guard(lock);
    return state.Center;
}

Vector3f LightBeam::GetDirection() const {
    const std::scoped_lock guard(lock);
    return state.Direction;
}

std::optional<Vector3f> LightBeam::GetCommonCellColor(std::span<const Vector3f> cellColors) const {
    const auto getColor = [&](const Aperture& cell) {
        const uint32_t index = cell.GetCellIndex();
        // A cell whose index lies beyond the given colours counts as Vector3f().
        return index < cellColors.size() ? cellColors[index] : Vector3f();
    };
    // Without cells the result is Vector3f(), not an empty optional. Empty means that at least two
    // cells differ.
    const Vector3f first = Cells.empty() ? Vector3f() : getColor(Cells.front());
    if (std::ranges::all_of(Cells, [&](const Aperture& cell) { return getColor(cell) == first; }))
        return first;
    return {};
}

}  // namespace Model::Base
