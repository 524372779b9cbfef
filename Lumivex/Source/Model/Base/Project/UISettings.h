#pragma once

#include <cstdint>

#include "Core/IO/BlockTree.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Collections/ValPtrMap.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

namespace Core::IO {
class StreamReader;
class StreamWriter;
}  // namespace Core::IO

namespace Model::Base {

// What windows, panes and dialogs keep with the project: named blocks of bytes, each laid out by
// its owner. Not part of the history.
class UISettings : public Core::IO::BlockTree::Unstreamable {
public:
    using Bytes = Core::Types::Collections::DestructableValBuffer<uint8_t>;

    const Bytes* Find(const Core::Types::String& name) const;
    void Set(const Core::Types::String& name, const Bytes& bytes);

    // Where a window stood on this computer. Load returns what Store was given, or null when the
    // project comes from another one.
    void StoreWindowState(const Core::Types::String& name, const Core::Types::Uuid& identifier,
                          const Bytes& state);
    std::unique_ptr<Bytes> LoadWindowState(const Core::Types::String& name,
                                           const Core::Types::Uuid& identifier) const;

    void Serialize(Core::IO::StreamWriter& writer) const;
    void Deserialize(Core::IO::StreamingContext& context, Core::IO::StreamReader& reader);
    bool Unstream(Core::IO::StreamingContext& context, const Core::IO::BlockTree& element) override;

private:
    Core::Types::Collections::ValPtrMap<Core::Types::String, Bytes> entries;
};

}  // namespace Model::Base
