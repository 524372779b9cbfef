/*
 * Times the way from starting a process to seeing its picture on the X screen, for the program and
 * for a small reference. The executable passes through several roles: without arguments it hands
 * itself over to WITH_DISPLAY, with "measure" it does the timing, and with a number it takes that
 * as its start time and prints the parts of a startup.
 */
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <string>

#include "Application/Lumivex.h"
#include "Ratio.h"
#include "UI/Windows/Main/PresentationWindow.h"

// Last, for its macros
#include <X11/Xlib.h>
#include <X11/Xutil.h>

namespace {

Display* display = nullptr;

// The steady clock of Linux is common to all processes, so a child can subtract a time that its
// parent has taken.
double Now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch())
        .count();
}

// Colour across the middle of the screen: the desktop and a window without its picture have none.
bool IsPictureShown() {
    constexpr int left = 600, width = 700;
    XImage* image =
        XGetImage(display, DefaultRootWindow(display), left, 500, width, 1, AllPlanes, ZPixmap);
    int coloured = 0;
    for (int x = 0; x < width; ++x) {
        const int pixel = int(XGetPixel(image, x, 0));
        // Grey (200, 200, 200) has a spread of 0 and does not count, while (255, 128, 64) has 191
        // and does.
        const auto [least, most] = std::minmax({pixel >> 16 & 255, pixel >> 8 & 255, pixel & 255});
        coloured += most - least > 32;
    }
    XDestroyImage(image);
    // More than 70 of the 700 pixels must be coloured.
    return coloured > width / 10;
}

pid_t Start(const char* program, const char* argument) {
    pid_t process;
    char* arguments[] = {const_cast<char*>(program), const_cast<char*>(argument), nullptr};
    return posix_spawn(&process, program, nullptr, nullptr, arguments, environ) == 0 ? process : -1;
}

// From the start of the process to its first picture on the screen.
void ShowFirstPicture(const char* program) {
    const pid_t process = Start(program, PROJECT);
    while (!IsPictureShown()) {
        usleep(2000);
        // WNOHANG gives 0 while the process still runs. After a failed Start, process is -1, and
        // without any child waitpid returns -1, which ends up here too.
        if (waitpid(process, nullptr, WNOHANG) != 0)
            std::exit(EXIT_FAILURE);  // it could not start
    }
    kill(process, SIGKILL);
    waitpid(process, nullptr, 0);
    // Otherwise the next call could take this picture for its own.
    while (IsPictureShown())
        usleep(500);
}

// Starts as the program does, and prints which part of the time each step took.
void PrintParts(double start) {
    const char* names[] = {"loading the program", "connecting with the desktop",
                           "texts, settings, connections", "project, graphics device, main window",
                           "first picture"};
    // The first part begins with the parent's time, so it includes the creation of the process.
    double times[6] = {start, Now()};
    Platform::Windowing::Initialize();
    times[2] = Now();
    Application::Startup(nullptr);
    times[3] = Now();
    // The empty U literal turns the adjacent narrow one into UTF-32.
    UI::Windows::PresentationWindow::Create(U"" PROJECT);
    times[4] = Now();
    Application::Lumivex::GetInstance()->PumpMessages();
    times[5] = Now();
    for (int i = 0; i < 5; ++i)
        std::printf("  %-48s %3.0f %%\n", names[i],
                    100 * (times[i + 1] - times[i]) / (times[5] - start));
    // Needed because main leaves through _exit, which does not flush.
    std::fflush(stdout);
}

}  // namespace

int main(int count, char** arguments) {
    if (count > 1 && std::strcmp(arguments[1], "measure") != 0) {
        PrintParts(std::atof(arguments[1]));
        _exit(0);
    }
    // execl returns only if it fails.
    if (count == 1)
        return execl(WITH_DISPLAY, WITH_DISPLAY, arguments[0], "measure", nullptr);
    display = XOpenDisplay(nullptr);
    // Unbuffered, so the lines printed here come out before those of the child started below.
    std::setvbuf(stdout, nullptr, _IONBF, 0);
    ShowFirstPicture(PROGRAM);  // fills the driver's cache of shaders
    const bool fast = PrintRatio(
        "start to the lit demo / to an empty window", 8, [] { ShowFirstPicture(PROGRAM); },
        [] { ShowFirstPicture(REFERENCE); }, 3);
    waitpid(Start(arguments[0], std::to_string(Now()).c_str()), nullptr, 0);
    return fast ? EXIT_SUCCESS : EXIT_FAILURE;
}
