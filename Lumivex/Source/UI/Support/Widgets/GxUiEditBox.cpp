/*
 * Edits one line of text with a caret and an anchor, both counted in code points. Keys and
 * characters change the text, mark the layout stale and ask the handler for a verdict; drawing
 * rebuilds the layout and then places text, selection and caret. savedText is what a loss of focus
 * brings back: it is taken on gaining the focus and replaced by a commit. A handler may destroy
 * the box, so code that still needs it after such a call checks a watch first.
 */
#include "UI/Support/Widgets/GxUiEditBox.h"

#include <algorithm>

#include "Core/Clock.h"
#include "Core/Windows/KeyBinding.h"
#include "UI/Support/Widgets/GxUiPainter.h"

namespace UI::Support {

using Core::Types::String;
namespace SpecialKeys = Core::Windows::SpecialKeys;

namespace {

constexpr int64_t blinkPeriod = 1000;  // milliseconds

}  // namespace

Size GxUiEditBox::GetPreferredSize() const {
    return {0, space.ToPixels(space.style.textSize)};
}

void GxUiEditBox::SetText(String newText) {
    text = std::move(newText);
    isLayoutStale = true;
    // Both must move, as positions in the old text may lie beyond the end of the new one.
    caret = anchor = GetLength();
}

void GxUiEditBox::DeleteSelection() {
    const uint32_t start = std::min(caret, anchor), end = std::max(caret, anchor);
    if (start == end)
        return;
    text.Remove(start, end - start);
    isLayoutStale = true;
    MoveCaret(start, false);
}

void GxUiEditBox::OnFocusGained() {
    // Saved before the handler can set another text to edit, so that giving up brings back the
    // former one.
    savedText = text;
    const Watch watch = GetWatch();
    handler.HandleEditBoxFocusGained(*this);
    if (watch.expired())
        return;
    isValid = true;
    scroll = 0;
    anchor = 0;
    MoveCaret(GetLength(), true);
}

void GxUiEditBox::OnFocusLost() {
    RestoreText();
    handler.HandleEditBoxFocusLost(*this);
}

void GxUiEditBox::RestoreText() {
    SetText(savedText);
    isValid = true;
}

bool GxUiEditBox::HandleMouse(const GxUiMouseEvent& event) {
    if (event.kind == MouseEvent::LeftDown)
        space.SetFocus(this);
    return event.kind == MouseEvent::LeftDown || event.kind == MouseEvent::LeftUp;
}

bool GxUiEditBox::HandleKey(uint32_t key, bool down, uint32_t modifiers) {
    using namespace SpecialKeys;
    constexpr uint32_t keys[] = {Backspace, Tab, Enter, Escape, Home, End, Left, Right, Delete};
    if (std::ranges::find(keys, key) == std::end(keys))
        return false;
    // Escape acts on its release, which would otherwise reach whoever has the focus next.
    if (down == (key == Escape))
        return true;
    const bool selects = modifiers & Core::Windows::ShiftKey;
    if (key == Backspace || key == Delete)
        Erase(key == Delete);
    else if (key == Home || key == End)
        MoveCaret(key == End ? GetLength() : 0, selects);
    else if (key == Left || key == Right)
        Step(key == Right, selects);
    else if (key == Tab)
        handler.HandleEditBoxTab(*this, modifiers);
    else if (key == Enter)
        Commit();
    else
        Cancel();
    return true;
}

bool GxUiEditBox::HandleChar(char32_t character) {
    if (!allowedCharacters.IsNull() &&
        allowedCharacters.View().find(character) == std::u32string_view::npos)
        return true;
    // This leaves the caret where the selection began: in 1234 with 34 selected, typing 9 inserts
    // at 2 and gives 129, with the caret at 3.
    DeleteSelection();
    text = String::FromUtf32(std::u32string(text.View()).insert(caret, 1, character));
    isLayoutStale = true;
    MoveCaret(caret + 1, false);
    Validate();
    return true;
}

uint32_t GxUiEditBox::FindNeighbour(bool isAfter) const {
    if (text.IsEmpty())
        return 0;
    Core::Shaper::CharacterBoundaries boundaries(space.language);
    boundaries.SetText(text);
    return isAfter ? boundaries.NextBoundary(caret) : boundaries.PreviousBoundary(caret);
}

void GxUiEditBox::MoveCaret(uint32_t position, bool selects) {
    caret = position;
    if (!selects)
        anchor = position;
    blinkTime = Core::Clock::GetMilliseconds();
}

void GxUiEditBox::Step(bool isRight, bool selects) {
    // Without Shift a selection collapses to one of its ends: with 2 to 5 selected, Left goes to 2
    // and Right to 5.
    if (selects || caret == anchor)
        MoveCaret(FindNeighbour(isRight), selects);
    else
        MoveCaret(isRight ? std::max(caret, anchor) : std::min(caret, anchor), false);
}

void GxUiEditBox::Erase(bool isAfter) {
    // With nothing selected, the neighbour is selected and then deleted: Backspace at 3 may set
    // the anchor to 2. If the anchor stays at the caret, nothing is deleted or validated.
    if (caret == anchor)
        anchor = FindNeighbour(isAfter);
    if (caret == anchor)
        return;
    DeleteSelection();
    Validate();
}

bool GxUiEditBox::Validate() {
    const Watch watch = GetWatch();
    // Held in a local until the watch is checked; storing it in isValid at once could write to a
    // box that is gone.
    const bool verdict = handler.IsEditBoxTextValid(*this);
    if (watch.expired())
        return false;
    isValid = verdict;
    return isValid;
}

void GxUiEditBox::Commit() {
    if (!Validate())
        return;
    // Saved before the handler runs: if that takes the focus away, OnFocusLost restores the new
    // text and not the old.
    savedText = text;
    handler.HandleEditBoxCommit(*this);
}

void GxUiEditBox::Cancel() {
    const Watch watch = GetWatch();
    if (HasFocus())
        space.SetFocus(nullptr);
    if (!watch.expired())
        handler.HandleEditBoxCancel(*this);
}

void GxUiEditBox::DrawFrame(GxUiPainter& painter) const {
    // A line between two rows of pixels would cover both by half.
    DrawState state = painter.state;
    state.modelMatrix.m[3][0] += 0.5f;
    state.modelMatrix.m[3][1] += 0.5f;
    painter.SetIntensity(true, true);
    state.color = painter.Dim(space.style.textColor);
    // The frame lies just outside the box. For a width of 100 and a line of 1 it spans -1 to 101,
    // then -1 to 100, and the half pixel puts it on the centres of pixels -1 and 100.
    Rect frame = Inset(GetLocalRect(), -painter.GetLineWidth());
    --frame.Right;
    --frame.Bottom;
    painter.context.buffer.AddRectangleOutline(state, frame);
    ++painter.state.layer;
}

// Where the text begins. One that is too long fills the box, and shows the caret.
int32_t GxUiEditBox::PlaceText(int32_t caretX) {
    const int32_t last = GetSize().width - 1, spare = last - layout.GetWidth();
    if (spare < 0) {
        // The text stays put while the caret is visible. With last = 100 and a text of 160, spare
        // is -60; a caret at 20 moves the start from -60 to -20 and scroll to 40. A caret at 50
        // then changes nothing, and one at 160 brings back -60.
        const int32_t nearCaret = std::min(std::max(spare + scroll, -caretX), last - caretX);
        const int32_t start = std::clamp(nearCaret, spare, 0);
        scroll = start - spare;
        return start;
    }
    scroll = 0;
    // Left and right keep one pixel free at their side. With no spare room that pixel would push
    // the text out, so it starts at 0.
    if (alignment == TextAlignment::Centred || spare == 0)
        return spare / 2;
    return alignment == TextAlignment::Left ? 1 : spare - 1;
}

void GxUiEditBox::HandleDraw(const GxUiDrawContext& context, const DrawState& state) {
    const GxUiSpace::Style& style = space.style;
    const Rect rect = GetLocalRect();
    GxUiPainter painter(*this, context, state);
    if (hasBackground)
        painter.Fill(rect, style.backgroundColor, PrimitiveBuffer::BlendMode::Alpha);
    if (HasFocus())
        DrawFrame(painter);
    else if (IsMouseInside())
        painter.Hover(rect);

    const int32_t size = space.ToPixels(style.editTextSize);
    // This must precede GetCaretPosition, which would otherwise look up the new caret in the
    // layout of the old text.
    if (std::exchange(isLayoutStale, false) || size != layout.size) {
        layout.size = size;
        layout.SetText(text);
    }
    const auto [primary, secondary] = layout.GetCaretPosition(caret);
    const int32_t caretX = primary.value_or(secondary.value_or(0));
    const int32_t offset = PlaceText(caretX);

    DrawState& own = painter.state;
    if (HasFocus() && anchor != caret) {
        own.color = style.selectionColor;
        // The length is negative when the anchor lies before the caret: 2 - 5 wraps around and
        // converts to -3.
        layout.DrawSelection(context.buffer, own, rect, offset, int32_t(caret),
                             int32_t(anchor - caret));
        ++own.layer;
    }
    own.color = isValid ? style.textColor : style.errorColor;
    layout.Draw(context.buffer, own, rect, offset);
    // Shown in the first 500 ms of each period. MoveCaret restarts the time, so the caret is
    // visible right after it moves.
    if (HasFocus() &&
        (Core::Clock::GetMilliseconds() - blinkTime) % blinkPeriod < blinkPeriod / 2) {
        own.color = style.textColor;
        layout.DrawCaret(context.buffer, own, rect, offset, caretX);
        if (secondary && secondary != caretX)
            layout.DrawCaret(context.buffer, own, rect, offset, *secondary);
    }
}

}  // namespace UI::Support
