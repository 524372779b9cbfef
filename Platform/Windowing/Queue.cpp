#include "Platform/Windowing/Queue.h"

#include <condition_variable>
#include <deque>
#include <mutex>

#include "Platform/Windowing/Widgets.h"

namespace Platform::Windowing {
namespace {

struct Posted {
    WindowId window;
    std::function<void()> call;  // empty for an end: of this window, or with none of the program
};

struct Request {
    WindowId window;
    std::function<void()>* call;
    bool done = false;
    bool result = false;
};

std::mutex lock;  // of what follows
std::condition_variable answered;
std::deque<Posted> posted;
std::deque<Request*> requests;
QObject* waker = nullptr;  // while the queue is open
bool waking = false;

// Of the windows' thread.
int depth = 0;                             // of Pump and RunNested
int64_t loops = 0;                         // how often either has begun
WindowId modal;                            // only its windows get posted calls; none for all
const bool* modalEnded = nullptr;          // of the run of that window
std::vector<QPointer<QWidget>> destroyed;  // by windows that may still be on the stack

void AnswerRequests() {
    std::unique_lock guard(lock);
    while (!requests.empty()) {
        Request* request = requests.front();
        requests.pop_front();
        guard.unlock();
        request->result = Exists(request->window);
        if (request->result)
            (*request->call)();
        guard.lock();
        request->done = true;
        answered.notify_all();
    }
}

// The next call whose turn it is, or the next end. Under the lock.
std::deque<Posted>::iterator FindNext() {
    return std::find_if(posted.begin(), posted.end(), [](const Posted& item) {
        return !item.call || !modal || !Exists(item.window) || IsInside(item.window, modal);
    });
}

// False when an end waits, which is the main loop's alone: all others stop for it.
bool RunPosted() {
    for (;;) {
        AnswerRequests();
        std::unique_lock guard(lock);
        auto next = FindNext();
        if (IsModalEnded() || next == posted.end())
            return true;
        if (!next->call)
            return false;
        Posted item = std::move(*next);
        posted.erase(next);
        guard.unlock();
        if (Exists(item.window))
            item.call();
    }
}

// Qt has loops of its own for what a file dialog asks and for its menus.
void GiveUpQuestions() {
    for (int tries = 0; tries < 100; ++tries) {  // as one may refuse
        if (QWidget* popup = QApplication::activePopupWidget())
            popup->close();
    }
    if (auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget()))
        dialog->reject();
}

class Waker : public QObject {
public:
    // A key or click meets what the one before it has left behind, also when both waited for a slow
    // frame: the focus has moved on, and actions follow it. Where a dialog has come and gone first,
    // it was not meant for what is there now.
    bool eventFilter(QObject* receiver, QEvent* event) override {
        if (!receiver->isWindowType() ||
            (event->type() != QEvent::KeyPress && event->type() != QEvent::MouseButtonPress))
            return false;
        const int64_t before = loops;
        RunPosted();
        return loops != before;
    }

protected:
    // Reached also while Qt runs a loop of its own, as for the question in a file dialog.
    bool event(QEvent* event) override {
        if (event->type() != QEvent::User)
            return QObject::event(event);
        {
            std::lock_guard guard(lock);
            waking = false;
        }
        if (!RunPosted())
            GiveUpQuestions();
        return true;
    }
};

void Wake() {
    if (waker && !std::exchange(waking, true))
        QCoreApplication::postEvent(waker, new QEvent(QEvent::User));
}

struct Depth {
    Depth() {
        ++depth;
        ++loops;
    }
    ~Depth() { --depth; }
};

// False when an end waits.
bool HandleWaiting() {
    Depth inside;
    for (;;) {
        if (!RunPosted())
            return false;
        // What a handler posts through Qt, as a repaint, waits for the next call.
        for (int round = 0; round < 10 && !IsModalEnded(); ++round) {
            if (!QAbstractEventDispatcher::instance()->processEvents(QEventLoop::AllEvents))
                break;
        }
        std::lock_guard guard(lock);
        if (IsModalEnded() || (requests.empty() && FindNext() == posted.end()))
            return true;
    }
}

// The window that is to close, none for the whole program.
WindowId TakeEnd() {
    std::lock_guard guard(lock);
    auto end =
        std::find_if(posted.begin(), posted.end(), [](const Posted& item) { return !item.call; });
    WindowId window = end->window;
    posted.erase(end);
    return window;
}

}  // namespace

bool IsModalEnded() {
    return modalEnded && *modalEnded;
}

void DeleteLater(QWidget* widget) {
    destroyed.push_back(widget);
}

void DeleteDestroyed() {
    for (const QPointer<QWidget>& widget : std::exchange(destroyed, {}))
        delete widget;
    // Qt's own menus; its loop, which would do this, never runs.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

void OpenQueue() {
    std::lock_guard guard(lock);
    waker = new Waker;
    qApp->installEventFilter(waker);
}

void CloseQueue() {
    std::deque<Posted> dropped;  // goes after the lock, as what the calls hold may post again
    std::lock_guard guard(lock);
    delete std::exchange(waker, nullptr);
    waking = false;
    dropped.swap(posted);
    for (Request* request : requests)
        request->done = true;
    requests.clear();
    answered.notify_all();
}

void Post(WindowId window, std::function<void()> call) {
    std::lock_guard guard(lock);
    if (!waker || !window || !call)
        return;
    posted.push_back({window, std::move(call)});
    Wake();
}

bool Send(WindowId window, std::function<void()> call) {
    {
        std::unique_lock guard(lock);
        if (!waker)
            return false;
        if (QThread::currentThread() != waker->thread()) {
            Request request{window, &call};
            requests.push_back(&request);
            Wake();
            answered.wait(guard, [&] { return request.done; });
            return request.result;
        }
    }
    if (!Exists(window))
        return false;
    call();
    return true;
}

void PostQuit() {
    std::lock_guard guard(lock);
    posted.push_back({});
    Wake();
}

void PostClose(WindowId window) {
    std::lock_guard guard(lock);
    posted.push_back({window, {}});
    Wake();
}

bool Pump() {
    bool going = true;
    while (going && !HandleWaiting()) {
        WindowId closing = TakeEnd();
        going = bool(closing);
        Depth inside;
        CloseAsUser(closing);
    }
    if (depth == 0)
        DeleteDestroyed();
    return going;
}

bool PumpModal(WindowId window, const bool& ended) {
    WindowId outerModal = std::exchange(modal, window);
    const bool* outerEnded = std::exchange(modalEnded, &ended);
    bool going = HandleWaiting();
    modal = outerModal;
    modalEnded = outerEnded;
    return going;
}

void RunNested(const std::function<bool()>& isDone) {
    Depth inside;
    WindowId outerModal = std::exchange(modal, WindowId());
    const bool* outerEnded = std::exchange(modalEnded, nullptr);
    while (!isDone() && RunPosted() && !isDone())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    modal = outerModal;
    modalEnded = outerEnded;
}

}  // namespace Platform::Windowing
