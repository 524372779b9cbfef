#pragma once

#include <cstdint>
#include <vector>

#include "Core/Types/String.h"

namespace Model::Base {

// In which plots a fixture's symbol stands for it; in the others its bodies are drawn.
enum class PlotSymbolUses : uint32_t { Never, TopView, AllViews };

// What the symbol and the labels of a fixture show in a plot. Texts that it lacks are empty.
struct AnnotationFields {
    PlotSymbolUses SymbolUse = PlotSymbolUses::AllViews;
    float Lift = 0;        // of an accessory's symbol, to the front of its host's
    float SymbolSize = 0;  // 0 is the symbol's own

    // In front of the fixture.
    Core::Types::String Focus;
    std::vector<Core::Types::String> Filters, Gobos;
    uint32_t AccessorySymbolType = 0;  // for PlotSymbol::CreateFromLegacyType; 0 is none
    float FrontOffset = 0;             // the room that a front mount's symbol takes

    // On it.
    Core::Types::String Optics, Unit, Wattage;

    // Behind it.
    Core::Types::String Circuit, Patch, Channel;
};

}  // namespace Model::Base
