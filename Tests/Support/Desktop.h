#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <functional>
#include <string>

#include "Core/Process.h"
#include "Platform/Windowing/Input.h"
#include "Platform/Windowing/Window.h"

// The program's side of a test with windows, and a user in front of the test's own display.
class DesktopTest : public testing::Test {
protected:
    // Handles messages as the main loop does until something has happened.
    bool PumpUntil(const std::function<bool()>& condition) {
        auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!condition()) {
            if (std::chrono::steady_clock::now() > limit || !process.PumpMessages())
                return false;
        }
        return true;
    }

    // Handles all that the user has done so far, before a check that something did not happen.
    void Settle() {
        Platform::Windowing::GetCursorPosition();  // the display sends what came before its answer
        for (int pass = 0; pass < 20; ++pass)
            process.PumpMessages();
    }

    // Actions of xdotool, such as "mousemove 100 50 click 1" or "key ctrl+s".
    static void Do(const std::string& actions) { Run("xdotool " + actions); }

    // For a person to look at, when LUMIVEX_PHOTOS names a folder.
    static void Photograph(const std::string& name) {
        if (const char* folder = std::getenv("LUMIVEX_PHOTOS"))
            Run("sleep 0.3; import -window root " + std::string(folder) + "/" + name + ".png");
    }

    Core::Process process;

    static void Run(const std::string& command) {
        EXPECT_EQ(std::system(command.c_str()), 0) << command;
    }

private:
    struct Closing : testing::Environment {
        void TearDown() override { Platform::Windowing::Shutdown(); }
    };
    static inline testing::Environment* closing = testing::AddGlobalTestEnvironment(new Closing);
};
