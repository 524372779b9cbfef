/*
 * Shows a text while three jobs run in turn: the first on the window's own thread, the other two
 * on a worker. A paint starts them after a short delay, or the long timer does if no paint comes.
 * The worker then posts the call that ends the dialog.
 */
#include "UI/Dialogs/BusyDialog.h"

#include "Core/Windows/Controls/Static.h"

namespace UI::Dialogs {

namespace {

constexpr int32_t startTimer = 1;
// In milliseconds. A window that is covered may never be painted.
constexpr int32_t delayAfterPaint = 50, longestDelay = 5000;

}  // namespace

void BusyDialog::Show(WindowHandle owner, const Core::Types::String& title,
                      const Core::Types::String& text, Jobs jobs) {
    (new BusyDialog(text, std::move(jobs)))
        ->ShowModal(owner, title, Core::Windows::WindowFlags::CentreOnParent, 1, 1);
}

BusyDialog::~BusyDialog() {
    if (!worker.joinable())
        return;
    // If the flag was already set, the worker has reached its last job and is waited for.
    // Otherwise setting it here makes the worker stop after the long job, and it is let go.
    if (isSettled->test_and_set())
        worker.join();
    else
        worker.detach();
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
    if (jobs.onMainThread)
        StartTimer(startTimer, delayAfterPaint);
}

void BusyDialog::OnTimer(Message&, uint32_t) {
    StopTimer(startTimer);
    if (!jobs.onMainThread)
        return;
    // Emptying jobs first keeps a later paint or timer from beginning them twice.
    const Jobs begun = std::exchange(jobs, {});
    begun.onMainThread();
    // The worker has its own copies of the jobs and of the pointer to the flag, since after a
    // detach it goes on without the window.
    worker = std::thread([this, window = WindowHandle(*this), begun, isGivenUp = isSettled] {
        begun.longJob();
        if (isGivenUp->test_and_set())
            return;
        begun.lastJob();
        window.PostCall([this] { EndModal(); });
    });
}

}  // namespace UI::Dialogs
