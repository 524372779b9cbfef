#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "Core/Types/String.h"
#include "Model/Base/Dmx/UniversePatchable.h"
#include "Model/Base/Fixtures/FixtureControllerCommand.h"

namespace Model::RealTime {
class MechanicalStateScope;
}

namespace Model::Base {

class Fixture;
class ProjectDeserializationContext;

// One DMX channel of a mode. It remembers the level that it has applied last.
class FixtureControllerParameter {
public:
    using Types = UniversePatchable::PatchChannel::Kinds;

    // What most of its commands are about, for views of the channels.
    enum class Classes : int32_t {
        None,
        Intensity,
        Shutter,
        Dimmer,
        Red,
        Green,
        Blue,
        ColorMix,
        ColorCorrection,
        Wheel,
        Iris,
        Zoom,
        Focus,
        Frost,
        Position,
        Speed,
    };

    void Serialize(uint32_t version, Core::IO::StreamWriter& writer) const;
    // Damaged data fails the context.
    static FixtureControllerParameter Deserialize(ProjectDeserializationContext& context,
                                                  Core::IO::StreamReader& reader);
    static FixtureControllerParameter DeserializeBlockTree(ProjectDeserializationContext& context,
                                                           const Core::IO::BlockTree& element);

    void Classify();

    // Nothing, unless forced, for the same level as before. True when commands of other channels
    // may count now that did not before.
    bool ApplyLevel(Fixture& fixture, RealTime::MechanicalStateScope& scope, uint16_t level,
                    bool force);
    void ForgetLevel();

    // The value closest to the wanted one that this channel can give, and the level that gives it.
    std::optional<float> FindNearestValue(const FixtureControllerCommand& request,
                                          float value) const;
    std::optional<uint16_t> FindLevel(const FixtureControllerCommand& request, float value) const;

    Core::Types::String Name;
    Types Type = Types::Single;  // only single and coarse channels are decoded
    int16_t OSBPI = -1;          // of a coarse channel: the index of its fine one in the mode
    std::vector<FixtureControllerCommand> Commands;  // all that cover a level apply, in this order
    Classes Class = Classes::None;

private:
    struct Range {
        uint16_t from, to;
    };

    bool ReleaseIfLeft(Fixture& fixture, RealTime::MechanicalStateScope& scope, uint16_t level);

    int32_t lastLevel = -1;
    std::optional<Range> release;  // the level is in it, and leaving it ends its overrides
};

}  // namespace Model::Base
