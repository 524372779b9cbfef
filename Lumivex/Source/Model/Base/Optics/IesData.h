#pragma once

#include <cstdint>
#include <vector>

#include "Core/ReferenceCounted.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Ref.h"

namespace Core::IO {
class BlockTree;
class StreamReader;
class StreamWriter;
class StreamingContext;
}  // namespace Core::IO

namespace Model::Base {

// The measured intensities of a lamp. Angles are degrees and ascend: vertical ones lead away from
// the axis of the beam, and each horizontal one is a plane through that axis. Never changes.
class IesData final : public Core::ReferenceCounted {
public:
    using Values = Core::Types::Collections::ValBuffer<float>;

    // Where the last sample lay. The search for the next begins there.
    struct Cursor {
        uint32_t horizontal = 0, vertical = 0;
    };

    IesData(int32_t photometricType, Values verticalAngles, Values horizontalAngles,
            Values samples);

    void Serialize(Core::IO::StreamWriter& writer) const;
    // Null, and a failed context, when the record is damaged or incomplete.
    static Core::Types::Ref<IesData> Deserialize(Core::IO::StreamingContext& context,
                                                 Core::IO::StreamReader& reader);
    static Core::Types::Ref<IesData> DeserializeBlockTree(Core::IO::StreamingContext& context,
                                                          const Core::IO::BlockTree& element);

    // Whether the numbers describe a beam. If not, they are only kept for the file, and all
    // that is asked below is 0.
    bool IsUsable() const { return maxSample > 0; }
    float GetMaxSample() const { return maxSample; }
    // Interpolated; 0 outside the measured angles.
    float Sample(float horizontal, float vertical) const;
    float Sample(float horizontal, float vertical, Cursor& cursor) const;
    // The full angle at which the intensity falls below that fraction of the peak: the mean of the
    // planes in which it does, else all that was measured.
    float GetFieldAngle(float fraction) const;

    const int32_t PhotometricType;  // only written back
    const Values VerticalAngles;
    const Values HorizontalAngles;
    const Values Samples;  // plane by plane
    const uint32_t ContentHash;

private:
    uint32_t ComputeHash() const;
    bool IsWellFormed() const;
    const float* GetPlane(uint32_t index) const;

    std::vector<float> planePeaks;
    float maxSample = 0;
};

}  // namespace Model::Base
