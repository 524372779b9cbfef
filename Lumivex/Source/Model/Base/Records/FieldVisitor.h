#pragma once

#include <array>
#include <bit>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "Core/Types/Color.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Document/DocumentProperty.h"

namespace Core::IO {
class BlockTree;
class StreamReader;
class StreamWriter;
class StreamingContext;
}  // namespace Core::IO

namespace Model::Base {

// Goes through the values that a node keeps in files and gives to its copies. The class names them
// once, in the order of its record and with their tags in older files; writing, reading and copying
// follow from that.
//
//   void Layer::VisitFields(FieldVisitor&& fields) {
//       fields.Visit(Name, U"Name");
//       fields.Visit(PaperColor, U"PaperColor");
//       if (fields.GetVersion() >= firstVersionWithPaperTextColor)
//           fields.Visit(PaperTextColor);
//       else if (fields.IsReading())
//           PaperTextColor.Edit() = PaperColor;
//   }
//
//   layer.VisitFields(FieldWriter(writer, version));
//   layer.VisitFields(FieldReader(reader, version));
//   layer.VisitFields(TaggedFieldReader(context, element));
//   copy.VisitFields(FieldCopier(copy, layer));
//
// The node hears nothing of it, so it must not be attached yet where values are set. A number that
// is none, or infinite, in a damaged file leaves the value as it was.
class FieldVisitor {
public:
    template <typename T>
    void Visit(T& value, const Core::Types::String& tag = {}) {
        if constexpr (std::is_same_v<T, bool>) {
            VisitField(Kind::Flag, &value, sizeof value, tag);
        } else if constexpr (std::is_same_v<T, Core::Types::String>) {
            VisitField(Kind::Text, &value, sizeof value, tag);
        } else if constexpr (std::is_same_v<T, Core::Types::Color>) {
            VisitField(Kind::Color, &value, sizeof value, tag);
        } else if constexpr (std::is_same_v<T, float>) {
            VisitField(Kind::Number, &value, sizeof value, tag);
        } else {
            static_assert(std::is_trivially_copyable_v<T>);
            VisitField(Kind::Bytes, &value, sizeof value, tag);
        }
    }
    template <typename T>
    void Visit(DocumentProperty<T>& property, const Core::Types::String& tag = {}) {
        Visit(property.Edit(), tag);
    }
    // For a vector, or any other value that is floats alone: it is taken when all are finite.
    template <typename T>
    void VisitNumbers(T& value, const Core::Types::String& tag = {}) {
        const T before = value;
        Visit(value, tag);
        for (float number : std::bit_cast<std::array<float, sizeof(T) / sizeof(float)>>(value)) {
            if (reading && !std::isfinite(number))
                value = before;
        }
    }
    // From which entry of the library something was made. Files also say which scheme of the
    // library the program knew that wrote them.
    template <typename Revision, typename Scheme>
    void VisitLibraryLink(Core::Types::Uuid& identifier, Revision& revision, Scheme& schemeRevision,
                          Scheme& recognizedAtSave, std::type_identity_t<Scheme> recognized) {
        Visit(identifier, U"LibraryIdentifier");
        Visit(revision, U"LibraryRevision");
        Visit(schemeRevision, U"LibrarySchemeRevision");
        Visit(reading ? recognizedAtSave : recognized, U"LibrarySchemeRevisionRecognizedAtSave");
    }

    // Of the file (see FileVersions.h); the newest when there is none.
    uint32_t GetVersion() const { return version; }
    bool IsReading() const { return reading; }

protected:
    enum class Kind { Flag, Text, Color, Number, Bytes };

    FieldVisitor(uint32_t version, bool reading) : version(version), reading(reading) {}
    ~FieldVisitor() = default;
    virtual void VisitField(Kind kind, void* value, uint32_t size,
                            const Core::Types::String& tag) = 0;

private:
    const uint32_t version;
    const bool reading;
};

class FieldWriter final : public FieldVisitor {
public:
    FieldWriter(Core::IO::StreamWriter& writer, uint32_t version)
        : FieldVisitor(version, false), writer(writer) {}

private:
    void VisitField(Kind kind, void* value, uint32_t size, const Core::Types::String& tag) override;

    Core::IO::StreamWriter& writer;
};

class FieldReader final : public FieldVisitor {
public:
    FieldReader(Core::IO::StreamReader& reader, uint32_t version)
        : FieldVisitor(version, true), reader(reader) {}

private:
    void VisitField(Kind kind, void* value, uint32_t size, const Core::Types::String& tag) override;

    Core::IO::StreamReader& reader;
};

// Leaves alone what has no tag, and what the element lacks.
class TaggedFieldReader final : public FieldVisitor {
public:
    TaggedFieldReader(Core::IO::StreamingContext& context, const Core::IO::BlockTree& element,
                      uint32_t flagSize = 4);

private:
    void VisitField(Kind kind, void* value, uint32_t size, const Core::Types::String& tag) override;

    Core::IO::StreamingContext& context;
    const Core::IO::BlockTree& element;
    const uint32_t flagSize;
};

// From a node of the same class.
class FieldCopier final : public FieldVisitor {
public:
    FieldCopier(DocumentNode& target, const DocumentNode& source);

private:
    void VisitField(Kind kind, void* value, uint32_t size, const Core::Types::String& tag) override;

    const ptrdiff_t distance;
};

}  // namespace Model::Base
