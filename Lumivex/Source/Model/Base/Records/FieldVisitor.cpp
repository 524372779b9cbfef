/*
 * Implements the visitors that write a node's values to a stream, read them back, read them by tag
 * from an element tree, or copy them from another node. A class's list of fields reaches
 * VisitField one value at a time, with a Kind that decides how the bytes are treated. Stream
 * fields carry no names, so reader and writer must visit them in the same order for the same
 * version.
 */
#include "Model/Base/Records/FieldVisitor.h"

#include <bit>
#include <cmath>
#include <cstring>
#include <typeinfo>

#include "Core/Assert.h"
#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"

namespace Model::Base {

using Core::Types::Color;
using Core::Types::String;

static_assert(std::endian::native == std::endian::little);  // as files are

namespace {

// Higher than any file version, so tests such as GetVersion() >= firstVersionWithRigs hold for
// tagged reading and copying, which have no file version.
constexpr uint32_t newestVersion = 0xFFFFFFFF;

void SetIfFinite(void* value, float number) {
    if (std::isfinite(number))
        *static_cast<float*>(value) = number;
}

}  // namespace

void FieldWriter::VisitField(Kind kind, void* value, uint32_t size, const String&) {
    if (kind == Kind::Text)
        writer.WriteString(*static_cast<String*>(value));
    else if (kind == Kind::Color)
        writer.WriteUInt32(static_cast<Color*>(value)->ToArgb());
    else
        writer.Write(value, size);
}

// A flag is read as a number and compared, since a bool must not hold a byte other than 0 or 1. A
// number that is not finite is still consumed, which keeps the next field in its place.
void FieldReader::VisitField(Kind kind, void* value, uint32_t size, const String&) {
    if (kind == Kind::Text)
        *static_cast<String*>(value) = reader.ReadString();
    else if (kind == Kind::Color)
        *static_cast<Color*>(value) = Color::FromArgb(reader.ReadUInt32());
    else if (kind == Kind::Flag)
        *static_cast<bool*>(value) = reader.ReadUInt8() != 0;
    else if (kind == Kind::Number)
        SetIfFinite(value, std::bit_cast<float>(reader.ReadUInt32()));
    else
        reader.Read(value, size);
}

TaggedFieldReader::TaggedFieldReader(Core::IO::StreamingContext& context,
                                     const Core::IO::BlockTree& element, uint32_t flagSize)
    : FieldVisitor(newestVersion, true), context(context), element(element), flagSize(flagSize) {}

void TaggedFieldReader::VisitField(Kind kind, void* value, uint32_t size, const String& tag) {
    uint32_t word = 0;
    if (tag.IsNull())
        return;
    if (kind == Kind::Text) {
        element.ReadString(context, tag, *static_cast<String*>(value));
    } else if (kind == Kind::Color) {
        element.ReadColor(context, tag, *static_cast<Color*>(value));
    } else if (kind == Kind::Flag) {
        // Only flagSize bytes of the word are filled and the rest stay 0, so a one-byte flag of 2
        // gives word 2 and thus true. flagSize must not exceed the 4 bytes of word.
        if (element.ReadData(context, tag, &word, flagSize))
            *static_cast<bool*>(value) = word != 0;
    } else if (kind == Kind::Number) {
        if (element.ReadUInt32(context, tag, word))
            SetIfFinite(value, std::bit_cast<float>(word));
    } else {
        element.ReadData(context, tag, value, size);
    }
}

// The same class means the same layout, so one distance serves all fields: with target at 1000 and
// source at 5000 it is 4000, and the field at 1040 is copied from 5040. Visited values must
// therefore lie inside the target itself.
FieldCopier::FieldCopier(DocumentNode& target, const DocumentNode& source)
    : FieldVisitor(newestVersion, true),
      distance(reinterpret_cast<const char*>(&source) - reinterpret_cast<const char*>(&target)) {
    CORE_ASSERT("Lumivex/Source/Model/Base/Records/FieldVisitor", typeid(target) == typeid(source));
}

void FieldCopier::VisitField(Kind kind, void* value, uint32_t size, const String&) {
    const void* source = static_cast<const char*>(value) + distance;
    if (kind == Kind::Text)
        *static_cast<String*>(value) = *static_cast<const String*>(source);
    else
        std::memcpy(value, source, size);
}

}  // namespace Model::Base
