#pragma once

#include <bitset>
#include <cstddef>
#include <optional>
#include <span>

#include "Core/Types/Composite/Matrix4f.h"
#include "Model/Base/Objects/Object.h"

namespace Model::Base {
class FrameList;
}

namespace Model::Operations {

enum class SelectionOperation {
    SelectByLayer,
    SelectByLocation,
    SelectByModel,
    SelectByDrawingBlockName,
    SelectMotionControlled,
    SelectConnectedTruss,
    SelectFixturesOnTruss,
    SelectByFixtureType,
    SelectByFixtureGroup,
    SelectByCableType,
    SelectOnlyFrontAnnotations,
    SelectOnlyCentreAnnotations,
    SelectOnlyTailAnnotations,
    Group,  // offered by two or more top-level objects
    AddToGroup,
    BreakOutOfGroup,
    BreakGroup,
    MapMaterial,
    HideDistractingEdges,
    ConvertLinesToPipes,
    Edit,
    ScaleDrawingUnit,
    SetLayer,
    AttachToMotionFixture,
    SetMaterial,
    AddFilter,
    RemoveFilters,
    AddGobo,
    RemoveGobos,
    ReplaceFrameList,
    SetPlotSymbol,
    ReplaceWithTruss,
    AttachLightingFixture,
    ReplaceWithLightingFixture,  // or with a lighting shape
    ReplaceWithMotionFixture,
    Patch,
    Unpatch,
    Transform,  // and align, spread and the handles that move
    TransformIndividually,
    Mirror,
    EnablePlotAdjustments,
    ClearPlotAdjustments,
    ControlFixtures,  // from the control pane
    FocusByLevels,    // a head, a mirror or a yoke
    FocusByHand,      // a conventional lamp, which is turned as a whole
    Unit,
    Channel,
    Circuit,
    Duplicate,
    Replace,
    Split,
    Delete,
    SwingToSelection,  // blocked when two objects are turned differently
    Count
};

// What some objects allow. A command is shown when one of them offers it, and enabled when none
// blocks it as well.
struct SelectionOperationMask {
    using Bits = std::bitset<static_cast<size_t>(SelectionOperation::Count)>;

    bool IsOffered(SelectionOperation operation) const {
        return Offered[static_cast<size_t>(operation)];
    }
    bool IsBlocked(SelectionOperation operation) const {
        return Blocked[static_cast<size_t>(operation)];
    }
    bool IsOpen(SelectionOperation operation) const {
        return IsOffered(operation) && !IsBlocked(operation);
    }

    Bits Offered, Blocked;
    // Of the first object that offers SwingToSelection, without its position.
    Core::Types::Composite::Matrix4f Orientation;
};

namespace GetSelectionOperationMaskOperation {

struct Options {
    Base::VisitorFilter Filter = Base::VisitorFilter::Selected;  // Highlighted for a drop
    std::optional<Base::TransformationTarget> PlotView;          // that the view shows, if any
    bool PlotAdjustments = false;                                // the view allows them
    const Base::Object* DraggedFixture = nullptr;                // a single one, from the library
    const Base::FrameList* DraggedFrameList = nullptr;
};

SelectionOperationMask Execute(Base::Project& project, const Options& options);
// Of these objects alone and what they hold, as far as they pass the filter.
SelectionOperationMask Execute(std::span<Base::Object* const> objects, const Options& options);

}  // namespace GetSelectionOperationMaskOperation
}  // namespace Model::Operations
