/*
 * Creates the controls as Qt widgets and gives the program access to them by WindowId.
 * CreateControl makes a widget, registers it and connects its signals; from then on user actions
 * become messages, to the parent or, for edited text, to the control's own handler. The functions
 * after it look the control up at each call, and do nothing or return a neutral value when it is
 * gone or of another kind. Where Qt would report the program's own change like one by the user,
 * signals are mostly blocked.
 */
#include "Platform/Windowing/Controls.h"

#include "Platform/Windowing/Queue.h"
#include "Platform/Windowing/RowView.h"
#include "Platform/Windowing/Widgets.h"

namespace Platform::Windowing {
namespace {

// Both ends are looked up by id, so a message from a control that is gone, or whose parent is
// gone, is dropped.
void SendToParent(WindowId control, Message message) {
    if (Entry* entry = Find(control)) {
        message.source = control;
        if (Entry* parent = Find(entry->parent))
            Send(*parent, message);
    }
}

void SendNotice(WindowId control, Notice notice) {
    SendToParent(control, {.type = MessageType::Notice, .notice = notice});
}

class Button : public Control<QPushButton> {
public:
    Button(QWidget* parent, bool enterPresses) : Control(parent) {
        // Otherwise a push button in a dialog becomes the default one as soon as it has the focus.
        setAutoDefault(false);
        if (!enterPresses)
            return;
        setDefault(true);
        // Whether the default frame shows depends on the focus elsewhere, so each move of the
        // focus repaints the button.
        connect(qApp, &QApplication::focusChanged, this, [this] { update(); });
    }

protected:
    // Enter presses another button as long as that has the focus.
    void initStyleOption(QStyleOptionButton* option) const override {
        QPushButton::initStyleOption(option);
        // The window remembers its focus widget while it is inactive, so the frame does not jump
        // when the user switches windows. Only the drawing changes here.
        if (!hasFocus() && qobject_cast<QPushButton*>(window()->focusWidget()))
            option->features &= ~QStyleOptionButton::DefaultButton;
    }
};

// Tells the parent of choices in two ways. With an open list it sends ListOpened, then ListClosed
// whose value says whether an item was chosen; without one, as with the arrow keys, it sends
// SelectionChanged at once.
class ComboBox : public Control<QComboBox> {
public:
    explicit ComboBox(QWidget* parent) : Control(parent) {
        setFocusPolicy(Qt::StrongFocus);  // the wheel does not bring it, and so passes by
        connect(this, &QComboBox::activated, this, [this] {
            // The choice from an open list is told when it has closed.
            chosen = true;
            if (!open && !closing)
                SendNotice(id, Notice::SelectionChanged);
        });
    }

    void showPopup() override {
        if (count() == 0)
            return;  // Qt shows no empty list
        open = true;
        // A choice made earlier by key has set this too and would be told again when the list
        // closes.
        chosen = false;
        // The handler may fill the list now, or destroy the control, after which nothing more may
        // be done here.
        SendNotice(id, Notice::ListOpened);
        if (!Exists(id))
            return;
        // The list has a window of its own, whose Hide event is the one sign common to all ways of
        // closing. Installing the filter again does not double it.
        view()->window()->installEventFilter(this);
        QComboBox::showPopup();
    }
    // During a click the release still comes, and must not choose what lies under the cursor.
    void Open() {
        if (!QGuiApplication::mouseButtons().testFlag(Qt::LeftButton))
            return showPopup();
        QPoint centre = rect().center();
        // A press made up at the centre of the box lets QComboBox open the list as for a real
        // click, which leads to showPopup as well.
        QMouseEvent press(QEvent::MouseButtonPress, centre, mapToGlobal(centre), Qt::LeftButton,
                          Qt::LeftButton, Qt::NoModifier);
        mousePressEvent(&press);
    }

