/*
 * Keeps the table of windows and controls and carries out the program's calls on the Qt widgets
 * behind them. Calls name a window by its id, which is looked up anew, so an id that is gone leads
 * to an empty answer or no action. CreateWindow builds and places the widgets, registers them,
 * then sends Create and the first size. DestroyWindow goes the other way and hands the widget to
 * DeleteLater. Both run handlers that may create or destroy windows themselves, so an entry found
 * before a message may be gone after it; the code keeps ids or copies where that matters.
 */
#include "Platform/Windowing/Window.h"

#include <algorithm>
#include <unordered_map>

#include "Platform/Windowing/Frame.h"
#include "Platform/Windowing/Input.h"
#include "Platform/Windowing/Widgets.h"

namespace Platform::Windowing {
namespace {

// Entries are held by pointer, so an Entry* stays valid when the map grows, until its window is
// destroyed. Ids are counted up before use, so the first is 1, and 0 stands for no window.
struct Registry {
    std::unordered_map<uint64_t, std::unique_ptr<Entry>> entries;
    // Has a key for the outer and one for the client widget, both leading to the same id.
    std::unordered_map<const QWidget*, uint64_t> widgets;
    uint64_t last = 0;
};
Registry registry;

// The client area of a program window, or all of it.
class ClientWidget : public QWidget {
public:
    ClientWidget(QWidget* parent, Qt::WindowFlags flags, Background background)
        : QWidget(parent, flags), background(background) {
        // Else Qt would report the mouse only while a button is held.
        setMouseTracking(true);
        setAttribute(Qt::WA_InputMethodEnabled);
        // The handler paints every pixel then, and Qt need not clear the area first, which could
        // flicker.
        if (background == Background::None)
            setAttribute(Qt::WA_OpaquePaintEvent);
    }

