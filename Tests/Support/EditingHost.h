/*
 * Begins an edit on a property and stores the text or choice field passed to it, which a test can
 * then use as a user would. Colour editors are refused.
 */
#pragma once

#include "Core/Types/Property.h"
#include "Core/Windows/WindowHandle.h"

// Keeps the editor that a property asks for, so that a test can fill it in.
struct EditingHost final : Core::Types::Property::InlineEditingHost {
    using Property = Core::Types::Property;
    using Rect = Core::Windows::Rect;

    // By now text and choice are constructed, so the property may call back at once.
    explicit EditingHost(Property& property) { property.BeginEdit(*this, {}); }

    bool EditText(Property&, const Rect&, TextField field) override {
        text = std::move(field);
        return true;
    }
    bool EditChoice(Property&, const Rect&, ChoiceField field) override {
        choice = std::move(field);
        return true;
    }
    bool EditColor(Property&, uint32_t, std::function<void(uint32_t)>) override { return false; }
    Core::Windows::WindowHandle GetHostHandle() const override { return {}; }
    void EditEnded(Property&, bool) override {}

    TextField text;
    ChoiceField choice{};
};
