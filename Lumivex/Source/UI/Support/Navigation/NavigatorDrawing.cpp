// What the navigator draws below its children.

#include <algorithm>

#include "Application/Settings/Configuration.h"
#include "Core/Windows/KeyBinding.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Support/Navigation/Navigator.h"
#include "UI/Support/Primitives/PrimitiveFont.h"

namespace UI::Support {

using Application::Translator;
using Core::Types::Color;
using Core::Types::String;
using Core::Types::Composite::Vector3f;
using Core::Windows::CtrlKey;
using Core::Windows::ShiftKey;
using BlendMode = PrimitiveBuffer::BlendMode;

namespace {

// Any type other than free flight and orbit gets the name for looking around, so a new type needs
// a branch of its own.
String GetNavigationTypeName(NavigationType type) {
    if (type == NavigationType::FreeFlight)
        return Translator::Translate(U"Navigator", U"FreeFlightNavigation");
    if (type == NavigationType::Orbit)
        return Translator::Translate(U"Navigator", U"OrbitNavigation");
    return Translator::Translate(U"Navigator", U"LookAroundNavigation");
}

}  // namespace

void Navigator::Draw(const GxUiDrawContext& context, DrawState& state) {
    DrawModifierHints(context, state);
    // The key hints take two layers, the plate and the text on it, so the selection starts above
    // both. The hints worked on a copy of the state, but this change is made to the caller's.
    state.layer += 2;
    selection.Draw(context.buffer, state, mode == Mode::Move ? grip.face : std::nullopt);
    if (mode != Mode::Move && mode != Mode::Scale)
        selection.DrawAnchor(context.buffer, state, snappedPivot);
    // True from Move to Scale in the order of the Mode enum, so camera modes, selecting and aiming
    // show no hint text.
    if (IsManipulating())
        selection.DrawHint(context, state, hintText);
    if (IsRubberBand())
        DrawRubberBand(context.buffer, state);
}

std::array<String, 2> Navigator::GetModifierHints() const {
    // A key is described only if holding it changes the type of navigation. Otherwise its text is
    // empty, and DrawModifierHints leaves it out.
    const auto describe = [this](uint32_t key) {
        const NavigationType type = GetNavigationType(key);
        return type != GetNavigationType(0) ? GetNavigationTypeName(type) : String();
    };
    switch (mode) {
        case Mode::Navigate:
            return {describe(ShiftKey), describe(CtrlKey)};
        case Mode::Zoom:
            // The second string stays empty, so Ctrl gets no hint here.
            return {describe(ShiftKey)};
        case Mode::Move:
        case Mode::MovePivot:
            return {Translator::Translate(U"Navigator", U"Orthogonal"),
                    Translator::Translate(U"Navigator", U"NoSnapping")};
        case Mode::Rotate:
        case Mode::RotateEach:
        case Mode::Scale:
            return {Translator::Translate(U"Navigator", U"Snapping")};
        default:
            return {};
    }
}

void Navigator::DrawModifierHints(const GxUiDrawContext& context, DrawState state) const {
    // Added white brightens a dark ground, but added black would change nothing, so a light ground
    // takes black with alpha blending.
    const Color resting = camera.lightBackground ? Color{0, 0, 0} : Color{255, 255, 255};
    state.blendMode = camera.lightBackground ? BlendMode::Alpha : BlendMode::Additive;
    const int32_t margin = space.ToPixels(12);
    // Starts to the right of the control pane while that is shown: at 96 dpi a right edge of 300
    // puts the hints at 312.
    Point corner{margin + (controlPaneRect.Valid ? controlPaneRect.Right : 0), margin};
    const auto draw = [&](uint32_t key, const String& label, const String& text) {
        if (text.IsEmpty())
            return;
        state.color = modifiers & key ? Color{255, 0, 0} : resting;
        DrawKeyHint(context, state, corner, label, text);
        // Reached only after a hint was drawn, so Ctrl moves up to the first row when Shift has no
        // text. At 96 dpi the rows are at 12 and 48.
        corner.y += space.ToPixels(36);
    };
    const auto [withShift, withCtrl] = GetModifierHints();
    draw(ShiftKey, U"Shift", withShift);
    draw(CtrlKey, U"Ctrl", withCtrl);
}

void Navigator::DrawKeyHint(const GxUiDrawContext& context, DrawState state, Point corner,
                            const String& label, const String& text) const {
    const float dpi = space.GetDpiScale();
    state.texture = context.resources.GetImage(Gx::UiImage::Key);
    // Without the image the label and text are still drawn, just with no plate.
    if (state.texture)
        context.buffer.AddRectangle(state, corner.x, corner.y, 50 * dpi, 24 * dpi);

    ++state.layer;
    // The text size as a factor of the font's line height: size 12 at a DPI scale of 1.5 is 18
    // pixels, and with a line height of 36 gives 0.5.
    const float scale = space.style.textSize * dpi / context.font.GetLineHeight();
    const float top = corner.y + 3 * dpi;
    // The label is centred on the plate, 25 being half of its width of 50; the text follows after
    // a gap of 6.
    context.font.DrawTextCentred(context.buffer, state, label, {corner.x + 25 * dpi, top}, scale);
    context.font.DrawText(context.buffer, state, text, {corner.x + 56 * dpi, top}, scale);
}

// Stippled when it is drawn to the left, and so takes all that it touches.
void Navigator::DrawRubberBand(PrimitiveBuffer& buffer, DrawState state) const {
    // The half moves each corner from the edge of its pixel to the centre.
    const float x0 = press.x + 0.5f, y0 = press.y + 0.5f;
    const float x1 = current.x + 0.5f, y1 = current.y + 0.5f;
    // The first corner is repeated to close the outline; the fill takes only the first four.
    const Vector3f outline[] = {{x0, y0}, {x1, y0}, {x1, y1}, {x0, y1}, {x0, y0}};
    state.color = Color::FromArgb(configuration.NavigatorColor.GetValue());
    state.color.alpha = SelectionFrame::GetFillAlpha(camera);
    state.blendMode = BlendMode::Alpha;
    buffer.AddTriangleFan(state, std::span(outline).first(4));

    // The outline follows the fill, so that the fill does not tint it, and stippling is set only
    // now, so that it affects the outline alone. A band without width counts as drawn to the
    // right.
    state.color.alpha = 255;
    state.blendMode = BlendMode::Opaque;
    state.stippled = current.x < press.x;
    buffer.AddPolyline(state, outline);
}

}  // namespace UI::Support
