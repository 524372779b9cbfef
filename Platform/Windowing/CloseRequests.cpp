#include <sys/eventfd.h>
#include <xcb/xcb.h>

#include <csignal>

#include "Platform/Windowing/Queue.h"
#include "Platform/Windowing/Widgets.h"

// Last, because it defines common words as macros.
#include <X11/Xlib.h>
#undef None

namespace Platform::Windowing {
namespace {

void CloseMainWindows() {
    bool found = false;
    for (WindowId window : GetWindows()) {
        if (IsMainWindow(window)) {
            PostClose(window);
            found = true;
        }
    }
    if (!found)
        PostQuit();  // at the start, when all there is may be a question
}

// Left alone, Qt drops a request to close a window that waits behind a dialog, and answers the end
// of the session by closing the dialog alone.
class CloseRequests : public QObject, public QAbstractNativeEventFilter {
public:
    using QObject::QObject;

    bool eventFilter(QObject* receiver, QEvent* event) override {
        if (receiver != qApp || event->type() != QEvent::Quit)
            return false;
        CloseMainWindows();
        return true;
    }

    bool nativeEventFilter(const QByteArray&, void* native, qintptr*) override {
        auto* request = static_cast<const xcb_client_message_event_t*>(native);
        if ((request->response_type & 0x7F) != XCB_CLIENT_MESSAGE || request->type != protocols ||
            request->data.data32[0] != deleteWindow)
            return false;
        Entry* entry = FindByWidget(QWidget::find(request->window));
        if (!entry || !IsMainWindow(entry->id))
            return false;
        PostClose(entry->id);
        return true;
    }

private:
    static Atom Find(const char* name) {
        auto* application = qApp->nativeInterface<QNativeInterface::QX11Application>();
        return XInternAtom(application->display(), name, False);
    }

    const Atom protocols = Find("WM_PROTOCOLS");
    const Atom deleteWindow = Find("WM_DELETE_WINDOW");
};

int signalled = -1;

void HandleSignal(int) {
    const int error = errno;
    eventfd_write(signalled, 1);
    errno = error;
}

}  // namespace

void WatchCloseRequests() {
    auto* requests = new CloseRequests(qApp);
    qApp->installEventFilter(requests);
    qApp->installNativeEventFilter(requests);

    signalled = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    auto* notifier = new QSocketNotifier(signalled, QSocketNotifier::Read, qApp);
    QObject::connect(notifier, &QSocketNotifier::activated, notifier, [] {
        eventfd_t count;
        eventfd_read(signalled, &count);
        CloseMainWindows();
    });
    for (int signal : {SIGTERM, SIGINT, SIGHUP}) {
        if (std::signal(signal, HandleSignal) == SIG_IGN)
            std::signal(signal, SIG_IGN);  // as for a program in the background
    }
}

}  // namespace Platform::Windowing
