/*
 * Keeps the lights of one kind in main memory and copies them to device buffers only after they
 * have changed. Setting a light marks its record for upload and its clusters as out of date; the
 * owner then assigns clusters, uploads and binds, in that order. Three flags and the grid's
 * revision carry this state between the calls.
 */
#include "UI/Gx/Device/LightList.h"

#include <algorithm>
#include <utility>

#include "Core/Windows/Direct3D11/Adapter.h"
#include "Platform/Graphics/Device.h"
#include "UI/Gx/Device/Renderer.h"

namespace UI::Gx {

using Core::Types::Ref;

Ref<LightList> LightList::Create(Renderer& renderer, uint32_t recordSize, uint32_t lightCount,
                                 uint32_t cellCount) {
    const Ref<LightList> list(new LightList(*renderer.GetAdapter().Device));
    list->records.resize(recordSize * lightCount);
    list->reaches.resize(lightCount);
    // Keeps at least one cell, since Direct3D 11 refuses a buffer of no bytes.
    list->cells.resize(std::max(cellCount, 1u));
    // The block must be as long as the shaders declare it.
    list->recordBuffer =
        renderer.CreateBuffer(recordSize * LightClusters::maxLights, nullptr, "Lights");
    list->cellBuffer = renderer.CreateBuffer(uint32_t(list->cells.size() * sizeof(LightCell)),
                                             nullptr, "Light Cells");
    list->tableBuffer = renderer.CreateBuffer(sizeof clusters.table, nullptr, "Light Clusters");
    // Room for the worst case, each light in every range: 128 lights take 3200 * 128 * 4 =
    // 1,638,400 bytes.
    list->indexBuffer = renderer.CreateBuffer(
        LightClusters::rangeCount * lightCount * sizeof(uint32_t), nullptr, "Light Indexes");
    return list->recordBuffer && list->cellBuffer && list->tableBuffer && list->indexBuffer
               ? list
               : nullptr;
}

void LightList::SetLight(uint32_t slot, std::span<const std::byte> record,
                         const LightReach& reach) {
    // The size of the record is the stride, so it must be of the type given to Create: slot 2 of
    // 256-byte records starts at byte 512.
    std::ranges::copy(record, records.begin() + slot * record.size());
    reaches[slot] = reach;
    areRecordsUploaded = false;
    // A grid with a view has a revision other than 0, so NeedsClusters now holds until the next
    // AssignClusters.
    clusteredRevision = 0;
}

void LightList::SetCells(uint32_t first, std::span<const LightCell> newCells) {
    std::ranges::copy(newCells, cells.begin() + first);
    areCellsUploaded = false;
}

void LightList::AssignClusters(const ClusterGrid& grid) {
    clusters.Assign(reaches, grid);
    clusteredRevision = grid.GetRevision();
    areClustersUploaded = false;
}

void LightList::Upload() {
    const auto upload = [&](const BufferHandle& buffer, const auto& elements) {
        if (const auto bytes = std::as_bytes(std::span(elements)); !bytes.empty())
            device.ReplaceBuffer(*buffer->device, bytes.data(), uint32_t(bytes.size()));
    };
    // The exchange sets the flag and returns what it was, so a second call without changes sends
    // nothing.
    if (!std::exchange(areRecordsUploaded, true))
        upload(recordBuffer, records);
    if (!std::exchange(areCellsUploaded, true))
        upload(cellBuffer, cells);
    // Table and indexes go together, because the ranges of one point into the other.
    if (!std::exchange(areClustersUploaded, true)) {
        upload(tableBuffer, clusters.table);
        upload(indexBuffer, clusters.indexes);
    }
}

void LightList::Bind() const {
    device.SetConstants(8, recordBuffer->device.get());
    device.SetStorage(3, cellBuffer->device.get());
    device.SetStorage(1, tableBuffer->device.get());
    device.SetStorage(2, indexBuffer->device.get());
    // Null is passed on rather than skipped, so that the texture of another list does not stay
    // bound.
    device.SetTexture(1, images ? images->device.get() : nullptr);
    device.SetTexture(2, profiles ? profiles->device.get() : nullptr);
    device.SetTexture(26, shadows ? shadows->device.get() : nullptr);
}

}  // namespace UI::Gx
