/*
 * Starts the application once for the whole test program and gives each test a focused, empty
 * frame, with real-time frames run from the idle handler.
 */
#pragma once

#include <optional>

#include "Application/Lumivex.h"
#include "Core/Windows/Window.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Support/Desktop.h"
#include "Support/TemporaryFolder.h"

// A test with the application object, as the program has it, and an empty window in place of the
// main one. Frames run while it pumps.
class ApplicationTest : public DesktopTest {
protected:
    // GoogleTest's ASSERT macros return from the function and so cannot stand in a constructor; a
    // failure here is noted and the test goes on.
    ApplicationTest() {
        process.SetIdleHandler([] { GetApplication().RealTimeManager->RunFrame(); });
        EXPECT_TRUE(frame->Create({}, U"Stage", 0, 100, 100, 700, 500));
        frame->SetVisible(true);
        EXPECT_TRUE(PumpUntil([&] { return frame->HasFocus(); }));
    }
    void TearDown() override { frame->DestroyHandle(); }

    static Application::Lumivex& GetApplication() { return *Application::Lumivex::GetInstance(); }

    static void MoveMouse(Core::Windows::WindowHandle window, Core::Windows::Point point) {
        const auto [x, y] = window.ToScreen(point);
        Do("mousemove " + std::to_string(x) + " " + std::to_string(y));
    }

    Core::Windows::Window* const frame = new Core::Windows::Window;

private:
    struct Running : testing::Environment {
        void SetUp() override {
            // The data folder must be set before Startup, so that the application can find it
            // there; TearDown shuts the application down before it lets go of the folder.
            setenv("XDG_DATA_HOME", home.emplace().path.c_str(), 1);
            ASSERT_TRUE(Application::Startup(nullptr) && GetApplication().InitializeGx());
        }
        void TearDown() override {
            Application::Shutdown();
            home.reset();
        }

        std::optional<TemporaryFolder> home;
    };
    // Initialised before main, and inline, so that several test files including this header still
    // register one environment. GoogleTest owns and deletes it.
    static inline Running* const running =
        static_cast<Running*>(testing::AddGlobalTestEnvironment(new Running));
};
