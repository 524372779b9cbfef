#pragma once

#include <cstdint>

#include "Core/Types/Color.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/String.h"

namespace Core::IO {
class BlockTree;
class StreamReader;
}  // namespace Core::IO

namespace Model::Base {
class ProjectDeserializationContext;
}

namespace Model::Plots {

class Plot;

// The title block of older files, which was one item.
struct PlotHeader {
    static PlotHeader Deserialize(Base::ProjectDeserializationContext& context,
                                  Core::IO::StreamReader& reader);
    static PlotHeader DeserializeBlockTree(Base::ProjectDeserializationContext& context,
                                           const Core::IO::BlockTree& element);

    // Adds nine texts to the plot, without undo:
    //
    //   project               | description
    //   location    | date    |
    //   client                |
    //   author      | version | file name | document name
    void CreateTitleBlock(Plot& plot) const;

    Core::Types::Composite::Vector2f Position, Size;
    uint32_t ZOrder = 0;
    Core::Types::Color ForegroundColor{0, 0, 0, 0}, BackgroundColor{0, 0, 0, 0};
    Core::Types::String DocumentName = U"", Description = U"";
};

}  // namespace Model::Plots
