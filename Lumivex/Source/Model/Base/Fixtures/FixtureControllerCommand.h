#pragma once

#include <cstdint>
#include <optional>

#include "Model/RealTime/ChannelFunction.h"

namespace Core::IO {
class BlockTree;
class StreamReader;
class StreamWriter;
class StreamingContext;
}  // namespace Core::IO

namespace Model::Base {

// A range of levels of one channel, and what it drives.
using FixtureControllerCommand = RealTime::ChannelFunction;

void SerializeCommand(const FixtureControllerCommand& command, uint32_t version,
                      Core::IO::StreamWriter& writer);
FixtureControllerCommand DeserializeCommand(uint32_t version, Core::IO::StreamReader& reader);
// None for an element of another name, and with a failed context for a damaged one.
std::optional<FixtureControllerCommand> DeserializeCommandBlockTree(
    Core::IO::StreamingContext& context, const Core::IO::BlockTree& element);

}  // namespace Model::Base
