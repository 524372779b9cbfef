/*
 * Exchanges red and blue between the value in memory and its stored form, and sends edits through
 * SetValue so that handlers hear of them.
 */
#include "Core/Types/ColorProperty.h"

namespace Core::Types {
namespace {

// Stored are the bytes red, green, blue, alpha.
uint32_t SwapRedAndBlue(uint32_t color) {
    // Its own inverse, so reading and writing share it: 0xFF102030 becomes 0xFF302010.
    return (color & 0xFF00FF00) | (color >> 16 & 0xFF) | (color & 0xFF) << 16;
}

}  // namespace

uint32_t ColorProperty::GetStored() const {
    return SwapRedAndBlue(value);
}

void ColorProperty::SetStored(uint32_t stored) {
    value = SwapRedAndBlue(stored);
}

void ColorProperty::SetValue(uint32_t newValue, bool silent) {
    value = newValue;
    TellHandlers(silent);
}

bool ColorProperty::BeginEdit(InlineEditingHost& host, const Windows::Rect&) {
    return host.EditColor(*this, value, [this](uint32_t color) {
        SetValue((value & 0xFF000000) | (color & 0xFFFFFF));
    });
}

}  // namespace Core::Types
