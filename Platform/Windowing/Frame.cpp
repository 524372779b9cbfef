/*
 * Surrounds a client widget with an optional one-pixel border, a menu bar and scroll bars, and
 * turns what the user does to the bars into Scroll messages. Assemble comes first, as Arrange uses
 * the client without a check. Arrange then divides the area from the outside in, and runs again
 * after a resize, a layout request or a change of menu bar.
 */
#include "Platform/Windowing/Frame.h"

#include "Platform/Windowing/Widgets.h"

namespace Platform::Windowing {

void FrameWidget::Assemble(QWidget* widget, bool withBorder, bool horizontal, bool vertical) {
    client = widget;
    border = withBorder;
    if (horizontal)
        horizontalBar = MakeBar(Qt::Horizontal);
    if (vertical)
        verticalBar = MakeBar(Qt::Vertical);
    setFocusProxy(client);
}

QScrollBar* FrameWidget::MakeBar(Qt::Orientation orientation) {
    auto* bar = new QScrollBar(orientation, this);
    connect(bar, &QScrollBar::actionTriggered, this, [this, bar](int action) {
        // The program decides on the position and sets it.
        int position = bar->sliderPosition();
        // Qt copies the slider position to the value once this signal returns, so putting it back
        // keeps the bar still. At value 10 with a step of 1, the message carries 11 while the bar
        // stays at 10.
        bar->setSliderPosition(bar->value());
        Entry* entry = FindByWidget(this);
        if (!entry)
            return;
        Message message{.type = MessageType::Scroll, .value = position};
        switch (action) {
            case QScrollBar::SliderSingleStepAdd:
                message.scroll = ScrollAction::LineDown;
                break;
            case QScrollBar::SliderSingleStepSub:
                message.scroll = ScrollAction::LineUp;
                break;
            case QScrollBar::SliderPageStepAdd:
                message.scroll = ScrollAction::PageDown;
                break;
            case QScrollBar::SliderPageStepSub:
                message.scroll = ScrollAction::PageUp;
                break;
            // Dragging and jumps to either end come here; the position says it all.
            default:
                message.scroll = ScrollAction::Track;
        }
        Send(*entry, message);
    });
    return bar;
}

void FrameWidget::Arrange() {
    QRect area = rect();
    if (border)
        area.adjust(1, 1, -1, -1);
    // Asks whether the bar would show along with the frame, so the layout is also right before the
    // frame is shown.
    if (menuBar && menuBar->isVisibleTo(this)) {
        int height = menuBar->heightForWidth(area.width());
        menuBar->setGeometry(area.left(), area.top(), area.width(), height);
        area.setTop(area.top() + height);
    }
    int thickness = style()->pixelMetric(QStyle::PM_ScrollBarExtent, nullptr, this);
    QRect inner = area;
    if (verticalBar && !verticalBar->isHidden())
        inner.setRight(inner.right() - thickness);
    if (horizontalBar && !horizontalBar->isHidden())
        inner.setBottom(inner.bottom() - thickness);
    // QRect's right edge is its last pixel: an area from 0 to 99 with a thickness of 15 leaves the
    // client 0 to 84 and puts the bar at 85.
    if (verticalBar)
        verticalBar->setGeometry(inner.right() + 1, inner.top(), thickness, inner.height());
    if (horizontalBar)
        horizontalBar->setGeometry(inner.left(), inner.bottom() + 1, inner.width(), thickness);
    // A frame smaller than its bars would give a negative size.
    client->setGeometry(inner.x(), inner.y(), std::max(inner.width(), 0),
                        std::max(inner.height(), 0));
}

void FrameWidget::SetMenuBar(QMenuBar* bar) {
    if (bar == menuBar)
        return;
    if (menuBar) {
        menuBar->hide();
        // Without a parent the old bar is not deleted along with the frame; its owner does that.
        menuBar->setParent(nullptr);
    }
    menuBar = bar;
    if (bar) {
        bar->setParent(this);
        // A change of parent hides a widget, so this must come after it.
        bar->show();
    }
    Arrange();
}

bool FrameWidget::event(QEvent* event) {
    return Deliver(this, event, [this](QEvent* event) {
        bool used = QWidget::event(event);
        if (event->type() == QEvent::Resize || event->type() == QEvent::LayoutRequest)
            Arrange();
        return used;
    });
}

void FrameWidget::paintEvent(QPaintEvent*) {
    if (!border)
        return;
    QPainter painter(this);
    painter.setPen(palette().color(QPalette::Window).darker(140));  // as around fields
    // A one-pixel pen draws one pixel beyond the rectangle's width and height, so both are reduced
    // to keep the right and bottom lines visible.
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}

}  // namespace Platform::Windowing
