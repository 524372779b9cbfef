/*
 * Renders a view into a texture, copies it to the caller's memory and, for the two television
 * modes, encodes it there. RenderFrame makes a new shot for each frame, so that changes in the
 * view and the project are taken up. The project is locked for reading while the shot is made and
 * drawn, and released before the pixels are read back and encoded.
 */
#include "UI/Support/Show/RenderProducer.h"

#include "Core/Imaging/HdrTransfer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/SimulatorView.h"
#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Support/Show/ProjectInformation.h"

namespace UI::Support {

using Core::Imaging::Image;
using Platform::Windowing::Size;
namespace HdrTransfer = Core::Imaging::HdrTransfer;

RenderProducer::RenderProducer(Gx::ViewportRenderer& viewport, Gx::RenderResources& resources,
                               const Application::Configuration& configuration,
                               const Model::Base::SimulatorView& view, Resolution resolution,
                               OutputMode mode)
    : size(GetSize(resolution)),
      mode(mode),
      viewport(viewport),
      resources(resources),
      configuration(configuration),
      view(view),
      overlayRenderer(resources, Gx::PrimitiveRenderer::Flavour::Screen) {}

Size RenderProducer::GetSize(Resolution resolution) {
    constexpr int32_t heights[] = {360, 540, 720, 1080, 1440, 2160};
    // A negative value becomes huge as size_t, so one test catches both ends; an unknown
    // resolution gives an empty size.
    const int32_t height =
        size_t(resolution) < std::size(heights) ? heights[size_t(resolution)] : 0;
    return {height * 16 / 9, height};
}

Core::Types::Ref<Image> RenderProducer::CreateImage() const {
    return Image::Create(Core::Types::Uuid::CreateRandom(), size.width, size.height);
}

ViewShot RenderProducer::MakeShot() const {
    // Linear is left out: it sets hdrOutput and a purpose of its own below, but keeps the standard
    // colour mode and gets no luminance limits.
    const bool isForTelevision = mode == OutputMode::Hlg || mode == OutputMode::Pq;
    ViewShot shot(view, size, configuration,
                  isForTelevision ? Gx::OutputColorMode::HdrImage : Gx::OutputColorMode::Standard);
    shot.HideAids();
    shot.view.modelSpace = Model::Base::ModelSpace::Live;
    shot.view.resolutionScale = size.height / 1080.0f;
    shot.view.hdrOutput = mode != OutputMode::Standard;
    if (mode == OutputMode::Linear)
        shot.view.purpose = Gx::RenderPurpose::HdrImage;
    if (isForTelevision) {
        shot.view.midGreyLuminance = 15;
        shot.view.peakLuminance = mode == OutputMode::Pq ? 2000 : 1000;
        shot.view.outputScale = shot.view.peakLuminance / HdrTransfer::referenceWhite;
    }
    return shot;
}

bool RenderProducer::RenderFrame(uint32_t frameTime, void* destination) {
    Gx::TextureHandle picture;
    {
        Model::Base::Project& project = *view.GetProject();
        const Model::Base::DocumentReadTransactionLock lock(&project);
        ViewShot shot = MakeShot();
        shot.view.timeStamp = frameTime;
        const auto drawTitleBlock = [&](Gx::RenderCommandEncoder& encoder) {
            ProjectInformation::Draw(project, resources.GetLabelFont(), overlays, shot.view,
                                     shot.view.resolutionScale);
            overlayRenderer.Render(encoder, overlays, shot.view.outputColorMode);
        };
        picture = shot.Draw(viewport, resources.renderer, options, drawTitleBlock);
    }
    if (!picture ||
        !resources.renderer.ReadTexture(*picture, destination, 0, 0, size.width, size.height))
        return false;
    // Encoding is done in place and takes the rows as lying without gaps. At 1920 x 1080 these are
    // 8,294,400 values of 16 bits, so the destination needs 16,588,800 bytes, twice as many as in
    // standard mode.
    const size_t valueCount = size_t(size.width) * size.height * 4;
    if (mode == OutputMode::Hlg)
        HdrTransfer::EncodeHlg({static_cast<uint16_t*>(destination), valueCount});
    else if (mode == OutputMode::Pq)
        HdrTransfer::EncodePq({static_cast<uint16_t*>(destination), valueCount});
    return true;
}

}  // namespace UI::Support
