#pragma once

#include <cstdint>
#include <memory>

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Optics/FrameList.h"
#include "Model/Base/Project/ProjectItem.h"

namespace Model::Base {

// A colour wheel, gobo wheel or scroller. Its plain fields are filled before it is attached.
class LightingFixtureWheel final : public ProjectItem {
public:
    enum class Types : int32_t {
        Wheel,     // takes the shorter way round
        Linear,    // goes straight from slot to slot
        Scroller,  // likewise, and is the quicker the fewer frames it holds
    };

    explicit LightingFixtureWheel(Project* project);

    std::unique_ptr<LightingFixtureWheel> Clone(Project* target) const;  // with its slots

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer);
    // Null, and a failed context, when the data is damaged.
    static std::unique_ptr<LightingFixtureWheel> Deserialize(ProjectDeserializationContext& context,
                                                             Core::IO::StreamReader& reader,
                                                             Project* project);
    // Null also for an element of another name.
    static std::unique_ptr<LightingFixtureWheel> DeserializeBlockTree(
        ProjectDeserializationContext& context, const Core::IO::BlockTree& element,
        Project* project);

    void Accept(ProjectVisitor& visitor);  // the wheel, then its slots

    // Whether it is an animation wheel: it has frames, and each holds a gobo that scrolls.
    bool HasOnlyTypeOneGobos() const;

    Core::Types::String Name;
    Types Type = Types::Wheel;
    float MinTime = 0.2f, MaxTime = 360;            // seconds for one spin of the wheel
    float MinFrameTime = 120, MaxFrameTime = 1800;  // and for one turn of a frame in its slot
    static constexpr uint32_t slotsId = 0x120001;
    DocumentNodeProperty<FrameList> Slots{this, slotsId};  // may be null

private:
    void VisitFields(FieldVisitor&& fields);
};

}  // namespace Model::Base
