/*
 * Copies a project camera into the plain values that a frame works with, converting colours and
 * levels on the way. The far distance is not taken from the camera and keeps what it had before.
 */
#include "UI/Gx/Scene/RenderCamera.h"

#include "Model/Base/Views/Camera.h"

namespace UI::Gx {

using Core::Types::Color;
using Model::Base::Camera;

namespace {

float GetAspectRatio(const Camera& camera) {
    switch (camera.AspectRatio) {
        case Camera::AspectRatios::Ratio4To3:
            return 4.0f / 3;
        case Camera::AspectRatios::Ratio16To9:
            return 16.0f / 9;
        case Camera::AspectRatios::Ratio185To100:
            return 1.85f;
        case Camera::AspectRatios::Ratio21To10:
            return 2.1f;
        case Camera::AspectRatios::Ratio7To3:
            return 7.0f / 3;
        default:
            // Reached for the View setting, among others, which has no fixed ratio.
            return camera.ViewAspectRatio;
    }
}

}  // namespace

void RenderCamera::SetFromCamera(const Camera& camera) {
    transformation = camera.GetSceneTransformation();
    position = transformation.GetTranslation();
    // The camera looks along its own negative z axis; the target lies on it at the focal distance.
    target = transformation.TransformPoint({0, 0, -camera.FocalDistance});
    up = transformation.GetRow(1);
    verticalFieldOfView = camera.VerticalFieldOfView;

    hasAspectRatio = camera.AspectRatio != Camera::AspectRatios::View;
    aspectRatio = GetAspectRatio(camera);
    // Both are ARGB. The grey has an alpha of 0xEB, so a little of the picture still shows
    // through.
    maskColor = Color::FromArgb(
        camera.AspectRatioMasking == Camera::AspectRatioMaskings::Black ? 0xFF000000 : 0xEB404040);

    // Squared, which gives finer steps in the dark: a setting of 0.5 becomes 0.25, or 25 cd/m² for
    // white in GetAmbientLight.
    ambientLevel = camera.AmbientLighting * camera.AmbientLighting;
    const Color ambient = camera.AmbientLightingColor;
    ambientColor = Core::Types::AcesColor::XyzToAp1(
        Color::SrgbToXyz({ambient.red / 255.0f, ambient.green / 255.0f, ambient.blue / 255.0f}));
    fillLevel = camera.FillLighting;
    automaticExposure = camera.AutomaticExposure;
    exposure = camera.ExposureAdjustment;
    whiteBalance = camera.WhiteBalance;
    hueClamp = camera.HueClamp;
    bloomAmount = camera.BloomAmount;
}

}  // namespace UI::Gx
