/*
 * Turns the light of the finished scene into the picture that is shown. Bloom is added to `light`
 * first, so that both the measured luminance and the tone mapping include it; the toned picture is
 * then smoothed and brought to the size of the destination. Between frames the class keeps the
 * luminance to which the eye has adapted, in two textures that change places, and whether the last
 * frame used it.
 */
#include "UI/Gx/Viewport/PostProcessing.h"

#include <algorithm>
#include <cmath>

#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Resources/FullScreenPass.h"
#include "UI/Gx/Resources/GaussianBlur.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Resources/ToneScale.h"
#include "UI/Gx/Scene/RenderCamera.h"
#include "UI/Gx/Scene/RenderView.h"
#include "UI/Gx/Shaders.h"
#include "UI/Gx/Viewport/ScreenPasses.h"

namespace UI::Gx {

using Core::Types::AcesColor;
using Core::Types::Color;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

// A camera balanced for this same temperature leaves colours as they are, since both whites are
// then equal.
constexpr float displayTemperature = 6504;  // kelvin
// Passed as the elapsed time when there is no earlier luminance worth starting from.
constexpr float longEnoughToAdapt = 20;     // seconds
constexpr float maxBloomRadius = 10;        // texels

// As Post/PostExposureFS.frag has it
struct ExposureParameters {
    float exposureCompensation;
    uint32_t autoExposure;
    OutputColorMode colorSpace;
    float hueClamp;
    Matrix4f whiteBalanceTransform;
    float log10_minX, log10_midX, log10_maxX;
    float minY, maxY;
    // In the shader's constants each element of an array starts at a multiple of 16 bytes. The
    // fields before it end at byte 100, so the array begins at 112, and 6 * 16 more bytes make
    // 208.
    struct alignas(16) {
        float low, high;
    } coefs[6];
};
// Stops the build when a changed field moves the array. A swap of two fields of equal size goes
// unnoticed, so compare the order with the shader by hand.
static_assert(offsetof(ExposureParameters, coefs) == 112 && sizeof(ExposureParameters) == 208);

// Gives the white as XYZ with Y = 1, so that only its colour counts, not its brightness. A
// chromaticity of (0.3127, 0.3290) becomes about (0.950, 1, 1.089).
Vector3f GetWhite(float kelvin) {
    const Vector3f xy = Color::ChromaticityFromTemperature(kelvin);
    return {xy.x / xy.y, 1, (1 - xy.x - xy.y) / xy.y};
}

// Within ACEScg: light of this temperature becomes white.
Matrix4f GetWhiteBalance(float kelvin) {
    const auto adaptation =
        Color::ChromaticAdaptation(GetWhite(kelvin), GetWhite(displayTemperature));
    // Starts as the identity. Each row is one primary of ACEScg, taken to XYZ, adapted there and
    // brought back; together the results are the whole change as one matrix.
    Matrix4f balance;
    for (int row = 0; row < 3; ++row)
        balance.SetRow(row,
                       AcesColor::XyzToAp1(AcesColor::Ap1ToXyz(balance.GetRow(row)) * adaptation));
    return balance;
}

// Of full floats: half ones would swallow the small steps of a fast frame.
TextureHandle CreateLuminance(Renderer& renderer) {
    // The first frame already reads one of these textures as the previous value, so it needs
    // defined contents.
    const float none = 0;
    return renderer.CreateTexture(
        {.flags = TextureDescription::ShaderResource | TextureDescription::RenderTarget,
         .format = Format::R32Float,
         .width = 1,
         .height = 1,
         .name = "Luminance Adaptation"},
        &none);
}

}  // namespace

// Two textures are needed because the adaptation reads the last value while it writes the new one,
// and one texture cannot serve as both.
PostProcessing::PostProcessing(RenderResources& resources)
    : resources(resources),
      adaptedLuminance(CreateLuminance(resources.renderer)),
      previousLuminance(CreateLuminance(resources.renderer)) {}