    Background background;
    // Turned on by GetNativeSurface for the rest of the widget's life.
    bool presents = false;

protected:
    bool event(QEvent* event) override {
        return Deliver(this, event, [this](QEvent* event) { return QWidget::event(event); });
    }
    bool focusNextPrevChild(bool) override { return false; }
    // Qt must not draw over the pictures of a graphics device.
    QPaintEngine* paintEngine() const override {
        return presents ? nullptr : QWidget::paintEngine();
    }
    // Turns Qt's painting into a Paint message. A client with a native surface gets it too, as its
    // sign to show a picture, but with a painter that has no target. For a widget whose entry is
    // gone nothing is sent.
    void paintEvent(QPaintEvent*) override {
        Message message{.type = MessageType::Paint};
        Entry* entry = FindByWidget(this);
        if (presents || !entry) {
            Painter nothing;
            message.painter = &nothing;
            if (entry)
                Send(*entry, message);
            return;
        }
        QPainter target(this);
        if (background != Background::None)
            target.fillRect(rect(), QColor::fromRgb(GetSystemColour(GetBackgroundColour())));
        Painter painter(&target);
        message.painter = &painter;
        Send(*entry, message);
    }
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override {
        // Input methods place their list of candidates by this rectangle. It lies just under the
        // lower left corner of the client area, out of the way of its content.
        if (query == Qt::ImCursorRectangle)
            return QRect(0, height(), 1, 1);
        return QWidget::inputMethodQuery(query);
    }

private:
    SystemColour GetBackgroundColour() const {
        return background == Background::Page        ? SystemColour::Window
               : background == Background::Workspace ? SystemColour::Workspace
                                                     : SystemColour::ButtonFace;
    }
};

// Only for top-level windows do the frame options become flags; a child is a plain widget.
// CustomizeWindowHint switches off Qt's default decorations, so the title bar has just the buttons
// named here.
Qt::WindowFlags GetWindowFlags(const WindowOptions& options) {
    if (options.child)
        return Qt::Widget;
    Qt::WindowFlags flags;
    switch (options.frame) {
        case Frame::None:
            flags = Qt::Dialog | Qt::FramelessWindowHint;
            break;
        case Frame::Border:
            flags = Qt::Tool | Qt::FramelessWindowHint;
            break;
        case Frame::Dialog:
            flags = Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint |
                    Qt::WindowSystemMenuHint | Qt::WindowCloseButtonHint;
            break;
        case Frame::Full:
            flags = Qt::Window | Qt::CustomizeWindowHint | Qt::WindowTitleHint |
                    Qt::WindowSystemMenuHint | Qt::WindowCloseButtonHint;
            if (options.minimiseAndMaximise)
                flags |= Qt::WindowMinMaxButtonsHint;
            break;
    }
    if (options.topMost)
        flags |= Qt::WindowStaysOnTopHint;
    return flags;
}

// What the window manager adds around a top-level window, or will add once it is shown.
QMargins GetFrameMargins(const QWidget& window) {
    if (window.windowFlags().testFlag(Qt::FramelessWindowHint) || window.isFullScreen())
        return {};
    QRect outer = window.frameGeometry();
    QRect inner = window.geometry();
    // They differ once the window manager has framed the window. An outer corner at 100, 100 and
    // an inner one at 104, 130 give 4 on the left and 30 at the top.
    if (outer != inner) {
        return {inner.left() - outer.left(), inner.top() - outer.top(),
                outer.right() - inner.right(), outer.bottom() - inner.bottom()};
    }
    // Before that, a hidden window with the same flags is used to ask, once for each set of flags.
    static std::unordered_map<int, QMargins> known;  // by the kind of window
    auto [margins, isNew] = known.try_emplace(window.windowFlags().toInt());
    // This one must not meet the server before it has its size, or Qt falls back to an earlier one.
    if (isNew)
        margins->second = AskFrameMargins(QWidget(nullptr, window.windowFlags()).winId());
    return margins->second;
}

// With the frame. Without a position of its own the window manager finds one.
void Place(QWidget& outer, QRect place, bool hasPosition) {
    // Qt's geometry leaves the frame out. With 4 pixels at the sides and bottom and 30 at the top,
    // 800 by 600 becomes 792 by 566.
    if (outer.isWindow())
        place -= GetFrameMargins(outer);
    // A place smaller than its frame would otherwise have a negative size.
    place.setSize(place.size().expandedTo({0, 0}));
    if (hasPosition)
        outer.setGeometry(place);
    else
        outer.resize(place.size());
    // A hidden frame gets no resize event yet, so its parts are laid out here and the client size
    // is right at once.
    if (auto* frame = dynamic_cast<FrameWidget*>(&outer))
        frame->Arrange();
}

// Whether keys go into a child window, or will when the window around it is active again.
bool HoldsFocus(const QWidget& child) {
    // Qt remembers this widget for each top-level window even while another window is active.
    const QWidget* focused = child.window()->focusWidget();
    return !child.isWindow() && (focused == &child || child.isAncestorOf(focused));
}

// After the child that held the focus was hidden, disabled or destroyed: from here outwards, the
// first window that can use the keys gets them.
void TakeFocusOver(WindowId window) {
    // GetParent answers empty for a top-level window, so the search does not go on to its owner.
    for (; Entry* entry = Find(window); window = GetParent(window)) {
        // This window is being destroyed further up the stack and passes the focus on itself, to
        // its own parent.
        if (entry->destroying)
            return;
        if (entry->outer->isVisible() && entry->outer->isEnabled()) {
            entry->GetFocusWidget()->setFocus(Qt::OtherFocusReason);
            return;
        }
    }
}

// At 144 dpi this is 960 by 720.
Size GetDefaultSize() {
    int32_t dpi = GetDpi({});
    return {640 * dpi / 96, 480 * dpi / 96};
}

}  // namespace

Entry* Find(WindowId window) {
    auto found = registry.entries.find(window.value);
    return found == registry.entries.end() ? nullptr : found->second.get();
}

// Parts that Qt makes itself, such as the viewport of a scrolling control, are not in the table.
// The walk upwards leads from them to the control.
Entry* FindByWidget(const QWidget* widget) {
    for (; widget; widget = widget->parentWidget()) {
        if (auto found = registry.widgets.find(widget); found != registry.widgets.end())
            return Find({found->second});
    }
    return nullptr;
}

// Sends nothing and checks nothing: an unknown parent is stored, but no other window lists the new
// one then.
Entry& Register(WindowId parent, MessageHandler* handler, QWidget* outer, QWidget* client) {
    auto entry = std::make_unique<Entry>();
    entry->id = {++registry.last};
    entry->parent = parent;
    entry->handler = handler;
    entry->outer = outer;
    entry->client = client;
    registry.widgets[outer] = registry.widgets[client] = entry->id.value;
    if (Entry* above = Find(parent))
        above->below.push_back(entry->id);
    // std::move alone takes nothing away, so the id can still be read from `entry` for the key.
    return *(registry.entries[entry->id.value] = std::move(entry));
}

std::vector<WindowId> GetWindows() {
    std::vector<WindowId> windows;
    for (auto& entry : registry.entries)
        windows.push_back(entry.second->id);
    // The map has no order, but ids count up, so sorting them gives the order of creation.
    std::sort(windows.begin(), windows.end());
    return windows;
}

// The entry is not touched after the handler has run, as the handler may have destroyed it.
// Without a handler the answer is 0, which is also so for a window that has had its Destroy.
int64_t Send(const Entry& entry, Message message) {
    message.window = entry.id;
    return entry.handler ? entry.handler->HandleMessage(message) : 0;
}

// For program windows only, not for controls. A minimised top-level window counts as 0 by 0. The
// first size is told even when it is empty, because `reported` starts at -1.
void ReportSize(WindowId window) {
    Entry* entry = Find(window);
    if (!entry || entry->control)
        return;
    Size size = GetClientSize(window);
    if (!entry->child && entry->outer->isMinimized())
        size = {};
    if (size == entry->reported)
        return;
    // Stored before sending: the handler may resize the window, which comes back here, or destroy
    // it.
    entry->reported = size;
    Send(*entry, {.type = MessageType::Size, .size = size});
}

// Follows parents and owners alike. A window is inside itself even when the id is unknown, since
// the comparison comes before the lookup.
bool IsInside(WindowId window, WindowId ancestor) {
    while (window != ancestor) {
        Entry* entry = Find(window);
        if (!entry)
            return false;
        window = entry->parent;
    }
    return true;
}

bool IsMainWindow(WindowId window) {
    Entry* entry = Find(window);
    return entry && !entry->child && !entry->modal && !GetOwner(window);
}

// Creates the window hidden; Show makes it visible. A child needs an existing parent, while a
// top-level window with an unknown one simply has no owner. Answers an empty id when the handler
// refuses with -1 or destroys the window during its first messages.
WindowId CreateWindow(const WindowOptions& options, WindowId parent, MessageHandler& handler) {
    Entry* above = Find(parent);
    if (options.child && !above)
        return {};
    // A child lies in the client area of its parent. An owned window belongs to the top-level
    // window around the given one, which may itself be a child.
    QWidget* around = above ? options.child ? above->client : above->outer->window() : nullptr;
    Qt::WindowFlags flags = GetWindowFlags(options);
    if (above && !options.child)
        flags |= Qt::Dialog;  // stays over its owner

    QWidget* outer;
    QWidget* client;
    // Only windows with something beside their client area need a second widget around it; for the
    // others both pointers are the same.
    bool framed = options.frame == Frame::Full || options.frame == Frame::Border ||
                  options.horizontalScrollBar || options.verticalScrollBar;
    if (framed) {
        auto* frame = new FrameWidget(around, flags);
        client = new ClientWidget(frame, Qt::Widget, options.background);
        frame->Assemble(client, options.frame == Frame::Border, options.horizontalScrollBar,
                        options.verticalScrollBar);
        outer = frame;
    } else {
        outer = client = new ClientWidget(around, flags, options.background);
    }
    // Qt heeds this only when it is set before the window is shown.
    if (options.modal)
        outer->setWindowModality(Qt::ApplicationModal);
    outer->setWindowTitle(ToQt(options.title));
    // A child without a size starts empty, and without a position at the corner of its parent.
    Size size = options.size.value_or(options.child ? Size() : GetDefaultSize());
    Point position = options.position.value_or(Point());
    Place(*outer, {position.x, position.y, size.width, size.height},
          options.position || options.child);

    Entry& entry = Register(parent, &handler, outer, client);
    entry.child = options.child;
    entry.modal = options.modal;
    entry.tabStop = options.tabStop;
    // Copied, because a handler that destroys the window also frees `entry`.
    WindowId id = entry.id;
    if (Send(entry, {.type = MessageType::Create}) == -1) {
        DestroyWindow(id);
        return {};
    }
    ReportSize(id);
    return Exists(id) ? id : WindowId();
}

// Takes apart in a fixed order: the focus goes first, then owned windows, then the handler gets
// Destroy while its children still exist, then the children go, and at last the entry and the
// widget. False for an unknown window and for one already being destroyed.
bool DestroyWindow(WindowId window) {
    Entry* entry = Find(window);
    if (!entry || entry->destroying)
        return false;
    // From here a second call from one of the handlers is turned away, so `entry` stays valid
    // through all the messages below.
    entry->destroying = true;
    // An open field decides now whether its text counts.
    bool hadFocus = HoldsFocus(*entry->outer);
    if (IsInside(GetFocus(), window))
        ClearFocus();
    // A copy, since each destroyed window takes itself out of the original list. A handler may
    // also have destroyed a later one already, hence the lookup.
    for (WindowId owned : std::vector(entry->below)) {
        if (Entry* below = Find(owned); below && !below->child)
            DestroyWindow(owned);
    }
    // The handler is taken out first, so Destroy is the last message it gets for this window.
    if (MessageHandler* handler = std::exchange(entry->handler, nullptr))
        handler->HandleMessage({.type = MessageType::Destroy, .window = window});
    DestroyChildren(window);

    // The widget outlives the entry for a while, and its timers would go on firing.
    for (auto& timer : entry->timers)
        entry->client->killTimer(timer.first);
    std::erase_if(registry.widgets, [&](auto& known) { return known.second == window.value; });
    QWidget* outer = entry->outer;
    WindowId above = entry->parent;
    // Looked up now, as a handler may have destroyed the parent in the meantime.
    if (Entry* parent = Find(above))
        std::erase(parent->below, window);
    // Frees the entry, which is why the widget and the parent's id were copied above.
    registry.entries.erase(window.value);
    outer->hide();
    // The widget goes later, but its X window must get no more events: Qt would take a move with a
    // held button for a press in it, and keep pointing to it when it has gone.
    if (QWindow* native = outer->windowHandle())
        native->destroy();
    DeleteLater(outer);
    // When a handler or Qt has already given the keys to another widget, they stay there.
    if (hadFocus && (!outer->window()->focusWidget() || HoldsFocus(*outer)))
        TakeFocusOver(above);
    return true;
}

// Destroys owned windows as well, since `below` holds both. It takes the first one anew each time,
// because handlers may add or remove others while the loop runs.
void DestroyChildren(WindowId window) {
    Entry* entry = Find(window);
    while (entry && !entry->below.empty()) {
        WindowId child = entry->below.front();
        // DestroyWindow removes the child from the list only when it does the work. Without this
        // the loop would meet the same child forever.
        if (!DestroyWindow(child))
            std::erase(entry->below, child);  // already on its way
    }
}

bool Exists(WindowId window) {
    return Find(window);
}

// Null as well from the moment a window is sent its Destroy.
MessageHandler* GetHandler(WindowId window) {
    Entry* entry = Find(window);
    return entry ? entry->handler : nullptr;
}

WindowId GetParent(WindowId window) {
    Entry* entry = Find(window);
    return entry && entry->child ? entry->parent : WindowId();
}

// The owner is given as the top-level window around the recorded parent. A dialog created with a
// child window as parent is thus owned by the window that this child lies in.
WindowId GetOwner(WindowId window) {
    Entry* entry = Find(window);
    return entry && !entry->child ? GetRoot(entry->parent) : WindowId();
}

WindowId GetRoot(WindowId window) {
    while (WindowId parent = GetParent(window))
        window = parent;
    return Exists(window) ? window : WindowId();
}

// For a child relative to its parent's client area and without a frame; for a top-level window on
// the screen, with the frame. Move takes the same kind of rectangle.
Rect GetWindowRect(WindowId window) {
    Entry* entry = Find(window);
    if (!entry)
        return {};
    QRect inside = entry->outer->geometry();
    return FromQt(entry->child ? inside : inside + GetFrameMargins(*entry->outer));
}

Size GetClientSize(WindowId window) {
    Entry* entry = Find(window);
    return entry ? Size{entry->client->width(), entry->client->height()} : Size();
}

void Move(WindowId window, Rect place) {
    Entry* entry = Find(window);
    if (!entry)
        return;
    Rect now = GetWindowRect(window);
    // A window that was never positioned stays free for the window manager to place, as long as
    // only its size changes.
    bool hasPosition =
        entry->outer->testAttribute(Qt::WA_Moved) || place.x != now.x || place.y != now.y;
    Place(*entry->outer, ToQt(place), hasPosition);
    // Qt tells hidden widgets only when they are shown.
    ReportSize(window);
}

void SetMinimumClientSize(WindowId window, Size size) {
    Entry* entry = Find(window);
    if (!entry)
        return;
    // The room for what surrounds the client inside the widget. An outer size of 500 by 400 with a
    // client of 484 by 370 leaves 16 by 30, so a minimum of 300 by 200 becomes 316 by 230.
    QSize around = entry->outer->size() - entry->client->size();
    entry->outer->setMinimumSize(std::max(size.width, 0) + around.width(),
                                 std::max(size.height, 0) + around.height());
    Move(window, GetWindowRect(window));  // which has grown when it was smaller
}

Point ToScreen(WindowId window, Point point) {
    Entry* entry = Find(window);
    return entry ? FromQt(entry->client->mapToGlobal(QPoint(point.x, point.y))) : point;
}

Point ToClient(WindowId window, Point point) {
    Entry* entry = Find(window);
    return entry ? FromQt(entry->client->mapFromGlobal(QPoint(point.x, point.y))) : point;
}

void Show(WindowId window, bool visible) {
    Entry* entry = Find(window);
    if (!entry)
        return;
    // Asked before hiding, as Qt takes the focus away from hidden widgets.
    bool hadFocus = HoldsFocus(*entry->outer);
    entry->outer->setVisible(visible);
    if (hadFocus && !visible)
        TakeFocusOver(GetParent(window));
}

void SetShowState(WindowId window, ShowState state) {
    Entry* entry = Find(window);
    if (!entry)
        return;
    Qt::WindowStates now = entry->outer->windowState();
    now.setFlag(Qt::WindowMinimized, false);
    // Full screen remembers what was before, and returns to it.
    if (state != ShowState::FullScreen && !now.testFlag(Qt::WindowFullScreen))
        now.setFlag(Qt::WindowMaximized, state == ShowState::Maximised);
    // A maximised window keeps its flag in full screen. When Normal is asked for next, only the
    // full screen flag goes and the window is maximised again.
    now.setFlag(Qt::WindowFullScreen, state == ShowState::FullScreen);
    entry->outer->setWindowState(now);
}

ShowState GetShowState(WindowId window) {
    // Full screen is tested first, since the maximised flag can be set beneath it.
    Entry* entry = Find(window);
    if (entry && entry->outer->isFullScreen())
        return ShowState::FullScreen;
    return entry && entry->outer->isMaximized() ? ShowState::Maximised : ShowState::Normal;
}

bool IsVisible(WindowId window) {
    Entry* entry = Find(window);
    return entry && entry->outer->isVisible();
}

void Enable(WindowId window, bool enabled) {
    Entry* entry = Find(window);
    if (!entry)
        return;
    bool hadFocus = HoldsFocus(*entry->outer);
    entry->outer->setEnabled(enabled);
    if (hadFocus && !enabled)
        TakeFocusOver(GetParent(window));
}

// False too while a modal window blocks this one. Windows inside the modal one or owned by it stay
// usable, and a modal widget without an entry blocks all of them.
bool IsEnabled(WindowId window) {
    Entry* entry = Find(window);
    if (!entry || !entry->outer->isEnabled())
        return false;
    QWidget* modal = QApplication::activeModalWidget();
    Entry* blocker = modal ? FindByWidget(modal) : nullptr;
    return !modal || (blocker && IsInside(window, blocker->id));
}

void Raise(WindowId window) {
    if (Entry* entry = Find(window))
        entry->outer->raise();
}

void Invalidate(WindowId window) {
    if (Entry* entry = Find(window))
        entry->client->update();
}

std::u32string GetText(WindowId window) {
    Entry* entry = Find(window);
    return entry ? FromQt(GetWidgetText(*entry)) : std::u32string();
}

void SetText(WindowId window, std::u32string_view text) {
    if (Entry* entry = Find(window))
        SetWidgetText(*entry, ToQt(text));
}

void SetIcon(const uint8_t* pixels, Size size) {
    QApplication::setWindowIcon(QPixmap::fromImage(ToQt(pixels, size)));
}

void SetScrollBar(WindowId window, bool horizontal, ScrollBar state) {
    Entry* entry = Find(window);
    auto* frame = entry ? dynamic_cast<FrameWidget*>(entry->outer) : nullptr;
    QScrollBar* bar = !frame ? nullptr : horizontal ? frame->horizontalBar : frame->verticalBar;
    if (!bar)
        return;
    bar->setPageStep(state.page);
    // Qt's maximum is the last position, not the end of the content. A maximum of 99 with a page
    // of 20 gives 0 to 80, where the last page shows 80 to 99. A page that holds everything gives
    // 0, and the bar goes.
    bar->setRange(0, std::max(state.maximum - state.page + 1, 0));
    // After the range, which limits the value.
    bar->setValue(state.position);
    // Equal means that the bar is in the wrong state: needed but hidden, or shown but not needed.
    // isHidden is asked because isVisible is also false while the whole window is hidden.
    if (const bool isNeeded = bar->maximum() > 0; isNeeded == bar->isHidden()) {
        bar->setVisible(isNeeded);
        frame->Arrange();
    }
}

uint32_t GetDpi(WindowId window) {
    Entry* entry = Find(window);
    if (entry)
        return entry->outer->logicalDpiX();
    // Without a window the main screen counts, which Qt knows only after Initialize; when that
    // fails, 96 is assumed.
    return Initialize() ? int(QGuiApplication::primaryScreen()->logicalDotsPerInch()) : 96;
}

Monitor GetNearestMonitor(Point point) {
    QScreen* nearest = nullptr;
    int64_t best = std::numeric_limits<int64_t>::max();
    for (QScreen* screen : QGuiApplication::screens()) {
        QRect area = screen->geometry();
        // The distance to the nearest pixel of the screen, 0 when the point is within. For a
        // screen from 0 to 1919, x = 2000 gives -81. The squares are taken in 64 bits, where
        // distant points do not overflow, and at a tie the first screen stays.
        int64_t x = std::clamp(point.x, area.left(), area.right()) - int64_t(point.x);
        int64_t y = std::clamp(point.y, area.top(), area.bottom()) - int64_t(point.y);
        if (x * x + y * y < best) {
            best = x * x + y * y;
            nearest = screen;
        }
    }
    if (!nearest)
        return {};
    return {FromQt(nearest->geometry()), FromQt(nearest->availableGeometry())};
}

// Gives the client area a native window of its own for a graphics device to draw in. Answers 0 for
// controls, whose client is no ClientWidget.
uint64_t GetNativeSurface(WindowId window) {
    Entry* entry = Find(window);
    auto* client = entry ? dynamic_cast<ClientWidget*>(entry->client) : nullptr;
    if (!client)
        return 0;
    // From now on Qt gets no paint engine for this widget, and the attributes below keep it from
    // clearing the area.
    client->presents = true;
    client->setAttribute(Qt::WA_PaintOnScreen);
    client->setAttribute(Qt::WA_NoSystemBackground);
    client->setAttribute(Qt::WA_OpaquePaintEvent);
    client->setAttribute(Qt::WA_NativeWindow);
    client->setCursor(Qt::ArrowCursor);  // else that of the desktop's frame, until the mouse moves
    // Makes the native window if there is none yet.
    WId surface = client->winId();
    // The graphics device looks for it on a connection of its own.
    WaitForServer();
    return surface;
}

}  // namespace Platform::Windowing
