#pragma once

#include <cstdint>
#include <vector>

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Quaternion.h"

namespace Core::IO {
class StreamReader;
class StreamWriter;
class StreamingContext;
}  // namespace Core::IO

namespace Model::Base {

struct BodyRigNode {
    uint32_t ComputeHash() const;

    uint32_t Identifier = 0;  // by which animations address it
    // At rest, within its parent.
    Core::Types::Composite::Vector3f Translation;
    Core::Types::Composite::Quaternion Rotation;
    Core::Types::Composite::Vector3f Scale{1, 1, 1};
    std::vector<BodyRigNode> Children;
    bool IsJoint = false;
    uint32_t JointIndex = 0;  // by which vertices address it
    Core::Types::Composite::Matrix4f InverseBindMatrix;

    bool operator==(const BodyRigNode&) const = default;
};

// The skeleton of a skinned model.
struct BodyRig {
    // Fails the context for a skeleton that is too deep or has a joint beyond 16 bits.
    void Read(Core::IO::StreamingContext& context, Core::IO::StreamReader& reader);
    void Write(Core::IO::StreamWriter& writer) const;
    uint32_t ComputeHash() const;

    BodyRigNode Root;
    uint32_t Tag = 0;                                 // only travels along
    Core::Types::Composite::Vector3f Scale{1, 1, 1};  // from its units to those of the model

    bool operator==(const BodyRig&) const = default;
};

}  // namespace Model::Base