// The order matters: bloom changes `light`, the luminance is measured from it, and the exposure
// reads that measurement.
void PostProcessing::Develop(const Frame& frame, const TextureHandle& destination, float seconds) {
    if (frame.camera.bloomAmount > 0)
        ApplyBloom(frame);
    // The stored luminance is of use only if the frame before was adapted too. After automatic
    // exposure was off, or for an offline picture, a step of 20 seconds takes the place of the
    // real one, so the picture does not drift slowly from an old value.
    if (frame.camera.automaticExposure)
        AdaptLuminance(frame,
                       isAdapted && !frame.view.options.IsOffline() ? seconds : longEnoughToAdapt);
    // Set only after the test above, which asks about the frame before.
    isAdapted = frame.camera.automaticExposure;
    ApplyExposureAndToneMapping(frame);
    ResolveToOutput(frame, destination);
}

// Spreads bright light at a quarter and an eighth of the size, where a small radius reaches far:
// 10 texels of the eighth are 80 pixels of the picture.
void PostProcessing::ApplyBloom(const Frame& frame) {
    const RenderTargets& targets = frame.targets;
    const Region light(targets.light, frame.sizes.requested);
    const Region narrow(targets.bloom4, Divide(light.size, 4));
    const Region wide(targets.bloom8, Divide(light.size, 8));
    const auto blur = [&](const Region& bloom, const TextureHandle& scratch, float share) {
        // The radius follows the height of the view, so that the glow keeps its proportion until
        // the limit is reached. At a height of 300, the narrow blur gets 7.5, cut to 7, and the
        // wide one 6.75, cut to 6.
        const float radius = std::min(frame.view.logicalRectangle.height * share, maxBloomRadius);
        ApplyGaussianBlur(frame.commands, resources,
                          {.source = bloom.texture,
                           .intermediate = scratch,
                           .destination = bloom.texture,
                           .radius = int32_t(radius),
                           .channels = GaussianBlur::Channels::ClampedRgb,
                           .region = bloom.size});
    };

    // The amount enters here only. The later steps work on light that already carries it.
    const struct {
        RegionMapping region;
        float bloomAmount;
    } downscale{{light, narrow}, frame.camera.bloomAmount / 4};
    DrawFullScreenPass(frame.commands, resources,
                       {.program = resources.GetProgram(Shaders::PostBloomDownscaleFS),
                        .inputs = {light.texture},
                        .target = narrow.texture,
                        .region = narrow.size,
                        .parameters = AsParameters(downscale)});
    // Has to come before the blurs: the wide bloom starts from the narrow one while that is still
    // sharp, or it would be blurred twice.
    CopyScaled(frame.commands, resources, narrow, wide);
    blur(narrow, targets.bloom4Scratch, 0.025f);
    blur(wide, targets.bloom8Scratch, 0.0225f);

    // Joined while they are small, they need only one pass over the large picture.
    const struct {
        // The wide bloom is added to the narrow one with a weight of 0.9: texels of 1 and 2 join
        // to 0.9 + 2 = 2.9.
        float multiply[4], add[4];
        RegionMapping region;
    } join{{0.9f, 0.9f, 0.9f, 0.9f}, {}, {wide, narrow}};
    DrawFullScreenPass(frame.commands, resources,
                       {.program = resources.GetProgram(Shaders::BilinearInterpolationMADFS),
                        .inputs = {wide.texture},
                        .target = narrow.texture,
                        .region = narrow.size,
                        .parameters = AsParameters(join),
                        .additive = true});
    CopyScaled(frame.commands, resources, narrow, light, CopyMode::Add);
}

