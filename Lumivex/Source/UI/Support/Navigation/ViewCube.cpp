/*
 * Draws a cube turned like the camera, with a dark, outlined and labelled square for each face
 * that looks at the eye. Draw folds turn and perspective into the state's transform, then sets a
 * model matrix for each visible face and passes it to DrawFace, which works in the face's own
 * plane from -1 to 1.
 */
#include "UI/Support/Navigation/ViewCube.h"

#include <cmath>
#include <numbers>

#include "Application/Settings/Configuration.h"
#include "UI/Support/Primitives/PrimitiveFont.h"

namespace UI::Support {

using Core::Types::Color;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

// The cube reaches from -1 to 1.
constexpr float eyeDistance = 4.6f;
// Corners lie 1.732 from the centre, so from 4.6 away they reach asin(1.732 / 4.6) = 22.1 degrees,
// just within these 22.5: no turn cuts them off.
constexpr float halfFieldOfView = std::numbers::pi_v<float> / 8;
constexpr float labelWidth = 1.6f;

struct Face {
    struct {
        String section, key;
    } name;
    Vector3f right, up;  // of its label
};

// Left and right are those of someone who stands on the stage.
const Face faces[] = {
    {{U"Navigator", U"CubeFront"}, {1, 0, 0}, {0, 1, 0}},
    {{U"Navigator", U"CubeLeft"}, {0, 0, -1}, {0, 1, 0}},
    {{U"Navigator", U"CubeBack"}, {-1, 0, 0}, {0, 1, 0}},
    {{U"Navigator", U"CubeRight"}, {0, 0, 1}, {0, 1, 0}},
    {{U"Navigator", U"CubeTop"}, {1, 0, 0}, {0, 0, -1}},
    {{U"Navigator", U"CubeBottom"}, {1, 0, 0}, {0, 0, 1}},
};

}  // namespace

// Depth plays no part: the faces that look at the eye never cover each other.
void ViewCube::Draw(const GxUiDrawContext& context, DrawState& state) {
    // Takes in the caller's model matrix before the loop overwrites it.
    state.transform = orientation * GetProjection() * state.modelMatrix * state.transform;
    for (const Face& face : faces) {
        const Vector3f outwards = face.right.Cross(face.up);
        // A face shows only when the eye is beyond its plane, which is 1 from the centre. At z =
        // 0.2 it leans towards the eye, yet 0.2 * 4.6 = 0.92 keeps it hidden.
        if (orientation.TransformVector(outwards).z * eyeDistance <= 1)
            continue;
        state.modelMatrix.SetRow(0, face.right);
        state.modelMatrix.SetRow(1, face.up);
        state.modelMatrix.SetRow(2, outwards);
        state.modelMatrix.SetTranslation(outwards);
        DrawFace(context, state,
                 Application::Translator::Translate(face.name.section, face.name.key));
    }
}

// From the turned cube to the pixels of this window, in perspective.
Matrix4f ViewCube::GetProjection() const {
    const float centre = GetSize().width / 2.0f;
    const float focalLength = centre / std::tan(halfFieldOfView);
    // The last column makes w = -z, so the division turns -centre * z into +centre on both axes.
    // The width counts for the height too.
    return Matrix4f::FromTranslation({0, 0, -eyeDistance}) *
           Matrix4f{
               {{focalLength, 0, 0, 0}, {0, -focalLength, 0, 0}, {-centre, -centre, 0, -1}, {}}};
}

void ViewCube::DrawFace(const GxUiDrawContext& context, DrawState state,
                        const String& label) const {
    Color color = Color::FromArgb(configuration.DrawingInformationColor.GetValue());
    color.alpha = 255;
    const auto darken = [](uint8_t value) { return uint8_t(value * 0.15f + 0.5f); };
    state.color = {darken(color.red), darken(color.green), darken(color.blue)};
    context.buffer.AddRectangle(state, -1, -1, 2, 2);

    state.color = color;
    const Vector3f outline[] = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}, {-1, -1}};
    context.buffer.AddPolyline(state, outline);

    const float width = context.font.MeasureText(label, 1);
    // Without a width the scale below would be infinite.
    if (width <= 0)
        return;
    const float scale = labelWidth / width;
    // Text is made of triangles like the fill, so only a higher layer puts it on top.
    ++state.layer;
    state.modelMatrix.SetRow(1, -state.modelMatrix.GetRow(1));  // text runs downwards
    context.font.DrawTextCentred(context.buffer, state, label,
                                 {0, -context.font.GetLineHeight() * scale / 2}, scale);
}

}  // namespace UI::Support
