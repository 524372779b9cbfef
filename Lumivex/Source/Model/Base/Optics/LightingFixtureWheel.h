#pragma once

#include <cstdint>
#include <memory>

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Optics/FrameList.h"
#include "Model/Base/Records/RecordedItem.h"

namespace Model::Base {

// A colour wheel, gobo wheel or scroller. Its plain fields are filled before it is attached.
class LightingFixtureWheel final : public RecordedItem<LightingFixtureWheel> {
public:
    enum class Types : int32_t {
        Wheel,     // takes the shorter way round
        Linear,    // goes straight from slot to slot
        Scroller,  // likewise, and is the quicker the fewer frames it holds
    };

    explicit LightingFixtureWheel(Project* project);

    void Accept(ProjectVisitor& visitor);  // the wheel, then its slots

    // Whether it is an animation wheel: it has frames, and each holds a gobo that scrolls.
    bool HasOnlyTypeOneGobos() const;

    static constexpr Core::Types::String elementName = U"FixtureWheel";
    void VisitRecord(RecordVisitor& record);

    Core::Types::String Name;
    Types Type = Types::Wheel;
    float MinTime = 0.2f, MaxTime = 360;            // seconds for one spin of the wheel
    float MinFrameTime = 120, MaxFrameTime = 1800;  // and for one turn of a frame in its slot
    static constexpr uint32_t slotsId = 0x120001;
    DocumentNodeProperty<FrameList> Slots{this, slotsId};  // may be null
};

}  // namespace Model::Base
