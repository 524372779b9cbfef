#pragma once

#include <memory>

#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Model/Base/Optics/ApertureType.h"
#include "Model/Base/Optics/Curve.h"
#include "Model/Base/Optics/IesData.h"
#include "Model/Base/Records/RecordedItem.h"

namespace Model::Base {

struct BeamProfile;

// A lens, or a lamp with its lens, that a light source can be fitted with. It comes from the
// library and is filled before it is attached; the user cannot edit it.
class LightingFixtureOptics final : public RecordedItem<LightingFixtureOptics> {
public:
    // The beam at one end of the zoom.
    struct Field {
        float HorizontalAngle = 0, VerticalAngle = 0;  // full field angles, degrees
        float Lumen = 0;
        Core::Types::Ref<Base::IesData> IesData;  // null unless measured

        float GetMeanAngle() const { return (HorizontalAngle + VerticalAngle) / 2; }
    };

    explicit LightingFixtureOptics(Project* project);

    // Name, angles, lumens and, for a measured lamp, `photometryText`. A distinct name stands for
    // the angles unless they are forced. Null when there is nothing to say.
    Core::Types::String Describe(bool forceAngles, bool asThrowRatio, bool withLumen,
                                 const Core::Types::String& photometryText) const;
    Core::Types::String DescribeFieldAngles(bool asThrowRatio) const;

    // Both get their images. For the main thread only.
    void BuildBeamProfiles(ApertureType type, BeamProfile& narrow, BeamProfile& wide) const;

    static constexpr Core::Types::String elementName = U"Optics";
    void VisitRecord(RecordVisitor& record);

    Core::Types::String Name = U"";
    bool HasDistinctName = false;  // among those of its light source, which sets it
    float Rating = 0;              // watts
    float HorizontalShiftRange = 0, VerticalShiftRange = 0;
    float EffectBeamFactor = 1;  // scales the phases of the cells during a segmented effect
    float EmissionAngle = 0;     // of the glowing face, degrees; 0 when not given
    Field MinField, MaxField;    // the narrow and the wide end
    Curve ZoomCurve;             // from the control value to the zoom, 0 wide and 1 narrow
    Core::Types::Uuid LibraryIdentifier;

private:
    void VisitZoomCurve(RecordVisitor& record);
};

}  // namespace Model::Base
