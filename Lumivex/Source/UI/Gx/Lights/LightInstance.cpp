/*
 * Keeps a light's cells, and the emitters that stand in for them when there are too many cells or
 * one that is very long. The constructor fixes the number of both, Place gives them their ranges
 * in a light list, ColorCells renews the colours, and UploadCells sends what is stale. The
 * emitters are derived from the cells during the upload, so colours and places must be set before
 * it.
 */
#include "UI/Gx/Lights/LightInstance.h"

#include <algorithm>
#include <numbers>

#include "Core/Types/BoundingBox.h"
#include "UI/Gx/Lights/BeamChanges.h"

namespace UI::Gx {

using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Model::Base::Aperture;
using Model::Base::ApertureShape;

namespace {

constexpr float pi = std::numbers::pi_v<float>;

// Its share is its area, in any unit.
LightCell MakeCell(const Aperture& aperture, ApertureShape shape) {
    // The aperture's y is turned over. Shapes not named below are as high as they are wide.
    LightCell cell{.centre = {aperture.Center.x, -aperture.Center.y},
                   .size = {aperture.DimA, aperture.DimA}};
    if (shape == ApertureShape::Rectangular)
        cell.size.y = aperture.DimB;
    if (shape == ApertureShape::Annular)
        cell.size = {aperture.DimB, aperture.DimB};
    // Factors common to a light's cells may be left out, as the constructor divides by the sum. A
    // tube counts by its length alone.
    cell.share = shape == ApertureShape::Tube ? cell.size.x : cell.size.x * cell.size.y;
    if (shape == ApertureShape::Annular) {
        cell.innerRatio = aperture.DimB > 0 ? aperture.DimA / aperture.DimB : 0;
        cell.startAngle = aperture.DimC * pi / 180;
        cell.endAngle = aperture.DimD * pi / 180;
        // A ring from 1 to 2 over 90° has 2 × 2 × (1 - 0.25) × 1.571 = 4.71.
        cell.share *= (1 - cell.innerRatio * cell.innerRatio) * (cell.endAngle - cell.startAngle);
    }
    // The angles may run backwards, hence the absolute value. The lower limit keeps the sum above
    // 0: four cells without a size get a quarter each.
    cell.share = std::max(1e-12f, std::abs(cell.share));
    return cell;
}

uint32_t GetCellClass(size_t cells) {
    constexpr size_t largest[] = {0, 1, 7, 19, 63};
    // Finds the first entry that is not below the count: 7 cells give 2, 8 give 3, and 64 run past
    // the end to 5.
    return uint32_t(std::ranges::lower_bound(largest, cells) - largest);
}

}  // namespace

LightInstance::LightInstance(const Model::Base::Fixture& fixture,
                             const Model::Base::LightBeam* beam)
    : fixture(fixture), modelBeam(beam) {
    if (!beam)
        return;
    float area = 0;
    for (const Aperture& aperture :
         std::span(beam->Cells).first(std::min<size_t>(beam->Cells.size(), maxCells)))
        area += cells.emplace_back(MakeCell(aperture, GetApertureShape(beam->ApertureType))).share;
    // From here on the shares add up to 1, on which the mean in ColorCells relies.
    for (LightCell& cell : cells)
        cell.share /= area;
    // 100 cells get 32 emitters, and a single cell with a ratio of 6.7 gets 6. In other cases this
    // stays empty and the cells themselves emit.
    if (cells.size() > maxEmitters)
        ownEmitters.resize(maxEmitters);
    else if (cells.size() == 1 && beam->AspectRatio >= 4)
        ownEmitters.resize(std::min(size_t(beam->AspectRatio), maxPieces));
    category.cellClass = GetCellClass(cells.size());
}

void LightInstance::Place(uint32_t newSlot, uint32_t newFirstCell, uint32_t firstOwnEmitter) {
    slot = newSlot;
    firstCell = newFirstCell;
    for (LightCell& cell : cells)
        cell.light = slot;
    emitters = ownEmitters.empty()
                   ? EmitterRange{int32_t(firstCell), int32_t(cells.size())}
                   : EmitterRange{int32_t(firstOwnEmitter), int32_t(ownEmitters.size())};
    isNew = hasMoved = isRecordStale = areCellsStale = true;
}

Vector3f LightInstance::ColorCells(const BeamParameters& parameters) {
    const uint32_t phases = std::min(parameters.CellPhases.Count, BeamParameters::maxPhaseCount);
    Vector3f mean;
    for (uint32_t index = 0; index < cells.size(); ++index) {
        LightCell& cell = cells[index];
        // The cells were made in the model's order, so one index serves both.
        cell.color = GetCellColor(parameters, modelBeam->Cells[index].Cell);
        cell.phase = index < phases ? parameters.CellPhases[index] : 0;
        mean += cell.color * cell.share;
    }
    areCellsStale = true;
    return mean;
}

void LightInstance::SplitCell() {
    // Each covers half of the next, since a beam is brightest in its middle.
    const auto count = float(ownEmitters.size());
    const Vector2f size = cells[0].size, share = size / (count + 1);
    // Four pieces of a cell 10 long lie 10 / 5 = 2 apart and are 10 - 3 × 2 = 4 long. Their
    // centres at -3, -1, 1 and 3 make them end exactly at -5 and 5.
    const Vector2f step = size.x > size.y ? Vector2f{share.x, 0} : Vector2f{0, share.y};
    for (size_t index = 0; index < ownEmitters.size(); ++index) {
        LightCell& piece = ownEmitters[index] = cells[0];
        piece.centre += step * (index - (count - 1) / 2);
        piece.size = size - step * (count - 1);
        piece.share /= count;
    }
}

void LightInstance::MergeCells() {
    for (size_t run = 0; run < ownEmitters.size(); ++run) {
        LightCell merged;
        Core::Types::BoundingBox box;
        // Neighbouring runs share their bound, so no cell is lost or counted twice: 100 cells fall
        // into runs of 3 or 4.
        for (size_t index = run * cells.size() / maxEmitters;
             index < (run + 1) * cells.size() / maxEmitters; ++index) {
            const LightCell& cell = cells[index];
            for (const Vector2f corner : {cell.centre - cell.size / 2, cell.centre + cell.size / 2})
                box.IncludePoint({corner.x, corner.y, 0});
            merged.color += cell.color * cell.share;
            merged.phase += cell.phase * cell.share;
            merged.share += cell.share;
        }
        merged.centre = Vector2f{box.minimum.x + box.maximum.x, box.minimum.y + box.maximum.y} / 2;
        merged.size = {box.maximum.x - box.minimum.x, box.maximum.y - box.minimum.y};
        // Undoes the weights, so that colour times share is still the sum over the run.
        merged.color /= merged.share;
        merged.phase /= merged.share;
        ownEmitters[run] = merged;
    }
}

void LightInstance::UploadCells(LightList& list) {
    if (!std::exchange(areCellsStale, false))
        return;
    list.SetCells(firstCell, cells);
    if (cells.size() == 1)
        SplitCell();
    else
        MergeCells();
    list.SetCells(emitters.first, ownEmitters);
}

}  // namespace UI::Gx
