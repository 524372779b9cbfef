#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "UI/Gx/Device/LightClusters.h"
#include "UI/Gx/Device/LightRecords.h"
#include "UI/Gx/Device/RenderObjects.h"

namespace Platform::Graphics {
class Device;
}

namespace UI::Gx {

class Renderer;

// Lights of one kind as the device has them, for the draws whose `lightList` this is. A light has
// one slot: the index of its record, and its layer in each texture.
//
//   constants 8   records, all BeamLight or all OmniLight       texture 1    beam images
//   storage 3     cells, which name their light                 texture 2    profiles
//   storage 1     the table of LightClusters                    texture 26   shadow maps
//   storage 2     its indexes
class LightList : public Core::ReferenceCounted {
public:
    // Null when the device refuses its buffers. At most LightClusters::maxLights.
    template <typename Record>
    static Core::Types::Ref<LightList> Create(Renderer& renderer, uint32_t lightCount,
                                              uint32_t cellCount) {
        return Create(renderer, sizeof(Record), lightCount, cellCount);
    }

    template <typename Record>
    void SetLight(uint32_t slot, const Record& record, const LightReach& reach) {
        SetLight(slot, std::as_bytes(std::span(&record, 1)), reach);
    }
    void SetCells(uint32_t first, std::span<const LightCell> newCells);

    // Whether the lights, or the view, have changed since the clusters were assigned.
    bool NeedsClusters(const ClusterGrid& grid) const {
        return clusteredRevision != grid.GetRevision();
    }
    void AssignClusters(const ClusterGrid& grid);  // on any thread
    // Uploads what has changed, at once: draws that were recorded for another view must have been
    // submitted.
    void Upload();
    uint32_t CountClusterLightEntries() const { return clusters.CountTileEntries(); }

    void Bind() const;

    TextureHandle profiles, images, shadows;  // null where the kind has none

private:
    explicit LightList(Platform::Graphics::Device& device) : device(device) {}
    static Core::Types::Ref<LightList> Create(Renderer& renderer, uint32_t recordSize,
                                              uint32_t lightCount, uint32_t cellCount);
    void SetLight(uint32_t slot, std::span<const std::byte> record, const LightReach& reach);

    Platform::Graphics::Device& device;
    BufferHandle recordBuffer, cellBuffer, tableBuffer, indexBuffer;
    std::vector<std::byte> records;
    std::vector<LightCell> cells;
    std::vector<LightReach> reaches;
    LightClusters clusters;
    uint32_t clusteredRevision = 0;  // of the grid; 0 when lights have changed since
    bool areRecordsUploaded = false, areCellsUploaded = false, areClustersUploaded = false;
};

}  // namespace UI::Gx
