#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "Model/Base/Optics/LightBeam.h"
#include "UI/Gx/Device/LightList.h"

namespace Model::Base {
class Fixture;
}

namespace UI::Gx {

class BodyShadowCasters;

// Lights that agree in all this share their programs and the sizes of their textures.
struct LightSourceCategory {
    enum class Kinds { Glow, Beam, Laser, Sphere, PixelTube };
    enum class ApertureModes {
        Masked,   // one cone through a beam image
        Compact,  // a cone for each cell, which haze may take as one
        Long,     // a cone for each cell
    };

    bool IsOmni() const { return kind == Kinds::Sphere || kind == Kinds::PixelTube; }
    bool operator==(const LightSourceCategory&) const = default;

    Kinds kind = Kinds::Beam;
    ApertureModes apertureMode = ApertureModes::Masked;
    uint32_t imageSize = 0;  // 0 without a beam image
    uint32_t shadowSize = 128;
    uint32_t cellClass = 0;  // 0 to 5: up to 0, 1, 7, 19, 63 and more cells
    bool hasBarnDoors = false;
};

// One light of a fixture as the renderers follow it. In each frame, on any thread and each by
// itself: Snapshot, then Derive. Then, on the main thread: Upload.
class LightInstance {
public:
    static constexpr uint32_t maxCells = 512;
    // Shaders visit all emitters of a light at each point. More cells throw their light in runs.
    static constexpr uint32_t maxEmitters = 32;
    // A single long cell does so in pieces, or it would light a wall beside it as an oval.
    static constexpr size_t maxPieces = 16;

    virtual ~LightInstance() = default;

    // Takes the light's state from the model, notes what has changed, and renews the category.
    virtual void Snapshot() = 0;
    // `recheckShadow`: casters may have changed.
    virtual void Derive(bool hidden, const BodyShadowCasters& casters, bool recheckShadow) = 0;
    virtual void Upload(LightList& list) = 0;

    // Its place in a new light list, where everything is made anew. Cells are drawn; emitters,
    // where they are not the cells themselves, follow behind the cells of all lights.
    void Place(uint32_t newSlot, uint32_t firstCell, uint32_t firstOwnEmitter);
    uint32_t GetCellCount() const { return uint32_t(cells.size()); }
    uint32_t GetOwnEmitterCount() const { return uint32_t(ownEmitters.size()); }

    const Model::Base::Fixture& fixture;
    LightSourceCategory category;
    uint32_t group = 0;  // its index in those of LightSources
    uint32_t slot = 0;   // its place in the light list of that group
    bool isLit = false;  // shown, and not black
    bool emits = false;  // lit, and throws light
    bool needsShadowMap = false;

protected:
    // Takes the cells from the beam, if there is one.
    LightInstance(const Model::Base::Fixture& fixture, const Model::Base::LightBeam* beam);

    // Gives the cells their colours and phases. Returns the mean colour.
    Core::Types::Composite::Vector3f ColorCells(
        const Model::Base::LightBeamRealTimeParameters& parameters);
    void UploadCells(LightList& list);
    // Asks for a shadow map when the light or the casters within its reach have changed.
    template <typename HashCasters>
    void CheckShadow(bool recheck, HashCasters hashCasters) {
        isShadowUnchecked |= recheck;
        if (!emits || !(hasMoved || isShadowUnchecked))
            return;
        const uint32_t hash = hashCasters();
        needsShadowMap |= hasMoved || hash != casterHash;
        casterHash = hash;
        hasMoved = isShadowUnchecked = false;
    }

    const Model::Base::LightBeam* const modelBeam;
    std::vector<LightCell> cells;
    EmitterRange emitters;
    bool wasHidden = false;
    bool isNew = true;     // nothing has been made for its slot
    bool hasMoved = true;  // since its shadow map
    bool isRecordStale = true, areCellsStale = true;

private:
    void SplitCell();
    void MergeCells();

    std::vector<LightCell> ownEmitters;
    uint32_t firstCell = 0;
    uint32_t casterHash = 0;
    bool isShadowUnchecked = true;
};

}  // namespace UI::Gx
