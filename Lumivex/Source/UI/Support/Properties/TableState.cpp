#include "UI/Support/Properties/TableState.h"

#include <algorithm>
#include <cstdlib>

#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Windows/Controls/PropertyTable.h"
#include "Model/Base/Project/UISettings.h"

namespace UI::Support {

using Core::Types::String;
using Core::Types::Uuid;
using Model::Base::UISettings;

namespace {

constexpr uint32_t newestVersion = 1;
// A column that is narrower could not be found again.
constexpr int32_t narrowestColumn = 8, widestColumn = 4096;

// Between the order of streams and that of this record, both ways.
void SwapFields(std::vector<Uuid>& identifiers) {
    for (Uuid& identifier : identifiers) {
        const auto bytes = identifier.bytes.begin();
        std::reverse(bytes, bytes + 4);
        std::reverse(bytes + 4, bytes + 6);
        std::reverse(bytes + 6, bytes + 8);
    }
}

template <typename T>
bool ReadArray(Core::IO::StreamReader& reader, std::vector<T>& elements) {
    const uint32_t length = reader.ReadUInt32();
    if (reader.HasFailed() || length > reader.GetRemaining() || length % sizeof(T) != 0)
        return false;
    elements.resize(length / sizeof(T));
    return length == 0 || reader.Read(elements.data(), length) == length;
}

template <typename T>
void WriteArray(Core::IO::StreamWriter& writer, const std::vector<T>& elements) {
    const auto length = uint32_t(elements.size() * sizeof(T));
    writer.WriteUInt32(length);
    if (length > 0)
        writer.Write(elements.data(), length);
}

}  // namespace

void TableState::ReadFromTable(const Core::Windows::Controls::PropertyTable& table) {
    Widths = table.GetColumnWidths();
    SortColumn = table.SortColumn;
    Selection.clear();
    for (const auto* row : table.GetSelectedRows()) {
        if (!row->GetId().IsNil())
            Selection.push_back(row->GetId());
    }
}

bool TableState::Load(const UISettings& settings, const String& name) {
    const UISettings::Bytes* bytes = settings.Find(name);
    if (!bytes)
        return false;
    Core::IO::MemoryStreamReader reader(bytes->GetData(), bytes->GetCount());
    TableState stored;
    std::vector<int32_t> sort;
    if (reader.ReadUInt32() > newestVersion || reader.ReadUInt32() != Widths.size() ||
        !ReadArray(reader, stored.Widths) || stored.Widths.size() != Widths.size() ||
        !ReadArray(reader, sort) || !ReadArray(reader, stored.Selection))
        return false;

    for (int32_t& width : stored.Widths)
        width = std::clamp(width, narrowestColumn, widestColumn);
    // A sign would tell the direction, but tables sort upwards only.
    if (!sort.empty() && std::abs(int64_t{sort[0]}) <= std::ssize(Widths))
        stored.SortColumn = std::abs(sort[0]) - 1;
    SwapFields(stored.Selection);
    *this = std::move(stored);
    return true;
}

void TableState::Save(UISettings& settings, const String& name) const {
    std::vector<Uuid> identifiers = Selection;
    SwapFields(identifiers);
    UISettings::Bytes bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    writer.WriteUInt32(newestVersion);
    writer.WriteUInt32(uint32_t(Widths.size()));
    WriteArray(writer, Widths);
    WriteArray(writer, SortColumn < 0 ? std::vector<int32_t>() : std::vector{SortColumn + 1});
    WriteArray(writer, identifiers);
    settings.Set(name, bytes);
}

}  // namespace UI::Support
