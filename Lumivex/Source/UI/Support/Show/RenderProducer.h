#pragma once

#include <cstdint>

#include "Core/Imaging/Image.h"
#include "UI/Support/Show/ViewShot.h"

namespace UI::Support {

// Renders stills of a lit view at their best: without a window, at a size of their own and with the
// project's title block. Main thread only.
class RenderProducer {
public:
    // In lines; all are 16 : 9.
    enum class Resolution : int32_t { P360, P540, P720, P1080, P1440, P2160 };
    enum class OutputMode {
        Standard,  // Bgra8
        // The others have four 16-bit values a pixel.
        Linear,  // half floats, as the stage gives its light; without the title block
        Hlg,     // half floats, up to 1000 cd/m²
        Pq,      // whole numbers, up to 2000 cd/m²
    };

    // All that it is given must outlive it.
    RenderProducer(Gx::ViewportRenderer& viewport, Gx::RenderResources& resources,
                   const Application::Configuration& configuration,
                   const Model::Base::SimulatorView& view, Resolution resolution, OutputMode mode);

    static Platform::Windowing::Size GetSize(Resolution resolution);
    Core::Types::Ref<Core::Imaging::Image> CreateImage() const;  // for the standard mode

    // The time, in milliseconds, is that of what moves by itself. False when the device has failed.
    bool RenderFrame(uint32_t frameTime, void* destination);

    const Platform::Windowing::Size size;
    const OutputMode mode;
    Gx::RenderOptions options = ViewShot::stillOptions;

private:
    ViewShot MakeShot() const;

    Gx::ViewportRenderer& viewport;
    Gx::RenderResources& resources;
    const Application::Configuration& configuration;
    const Model::Base::SimulatorView& view;
    PrimitiveBuffer overlays;
    Gx::PrimitiveRenderer overlayRenderer;
};

}  // namespace UI::Support
