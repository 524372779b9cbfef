#pragma once

#include <cstdint>
#include <cstring>
#include <functional>
#include <memory>
#include <span>
#include <type_traits>
#include <vector>

#include "Core/IO/Buffer.h"
#include "Core/IO/StreamingContext.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/String.h"

namespace Core::Types {
struct Color;
struct Uuid;
namespace Composite {
struct Matrix4f;
struct Vector3f;
}  // namespace Composite
}  // namespace Core::Types

namespace Core::IO {

class StreamReader;

// A tree of named nodes with byte payloads, the container of tagged files. It is only read. In a
// file each node is
//
//   name, 0 | u32 size | payload | u32 number of children | the children, one after the other
//
// The typed reads take the first child of that name. Without one they return false and leave the
// value as it was, so that callers keep their defaults. A payload of the wrong size is an error of
// the context.
class BlockTree {
public:
    // What reads itself from a node.
    class Unstreamable {
    public:
        virtual bool Unstream(StreamingContext& context, const BlockTree& node) = 0;

    protected:
        ~Unstreamable() = default;
    };

    // One node with all below it; null when the data is damaged or ends too early. Other data may
    // follow.
    static std::unique_ptr<BlockTree> ReadFromStream(StreamReader& reader);
    static std::unique_ptr<BlockTree> ReadFromMemory(const void* data, uint32_t size);

    const Types::String& GetName() const { return name; }
    std::span<const uint8_t> GetData() const { return {data.data, data.length}; }
    const std::vector<std::unique_ptr<BlockTree>>& GetChildren() const { return children; }

    const BlockTree* FindChild(const Types::String& name) const;
    // Hands over each child of that name in order. Stops and returns false when the handler does.
    bool ForEachChildNamed(const Types::String& name,
                           const std::function<bool(const BlockTree&)>& handler) const;

    bool ReadObject(StreamingContext& context, const Types::String& name,
                    Unstreamable& object) const;
    bool ReadData(StreamingContext& context, const Types::String& name, void* buffer,
                  uint32_t size) const;
    bool ReadUInt8(StreamingContext& context, const Types::String& name, uint8_t& value) const;
    bool ReadUInt32(StreamingContext& context, const Types::String& name, uint32_t& value) const;
    bool ReadUInt64(StreamingContext& context, const Types::String& name, uint64_t& value) const;
    bool ReadBool(StreamingContext& context, const Types::String& name, bool& value) const;
    // Stored as the number 0xAARRGGBB.
    bool ReadColor(StreamingContext& context, const Types::String& name, Types::Color& value) const;
    bool ReadUuid(StreamingContext& context, const Types::String& name, Types::Uuid& value) const;
    bool ReadVector3(StreamingContext& context, const Types::String& name,
                     Types::Composite::Vector3f& value) const;
    bool ReadMatrix4(StreamingContext& context, const Types::String& name,
                     Types::Composite::Matrix4f& value) const;
    // For every other type that is three floats.
    template <typename T>
    bool ReadFloatTriple(StreamingContext& context, const Types::String& name, T& value) const {
        static_assert(sizeof value == 3 * sizeof(float) && std::is_trivially_copyable_v<T>);
        return ReadData(context, name, &value, sizeof value);
    }
    // 16-bit or 8-bit text with its terminating zero.
    bool ReadString(StreamingContext& context, const Types::String& name,
                    Types::String& value) const;
    // Replaces the array by the payload; bytes that make no whole element are ignored.
    template <typename T>
    bool ReadArray(const Types::String& name, Types::Collections::ValBuffer<T>& values) const {
        static_assert(std::is_trivially_copyable_v<T>);
        const BlockTree* child = FindChild(name);
        if (!child)
            return false;
        values.SetCount(child->data.length / sizeof(T));
        if (!values.IsEmpty())
            std::memcpy(values.GetData(), child->data.data, values.GetCount() * sizeof(T));
        return true;
    }

private:
    static std::unique_ptr<BlockTree> Read(StreamReader& reader, uint32_t depth);

    Types::String name;
    Buffer data;
    std::vector<std::unique_ptr<BlockTree>> children;
};

}  // namespace Core::IO
