#pragma once

#include <cstdint>
#include <mutex>
#include <optional>
#include <span>
#include <vector>

#include "Core/Types/Composite/Vector2f.h"
#include "Model/Base/Optics/Aperture.h"
#include "Model/Base/Optics/ApertureType.h"
#include "Model/Base/Optics/LightBeamState.h"
#include "Model/Base/Optics/LightSourceKind.h"

namespace Model::Base {

class LightingFixtureLightSource;
class MediaStreamBroker;

// The light that leaves one light source of a lighting fixture, as the renderers get it. The public
// fields are its shape, which is settled before the fixture is attached; all that changes is in the
// state. It lives as long as its fixture.
class LightBeam {
public:
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    LightBeam(const LightingFixtureLightSource& source, const MediaStreamBroker& broker);

    // Of the rectangle around the centre of the source that holds the cell.
    static Vector2f GetApertureExtent(const Aperture& cell, Base::ApertureType type);

    // On any thread. With the picture that the beam projects at this moment.
    void Snapshot(LightBeamState& target) const;
    // Calls the function with the state, under its lock.
    template <typename Function>
    void EditState(Function function) {
        const std::scoped_lock guard(lock);
        function(state);
    }
    Vector3f GetCenter() const;
    Vector3f GetDirection() const;

    // The colour of all cells when they have the same. A cell outside the table is black.
    std::optional<Vector3f> GetCommonCellColor(std::span<const Vector3f> cellColors) const;

    const LightSourceKind Kind;
    const Base::ApertureType ApertureType;
    const Base::LampTechnology LampTechnology;
    const float VideoAspect;  // width over height

    std::vector<Aperture> Cells;  // those of the source that have an extent
    float Area = 0;               // of all cells, square metres
    float ExtentWidth = 0, ExtentHeight = 0;
    float Extent = 0;       // the larger of the two
    float AspectRatio = 1;  // the larger over the smaller
    bool FitsCircle = false;
    bool MultiCell = false;  // its cells can differ in colour

    // The fixture has rectangular LEDs in segments, on a face that is less than 3.5 times as long
    // as it is wide.
    bool SegmentedApertureCompact = false;
    // The motion part (from 1) that turns the lenses in front of the cells, or -1; and how far.
    int32_t HostedAxisIndex = -1;
    float HostedAxisRange = 0;

private:
    const MediaStreamBroker& mediaBroker;
    mutable std::mutex lock;
    LightBeamState state;
};

}  // namespace Model::Base