    WindowId id;

protected:
    // The list may close without hidePopup, as at Esc. Qt takes over a choice afterwards.
    bool eventFilter(QObject* watched, QEvent* event) override {
        // The exchange lets one opening give one ListClosed, even if the window is hidden again.
        if (event->type() == QEvent::Hide && std::exchange(open, false)) {
            closing = true;
            // Posted, not sent: the signal for a chosen item comes after the Hide event, and sets
            // chosen before this runs.
            Post(id, [this] {
                closing = false;
                SendToParent(
                    id,
                    {.type = MessageType::Notice, .value = chosen, .notice = Notice::ListClosed});
            });
        }
        return Control::eventFilter(watched, event);
    }

private:
    // True from showPopup until the list hides.
    bool open = false;
    // True from then until the posted notice runs; keeps a late choice from being sent as
    // SelectionChanged as well.
    bool closing = false;
    bool chosen = false;
};

class Slider : public Control<QSlider> {
public:
    explicit Slider(QWidget* parent) : Control(Qt::Horizontal, parent) {
        setRange(0, 100);
        // End comes when the user lets go of the handle. A change by key or wheel sends Track
        // alone.
        connect(this, &QSlider::valueChanged, this, [this] { Tell(ScrollAction::Track); });
        connect(this, &QSlider::sliderReleased, this, [this] { Tell(ScrollAction::End); });
    }
    // The pixels that the handle can move: a groove of 200 and a handle of 12 give 188. Never
    // negative, even before the control has a size.
    int GetTravel() const {
        QStyleOptionSlider option;
        initStyleOption(&option);
        auto width = [&](QStyle::SubControl part) {
            return style()->subControlRect(QStyle::CC_Slider, &option, part, this).width();
        };
        return std::max(width(QStyle::SC_SliderGroove) - width(QStyle::SC_SliderHandle), 0);
    }

