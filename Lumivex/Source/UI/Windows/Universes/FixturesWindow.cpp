/*
 * Shows the groups of a universe as blocks in columns, each with a heading, a name and a slider
 * for each value. A moved slider reports to its block, which writes the level into the universe.
 * Levels come back to the knobs through UpdateLevels, which a block declines for a while after
 * such a move. Text, selection colours and levels are read afresh from the content at each
 * drawing. The blocks keep references to the groups in the content, so that vector must not change
 * while the window lives.
 */
#include "UI/Windows/Universes/FixturesWindow.h"

#include <algorithm>
#include <array>

#include "Core/Clock.h"
#include "Core/Resource.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/KeyBinding.h"
#include "UI/Windows/Universes/LevelSlider.h"
#include "UI/Windows/Universes/UniverseStyle.h"

namespace UI::Windows {

using namespace Support;
using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::String;
namespace Style = UniverseStyle;

namespace {

constexpr int64_t knobsRest = 1000;  // milliseconds after the user has moved one

struct Icon {
    Ref<Image> image;
    TextureColoring coloring;
};

// Null for a function without one.
const Icon* FindIcon(int32_t function) {
    // Loaded at the first call and kept from then on, so the pointers that the function returns
    // stay valid. A function's number less one is its index.
    static const auto icons = [] {
        const auto load = [](const char* name, bool isWhite) {
            return Icon{Core::Resource::LoadImage(name, true),
                        isWhite ? TextureColoring::Inverted : TextureColoring::Multiply};
        };
        // One image serves the functions 3 to 6.
        const Icon light = load("ControlPane/LightIcon.png", false);
        return std::array{load("ControlPane/DimmerIcon.png", true),
                          load("ControlPane/ShutterIcon.png", true),
                          light,
                          light,
                          light,
                          light,
                          load("ControlPane/CmyFlagIcon.png", false),
                          load("ControlPane/CtoFlagIcon.png", false),
                          load("ControlPane/WheelIcon.png", true),
                          load("ControlPane/IrisIcon.png", true),
                          load("ControlPane/ZoomIcon.png", true),
                          load("ControlPane/FocusIcon.png", true),
                          load("ControlPane/FrostIcon.png", true),
                          load("ControlPane/AxisIcon.png", true),
                          load("ControlPane/SpeedIcon.png", true)};
    }();
    // The range is tested before the array is read: 1 gives the first icon, 15 the last, while 0
    // and 16 give null. An image that is null counts as no icon, so DrawIcon need not test it.
    const bool hasIcon =
        function >= 1 && function <= std::ssize(icons) && icons[function - 1].image;
    return hasIcon ? &icons[function - 1] : nullptr;
}

// Channels count from 0 but are shown from 1. Channel 0 with 16 channels gives "1 - 16", and
// channel 9 with a single one gives "10".
String FormatAddresses(const PatchableGroup& group) {
    return String::FormatWithInt(group.GetFootprint() > 1 ? String(U"{0} - {1}") : String(U"{0}"),
                                 group.Channel + 1)
        .AppendInt(group.Channel + group.GetFootprint())
        .ToString();
}

}  // namespace

//   |        1 - 16        |
//   |    Make and name     |
//   | icon  slider   level |   for each value
class FixturesPatchableWindow final : public GxUiWindow, private GxUiSliderHandler {
public:
    // Walks the channels of the group and makes a slider where Find gives a value. Fine bytes give
    // none, so a value of two channels has one slider, at the row of its coarse byte.
    FixturesPatchableWindow(GxUiWindow& parent, const UniverseDisplay::Content& content,
                            const PatchableGroup& group)
        : GxUiWindow(parent, 0), content(content), group(group) {
        const Ref<GxUiLayout> rows = new GxUiLayout(space, Orientation::Vertical);
        // Draw places the name row with the same spacing of 1 and the same row height. Change them
        // together, or the painted rows no longer meet the sliders.
        rows->spacing = 1;
        rows->AddSpace(Style::fixtureRowHeight);
        rows->AddSpace(Style::fixtureRowHeight);
        for (int32_t row = 0; row < group.GetFootprint(); ++row) {
            if (const std::optional<LevelChannels> channels = LevelChannels::Find(group, row)) {
                sliders.emplace_back(new LevelSlider(*this, *this, content, group, row, *channels));
                rows->AddItem(MakeRow(*sliders.back()));
            }
        }
        SetLayout(rows);
    }

