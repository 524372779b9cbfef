#pragma once

#include <cstdint>
#include <vector>

#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Composite/Vector4f.h"
#include "Core/Types/String.h"

namespace Core::IO {
class StreamReader;
class StreamWriter;
class StreamingContext;
}  // namespace Core::IO

namespace Model::Base {

struct BodyAnimationSampler {
    enum class Interpolations : uint32_t { Linear, Step };

    // A known interpolation, a value for each of at least one key, and times that are finite and
    // never fall. Other samplers are kept, and move nothing.
    bool IsUsable() const;

    uint32_t Identifier = 0;
    Core::Types::Collections::ValBuffer<float> KeyTimes;  // seconds
    Interpolations Interpolation = Interpolations::Linear;
    // x, y, z of a translation or scale, or a quaternion.
    Core::Types::Collections::ValBuffer<Core::Types::Composite::Vector4f> Values;

    bool operator==(const BodyAnimationSampler& other) const;
};

// Moves the nodes of a rig: each channel lets a sampler drive one property of one node.
struct BodyAnimation {
    enum class Paths : uint32_t { Translation, Rotation, Scale };
    struct Channel {
        uint32_t SamplerIdentifier;
        uint32_t NodeIdentifier;
        Paths Path;

        bool operator==(const Channel&) const = default;
    };

    void Read(Core::IO::StreamingContext& context, Core::IO::StreamReader& reader);
    void Write(Core::IO::StreamWriter& writer) const;
    float GetDuration() const;  // the time of the last key; 0 without any

    uint32_t Identifier = 0;
    uint32_t Reserved = 0;
    Core::Types::String Name;
    std::vector<Channel> Channels;
    std::vector<BodyAnimationSampler> Samplers;

    bool operator==(const BodyAnimation&) const = default;
};

}  // namespace Model::Base
