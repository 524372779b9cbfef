#include "Platform/Windowing/Menu.h"

#include "Platform/Windowing/Frame.h"
#include "Platform/Windowing/Input.h"
#include "Platform/Windowing/Queue.h"
#include "Platform/Windowing/Widgets.h"

namespace Platform::Windowing {
namespace {

// While it is used with keys it borrows the keyboard from the window that has the focus, which is
// not told.
class MenuBar : public QMenuBar {
protected:
    void keyPressEvent(QKeyEvent* event) override {
        QMenuBar::keyPressEvent(event);
        if (!event->isAccepted() && LeaveMenuBar())
            QCoreApplication::sendEvent(QApplication::focusWidget(), event);
    }

    void focusOutEvent(QFocusEvent* event) override {
        QMenuBar::focusOutEvent(event);
        Entry* lender = Find(GetFocus());
        if (!lender || event->reason() != Qt::ActiveWindowFocusReason)
            return;
        // Another window is active now: that is news, and the way back does not lead to the menus.
        QWidget* widget = lender->GetFocusWidget();
        widget->setFocus();
        QCoreApplication::sendEvent(widget, event);
    }
};

class PopupMenu : public QMenu {
public:
    using QMenu::QMenu;

protected:
    void keyPressEvent(QKeyEvent* event) override {
        if (isVisible())
            return QMenu::keyPressEvent(event);
        // Sent here by the server before the key that has closed the menu was handled.
        if (Entry* focused = Find(GetFocus()))
            QCoreApplication::sendEvent(focused->GetFocusWidget(), event);
    }
};

}  // namespace

struct Menu::Native {
    explicit Native(QWidget* widget) : widget(widget) {}

    QWidget* widget;  // a QMenuBar or QMenu
    WindowId window;  // that shows the menu bar
    std::vector<std::unique_ptr<Menu>> subMenus;
};

Menu::Menu(Kind kind) {
    Initialize();  // a menu bar may be made before its window
    if (kind == Kind::Popup) {
        native = std::make_unique<Native>(new PopupMenu);
        return;
    }
    auto* bar = new MenuBar;
    bar->setNativeMenuBar(false);
    native = std::make_unique<Native>(bar);
    QObject::connect(bar, &QMenuBar::triggered, bar, [this](QAction* action) {
        action->setChecked(action->isCheckable());  // the program decides on the mark
        // After the menu has closed, unless the item goes before.
        Post(native->window, [window = native->window, chosen = QPointer(action)] {
            Entry* entry = Find(window);
            if (entry && chosen && chosen->isEnabled()) {
                Send(*entry,
                     {.type = MessageType::MenuChoice, .item = chosen->data().value<void*>()});
            }
        });
    });
}

Menu::Menu(std::unique_ptr<Native> native) : native(std::move(native)) {}

Menu::~Menu() {
    native->subMenus.clear();
    delete native->widget;
}

void Menu::AppendItem(std::u32string_view text, bool enabled, bool checked, void* item) {
    auto* action = new QAction(ToPlainLabel(ToQt(text)), native->widget);
    action->setData(QVariant::fromValue(item));
    native->widget->addAction(action);
    SetState(GetCount() - 1, enabled, checked);
}

void Menu::AppendSeparator() {
    auto* action = new QAction(native->widget);
    action->setSeparator(true);
    native->widget->addAction(action);
}

Menu& Menu::AppendSubMenu(std::u32string_view title) {
    auto* menu = new PopupMenu(ToPlainLabel(ToQt(title)), native->widget);
    native->widget->addAction(menu->menuAction());
    if (qobject_cast<QMenuBar*>(native->widget)) {
        // Qt stays in the menu bar after Escape.
        QObject::connect(menu, &QMenu::aboutToHide, native->widget,
                         [this] { Post(native->window, LeaveMenuBar); });
    }
    native->subMenus.emplace_back(new Menu(std::make_unique<Native>(menu)));
    return *native->subMenus.back();
}

int32_t Menu::GetCount() const {
    return int32_t(native->widget->actions().size());
}

void* Menu::GetItem(int32_t position) const {
    return native->widget->actions().value(position)->data().value<void*>();
}

void Menu::SetState(int32_t position, bool enabled, bool checked) {
    QAction* action = native->widget->actions().value(position);
    action->setEnabled(enabled);
    action->setCheckable(checked);
    action->setChecked(checked);
}

void Menu::RemoveItem(int32_t position) {
    delete native->widget->actions().value(position);
}

void* Menu::Track(WindowId owner, Point point) {
    auto* menu = qobject_cast<QMenu*>(native->widget);
    if (!menu || menu->isEmpty() || !Exists(owner))
        return nullptr;
    void* chosen = nullptr;
    auto connection = QObject::connect(menu, &QMenu::triggered, menu, [&](QAction* action) {
        chosen = action->data().value<void*>();
    });
    menu->popup({point.x, point.y});
    RunNested([&] { return !menu->isVisible(); });
    menu->hide();
    QObject::disconnect(connection);
    return chosen;
}

void SetMenuBar(WindowId window, Menu* menu) {
    Entry* entry = Find(window);
    auto* frame = entry ? dynamic_cast<FrameWidget*>(entry->outer) : nullptr;
    if (!frame)
        return;
    frame->SetMenuBar(menu ? qobject_cast<QMenuBar*>(menu->native->widget) : nullptr);
    if (menu)
        menu->native->window = window;
    ReportSize(window);
}

}  // namespace Platform::Windowing
