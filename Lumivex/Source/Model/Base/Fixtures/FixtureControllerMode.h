#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Fixtures/Feature.h"
#include "Model/Base/Fixtures/FixtureControllerParameter.h"

namespace Model::Base {

class DmxUniverse;
class DmxUniverseFeedbackBuffer;

// One of the channel layouts that a fixture can be set to. A plain value, built in channel order:
//
//   FixtureControllerMode mode{.Name = U"Standard"};
//   mode.AddChannelPair(U"Pan", Feature::Pan);
//   mode.AddChannel(U"Dimmer", Feature::Dimmer);
//   mode.AddChannel(U"Gobo", {MakeCommand(Feature::WheelSlot, 0, {0, 9}, {1, 1}),
//                             MakeCommand(Feature::WheelSlot, 0, {10, 19}, {2, 2})});
//   fixture.AddController().AddMode(std::move(mode));
struct FixtureControllerMode {
    struct Property {
        enum class Kinds : int32_t { Text, YesNo };

        Core::Types::String Key;
        Kinds Kind = Kinds::Text;
        Core::Types::String Value;  // "true" is yes
    };

    // A pair is a coarse channel and its fine one; its commands have levels up to 65535. With a
    // feature, all levels run through the values from 0 to 1.
    void AddChannel(Core::Types::String name, std::vector<FixtureControllerCommand> commands);
    void AddChannel(Core::Types::String name, Feature feature, uint32_t index = 0);
    void AddChannelPair(Core::Types::String name, std::vector<FixtureControllerCommand> commands);
    void AddChannelPair(Core::Types::String name, Feature feature, uint32_t index = 0);
    void Finalize();  // fills what is derived from name, properties and parameters

    void Serialize(uint32_t version, Core::IO::StreamWriter& writer) const;
    // Damaged data fails the context.
    static FixtureControllerMode Deserialize(ProjectDeserializationContext& context,
                                             Core::IO::StreamReader& reader);
    static FixtureControllerMode DeserializeBlockTree(ProjectDeserializationContext& context,
                                                      const Core::IO::BlockTree& element);

    // The levels from its first channel on, which may be fewer than it has. Allocates nothing, and
    // leaves the fixture alone when none has changed.
    void DecodeDmx(Fixture& fixture, std::span<const uint8_t> levels);
    // Writes the levels that come closest to the value: into the buffer, or without one into the
    // universe, unless that is tied to one of the network. False when no channel can.
    bool EncodeChannelFunction(DmxUniverse& universe, uint16_t startChannel,
                               const FixtureControllerCommand& request, float value,
                               DmxUniverseFeedbackBuffer* buffer) const;

    template <typename Function>
    void ForEachCommand(Function function) const {
        for (const FixtureControllerParameter& parameter : Parameters) {
            for (const FixtureControllerCommand& command : parameter.Commands)
                function(command);
        }
    }

    Core::Types::Uuid LibraryIdentifier{};
    Core::Types::String Name{};
    std::vector<Property> Properties{};
    std::vector<FixtureControllerParameter> Parameters{};  // one for each channel

    // Derived.
    Core::Types::String DisplayName{};              // "Standard [RDM] 2.1"
    Core::Types::String DisplayNameWithChannels{};  // "Standard [RDM] 2.1 (24 chs)"
    // For each emitter and cell the colour mode of the first command that covers it.
    std::array<std::vector<RealTime::FunctionAttribute>, 2> CellAttributes{};
    bool HasCoarsePanOrTilt = false;  // the first motion part is positioned with 8 bits only
};

// The command that runs a feature's function through the values over the levels.
FixtureControllerCommand MakeCommand(Feature feature, uint32_t index,
                                     std::array<uint16_t, 2> levels, std::array<float, 2> values);

}  // namespace Model::Base
