/*
 * Hands mouse, key and character events to a tree of windows, and draws its top-level windows in
 * order. A press makes the window under the pointer the mouse's owner, which gets the moves and
 * the release until EndCapture; other mouse events climb from the deepest window hit towards its
 * top-level window until one is taken. Keys go to the focused window first. Handlers may destroy
 * windows or the space itself, so where code goes on after such a call it first asks a Watch taken
 * before.
 */
#include "UI/Support/Widgets/GxUiSpace.h"

#include <utility>

#include "Core/Types/Locale.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

using Core::Imaging::Image;
using Core::Types::Color;
using Core::Types::Ref;

namespace {

constexpr int32_t fontSize = 64;
// One column for each value of uint8_t, so that the index casts without loss.
constexpr uint32_t rampWidth = 256;

Ref<Image> CreateRamp(Color (*getColor)(uint8_t)) {
    const Ref<Image> ramp = Image::Create(Core::Types::Uuid::CreateRandom(), rampWidth, 1, true);
    for (uint32_t x = 0; x < rampWidth; ++x)
        ramp->GetBgraPixels()[x] = getColor(uint8_t(x)).ToArgb();
    return ramp;
}

Color GetVeil(uint8_t alpha) {
    return {255, 255, 255, alpha};
}

Color GetHue(uint8_t step) {
    // Steps 0 and 255 are hues 0 and 360, the same red, and step 85 is 120, green.
    const auto rgb = Color::HslToRgb({step * 360.0f / 255, 1, 0.5f}) * 255;
    return {uint8_t(rgb.x + 0.5f), uint8_t(rgb.y + 0.5f), uint8_t(rgb.z + 0.5f)};
}

// The event is a copy, so that a caller can offer its own, still in the space's coordinates, to
// the next window.
bool Deliver(GxUiWindow& window, GxUiMouseEvent event) {
    event.point = window.ToLocal(event.point);
    return window.HandleMouse(event);
}

bool IsHit(const GxUiWindow& window, Point pointInParent) {
    return window.IsVisible() && Contains(window.GetRect(), pointInParent);
}

}  // namespace

Ref<GxUiSpace> GxUiSpace::Create(GxUiHost& host, Gx::RenderResources& resources) {
    PrimitiveFont* font = resources.GetUiFont(fontSize, false);
    PrimitiveFont* boldFont = resources.GetUiFont(fontSize, true);
    return font && boldFont ? new GxUiSpace(host, resources, *font, *boldFont) : nullptr;
}

GxUiSpace::GxUiSpace(GxUiHost& host, Gx::RenderResources& resources, PrimitiveFont& font,
                     PrimitiveFont& boldFont)
    : host(host),
      resources(resources),
      language(Core::Types::Locale::GetLanguage()),
      font(font),
      boldFont(boldFont),
      alphaRamp(CreateRamp(GetVeil)),
      hueRamp(CreateRamp(GetHue)) {}

void GxUiSpace::SetStyle(Style& style, bool light) {
    // From the defaults again, or a second call for the light style would swap and invert the
    // colours back.
    style = {};
    if (!light)
        return;
    style.hoverColor = Color::FromArgb(0x10000000);
    style.hoverBlendMode = PrimitiveBuffer::BlendMode::Alpha;  // black would add nothing
    std::swap(style.textColor, style.outlineColor);
    style.trackColor = style.trackColor.InvertInLinearLight();
    style.selectionColor = style.selectionColor.InvertInLinearLight();
    style.errorColor = Color::FromArgb(0xFFFF0000);
    style.backgroundColor = Color::FromArgb(0xAAFFFFFF);
}

bool GxUiSpace::DispatchMouse(const GxUiMouseEvent& event) {
    switch (event.kind) {
        case MouseEvent::LeftDown:
        case MouseEvent::LeftDoubleClick:
            return DispatchPress(event, MouseEvent::LeftUp);
        case MouseEvent::MiddleDown:
            return DispatchPress(event, MouseEvent::MiddleUp);
        case MouseEvent::RightDown:
            return DispatchPress(event, MouseEvent::RightUp);
        case MouseEvent::LeftUp:
        case MouseEvent::MiddleUp:
        case MouseEvent::RightUp:
            // A release other than the one the press waits for is left to the caller.
            if (awaitedRelease != event.kind)
                return false;
            EndCapture(event.point, event.modifiers);
            return true;
        case MouseEvent::Move:
            // While a button is held the position stays where the press was; EndCapture sets it
            // again.
            if (!awaitedRelease)
                mousePosition = event.point;
            if (!mouseOwner)
                return Bubble(event, GxUiWindow::Hover);
            Deliver(*mouseOwner, event);
            return true;
        default:
            return Bubble(event, 0);
    }
}

// A window that is pressed owns the mouse until the release, whatever it answers.
bool GxUiSpace::DispatchPress(const GxUiMouseEvent& event, MouseEvent release) {
    if (awaitedRelease)
        return false;
    mousePosition = event.point;
    const Watch watch = GetWatch();
    GxUiWindow* hit = HitTest(event.point);
    if (hit && focus && focus != hit) {
        // The old focus goes before the press arrives. Its window may react by closing others,
        // hence the second hit test.
        SetFocus(nullptr);
        if (watch.expired())
            return false;
        hit = HitTest(event.point);
    }
    if (!hit)
        return false;

    // Set before the delivery, so that a handler which ends the press is noticed below and the
    // host's mouse is not captured for nothing.
    awaitedRelease = release;
    mouseOwner = hit;
    const bool isTaken = Deliver(*hit, event);
    // To most widgets the second of two quick clicks is a click like the first.
    if (!isTaken && event.kind == MouseEvent::LeftDoubleClick && !watch.expired() && mouseOwner)
        Deliver(*mouseOwner, {MouseEvent::LeftDown, event.point, event.delta, event.modifiers});
    if (watch.expired() || !awaitedRelease)
        return false;
    host.CaptureMouse();
    return true;
}