    void SetEditable(bool isEditable) {
        for (const Ref<LevelSlider>& slider : sliders)
            slider->enabled = isEditable;
    }

    // A block that has never been moved has restingUntil at 0 and follows at once. After a move at
    // 5000 the answer is false up to 5999, and the knobs follow again from 6000.
    bool UpdateLevels(int64_t now) {
        if (now < restingUntil)
            return false;
        for (const Ref<LevelSlider>& slider : sliders)
            slider->FollowLevel();
        return true;
    }

    // Takes the left press alone and leaves other events unhandled. With Ctrl the members are
    // toggled, otherwise they replace the selection.
    bool OnMouse(const GxUiMouseEvent& event) override {
        if (event.kind != MouseEvent::LeftDown)
            return false;
        group.Select(*content.universe, event.modifiers & Core::Windows::CtrlKey);
        return true;
    }

    // Paints in layers: the cell, then the coloured boxes, then the texts, so that no box covers a
    // text. The sliders are windows of their own and draw their bars and labels themselves.
    void Draw(const GxUiDrawContext& context, DrawState& state) override {
        const int32_t width = GetSize().width, rowHeight = space.ToPixels(Style::fixtureRowHeight);
        const Rect header = MakeRect({}, {width, rowHeight});
        const Rect nameRow = MakeRect({0, rowHeight + space.ToPixels(1)}, {width, rowHeight});
        const bool isSelected = group.SelectedCount > 0;
        Style::Painter painter(space, context, state);
        painter.Fill(GetLocalRect(), Style::cellColor);
        painter.NextLayer();
        painter.Fill(header, isSelected ? Style::selectedBlockColor : Style::blockColor);
        painter.Fill(nameRow, isSelected ? Style::selectedLevelColor : Style::blockColor);
        for (const Ref<LevelSlider>& slider : sliders)
            painter.Fill(GetLevelBox(*slider), Style::levelColor);
        painter.NextLayer();
        painter.DrawText(addresses, header, TextAlignment::Centred);
        painter.DrawText(group.Name, nameRow, TextAlignment::Centred);
        for (const Ref<LevelSlider>& slider : sliders) {
            const LevelChannels& channels = slider->Channels;
            painter.DrawText(Style::FormatLevel(channels.GetLevel(*content.universe),
                                                channels.GetMaximum(), content.levelsInDmx),
                             GetLevelBox(*slider), TextAlignment::Right);
        }
        // The icons go straight to the buffer, as they need a texture that the painter does not
        // set.
        for (const Ref<LevelSlider>& slider : sliders)
            DrawIcon(context.buffer, state, *slider);
    }

private:
    // Draw fills the spaces on both sides of the slider: the icon on the left, the level on the
    // right.
    Ref<GxUiLayout> MakeRow(LevelSlider& slider) const {
        const Ref<GxUiLayout> row = new GxUiLayout(space, Orientation::Horizontal);
        row->spacing = 3;
        row->minimumHeight = Style::fixtureRowHeight;
        row->AddSpace(Style::iconColumnWidth);
        row->AddItem(slider, 1);
        row->AddSpace(Style::levelTextWidth);
        return row;
    }

    // The box lies at the right edge, in the space that MakeRow has left there, and takes its top
    // from the slider. It is therefore right only once the layout has placed the slider.
    Rect GetLevelBox(const LevelSlider& slider) const {
        const int32_t width = space.ToPixels(Style::levelTextWidth);
        return MakeRect({GetSize().width - width, slider.GetRect().Top},
                        {width, space.ToPixels(Style::fixtureRowHeight)});
    }

