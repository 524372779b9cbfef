/*
 * Starts the application, opens its window on the project of the command line and pumps messages
 * at a fixed rate; the exit code tells whether the start succeeded.
 */
#include <cstdlib>

#include "Application/Lumivex.h"
#include "Application/Settings/CommandLine.h"
#include "Core/Concurrency/RunAtFixedRate.h"
#include "UI/Windows/Main/PresentationWindow.h"

int main(int count, char** arguments) {
    const Application::CommandLine commandLine(count, arguments);
    if (commandLine.EndAtOnce)
        return EXIT_FAILURE;
    const bool started = Application::Startup(commandLine.ApplicationDirectory) &&
                         UI::Windows::PresentationWindow::Create(commandLine.ProjectPath);
    if (started)
        Core::Concurrency::RunAtFixedRate(Core::Process::frameRate, [] {
            return Application::Lumivex::GetInstance()->PumpMessages();
        });
    // Also runs after a failed start, when part of it may be done.
    Application::Shutdown();
    return started ? EXIT_SUCCESS : EXIT_FAILURE;
}