void GxUiSpace::EndCapture(Point point, uint32_t modifiers) {
    // Cleared before anything is called, so that a call from within finds no press and returns.
    const std::optional<MouseEvent> release = std::exchange(awaitedRelease, std::nullopt);
    if (!release)
        return;
    host.ReleaseMouse();
    mousePosition = point;
    if (GxUiWindow* owner = std::exchange(mouseOwner, nullptr))
        Deliver(*owner, {.kind = *release, .point = point, .modifiers = modifiers});
}

bool GxUiSpace::Bubble(const GxUiMouseEvent& event, uint32_t requiredFlags) {
    for (GxUiWindow* window = HitTest(event.point); window; window = window->GetParent()) {
        if ((window->flags & requiredFlags) != requiredFlags)
            continue;
        const Watch watch = window->GetWatch();
        if (Deliver(*window, event))
            return true;
        // A window that has gone can't be asked for its parent.
        if (watch.expired())
            break;
    }
    return false;
}

template <typename Offer>
bool GxUiSpace::OfferToTopLevelWindows(Offer offer) {
    // By index, as a handler may add windows and so move the vector's storage.
    for (size_t i = 0; i < topLevelWindows.size(); ++i) {
        GxUiWindow& window = *topLevelWindows[i];
        const Watch watch = window.GetWatch();
        if (window.IsVisible() && offer(window))
            return true;
        if (watch.expired())
            break;
    }
    return false;
}

bool GxUiSpace::DispatchKey(uint32_t key, bool down, uint32_t modifiers) {
    const auto offer = [&](GxUiWindow& window) { return window.HandleKey(key, down, modifiers); };
    const Watch watch = GetWatch();
    if (focus && offer(*focus))
        return true;
    return !watch.expired() && OfferToTopLevelWindows(offer);
}

bool GxUiSpace::DispatchChar(char16_t unit) {
    const std::optional<char32_t> character = JoinSurrogates(unit);
    // Half a character can't be offered yet; it counts as taken when there is a focus.
    if (!character)
        return focus != nullptr;
    // Keys such as Enter and Ctrl+S also come as control characters.
    if (*character < U' ' || *character == 127)
        return false;
    const auto offer = [&](GxUiWindow& window) { return window.HandleChar(*character); };
    // Unlike a key, a character that the focus refuses goes no further.
    return focus ? offer(*focus) : OfferToTopLevelWindows(offer);
}

// None for the first half of a pair, and for a second half without its first.
std::optional<char32_t> GxUiSpace::JoinSurrogates(char16_t unit) {
    const bool isLeading = (unit & 0xFC00) == 0xD800, isTrailing = (unit & 0xFC00) == 0xDC00;
    // Replaced by whatever comes, so that a stale first half is not joined to a later second one.
    const char16_t leading = std::exchange(leadingSurrogate, isLeading ? unit : 0);
    if (isLeading || (isTrailing && !leading))
        return {};
    // D83D and DE00 give 0x10000 + 0xF400 + 0x200 = 0x1F600.
    return isTrailing ? 0x10000 + ((leading & 0x3FF) << 10) + (unit & 0x3FF) : unit;
}

void GxUiSpace::HandleHostFocusLost() {
    const Watch watch = GetWatch();
    EndCapture(nowhere);
    // A key-up with key 0 and no modifiers goes the way of other keys.
    if (!watch.expired())
        DispatchKey(0, false, 0);
}

void GxUiSpace::SetFocus(GxUiWindow* window) {
    if (window == focus)
        return;
    RequestRedraw();
    // An empty watch counts as expired, so clearing the focus ends below before `window` is used.
    const Watch next = window ? window->GetWatch() : Watch();
    // There is no focus while OnFocusLost runs, so one found afterwards was chosen there and is
    // kept.
    if (GxUiWindow* old = std::exchange(focus, nullptr))
        old->OnFocusLost();
    // The old window's owner may have destroyed the new one, or chosen another.
    if (next.expired() || focus)
        return;
    focus = window;
    window->OnFocusGained();
}

GxUiWindow* GxUiSpace::HitTest(Point point) const {
    const auto isHit = [&point](const GxUiWindow* window) { return IsHit(*window, point); };
    // From the back, as Draw puts later windows on top.
    const auto top = std::find_if(topLevelWindows.rbegin(), topLevelWindows.rend(), isHit);
    if (top == topLevelWindows.rend())
        return nullptr;
    GxUiWindow* window = *top;
    while (true) {
        // A child's rect is relative to its parent, and the part of it outside the parent is not
        // hit.
        point = {point.x - window->rect.Left, point.y - window->rect.Top};
        const auto child = std::ranges::find_if(window->children, isHit);
        if (child == window->children.end())
            return window;
        window = *child;
    }
}

void GxUiSpace::Draw(PrimitiveBuffer& buffer, int32_t width, int32_t height) {
    if (width <= 0 || height <= 0)
        return;
    const GxUiDrawContext context{buffer, font, boldFont, resources, *alphaRamp, *hueRamp};
    PrimitiveBuffer::DrawState state;
    // Maps pixels to clip space, where y points up: in a width of 800, x = 200 becomes -0.5, and
    // the top edge becomes 1.
    state.transform = {
        {{2.0f / width, 0, 0, 0}, {0, -2.0f / height, 0, 0}, {0, 0, -1, 0}, {-1, 1, 0, 1}}};
    for (GxUiWindow* window : topLevelWindows) {
        state.layer = buffer.GetHighestLayer() + 1;
        window->DrawTree(context, state);
    }
}

}  // namespace UI::Support