    // Takes the state by value, so that the texture, colour and blending set here do not reach
    // what the caller draws next.
    void DrawIcon(PrimitiveBuffer& buffer, DrawState state, const LevelSlider& slider) const {
        const Icon* icon = FindIcon(slider.Function);
        if (!icon)
            return;
        const int32_t side = space.ToPixels(Style::fixtureRowHeight);
        state.color = {255, 255, 255, 255};
        state.blendMode = PrimitiveBuffer::BlendMode::Alpha;
        state.texture = icon->image.Get();
        state.textureColoring = icon->coloring;
        buffer.AddRectangle(state, (space.ToPixels(Style::iconColumnWidth) - side) / 2,
                            slider.GetRect().Top, side, side);
    }

    // Each change starts the rest anew, so a long drag is not disturbed by levels that come in
    // meanwhile. The cast holds because the constructor gives this handler to LevelSliders only.
    void HandleSliderValueChanged(GxUiSlider& slider, float value, bool) override {
        restingUntil = Core::Clock::GetMilliseconds() + knobsRest;
        static_cast<LevelSlider&>(slider).Channels.SetValue(*content.universe, value);
    }

    const UniverseDisplay::Content& content;
    const PatchableGroup& group;
    // Initialised from the member above, so it has to stay declared after `group`.
    const String addresses = FormatAddresses(group);
    std::vector<Ref<LevelSlider>> sliders;
    int64_t restingUntil = 0;
};

// The loop must go by reference: each block keeps the address of its group, and a copy would be
// gone after the step.
FixturesWindow::FixturesWindow(GxUiSpace& space, const Content& content)
    : UniverseDisplay(space, content) {
    for (const PatchableGroup& group : content.groups)
        blocks.emplace_back(new FixturesPatchableWindow(*this, content, group));
}

// Defined here, where the type of the blocks is complete; the header only declares it.
FixturesWindow::~FixturesWindow() = default;

// Fills rows from left to right and gives the height of all, or 0 without blocks. With a spacing
// of 10 and blocks 200 wide, a width of 650 gives (650 - 10) / 210 = 3 columns. A window too
// narrow for one block still gets one column, which avoids a division by zero below.
int32_t FixturesWindow::Layout(int32_t width) {
    const int32_t spacing = space.ToPixels(Style::spacing);
    const int32_t blockWidth = space.ToPixels(Style::fixtureBlockWidth);
    const int32_t columns = std::max((width - spacing) / (blockWidth + spacing), 1);
    int32_t top = 0, height = 0;
    for (int32_t index = 0; const Ref<FixturesPatchableWindow>& block : blocks) {
        const int32_t column = index++ % columns;
        // A new row starts under the tallest block so far. If the first row has blocks 100 and 160
        // high and the spacing is 10, the next one starts at 10 + 160 + 10 = 180.
        if (column == 0)
            top = std::max(height, spacing);
        block->SetRect(MakeRect({spacing + column * (blockWidth + spacing), top},
                                {blockWidth, block->GetPreferredSize().height}));
        height = std::max(height, top + block->GetSize().height + spacing);
    }
    return height;
}

// Hides the blocks out of sight. It reads the range from the content, which has to be up to date
// before this call, as must the places that Layout gives the blocks.
void FixturesWindow::SetRect(const Rect& newRect) {
    UniverseDisplay::SetRect(newRect);
    for (const Ref<FixturesPatchableWindow>& block : blocks)
        block->SetVisible(content.IsInSight(block->GetRect()));
}

void FixturesWindow::SetEditable(bool isEditable) {
    for (const Ref<FixturesPatchableWindow>& block : blocks)
        block->SetEditable(isEditable);
}

bool FixturesWindow::UpdateLevels(int64_t now) {
    bool isComplete = true;
    // With &= each block is asked even after one has declined. A short-circuiting && would leave
    // the later blocks at their old levels.
    for (const Ref<FixturesPatchableWindow>& block : blocks)
        isComplete &= block->UpdateLevels(now);
    return isComplete;
}

}  // namespace UI::Windows
