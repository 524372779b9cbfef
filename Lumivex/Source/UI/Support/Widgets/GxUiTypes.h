#pragma once

#include <cstdint>
#include <memory>

#include "Core/Types/Composite/Vector2f.h"
#include "Core/Windows/Rect.h"
#include "Platform/Windowing/Message.h"
#include "UI/Support/Primitives/PrimitiveBuffer.h"

namespace UI::Gx {
class RenderResources;
}

// What all widgets speak of. Points and sizes are pixels of the device unless it is said otherwise.
namespace UI::Support {

class PrimitiveFont;

using Core::Windows::Rect;
using Platform::Windowing::MouseEvent;
using Platform::Windowing::Point;
using Platform::Windowing::Size;

// As a trackpad scrolls. Widgets handle it, though no host sends it.
constexpr auto twoAxisScroll = MouseEvent(12);

struct GxUiMouseEvent {
    MouseEvent kind;
    Point point;                               // within whoever gets the event
    Core::Types::Composite::Vector2f delta{};  // of the wheel, 2 a notch
    uint32_t modifiers = 0;                    // Core::Windows::ModifierKeys
};

// For one frame only.
struct GxUiDrawContext {
    PrimitiveBuffer& buffer;
    PrimitiveFont& font;
    PrimitiveFont& boldFont;
    Gx::RenderResources& resources;
    const Core::Imaging::Image& alphaRamp;  // white, from clear to opaque
    const Core::Imaging::Image& hueRamp;    // from red to red
};

enum class TextAlignment { Left, Right, Centred };
enum class Orientation { Horizontal, Vertical };

// Lets one routine serve rows and columns.
struct Axis {
    explicit Axis(Orientation orientation) : isVertical(orientation == Orientation::Vertical) {}

    int32_t Along(Point point) const { return isVertical ? point.y : point.x; }
    int32_t Across(Point point) const { return isVertical ? point.x : point.y; }
    int32_t Along(Size size) const { return isVertical ? size.height : size.width; }
    int32_t Across(Size size) const { return isVertical ? size.width : size.height; }
    Size MakeSize(int32_t along, int32_t across) const {
        return isVertical ? Size{across, along} : Size{along, across};
    }
    Point MakePoint(int32_t along, int32_t across) const {
        return isVertical ? Point{across, along} : Point{along, across};
    }

    const bool isVertical;
};

inline Rect MakeRect(Point corner, Size size) {
    return Rect::FromNative({corner.x, corner.y, size.width, size.height});
}

inline Rect Inset(const Rect& rect, int32_t by) {
    return {rect.Left + by, rect.Top + by, rect.Right - by, rect.Bottom - by, rect.Valid};
}

inline bool Contains(const Rect& rect, Point point) {
    return rect.Valid && point.x >= rect.Left && point.x <= rect.Right && point.y >= rect.Top &&
           point.y <= rect.Bottom;
}

// Any handler may destroy the widget that calls it, or the whole space. Whoever must go on
// afterwards asks first:
//
//   const Watched::Watch watch = GetWatch();
//   handler.HandleSomething(*this);
//   if (watch.expired())
//       return;
class Watched {
public:
    using Watch = std::weak_ptr<const void>;

    Watch GetWatch() {
        if (!life)
            life = std::make_shared<char>();
        return life;
    }

private:
    std::shared_ptr<const void> life;
};

}  // namespace UI::Support
