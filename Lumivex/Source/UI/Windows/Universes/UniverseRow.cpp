/*
 * Binds one universe to the cells of a table row and empties the row when the universe is
 * detached. The cells and a trigger are made together; when the trigger fires, the cells are
 * destroyed, though the row itself stays in the table. From then on its identifier is a default
 * one and it has no properties.
 */
#include "UI/Windows/Universes/UniverseRow.h"

#include "Application/Settings/Translator.h"

namespace UI::Windows {

using Application::Translator;
using Communication::Base::CommunicationManager;
using Core::Windows::Controls::PropertyTableColumn;
using Model::Base::DmxInput;

// The order has to match the array in GetProperty, which finds a property by the index of its
// column.
std::vector<PropertyTableColumn> UniverseRow::GetColumns() {
    return {{Translator::Translate(U"Common", U"Name"), 70},
            {Translator::Translate(U"DMXUniverse", U"PatchStyle"), 80},
            {Translator::Translate(U"DMXUniverse", U"PatchBase"), 80},
            {Translator::Translate(U"DMXUniverse", U"ExternalUniverse"), 120},
            {Translator::Translate(U"DMXUniverse", U"BlindLevelsMode"), 90}};
}

// The row is still under construction here: its address can be handed on, but its trigger does not
// exist yet.
UniverseRow::Cells::Cells(UniverseRow& row, DmxUniverse& universe, const DmxInput& input,
                          const CommunicationManager& manager)
    : universe(universe),
      name(Translator::Translate(U"Common", U"Name"), universe.Name, &row),
      patchStyle(Translator::Translate(U"DMXUniverse", U"PatchStyle"), universe.PatchStyle, &row),
      patchBase(Translator::Translate(U"DMXUniverse", U"PatchBase"), universe, &row),
      externalUniverse(Translator::Translate(U"DMXUniverse", U"ExternalUniverse"), universe, input,
                       manager, &row),
      blindLevelsMode(Translator::Translate(U"DMXUniverse", U"BlindLevelsMode"),
                      universe.BlindLevelsMode, &row) {
    using enum DmxUniverse::PatchStyles;
    using enum DmxUniverse::BlindModes;
    patchStyle.AddAlternative(Translator::Translate(U"DMXUniverse", U"PatchStyleIndexed"), Indexed);
    patchStyle.AddAlternative(Translator::Translate(U"DMXUniverse", U"PatchStyleContiguous"),
                              Contiguous);
    blindLevelsMode.AddAlternative(Translator::Translate(U"Common", U"Never"), Never);
    blindLevelsMode.AddAlternative(Translator::Translate(U"Common", U"Automatic"), Automatic);
    blindLevelsMode.AddAlternative(Translator::Translate(U"Common", U"Only"), Only);
}

UniverseRow::UniverseRow(DmxUniverse& universe, const DmxInput& input,
                         const CommunicationManager& manager)
    : cells(std::in_place, *this, universe, input, manager),
      removalTrigger(
          new Model::Base::DocumentNodePropertiesTrigger(*this, {DmxUniverse::attachmentChanged})) {
    // Attached last, when the cells and the trigger both exist, so that Fire meets a complete row.
    removalTrigger->Attach(universe);
}

Core::Types::Uuid UniverseRow::GetId() const {
    return cells ? cells->universe.Identifier : Core::Types::Uuid();
}

Core::Types::Property* UniverseRow::GetProperty(int32_t column) {
    if (!cells)
        return nullptr;
    Core::Types::Property* const all[] = {&cells->name, &cells->patchStyle, &cells->patchBase,
                                          &cells->externalUniverse, &cells->blindLevelsMode};
    // Column 3 gives the external universe; -1 and 5 give null.
    return column >= 0 && column < std::ssize(all) ? all[column] : nullptr;
}

void UniverseRow::Fire(Model::Base::DocumentTrigger&, bool) {
    // The editor may be at work on one of these properties, so it has to close before they are
    // destroyed.
    if (Table)
        Table->CloseEditor();
    cells.reset();
}

}  // namespace UI::Windows
