#pragma once

#include <cstdint>
#include <vector>

#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

namespace Core::Windows::Controls {
class PropertyTable;
}
namespace Model::Base {
class UISettings;
}

namespace UI::Support {

// How the user has left a table, as the project keeps it:
//
//   u32 version, 0 or 1
//   u32 number of columns
//   u32 bytes, i32 widths
//   u32 bytes, i32 sort column + 1, or nothing
//   u32 bytes, identifiers with their first three fields little-endian
struct TableState {
    void ReadFromTable(const Core::Windows::Controls::PropertyTable& table);

    // The state must have a width for each column. It stays as it is, and the answer is false,
    // when nothing of that name is stored, or something damaged, or the state of other columns.
    bool Load(const Model::Base::UISettings& settings, const Core::Types::String& name);
    void Save(Model::Base::UISettings& settings, const Core::Types::String& name) const;

    bool operator==(const TableState&) const = default;

    std::vector<int32_t> Widths;  // in pixels at 96 dpi
    int32_t SortColumn = -1;      // -1 for none
    std::vector<Core::Types::Uuid> Selection;
};

}  // namespace UI::Support
