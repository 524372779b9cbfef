/*
 * Declares a table row whose contents can vanish before the row does. What depends on the universe
 * sits in one optional, so a single reset drops the reference and all properties together.
 */
#pragma once

#include <optional>

#include "Core/Windows/Controls/PropertyTable.h"
#include "Model/Base/Dmx/DmxUniverse.h"
#include "UI/Support/Properties/AlternativesUIProperty.h"
#include "UI/Support/Properties/PatchBaseUIProperty.h"
#include "UI/Support/Properties/StringUIProperty.h"
#include "UI/Windows/Universes/ExternalUniverseUIProperty.h"

namespace UI::Windows {

// A universe in the table of all. The row is empty from the moment that its universe leaves the
// project, which may free it before the table is filled anew.
class UniverseRow final : public Core::Windows::Controls::PropertyTableRow,
                          private Model::Base::DocumentTriggerHandler {
public:
    using DmxUniverse = Model::Base::DmxUniverse;

    // Exists only while the universe is attached, which keeps the reference valid.
    struct Cells {
        Cells(UniverseRow& row, DmxUniverse& universe, const Model::Base::DmxInput& input,
              const Communication::Base::CommunicationManager& manager);

        DmxUniverse& universe;
        Support::StringUIProperty name;
        Support::AlternativesUIProperty<DmxUniverse::PatchStyles> patchStyle;
        Support::PatchBaseUIProperty patchBase;
        ExternalUniverseUIProperty externalUniverse;
        Support::AlternativesUIProperty<DmxUniverse::BlindModes> blindLevelsMode;
    };

    static std::vector<Core::Windows::Controls::PropertyTableColumn> GetColumns();

    UniverseRow(DmxUniverse& universe, const Model::Base::DmxInput& input,
                const Communication::Base::CommunicationManager& manager);

    // Null once the universe has left. Ask again for each use, since Fire destroys what the
    // pointer refers to.
    Cells* GetCells() { return cells ? &*cells : nullptr; }

    Core::Types::Uuid GetId() const override;
    Core::Types::Property* GetProperty(int32_t column) override;

private:
    void Fire(Model::Base::DocumentTrigger&, bool) override;

    std::optional<Cells> cells;
    // Declared after the cells, so it is made when they exist and released before they are
    // destroyed.
    const Core::Types::Ref<Model::Base::DocumentTrigger> removalTrigger;
};

}  // namespace UI::Windows
