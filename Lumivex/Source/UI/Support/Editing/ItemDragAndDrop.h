#pragma once

#include <cstdint>

#include "Core/Windows/DragAndDrop.h"

namespace Model::Base {
class Filter;
class FilterSet;
class FrameList;
class Gobo;
class Layer;
class Material;
class PlotSymbol;
}  // namespace Model::Base
namespace Model::Plots {
class PlotStyle;
}

namespace UI::Support {

// One item of a project or of the library on its way to another window. It outlives the drag.
template <typename T, int32_t tag>
class ItemDragAndDrop final : public Core::Windows::DragAndDrop {
public:
    static constexpr int32_t kind = tag;

    explicit ItemDragAndDrop(T& item) : DragAndDrop(kind), Item(item) {}

    T& Item;
};

using FilterDragAndDrop = ItemDragAndDrop<const Model::Base::Filter, 0x46696C74>;          // "Filt"
using FilterSetDragAndDrop = ItemDragAndDrop<Model::Base::FilterSet, 0x46695365>;          // "FiSe"
using FrameListDragAndDrop = ItemDragAndDrop<const Model::Base::FrameList, 0x46724C69>;    // "FrLi"
using GoboDragAndDrop = ItemDragAndDrop<const Model::Base::Gobo, 0x476F626F>;              // "Gobo"
using LayerDragAndDrop = ItemDragAndDrop<Model::Base::Layer, 0x4C617972>;                  // "Layr"
using MaterialDragAndDrop = ItemDragAndDrop<const Model::Base::Material, 0x4D617465>;      // "Mate"
using PlotStyleDragAndDrop = ItemDragAndDrop<Model::Plots::PlotStyle, 0x506C5374>;         // "PlSt"
using PlotSymbolDragAndDrop = ItemDragAndDrop<const Model::Base::PlotSymbol, 0x506C5379>;  // "PlSy"

}  // namespace UI::Support
