#pragma once

#include <cstdint>
#include <map>
#include <tuple>

#include "Core/Imaging/Image.h"

namespace Model::Wizards {

// The pictures of one cell of an LED panel, which the renderer repeats across its face: white
// where it is lit or solid, else transparent. Each is made once for a project, and kept. Used while
// the document is held for writing.
class PanelMaskTextureCache {
public:
    enum class Kinds : int32_t {
        Pixel,  // the fractions are the lit part of the cell, in its middle
        Strip,  // they are the gaps, half at each side
    };
    static constexpr int32_t size = 128;  // texels each way

    // Fractions lie from 0 to 1. Null without memory.
    Core::Types::Ref<Core::Imaging::Image> GetTexture(Kinds kind, float across, float upwards);

private:
    std::map<std::tuple<Kinds, float, float>, Core::Types::Ref<Core::Imaging::Image>> images;
};

}  // namespace Model::Wizards
