/*
 * Streams the animations of a rig and tells which of their samplers can be used. Read and Write go
 * through the same fields in the same order, so neither can change alone. Reading keeps samplers
 * whatever they hold, and GetDuration skips those that IsUsable turns down.
 */
#include "Model/Base/Bodies/BodyAnimation.h"

#include <algorithm>
#include <cmath>

#include "Core/IO/ReadBuffer.h"
#include "Core/IO/WriteBuffer.h"

namespace Model::Base {

// Channels are streamed as raw memory, three 32-bit words, so padding or a new field would change
// the stored layout.
static_assert(sizeof(BodyAnimation::Channel) == 12);

bool BodyAnimationSampler::IsUsable() const {
    // Read casts a stored number to the enum unchecked, so it is tested here. Equal neighbouring
    // times pass.
    return Interpolation <= Interpolations::Step && !KeyTimes.IsEmpty() &&
           Values.GetCount() >= KeyTimes.GetCount() &&
           std::ranges::all_of(KeyTimes, [](float time) { return std::isfinite(time); }) &&
           std::ranges::is_sorted(KeyTimes);
}

bool BodyAnimationSampler::operator==(const BodyAnimationSampler& other) const {
    return Identifier == other.Identifier && Interpolation == other.Interpolation &&
           std::ranges::equal(KeyTimes, other.KeyTimes) && std::ranges::equal(Values, other.Values);
}

void BodyAnimation::Read(Core::IO::StreamingContext& context, Core::IO::StreamReader& reader) {
    Identifier = reader.ReadUInt32();
    Reserved = reader.ReadUInt32();
    Name = reader.ReadString();
    for (uint32_t left = reader.ReadUInt32(); left > 0 && !reader.HasFailed(); --left)
        reader.Read(&Channels.emplace_back(), sizeof(Channel));
    // Buffers can fail in the context as well as in the reader. Testing both ends the loop early
    // when a damaged count is huge.
    for (uint32_t left = reader.ReadUInt32();
         left > 0 && !context.HasFailed() && !reader.HasFailed(); --left) {
        BodyAnimationSampler& sampler = Samplers.emplace_back();
        sampler.Identifier = reader.ReadUInt32();
        ReadBuffer(context, reader, sampler.KeyTimes);
        sampler.Interpolation = BodyAnimationSampler::Interpolations(reader.ReadUInt32());
        ReadBuffer(context, reader, sampler.Values);
    }
}

void BodyAnimation::Write(Core::IO::StreamWriter& writer) const {
    writer.WriteUInt32(Identifier);
    writer.WriteUInt32(Reserved);
    writer.WriteString(Name);
    writer.WriteUInt32(uint32_t(Channels.size()));
    for (const Channel& channel : Channels)
        writer.Write(&channel, sizeof channel);
    writer.WriteUInt32(uint32_t(Samplers.size()));
    for (const BodyAnimationSampler& sampler : Samplers) {
        writer.WriteUInt32(sampler.Identifier);
        WriteBuffer(writer, sampler.KeyTimes);
        writer.WriteUInt32(uint32_t(sampler.Interpolation));
        WriteBuffer(writer, sampler.Values);
    }
}

float BodyAnimation::GetDuration() const {
    float duration = 0;
    for (const BodyAnimationSampler& sampler : Samplers) {
        // Usable times are sorted, so the last is the greatest: samplers that end at 1.5 and 2
        // seconds give 2.
        if (sampler.IsUsable())
            duration = std::max(duration, sampler.KeyTimes.Last());
    }
    return duration;
}

}  // namespace Model::Base
