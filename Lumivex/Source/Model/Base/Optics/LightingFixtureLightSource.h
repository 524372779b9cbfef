#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>

#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/XyyColor.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Optics/Aperture.h"
#include "Model/Base/Optics/ApertureType.h"
#include "Model/Base/Optics/LightSourceKind.h"
#include "Model/Base/Optics/LightingFixtureOptics.h"
#include "Model/Base/Records/RecordedItem.h"

namespace Model::Base {

// One emitter of a lighting fixture: where it sits, its cells, its colours and the optics that fit
// it. Its plain fields are filled before it is attached, and stay. Files may hold codes that the
// enumerations do not name.
class LightingFixtureLightSource final : public RecordedItem<LightingFixtureLightSource> {
public:
    using Vector3f = Core::Types::Composite::Vector3f;
    using XyyColor = Core::Types::XyyColor;

    enum class Locations : int32_t { AperturePoint, SecondPoint, Custom };  // on the host's body
    enum class CellOptions : int32_t { SharedShutter, IndependentShutters };
    enum class RgbModeModels : int32_t { OwnPrimaries, FixedPrimaries };

    explicit LightingFixtureLightSource(Project* project);

    void VisitRecord(RecordVisitor& record);
    // Null, and a failed context, when the data is damaged. Older files keep the auxiliary colours
    // with the fixture.
    static std::unique_ptr<LightingFixtureLightSource> Deserialize(
        ProjectDeserializationContext& context, Core::IO::StreamReader& reader, Project* project,
        std::span<const XyyColor> defaultAuxiliaryColors);
    // Null also for an element of another name.
    static std::unique_ptr<LightingFixtureLightSource> DeserializeBlockTree(
        ProjectDeserializationContext& context, const Core::IO::BlockTree& element,
        Project* project, int32_t defaultHostPartIndex,
        std::span<const XyyColor> defaultAuxiliaryColors);

    LightingFixtureOptics* GetActiveOptics() const;  // null for none
    // Without undo, for who has just filled the list. An index outside it takes the first optics.
    void InitializeActiveOptics(int32_t index);
    void UpdateOpticsNameFlags();

    Base::ApertureType ApertureType = Base::ApertureType::Profile;
    Core::Types::Collections::ValBuffer<Aperture> Apertures;
    LightSourceKind Kind = LightSourceKind::Glow;
    int32_t HostPartIndex = 0;
    Locations Location = Locations::AperturePoint;
    Vector3f CustomLocationCenter;  // in the frame of the host part
    Vector3f CustomLocationDirection{0, -1, 0};
    Vector3f CustomLocationNormal{0, 0, 1};  // upwards on the plane of the apertures
    int32_t VideoResolutionWidth = 1920, VideoResolutionHeight = 1200;
    CellOptions CellOption = CellOptions::SharedShutter;

    XyyColor WhiteColor = XyyColor::FromTemperature(6500);
    XyyColor RedColor{{0.640075f, 0.329971f}, 0.2126f};
    XyyColor GreenColor{{0.3f, 0.6f}, 0.7152f};
    XyyColor BlueColor{{0.150017f, 0.0600066f}, 0.0722f};
    Core::Types::Collections::ValBuffer<XyyColor> AuxiliaryColors;  // in the order of the channels
    RgbModeModels RgbModeModel = RgbModeModels::OwnPrimaries;
    std::array<float, 4> LightRanges{0, 0.85f, 0, 0.85f};  // of x, then of y
    Base::LampTechnology LampTechnology = Base::LampTechnology::Default;

    DocumentNodeList<LightingFixtureOptics> Optics{this, 0x30001};
    static constexpr uint32_t activeOpticsId = 0x30002;
    DocumentProperty<int32_t> ActiveOptics{this, activeOpticsId, -1};

private:
    void VisitPlacement(RecordVisitor& record);
    void VisitTemperature(RecordVisitor& record);
    void VisitColors(RecordVisitor& record);
    void VisitApertures(RecordVisitor& record);
};

}  // namespace Model::Base
