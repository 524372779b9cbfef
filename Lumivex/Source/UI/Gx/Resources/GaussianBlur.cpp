/*
 * Blurs a texture in two full-screen passes, so that the cost grows with the radius and not with
 * its square. ComputeGaussianKernel gives one weight per texel; ApplyGaussianBlur folds these into
 * taps between texels and runs the same program twice, with a step along the rows and then one
 * along the columns.
 */
#include "UI/Gx/Resources/GaussianBlur.h"

#include <algorithm>
#include <cmath>

#include "Core/Types/Composite/Vector2f.h"
#include "UI/Gx/Resources/FullScreenPass.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Shaders.h"

namespace UI::Gx {

using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector2i;

namespace {

// As Screen/GaussianBlur.glsl has it
struct BlurParameters {
    int32_t tapCount;
    int32_t unused[3];
    Vector2f step;   // from one texel to the next
    Vector2f limit;  // the middle of the last texel that may be read
    struct {
        float offset, weight, unused[2];
    } taps[GaussianKernel::maxRadius + 1];
};
// 16 bytes of count and padding, 16 of step and limit, and 32 taps of 16 bytes.
static_assert(sizeof(BlurParameters) == 544);

const ShaderProgram& ChooseProgram(GaussianBlur::Channels channels) {
    switch (channels) {
        case GaussianBlur::Channels::ClampedRgb:
            return Shaders::GaussianBlurFP16ClampFS;
        case GaussianBlur::Channels::Rgba:
            return Shaders::GaussianBlurRGBAFS;
        default:
            return Shaders::GaussianBlurFS;
    }
}

}  // namespace

float GetGaussianVariance(int32_t radius) {
    // The + 1 keeps the variance above 0 at radius 0, as the kernel divides by it.
    return float((radius + 1) * (radius + 1)) * 0.044213742f;
}

GaussianKernel ComputeGaussianKernel(int32_t radius) {
    GaussianKernel kernel{std::clamp(radius, 0, GaussianKernel::maxRadius)};
    const float variance = GetGaussianVariance(kernel.radius);
    float sum = 0;
    // The weight for i lies at i + radius. Those beyond 2 * radius stay 0, so dividing the whole
    // array by the sum does them no harm.
    for (int32_t i = -kernel.radius; i <= kernel.radius; ++i)
        sum += kernel.weights[i + kernel.radius] = std::exp(float(-i * i) * 0.5f / variance);
    for (float& weight : kernel.weights)
        weight /= sum;
    return kernel;
}

void ApplyGaussianBlur(CommandBuffer& commands, RenderResources& resources,
                       const GaussianBlur& blur) {
    if (!blur.intermediate)
        return;
    const auto& description = blur.intermediate->device->GetDescription();
    const Vector2i size{int32_t(description.width), int32_t(description.height)};
    const Vector2i region = blur.region.value_or(size);
    const GaussianKernel kernel = ComputeGaussianKernel(blur.radius);
    BlurParameters parameters{.tapCount = kernel.radius + 1,
                              .limit = {(region.x - 0.5f) / size.x, (region.y - 0.5f) / size.y}};
    // Each tap lies between two texels, whose mean the filter reads at once. The last has but one.
    for (int32_t i = 0; i < parameters.tapCount; ++i) {
        // Radius 1 has weights of about 0.053, 0.894 and 0.053: the first tap gets offset -0.056
        // and weight 0.947, the second offset 1 and weight 0.053.
        const float first = kernel.weights[2 * i];
        const float second = i < kernel.radius ? kernel.weights[2 * i + 1] : 0;
        parameters.taps[i] = {2 * i - kernel.radius + second / (first + second), first + second};
    }

    FullScreenPass pass{.program = resources.GetProgram(ChooseProgram(blur.channels)),
                        .inputs = {blur.source},
                        .target = blur.intermediate,
                        .region = blur.region,
                        .parameters = AsParameters(parameters),
                        .clear = region != size};
    // The pass holds a span over parameters, so a new step reaches the next draw without being
    // handed over again.
    parameters.step = {1.0f / size.x, 0};
    DrawFullScreenPass(commands, resources, pass);

    pass.inputs = {blur.intermediate};
    pass.target = blur.destination;
    pass.slice = blur.destinationSlice;
    parameters.step = {0, 1.0f / size.y};
    DrawFullScreenPass(commands, resources, pass);
}

}  // namespace UI::Gx
