/*
 * Reads a tree of named data blocks and looks up values in it by name. A block is a name, a size
 * with that many bytes of data, and a number of children that follow in the same form. In
 * ReadObject, ReadData and ReadString a missing child just gives false, so that callers can treat
 * a value as optional, while a child with unusable content also sets the context's error.
 */
#include "Core/IO/BlockTree.h"

#include <algorithm>

#include "Core/IO/MemoryStreamReader.h"
#include "Core/Types/Color.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/Uuid.h"

namespace Core::IO {

using Types::String;

std::unique_ptr<BlockTree> BlockTree::ReadFromStream(StreamReader& reader) {
    return Read(reader, 1);
}

std::unique_ptr<BlockTree> BlockTree::ReadFromMemory(const void* data, uint32_t size) {
    MemoryStreamReader reader(data, size);
    return Read(reader, 1);
}

// The root has depth 1, and a block at depth 256 may not have children. One incomplete block makes
// the whole result null, as each level passes the failure up.
std::unique_ptr<BlockTree> BlockTree::Read(StreamReader& reader, uint32_t depth) {
    constexpr uint32_t maxDepth = 256;  // reading and destroying both recurse
    auto node = std::make_unique<BlockTree>();
    node->name = reader.ReadUcs1Text();
    uint32_t size, childCount;
    if (reader.Read(&size, sizeof size) != sizeof size || !reader.ReadInto(node->data, size) ||
        reader.Read(&childCount, sizeof childCount) != sizeof childCount ||
        (childCount > 0 && depth == maxDepth))
        return nullptr;
    // Nothing is reserved for the count, which comes from the stream: one that is too large fails
    // at the first child that is not there.
    for (; childCount > 0; --childCount) {
        auto child = Read(reader, depth + 1);
        if (!child)
            return nullptr;
        node->children.push_back(std::move(child));
    }
    return node;
}

// Of several children with the same name, the first one is found.
const BlockTree* BlockTree::FindChild(const String& name) const {
    const auto found = std::ranges::find(children, name, &BlockTree::name);
    return found == children.end() ? nullptr : found->get();
}

// Stops at the first handler that returns false, and returns false then. Without any child of that
// name the result is true.
bool BlockTree::ForEachChildNamed(const String& name,
                                  const std::function<bool(const BlockTree&)>& handler) const {
    return std::ranges::all_of(
        children, [&](const auto& child) { return child->name != name || handler(*child); });
}

bool BlockTree::ReadObject(StreamingContext& context, const String& name,
                           Unstreamable& object) const {
    const BlockTree* child = FindChild(name);
    if (!child)
        return false;
    const bool read = object.Unstream(context, *child);
    if (!read)
        context.SetError();
    return read;
}

bool BlockTree::ReadData(StreamingContext& context, const String& name, void* buffer,
                         uint32_t size) const {
    const BlockTree* child = FindChild(name);
    if (!child)
        return false;
    // The size has to match exactly: ReadUInt32 does not accept a block of one byte. The buffer is
    // not touched on failure.
    if (child->data.length != size) {
        context.SetError();
        return false;
    }
    std::memcpy(buffer, child->data.data, size);
    return true;
}

bool BlockTree::ReadUInt8(StreamingContext& context, const String& name, uint8_t& value) const {
    return ReadData(context, name, &value, sizeof value);
}

bool BlockTree::ReadUInt32(StreamingContext& context, const String& name, uint32_t& value) const {
    return ReadData(context, name, &value, sizeof value);
}

bool BlockTree::ReadUInt64(StreamingContext& context, const String& name, uint64_t& value) const {
    return ReadData(context, name, &value, sizeof value);
}

bool BlockTree::ReadBool(StreamingContext& context, const String& name, bool& value) const {
    // Stored as four bytes, of which any value but 0 is true. The number is set only when the read
    // succeeds.
    uint32_t number;
    const bool read = ReadUInt32(context, name, number);
    if (read)
        value = number != 0;
    return read;
}

bool BlockTree::ReadColor(StreamingContext& context, const String& name,
                          Types::Color& value) const {
    uint32_t stored;
    const bool read = ReadUInt32(context, name, stored);
    if (read)
        value = Types::Color::FromArgb(stored);
    return read;
}

bool BlockTree::ReadUuid(StreamingContext& context, const String& name, Types::Uuid& value) const {
    return ReadData(context, name, value.bytes.data(), sizeof value.bytes);
}

bool BlockTree::ReadVector3(StreamingContext& context, const String& name,
                            Types::Composite::Vector3f& value) const {
    return ReadFloatTriple(context, name, value);
}

bool BlockTree::ReadMatrix4(StreamingContext& context, const String& name,
                            Types::Composite::Matrix4f& value) const {
    // The bytes are copied straight into the object, so it must consist of 16 floats and nothing
    // else.
    static_assert(sizeof value == 16 * sizeof(float));
    return ReadData(context, name, &value, sizeof value);
}

bool BlockTree::ReadString(StreamingContext& context, const String& name, String& value) const {
    const BlockTree* child = FindChild(name);
    if (!child)
        return false;
    const uint8_t* start = child->data.data;
    const uint32_t size = child->data.length;
    const uint8_t* end = start + size;
    // Two-byte text is tried first: 41 00 00 00 is "A". The text ends at the first zero character,
    // even if more data follows.
    if (size >= 2 && size % 2 == 0 && end[-2] == 0 && end[-1] == 0) {
        const uint8_t* zero = FindTextEnd(TextEncoding::Ucs2, TextEnd::Zero, start, end);
        value = DecodeText(TextEncoding::Ucs2, start, zero - start);
        return true;
    }
    // One-byte text must have its only zero at the very end, as in 41 42 00 for "AB".
    if (size > 0 && FindTextEnd(TextEncoding::Ucs1, TextEnd::Zero, start, end) == end - 1) {
        value = DecodeText(TextEncoding::Ucs1, start, size - 1);
        return true;
    }
    // Unusable content clears the value, whereas a missing child leaves it as it was.
    value = nullptr;
    context.SetError();
    return false;
}

}  // namespace Core::IO