    // Set by ConnectSignals once the control is registered.
    WindowId id;

private:
    void Tell(ScrollAction action) {
        SendToParent(id, {.type = MessageType::Scroll, .value = value(), .scroll = action});
    }
};

class Browser : public ScrollingControl<QTextBrowser> {
public:
    explicit Browser(QWidget* parent) : ScrollingControl(parent) {
        // Otherwise a clicked link would make the browser go to its target by itself.
        setOpenLinks(false);
        // A tenth of an inch: 9 pixels at 96 dpi.
        document()->setDocumentMargin(logicalDpiX() / 10);
    }
    // A page reaches neither files nor the network.
    QVariant loadResource(int, const QUrl&) override { return {}; }
};

// Goes to the field's own handler, while notices, commands and scrolling go to the parent.
void TellEdited(WindowId field) {
    if (Entry* entry = Find(field))
        Send(*entry, {.type = MessageType::TextEdited});
}

// Null for an unknown id and for a control of another kind alike. It has to be dynamic_cast, since
// classes such as ComboBox have no Q_OBJECT, which qobject_cast needs.
template <typename Widget>
Widget* Get(WindowId control) {
    Entry* entry = Find(control);
    return entry ? dynamic_cast<Widget*>(entry->outer) : nullptr;
}

QWidget* MakeWidget(const ControlOptions& options, QWidget* around) {
    switch (options.kind) {
        case ControlKind::Label: {
            auto* label = new Control<QLabel>(around);
            // Else Qt guesses from the text whether it is HTML.
            label->setTextFormat(Qt::PlainText);
            label->setWordWrap(true);
            // Clicks on a label reach the widget below it.
            label->setAttribute(Qt::WA_TransparentForMouseEvents);
            label->setAlignment(Qt::AlignTop |
                                (options.alignment == Alignment::Left    ? Qt::AlignLeft
                                 : options.alignment == Alignment::Right ? Qt::AlignRight
                                                                         : Qt::AlignHCenter));
            return label;
        }
        case ControlKind::Button:
            // Command 1 marks the button that Enter presses.
            return new Button(around, options.command == 1);
        case ControlKind::CheckBox:
            return new Control<QCheckBox>(around);
        case ControlKind::Edit: {
            auto* edit = new Control<QLineEdit>(around);
            edit->setFrame(options.sunken);
            if (options.sunken)
                edit->setTextMargins(2, 0, 2, 1);  // on one line with a label beside it
            edit->setReadOnly(options.readOnly);
            return edit;
        }
        case ControlKind::TextEdit: {
            auto* edit = new ScrollingControl<QPlainTextEdit>(around);
            edit->setReadOnly(options.readOnly);
            return edit;
        }
        case ControlKind::Browser:
            return new Browser(around);
        case ControlKind::ComboBox:
            return new ComboBox(around);
        case ControlKind::Slider:
            return new Slider(around);
        case ControlKind::TabBar: {
            auto* tabs = new Control<QTabBar>(around);
            tabs->setExpanding(false);
            tabs->setDrawBase(false);
            return tabs;
        }
        case ControlKind::RowView:
        case ControlKind::RowList:
            return new RowView(around, options.kind == ControlKind::RowList);
        case ControlKind::StatusBar:
            return new Control<QStatusBar>(around);
    }
    return nullptr;
}

// From now on the program hears what the user does with the control.
void ConnectSignals(QWidget* widget, WindowId id, int32_t command) {
    // The classes of our own only take the id here, as they connect their signals themselves. The
    // others are told apart by their Qt base, so push buttons and check boxes share one branch.
    if (auto* comboBox = dynamic_cast<ComboBox*>(widget)) {
        comboBox->id = id;
    } else if (auto* slider = dynamic_cast<Slider*>(widget)) {
        slider->id = id;
    } else if (auto* rows = dynamic_cast<RowView*>(widget)) {
        rows->id = id;
    } else if (auto* edit = qobject_cast<QLineEdit*>(widget)) {
        QObject::connect(edit, &QLineEdit::textEdited, edit, [id] { TellEdited(id); });
    } else if (auto* text = qobject_cast<QPlainTextEdit*>(widget)) {
        // Unlike textEdited above, this signal also follows changes by the program, so
        // SetWidgetText has to block it.
        QObject::connect(text, &QPlainTextEdit::textChanged, text, [id] { TellEdited(id); });
    } else if (auto* button = qobject_cast<QAbstractButton*>(widget)) {
        // The id and the command are captured by value, and the connection ends with the button.
        QObject::connect(button, &QAbstractButton::clicked, button, [id, command] {
            SendToParent(id, {.type = MessageType::Command, .value = command});
        });
    } else if (auto* tabs = qobject_cast<QTabBar*>(widget)) {
        QObject::connect(tabs, &QTabBar::currentChanged, tabs,
                         [id] { SendNotice(id, Notice::SelectionChanged); });
    }
}

}  // namespace

// Returns an empty id when the parent does not exist. The control is shown at once, but without a
// size until the caller places it.
WindowId CreateControl(const ControlOptions& options, WindowId parent, MessageHandler* handler) {
    Entry* above = Find(parent);
    if (!above)
        return {};
    QWidget* outer = MakeWidget(options, above->client);
    QWidget* client = outer;
    // In a scroll area the content lies in the viewport, so that is the client; frame, font and
    // size belong to the outer widget.
    if (auto* area = qobject_cast<QAbstractScrollArea*>(outer)) {
        area->setFrameShape(options.sunken ? QFrame::StyledPanel : QFrame::NoFrame);
        client = area->viewport();
    }
    Entry& entry = Register(parent, handler, outer, client);
    WindowId id = entry.id;
    entry.child = true;
    entry.control = options.kind;
    entry.tabStop = options.tabStop;
    entry.command = options.command;
    ConnectSignals(outer, id, options.command);
    outer->setFont(ToQt(options.font));
    SetWidgetText(entry, ToQt(options.text));
    outer->resize(0, 0);
    outer->show();
    return id;
}

QString GetWidgetText(const Entry& entry) {
    if (auto* label = qobject_cast<QLabel*>(entry.outer))
        return label->text();
    // In a Qt button "&" marks a shortcut letter and "&&" is a plain one, so "Save && close" is
    // returned as "Save & close".
    if (auto* button = qobject_cast<QAbstractButton*>(entry.outer))
        return button->text().replace("&&", "&");
    if (auto* edit = qobject_cast<QLineEdit*>(entry.outer))
        return edit->text();
    if (auto* edit = qobject_cast<QPlainTextEdit*>(entry.outer))
        return edit->toPlainText();
    if (auto* browser = qobject_cast<QTextBrowser*>(entry.outer))
        return browser->toPlainText();
    if (auto* bar = qobject_cast<QStatusBar*>(entry.outer))
        return bar->currentMessage();
    return entry.outer->windowTitle();
}

// Text is taken literally except by a Browser, which reads it as HTML; GetWidgetText returns its
// plain text, not the markup.
void SetWidgetText(const Entry& entry, const QString& text) {
    if (auto* label = qobject_cast<QLabel*>(entry.outer))
        label->setText(text);
    else if (auto* button = qobject_cast<QAbstractButton*>(entry.outer))
        button->setText(ToPlainLabel(text));
    else if (auto* edit = qobject_cast<QLineEdit*>(entry.outer))
        edit->setText(text);
    else if (auto* edit = qobject_cast<QPlainTextEdit*>(entry.outer)) {
        // Blocks the signals of the widget only. Those of its document still arrive, so the view
        // follows the new text.
        QSignalBlocker quiet(edit);
        edit->setPlainText(text);
    } else if (auto* browser = qobject_cast<QTextBrowser*>(entry.outer))
        browser->setHtml(text);
    else if (auto* bar = qobject_cast<QStatusBar*>(entry.outer))
        bar->showMessage(text);
    else
        entry.outer->setWindowTitle(text);
}

void SetFont(WindowId control, Font font) {
    if (Entry* entry = Find(control))
        entry->outer->setFont(ToQt(font));
}

// Starts from the application's palette, so each call replaces the colours of the one before, and
// a missing background brings back the usual one. Fields draw with Text on Base, the other
// controls with WindowText on Window.
void SetColours(WindowId control, Colour text, std::optional<Colour> background) {
    Entry* entry = Find(control);
    if (!entry)
        return;
    QPalette palette = QApplication::palette();
    bool field = entry->control == ControlKind::Edit || entry->control == ControlKind::TextEdit;
    // Disabled ones stay grey.
    for (QPalette::ColorGroup group : {QPalette::Active, QPalette::Inactive})
        palette.setColor(group, field ? QPalette::Text : QPalette::WindowText,
                         QColor::fromRgb(text));
    if (background)
        palette.setColor(field ? QPalette::Base : QPalette::Window, QColor::fromRgb(*background));
    entry->outer->setPalette(palette);
    // Fields paint their Base themselves. Other widgets let the parent show through unless they
    // are told to fill.
    if (!field)
        entry->outer->setAutoFillBackground(background.has_value());
}

Size GetIdealSize(WindowId control) {
    Entry* entry = Find(control);
    if (!entry)
        return {};
    QSize size = entry->outer->sizeHint();
    return {size.width(), size.height()};
}

void SetButtonImage(WindowId control, const uint8_t* pixels, Size size) {
    if (auto* button = Get<QAbstractButton>(control)) {
        button->setIcon(QPixmap::fromImage(ToQt(pixels, size)));
        // Without this Qt would shrink a larger picture to the icon size of the style.
        button->setIconSize({size.width, size.height});
    }
}

bool IsChecked(WindowId checkBox) {
    auto* button = Get<QAbstractButton>(checkBox);
    return button && button->isChecked();
}

void SetChecked(WindowId checkBox, bool checked) {
    if (auto* button = Get<QAbstractButton>(checkBox))
        button->setChecked(checked);
}

// A negative end means the end of the text, so 0 and -1 select all. Positions count UTF-16 units,
// as Qt's strings do.
void SelectText(WindowId field, int32_t start, int32_t end) {
    if (auto* edit = Get<QLineEdit>(field)) {
        int last = end < 0 ? int(edit->text().size()) : end;
        // QLineEdit takes a length, not an end: 2 to 5 becomes 3 from 2.
        edit->setSelection(start, last - start);
    } else if (auto* edit = Get<QPlainTextEdit>(field)) {
        // The count includes the closing paragraph mark: "abc" has 4, so the last position is 3.
        int last = end < 0 ? edit->document()->characterCount() - 1 : end;
        QTextCursor cursor = edit->textCursor();
        cursor.setPosition(start);
        cursor.setPosition(last, QTextCursor::KeepAnchor);
        edit->setTextCursor(cursor);
    }
}

int32_t InsertItem(WindowId control, int32_t index, std::u32string_view text) {
    auto* comboBox = Get<ComboBox>(control);
    if (!comboBox)
        return -1;
    bool empty = comboBox->count() == 0;
    // A negative index appends, and one too large is cut to the end: with two items, -1 and 9 both
    // give 2. The caller gets the index that was used.
    index = index < 0 ? comboBox->count() : std::min(index, comboBox->count());
    comboBox->insertItem(index, ToQt(text));
    if (empty)
        comboBox->setCurrentIndex(-1);  // Qt chooses the first item by itself
    return index;
}

// -1 when nothing is selected, too.
int32_t GetSelectedItem(WindowId control) {
    auto* comboBox = Get<ComboBox>(control);
    return comboBox ? comboBox->currentIndex() : -1;
}

// No notice follows, since the activated signal comes from the user's choices alone.
void SelectItem(WindowId control, int32_t index) {
    if (auto* comboBox = Get<ComboBox>(control))
        comboBox->setCurrentIndex(index);
}

void SetListWidth(WindowId control, int32_t width) {
    if (auto* comboBox = Get<ComboBox>(control))
        comboBox->view()->setMinimumWidth(width);
}

void OpenList(WindowId control) {
    if (auto* comboBox = Get<ComboBox>(control))
        comboBox->Open();
}

void SetSliderRange(WindowId control, int32_t maximum, bool ticks) {
    if (auto* slider = Get<Slider>(control)) {
        // A smaller range can pull the value down, which would be sent as if the user had
        // scrolled.
        QSignalBlocker quiet(slider);
        slider->setRange(0, std::max(maximum, 0));
        // With ticks a page is one step, otherwise a tenth of the range but at least 1: 250 gives
        // 25, and 5 gives 1.
        slider->setPageStep(ticks ? 1 : std::max(maximum / 10, 1));
        slider->setTickPosition(ticks ? QSlider::TicksBelow : QSlider::NoTicks);
        slider->setTickInterval(1);
    }
}

int32_t GetSliderRange(WindowId control) {
    auto* slider = Get<Slider>(control);
    return slider ? slider->maximum() : 0;
}

int32_t GetSliderTravel(WindowId control) {
    auto* slider = Get<Slider>(control);
    return slider ? slider->GetTravel() : 0;
}

void SetSliderPosition(WindowId control, int32_t position) {
    if (auto* slider = Get<Slider>(control)) {
        // The program's own move must not come back to it as Track.
        QSignalBlocker quiet(slider);
        slider->setValue(position);
        slider->update();
    }
}

bool AddTab(WindowId control, std::u32string_view title) {
    auto* tabs = Get<QTabBar>(control);
    if (!tabs)
        return false;
    // Qt selects the first tab added by itself, which would send SelectionChanged.
    QSignalBlocker quiet(tabs);
    tabs->addTab(ToPlainLabel(ToQt(title)));
    return true;
}

int32_t GetSelectedTab(WindowId control) {
    auto* tabs = Get<QTabBar>(control);
    return tabs ? tabs->currentIndex() : -1;
}

// Signals are not blocked here: a change of tab sends SelectionChanged, as a click does.
void SelectTab(WindowId control, int32_t index) {
    if (auto* tabs = Get<QTabBar>(control))
        tabs->setCurrentIndex(index);
}

int32_t GetTabHeight(WindowId control) {
    auto* tabs = Get<QTabBar>(control);
    // The height that the tabs ask for, which is known even while the control has no size.
    return tabs ? tabs->sizeHint().height() : 0;
}

}  // namespace Platform::Windowing
