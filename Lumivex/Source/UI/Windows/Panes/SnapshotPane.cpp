/*
 * Shows the snapshots of a project as a row of tiles in a horizontal scroll window, with a last
 * tile that hands over to external consoles. The tiles are copied once, when the view is
 * constructed; later changes to the project move the highlight but do not add or remove tiles. A
 * stored snapshot pointer may thus be stale, and is looked up in the project before use. Mouse,
 * Enter and PlayFirst all end in Play, which sets the sequence of the playback.
 */
#include "UI/Windows/Panes/SnapshotPane.h"

#include <algorithm>

#include "Application/Settings/Translator.h"
#include "Core/Resource.h"
#include "Core/Windows/LayoutItem.h"
#include "Model/Base/Dmx/Snapshot.h"
#include "Model/Base/Project/Project.h"
#include "UI/Gx/Resources/TextureCache.h"

namespace UI::Windows {

using Core::Imaging::Image;
using Core::Windows::DrawingContext;
using Core::Windows::MouseEvent;
using Core::Windows::Point;
using Core::Windows::Rect;
using Core::Windows::Controls::ScrollWindow;
using Model::Base::Snapshot;
namespace Native = Core::Windows::Native;
namespace WindowFlags = Core::Windows::WindowFlags;

class SnapshotPane::ContentView final : public Window,
                                        public ScrollWindow::Content,
                                        Model::Base::DocumentTriggerHandler {
public:
    explicit ContentView(SnapshotPane& pane) : pane(pane) {
        const Model::Base::DocumentReadTransactionLock lock(&pane.project);
        for (const Snapshot* snapshot : pane.project.Snapshots)
            items.push_back({snapshot, snapshot->Name, snapshot->Thumbnail});
        // Sorts before the tile for the consoles is added, so that one stays last whatever the
        // names are. It also means that there is at least one tile, and index 0 is valid.
        std::ranges::stable_sort(items, [](const ContentItem& a, const ContentItem& b) {
            return a.caption.CompareNatural(b.caption) < 0;
        });
        items.push_back({nullptr, Application::Translator::Translate(U"SnapshotPane", U"External"),
                         Core::Resource::LoadImage("Images/Network.png", true)});
    }

    bool OnCreate(Message&) override {
        listTrigger->Attach(pane.project);
        return true;
    }

    void SetViewRect(const Rect& newVisible) override {
        visible = newVisible;
        Layout();
        // The range ends at the last pixel, not one past it: five tiles of 120 give 599.
        pane.scrollWindow->SetRange(GetTileWidth() * GetCount() - 1, visible.GetWidth(), false);
    }
    void SetScrollPosition(int32_t position) override {
        scrollOffset = position;
        Layout();
    }

    void OnFocusChanged(Message&) override { Invalidate(); }

    void OnMouse(Message&, MouseEvent event, Point point, std::pair<float, float>,
                 uint32_t) override {
        const int32_t index = point.x / GetTileWidth();
        // The test of point.x is needed although index is tested too, because division rounds
        // towards zero: -5 / 120 is 0 and would hit the first tile.
        const bool hit =
            point.x >= 0 && index < GetCount() && point.y >= 0 && point.y < visible.GetHeight();
        if (event == MouseEvent::LeftDown || event == MouseEvent::LeftDoubleClick ||
            event == MouseEvent::RightDown) {
            SetFocus();
            if (hit)
                Highlight(index);
        } else if (event == MouseEvent::LeftUp && hit) {
            // A press highlights and the release plays, so a right click highlights without
            // playing.
            Play(index);
        }
    }

    void OnKey(Message& message, uint32_t key, bool down, uint32_t modifiers) override {
        namespace Key = Core::Windows::SpecialKeys;
        // Releases, keys with modifiers and other keys go to the base class.
        if (!down || modifiers != 0 || (key != Key::Left && key != Key::Right && key != Key::Enter))
            return Window::OnKey(message, key, down, modifiers);
        if (key == Key::Enter)
            return Play(current);
        Highlight(std::clamp(current + (key == Key::Left ? -1 : 1), 0, GetCount() - 1));
        const int32_t left = current * GetTileWidth() - scrollOffset;
        // How far the tile sticks out on the right. With tiles of 120, tile 4, an offset of 100
        // and a view of 400, left is 380 and beyond is 100, so the view scrolls by 100. A tile in
        // full view gives a negative value, which becomes 0; one cut off on the left scrolls back
        // by left.
        const int32_t beyond = left + GetTileWidth() - visible.GetWidth();
        pane.scrollWindow->ScrollBy(left < 0 ? left : std::max(beyond, 0));
    }

    void OnPaint(Message&, DrawingContext& context) override {
        const Native::Size size = GetClientSize();
        context.Painter.Fill({0, 0, size.width, size.height},
                             GetSystemColour(Native::SystemColour::Window));
        for (int32_t index = 0; index < GetCount(); ++index)
            Draw(context, index);
    }

    void Highlight(int32_t index) {
        current = index;
        Invalidate();
    }

    // The tile of a snapshot that has left the project gives the rig to the consoles.
    void Play(int32_t index) {
        // Held over lookup and use, so the snapshot cannot leave the project in between.
        // LeaveRemovedSnapshot takes its read lock inside this one.
        const Model::Base::DocumentWriteTransactionLock lock(&pane.project);
        // A snapshot that already plays is not set again. The tile for the consoles finds nothing
        // and so sets null.
        if (Snapshot* chosen = FindSnapshot(index); chosen != pane.playback.GetSequence())
            pane.playback.SetSequence(chosen);
        LeaveRemovedSnapshot();
    }

private:
    struct ContentItem {
        const Snapshot* snapshot;  // only to compare; null for the consoles
        Core::Types::String caption;
        Core::Types::Ref<Image> picture;
    };

    Snapshot* FindSnapshot(int32_t index) const {
        // Compares addresses and never follows the stored pointer, which may belong to a deleted
        // snapshot.
        return pane.project.Snapshots.Find(
            [&](const Snapshot& snapshot) { return &snapshot == items[index].snapshot; });
    }

    // From its tile the highlight goes to that of what plays.
    void LeaveRemovedSnapshot() {
        const Model::Base::DocumentReadTransactionLock lock(&pane.project);
        // Nothing to do for the consoles' tile or for a snapshot that is still there.
        if (!items[current].snapshot || FindSnapshot(current))
            return;
        const auto playing =
            std::ranges::find(items, pane.playback.GetSequence(), &ContentItem::snapshot);
        // What plays may have no tile, if it was added after the view was built. The search then
        // ends at the end: with five tiles that is 5, limited to 4, the tile for the consoles. A
        // null sequence finds that tile directly.
        Highlight(std::min(int32_t(playing - items.begin()), GetCount() - 1));
    }

    void Fire(Model::Base::DocumentTrigger&, bool) override {
        // Hands the check to PostCall instead of running it inside the trigger's own call.
        PostCall([this] { LeaveRemovedSnapshot(); });
    }

    int32_t Scale(int32_t length) const {
        return Core::Windows::LayoutItem::ScaleForDpi(*this, length);
    }
    int32_t GetTileWidth() const { return Scale(120); }
    int32_t GetCount() const { return int32_t(items.size()); }

    void Layout() {
        // Scrolling moves the whole window to the left. It is at least as wide as the view, so
        // three tiles of 120 in a view of 500 still cover all of it with background.
        Move(visible.Left - scrollOffset, visible.Top,
             std::max(GetTileWidth() * GetCount(), visible.GetWidth()), visible.GetHeight());
        Invalidate();
    }

    void Draw(DrawingContext& context, int32_t index) const {
        using enum Native::SystemColour;
        const ContentItem& item = items[index];
        const bool active = index == current && HasFocus();
        // Highlight and Window are system colours here: the enumerators brought in above hide the
        // method and the class of the same names. Without the focus, the current tile is grey.
        const auto fill = GetSystemColour(active             ? Highlight
                                          : index == current ? ButtonFace
                                                             : Window);
        const int32_t gap = Scale(3), inset = Scale(4), edge = Scale(1);
        // At a scale of 1, tile 2 has its box at x 243, 114 wide and 102 high; the room for the
        // picture inside it is 106 by 56.
        const Native::Rect box{index * GetTileWidth() + gap, gap, GetTileWidth() - 2 * gap,
                               Scale(108) - 2 * gap};
        context.Painter.Fill(box, fill);

        const Native::Rect room{box.x + inset, box.y + inset, box.width - 2 * inset,
                                Scale(64) - 2 * inset};
        if (const Image* picture = item.picture.Get(); picture && picture->GetBgraPixels()) {
            // Fits the picture into the room without distortion, and the halves of what is left
            // over centre it.
            const auto size = Gx::FitSizeKeepingAspect(
                {int32_t(picture->width), int32_t(picture->height)}, {room.width, room.height});
            context.DrawImage(
                picture->GetPixels(), picture->hasAlpha, picture->width, picture->height,
                Rect::FromNative({room.x + (room.width - size.x) / 2,
                                  room.y + (room.height - size.y) / 2, size.x, size.y}));
        }
        context.Painter.textColour = GetSystemColour(active ? HighlightText : WindowText);
        context.DrawText(item.caption,
                         Rect::FromNative({box.x + edge, room.y + room.height + edge,
                                           box.width - 2 * edge, Scale(38) - 2 * edge}),
                         DrawingContext::Centre, DrawingContext::Block);
    }

    SnapshotPane& pane;
    std::vector<ContentItem> items;
    Rect visible;
    int32_t scrollOffset = 0;
    int32_t current = 0;
    // Reads pane, so it must be declared after it, as members are initialised in order of
    // declaration. It is attached later, in OnCreate.
    const Core::Types::Ref<Model::Base::DocumentTrigger> listTrigger{
        new Model::Base::DocumentNodePropertiesTrigger(*this, {pane.project.Snapshots.GetId()})};
};

bool SnapshotPane::OnCreate(Message&) {
    // Set before the view is made, because the view uses it for its range and for scrolling.
    scrollWindow = ScrollWindow::Create(*this, ScrollWindow::Horizontal, true);
    if (!scrollWindow)
        return false;
    auto* view = new ContentView(*this);
    if (!view->Create(*scrollWindow, nullptr,
                      WindowFlags::Child | WindowFlags::Borderless | WindowFlags::WantAllKeys |
                          WindowFlags::NoEraseBackground))
        return false;
    content = view;
    scrollWindow->SetContent(content);
    return true;
}

void SnapshotPane::OnSize(Message&, uint16_t width, uint16_t newHeight) {
    // A size message may come before OnCreate has made the scroll window.
    if (scrollWindow)
        scrollWindow->Move(0, 0, width, newHeight);
}

// Needs a successful OnCreate, as content is not tested. Index 0 is the first snapshot in sorted
// order, or the consoles when the project had none.
void SnapshotPane::PlayFirst() {
    content->Play(0);
}

}  // namespace UI::Windows