// Reduces the picture to one luminance, with sides of 64, 16, 4 and 1 texels, and then moves the
// adapted value towards it.
void PostProcessing::AdaptLuminance(const Frame& frame, float seconds) {
    const RenderTargets& targets = frame.targets;
    const auto draw = [&](const ShaderProgram& program, const std::array<TextureHandle, 3>& inputs,
                          const TextureHandle& target, std::span<const std::byte> parameters = {}) {
        DrawFullScreenPass(frame.commands, resources,
                           {.program = resources.GetProgram(program),
                            .inputs = inputs,
                            .target = target,
                            .parameters = parameters});
    };
    // Only this first step needs a mapping, as the picture may fill just part of `light`. The
    // smaller targets are used whole.
    draw(Shaders::LuminanceInitialFS, {targets.light}, targets.luminance64,
         AsParameters(RegionMapping(Region(targets.light, frame.sizes.requested))));
    draw(Shaders::LuminanceDownscaleFS, {targets.luminance64}, targets.luminance16);
    draw(Shaders::LuminanceDownscaleFS, {targets.luminance16}, targets.luminance4);
    draw(Shaders::LuminanceFinalFS, {targets.luminance4}, targets.luminance1);
    // The last result becomes the previous one, and the older texture is free to be overwritten.
    // The new value thus ends in adaptedLuminance, which the exposure pass reads.
    adaptedLuminance.Swap(previousLuminance);
    draw(Shaders::LuminanceAdaptationFS, {targets.luminance1, previousLuminance}, adaptedLuminance,
         AsParameters(seconds));
}

void PostProcessing::ApplyExposureAndToneMapping(const Frame& frame) {
    const RenderCamera& camera = frame.camera;
    const ToneScaleParameters scale =
        GetDisplayToneScale(frame.view.midGreyLuminance, frame.view.peakLuminance);
    // The values are listed in the order of the struct's fields, so the two must change together.
    // The x values of the tone scale go over as logarithms and have to be above zero; the y values
    // stay as they are.
    ExposureParameters parameters{camera.exposure,
                                  camera.automaticExposure,
                                  frame.view.outputColorMode,
                                  camera.hueClamp,
                                  GetWhiteBalance(camera.whiteBalance),
                                  std::log10(scale.min.x),
                                  std::log10(scale.mid.x),
                                  std::log10(scale.max.x),
                                  scale.min.y,
                                  scale.max.y};
    // The scale keeps its low and high coefficients in two lists, while the shader wants them in
    // pairs. There is room for six pairs.
    for (size_t i = 0; i < scale.low.size(); ++i)
        parameters.coefs[i] = {scale.low[i], scale.high[i]};
    DrawFullScreenPass(frame.commands, resources,
                       {.program = resources.GetProgram(Shaders::PostExposureFS),
                        .inputs = {frame.targets.light, adaptedLuminance},
                        .target = frame.targets.toned,
                        .region = frame.sizes.requested,
                        .parameters = AsParameters(parameters)});
}

// Smooths edges after tone mapping, because FXAA finds them by the contrast that is seen, not by
// that of the raw light.
void PostProcessing::ResolveToOutput(const Frame& frame, const TextureHandle& destination) {
    const Region toned(frame.targets.toned, frame.sizes.requested);
    const Region antialiased(frame.targets.antialiased, toned.size);
    // The output scale applies to HDR output only; otherwise the factor of 1 changes nothing.
    const struct {
        RegionMapping region;
        float outputScale;
    } parameters{{toned, antialiased}, frame.view.hdrOutput ? frame.view.outputScale : 1};
    // When the picture was drawn at the size of both the view and the internal targets, the
    // smoothed result goes straight to the destination and saves a copy. A picture of 960 x 540
    // for a view of 1920 x 1080 goes through `antialiased` and is then scaled up.
    const bool isDirect =
        toned.size == frame.view.GetPixelSize() && toned.size == frame.sizes.internal;
    DrawFullScreenPass(frame.commands, resources,
                       {.program = resources.GetProgram(Shaders::FxaaFS),
                        .inputs = {toned.texture},
                        .target = isDirect ? destination : antialiased.texture,
                        .region = toned.size,
                        .parameters = AsParameters(parameters),
                        .vertexProgram = resources.GetProgram(Shaders::FxaaVS)});
    if (!isDirect)
        CopyScaled(frame.commands, resources, antialiased, destination);
}

}  // namespace UI::Gx
