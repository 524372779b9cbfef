/*
 * Keeps named blocks of bytes in one map and moves them to and from project files. Window states
 * go through the same map under a key made of name and identifier, with a small header that ties
 * them to the computer that stored them. Serialize and Deserialize handle the stream form, in
 * which a count comes before the entries, while Unstream takes the blocks from the children of an
 * older element tree. Neither way of reading clears the map first.
 */
#include "Model/Base/Project/UISettings.h"

#include <cstring>
#include <memory>

#include "Core/IO/ReadBuffer.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Process.h"
#include "Core/Types/StringFormatter.h"

namespace Model::Base {

using Core::Types::String;
using Core::Types::Uuid;

namespace {

// In front of the state of a window.
struct WindowStateHeader {
    uint32_t version;
    uint32_t machine;
};
constexpr uint32_t newestWindowState = 2;

// The identifier keeps windows of the same name apart, and the brackets become part of the stored
// key, so a changed format would no longer find states in existing projects.
String GetWindowKey(const String& name, const Uuid& identifier) {
    return String::Formatter(U"{0}[{1}]")
        .AddArgument(name)
        .AddArgument(identifier.ToString())
        .ToString();
}

}  // namespace

const UISettings::Bytes* UISettings::Find(const String& name) const {
    return entries.Find(name);
}

// A block that is present gets new contents in place, so the name keeps a single entry.
void UISettings::Set(const String& name, const Bytes& bytes) {
    if (Bytes* present = entries.Find(name))
        *present = bytes;
    else
        entries.Add(name, std::make_unique<Bytes>(bytes));
}

void UISettings::StoreWindowState(const String& name, const Uuid& identifier, const Bytes& state) {
    const WindowStateHeader header{newestWindowState, Core::Process::GetSystemVolumeSerialNumber()};
    Bytes bytes;
    bytes.AppendRange(reinterpret_cast<const uint8_t*>(&header), sizeof header);
    bytes.AppendRange(state.GetData(), state.GetCount());
    Set(GetWindowKey(name, identifier), bytes);
}

std::unique_ptr<UISettings::Bytes> UISettings::LoadWindowState(const String& name,
                                                               const Uuid& identifier) const {
    const Bytes* bytes = Find(GetWindowKey(name, identifier));
    WindowStateHeader header;
    // A block shorter than the 8 bytes of the header cannot be a window state. One of exactly 8
    // passes and gives an empty state, not null.
    if (!bytes || bytes->GetCount() < sizeof header)
        return nullptr;
    std::memcpy(&header, bytes->GetData(), sizeof header);
    // Versions 0 to 2 are accepted. A machine of 0 never matches, even if this computer's own
    // number were 0.
    if (header.version > newestWindowState || header.machine == 0 ||
        header.machine != Core::Process::GetSystemVolumeSerialNumber())
        return nullptr;
    auto state = std::make_unique<Bytes>();
    state->AppendRange(bytes->GetData() + sizeof header, bytes->GetCount() - sizeof header);
    return state;
}

void UISettings::Serialize(Core::IO::StreamWriter& writer) const {
    writer.WriteUInt32(entries.GetCount());
    for (const auto* entry : entries) {
        writer.WriteString(entry->key);
        writer.WriteUInt32(entry->value->GetCount());
        // An empty block is its name and a length of 0, with no bytes after it.
        if (!entry->value->IsEmpty())
            writer.Write(entry->value->GetData(), entry->value->GetCount());
    }
}

void UISettings::Deserialize(Core::IO::StreamingContext& context, Core::IO::StreamReader& reader) {
    // The count comes from the file, so the loop also ends at the first failure instead of running
    // through a damaged count.
    for (uint32_t left = reader.ReadUInt32();
         left > 0 && !reader.HasFailed() && !context.HasFailed(); --left) {
        const String name = reader.ReadString();
        auto bytes = std::make_unique<Bytes>();
        Core::IO::ReadBuffer(context, reader, *bytes);
        entries.Add(name, std::move(bytes));
    }
}

bool UISettings::Unstream(Core::IO::StreamingContext& /*context*/,
                          const Core::IO::BlockTree& element) {
    // Names already in the map before the call win over the children too.
    for (const auto& child : element.GetChildren()) {
        if (Find(child->GetName()))
            continue;  // the first of several counts
        Bytes bytes;
        const auto data = child->GetData();
        bytes.AppendRange(data.data(), uint32_t(data.size()));
        Set(child->GetName(), bytes);
    }
    return true;
}

}  // namespace Model::Base
