#include "UI/Dialogs/BusyDialog.h"

#include "Core/Windows/Controls/Static.h"

namespace UI::Dialogs {

namespace {

constexpr int32_t startTimer = 1;
// In milliseconds. A window that is covered may never be painted.
constexpr int32_t delayAfterPaint = 50, longestDelay = 5000;

}  // namespace

void BusyDialog::Show(WindowHandle owner, const Core::Types::String& title,
                      const Core::Types::String& text, const std::function<void()>& mainJob,
                      const std::function<void()>& backgroundJob) {
    (new BusyDialog(text, mainJob, backgroundJob))
        ->ShowModal(owner, title, Core::Windows::WindowFlags::CentreOnParent, 1, 1);
}

bool BusyDialog::OnCreate(Message&) {
    auto* label = Core::Windows::Controls::Static::Create(*this, text);
    if (!label)
        return false;
    layout.Margin = 24;
    layout.AddWindow(*label, label->GetPreferredSize());
    SetContentSizeCallback([this] { return layout.GetMinimumSize(*this); });
    StartTimer(startTimer, longestDelay);
    return true;
}

void BusyDialog::OnSize(Message&, uint16_t width, uint16_t height) {
    layout.Arrange(*this, 0, 0, width, height);
}

void BusyDialog::OnPaint(Message&, Core::Windows::DrawingContext&) {
    if (mainJob)
        StartTimer(startTimer, delayAfterPaint);
}

void BusyDialog::OnTimer(Message&, uint32_t) {
    StopTimer(startTimer);
    if (!mainJob)
        return;
    std::exchange(mainJob, nullptr)();
    worker = std::jthread([this, window = WindowHandle(*this)] {
        backgroundJob();
        window.PostCall([this] { EndModal(); });
    });
}

}  // namespace UI::Dialogs
