#pragma once

#include <optional>

#include "UI/Support/Widgets/GxUiWindow.h"
#include "UI/Support/Widgets/TextLayout.h"

namespace UI::Support {

class GxUiEditBox;
class GxUiPainter;

class GxUiEditBoxHandler {
public:
    virtual void HandleEditBoxFocusGained(GxUiEditBox&) {}  // may set the text that is edited
    virtual bool IsEditBoxTextValid(GxUiEditBox& box) = 0;  // after each change, and on Enter
    virtual void HandleEditBoxTab(GxUiEditBox&, uint32_t /*modifiers*/) {}
    virtual void HandleEditBoxCommit(GxUiEditBox& box) = 0;
    // In both the old text is back already.
    virtual void HandleEditBoxCancel(GxUiEditBox&) {}
    virtual void HandleEditBoxFocusLost(GxUiEditBox&) {}

protected:
    ~GxUiEditBoxHandler() = default;
};

// One line to type in. Edits count only with Enter; Escape and the loss of the focus bring the old
// text back. A click selects all, and there is no clipboard.
class GxUiEditBox : public GxUiWindow {
public:
    GxUiEditBox(GxUiWindow& parent, GxUiEditBoxHandler& handler)
        : GxUiWindow(parent, 0), handler(handler), layout(space) {}

    void SetText(Core::Types::String newText);
    const Core::Types::String& GetText() const { return text; }
    void DeleteSelection();

    Size GetPreferredSize() const override;
    void OnFocusGained() override;
    void OnFocusLost() override;
    bool HandleMouse(const GxUiMouseEvent& event) override;
    bool HandleKey(uint32_t key, bool down, uint32_t modifiers) override;
    bool HandleChar(char32_t character) override;
    void HandleDraw(const GxUiDrawContext& context, const DrawState& state) override;

    Core::Types::String allowedCharacters;  // null for all
    TextAlignment alignment = TextAlignment::Right;
    bool hasBackground = false;

private:
    uint32_t GetLength() const { return uint32_t(text.View().size()); }
    uint32_t FindNeighbour(bool isAfter) const;  // of the caret, over what users take for a letter
    void MoveCaret(uint32_t position, bool selects);
    void Step(bool isRight, bool selects);
    void Erase(bool isAfter);
    bool Validate();  // false also when the box has gone
    void Commit();
    void Cancel();
    void RestoreText();

    void DrawFrame(GxUiPainter& painter) const;
    int32_t PlaceText(int32_t caretX);

    GxUiEditBoxHandler& handler;
    Core::Types::String text, savedText;
    bool isValid = true;
    uint32_t caret = 0, anchor = 0;  // what lies between them is selected
    int64_t blinkTime = 0;           // milliseconds, when the caret last moved

    TextLayout layout;
    bool isLayoutStale = true;
    int32_t scroll = 0;  // pixels of a long text that lie beyond the right edge
};

}  // namespace UI::Support
