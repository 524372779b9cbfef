#pragma once

#include <QtWidgets>

#include "Platform/Windowing/Types.h"

namespace Platform::Windowing {

// What lies around a client area: a thin border, a menu bar, scroll bars.
class FrameWidget : public QWidget {
public:
    using QWidget::QWidget;
    ~FrameWidget() override { SetMenuBar(nullptr); }

    void Assemble(QWidget* client, bool border, bool horizontal, bool vertical);
    void Arrange();
    void SetMenuBar(QMenuBar* bar);  // null for none; not owned

    QScrollBar* horizontalBar = nullptr;
    QScrollBar* verticalBar = nullptr;

protected:
    bool event(QEvent* event) override;
    bool focusNextPrevChild(bool) override { return false; }
    void paintEvent(QPaintEvent*) override;

private:
    QScrollBar* MakeBar(Qt::Orientation orientation);

    QWidget* client = nullptr;
    QPointer<QMenuBar> menuBar;
    bool border = false;
};

}  // namespace Platform::Windowing
