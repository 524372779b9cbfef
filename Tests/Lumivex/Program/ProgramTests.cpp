/*
 * Runs the real program from a generated shell script, drives it with keys and clicks from
 * xdotool, and compares what it printed and the status it ended with. Run puts the script
 * together, starts it under a time limit and hands back the output, so a test gives just the
 * environment, the steps and the expected text. A step that must wait polls for the focus, a title
 * or a window state, and has no limit of its own. The cases range from damaged files and missing
 * displays to requests to quit at awkward moments.
 */
#include <gtest/gtest.h>
#include <stdlib.h>

#include <string>

#include "Platform/Graphics/Device.h"
#include "Support/GetOutput.h"
#include "Support/TemporaryFolder.h"

namespace {

// Starts the program as a user does, in a home of its own, and uses it through the display.
class ProgramTests : public testing::Test {
protected:
    // What the program prints and how it ends: "message\nstatus 1\n". The steps are a shell script
    // in which `$window` is the program's window, once it has the focus.
    std::string Run(const std::string& environment, const std::string& steps,
                    const std::string& program = PROGRAM, const std::string& project = PROJECT) {
        // The environment is applied by env after the export, so a test can remove a variable with
        // -u or replace even the data folder. As env turns into the program, $! is the number of
        // the program itself and can take signals. The search for the window is added only if
        // there are steps: without a display it would never end. Output of the steps lands in the
        // same file as that of the program.
        const std::string script = "exec >'" + (home / "output").string() +
                                   "' 2>&1\nexport XDG_DATA_HOME='" + home.path.string() +
                                   "'\nenv " + environment + " '" + program + "' '" + project +
                                   "' & program=$!\n" + (steps.empty() ? "" : findWindow + steps) +
                                   "\nwait $program; echo status $?\n";
        home.Put("script", script);
        // The script ends with echo and so gives 0 however the program ended. Anything else means
        // that the 60 seconds ran out, for instance in a wait for a title that never came.
        EXPECT_EQ(system(("timeout -k 5 60 bash '" + (home / "script").string() + "'").c_str()), 0);
        return home.Take("output");
    }

    // F1 to F3 open About, the settings of the visualisation and the universes, F11 fills the
    // screen.
    void BindKeys() const {
        // The number of bindings as four bytes, lowest first; it must match the list below. The
        // length is given because the text contains zeros, at which it would otherwise stop.
        std::string file("\4\0\0\0", 4);
        for (const auto& [action, key] : {std::pair(0x6000005, 0x80),
                                          {0x5000006, 0x81},
                                          {0x500000E, 0x82},
                                          {0x300001D, 0x8A}}) {
            // The action goes lowest byte first: 0x6000005 becomes 05 00 00 06. With the nine
            // bytes after it, each binding takes 13.
            for (int shift = 0; shift < 32; shift += 8)
                file += char(action >> shift);
            file += {1, char(key), 0, 0, 0, 0, 0, 0, 0};
        }
        // The program gets this home as its data folder, so the bindings are there before it
        // starts.
        std::filesystem::create_directory(home / "Lumivex 2024");
        home.Put("Lumivex 2024/KeyBindings.cnf", file);
    }

    const TemporaryFolder home;
    // Waits until the focused window is one of the program, as another may have the focus at
    // first. Errors are hidden, or they would end up in the compared output.
    const std::string findWindow =
        "until window=$(xdotool getwindowfocus) && xprop -id $window WM_CLASS | grep -q lumivex\n"
        "do sleep 0.05; done 2>/dev/null\n";
    // Compares the whole title, not a part of it. There is no limit here; the one in Run ends a
    // wait in vain.
    const std::string waitForTitle =
        "wait_for() { until [ \"$(xdotool getwindowfocus getwindowname)\" = \"$1\" ]; do "
        "sleep 0.05; done 2>/dev/null; }\n";
    const std::string close = "xdotool key alt+F4";
};

TEST_F(ProgramTests, EndsWithItsWindow) {
    // The whole output is compared, so any message of the program itself would fail the test.
    EXPECT_EQ(Run("", "xdotool getwindowname $window\n" + close), "Empty stage\nstatus 0\n");
}

TEST_F(ProgramTests, GoesOnWhereNothingCanBeStored) {
    // No folder can be created in /proc. Only the status is looked for, as the program may print
    // something about it.
    EXPECT_NE(Run("XDG_DATA_HOME=/proc", close).find("status 0\n"), std::string::npos);
}

TEST_F(ProgramTests, AKeyClosesTheWarningAboutTheSoftwareRenderer) {
    // A new start for each key. After the key the main window must come up and close as usual.
    for (const std::string key : {"Return", "Escape", "space"}) {
        // The pause is for a main window that would take the focus back.
        EXPECT_EQ(Run("-u LIBGL_ALWAYS_SOFTWARE -u MESA_LOADER_DRIVER_OVERRIDE",
                      waitForTitle + "wait_for 'Startup warning'; xdotool sleep 0.3 key " + key +
                          "\nwait_for 'Empty stage'\n" + close),
                  "status 0\n");
    }
}

TEST_F(ProgramTests, SaysWhyItCannotStart) {
    // One byte of the mark at the end of what the program carries in itself
    std::ifstream original(PROGRAM, std::ios::binary);
    std::string bytes(std::istreambuf_iterator<char>(original), {});
    // Searches from the end, since the same bytes might also occur earlier in the file; only the
    // last place is the mark. One byte of it is enough to break it.
    bytes[bytes.rfind("\x0B\xB1\xED\x1C")] = 0;
    home.Put("damaged", bytes);
    // A file just written may not be executable, and the shell could then not start it.
    std::filesystem::permissions(home / "damaged", std::filesystem::perms::owner_all);

    // Without a display no window can appear, so that case has no steps. The others show a message
    // that Return closes. All must end with status 1 and name the reason.
    const struct {
        std::string environment, steps, program, message;
    } cases[] = {
        {"-u DISPLAY", "", PROGRAM, "no display"},
        {"MESA_GL_VERSION_OVERRIDE=3.3", "xdotool key Return", PROGRAM, "your video card"},
        {"__EGL_VENDOR_LIBRARY_DIRS=/dev", "xdotool key Return", PROGRAM, "your video card"},
        {"", "xdotool key Return", home / "damaged", "damaged"},
    };
    for (const auto& [environment, steps, program, message] : cases) {
        const std::string output = Run(environment, steps, program);
        EXPECT_NE(output.find(message), std::string::npos) << output;
        EXPECT_TRUE(output.ends_with("status 1\n")) << output;
    }
}

TEST_F(ProgramTests, NeedsAProjectThatCanBeOpened) {
    home.Put("Damaged.v9p", "not a project");
    const struct {
        std::string name, reason;
    } cases[] = {{"Damaged.v9p", "is damaged"}, {"Missing.v9p", "no such file"}};
    // The name of the file and the reason must both be in the output, in whatever order.
    for (const auto& [name, reason] : cases) {
        const std::string output = Run("", "xdotool key Return", PROGRAM, (home / name).string());
        EXPECT_NE(output.find(name), std::string::npos) << output;
        EXPECT_NE(output.find(reason), std::string::npos) << output;
        EXPECT_TRUE(output.ends_with("status 1\n")) << output;
    }
}

TEST_F(ProgramTests, LeavesTheChoiceWhenTheProjectBesideItIsDamaged) {
    // The copy is named "program", so the damaged "program.bin" is the project beside it.
    std::filesystem::copy_file(PROGRAM, home / "program");
    home.Put("program.bin", "not a project");
    // Return closes the message about the damaged project, and the program must then offer the
    // choice of a file instead of ending. The path is typed into that dialog.
    const std::string steps = waitForTitle +
                              "xdotool key Return; wait_for 'Open project'\n"
                              "xdotool type '" PROJECT
                              "'; xdotool key Return; wait_for 'Empty stage'\n"
                              "xdotool getwindowfocus getwindowgeometry\n" +
                              close;
    const std::string output = Run("", steps, home / "program", "-mru");
    EXPECT_NE(output.find("program.bin"), std::string::npos) << output;
    EXPECT_NE(output.find("Geometry: 19"), std::string::npos) << output;  // fills the screen
    EXPECT_TRUE(output.ends_with("status 0\n")) << output;
}

TEST_F(ProgramTests, QuitsAtAnyMoment) {
    BindKeys();
    // An image that is already there, so that choosing its name leads to the question whether to
    // replace it.
    home.Put("old.png", "old");
    const std::string signal = "kill $program";
    // Of the main window, though something else is in front of it
    const std::string closeButton =
        "eval $(xdotool getwindowgeometry --shell $window)\n"
        "xdotool mousemove --window $window $((WIDTH - 10)) 5 mousemove_relative -- 0 -17 click 1";
    const std::string openDialog = "xdotool key F1; wait_for 'About Lumivex'\n";
    const std::string openRender = "xdotool key ctrl+i; wait_for 'Render image'\n";
    // Keeps the id of the file dialog and waits until another window has the focus, which is the
    // question about the existing file.
    const std::string typeName =
        "xdotool type '" + (home / "old.png").string() +
        "'; file=$(xdotool getwindowfocus); xdotool key Return\n"
        "while [ $(xdotool getwindowfocus) = $file ]; do sleep 0.05; done\n";
    // The close button lies in the frame around the window: 10 pixels in from the right edge and,
    // as 5 - 17 is -12, 12 pixels above the top. Clicking there asks the main window to close even
    // where a dialog has the focus. Menus, a drag and the full screen are ended by a signal
    // instead.
    const struct {
        std::string moment, steps, request;
    } cases[] = {
        {"dialog", openDialog, signal},
        {"behind a dialog", openDialog, closeButton},
        {"file dialog", openRender, closeButton},
        {"question of a file dialog", openRender + typeName, closeButton},
        {"form after the file dialog",
         openRender + typeName + "xdotool key alt+y; wait_for 'Render image'\n", closeButton},
        {"question of a pane",
         "xdotool mousemove 900 600 key F2; wait_for 'Visualisation settings'\n"  // opens there
         "xdotool key Tab space\n"
         "wait_for 'Disable adaptive quality'\n",
         closeButton},
        {"pane", "xdotool key F3; wait_for 'Universes'\n", closeButton},
        {"menu", "xdotool mousemove 900 600 click 3 sleep 0.5\n", signal},
        {"menu of the bar", "xdotool mousemove --window $window 20 10 click 1 sleep 0.5\n", signal},
        {"drag", "xdotool mousemove 900 600 mousedown 1 mousemove_relative 50 20 sleep 0.2\n",
         signal + "; xdotool mouseup 1"},
        {"full screen", "xdotool key F11 sleep 0.5\n", signal},
    };
    for (const auto& [moment, steps, request] : cases) {
        // Each case is a new start in the same home. Any message, or a status other than 0, fails
        // the comparison.
        EXPECT_EQ(Run("", waitForTitle + steps + request), "status 0\n") << moment;
        // The old image must survive, even where the question about replacing it was answered, as
        // the rendering never began.
        EXPECT_EQ(home.Take("old.png"), "old");
        // The folder with the key bindings is one entry and the old image another, so a temporary
        // file left behind would make 5.
        EXPECT_EQ(home.CountEntries(), 4u)
            << "no more than the script, its output and the two files";
    }
}

TEST_F(ProgramTests, EndsAtOnceWithItsDisplay) {
    // The device is made just to learn which driver is in use, and is gone before the program
    // starts.
    if (const auto device = Platform::Graphics::Device::Create()) {
        const std::string_view name = device->GetName(), version = device->GetDriverVersion();
        if (name.starts_with("zink") && version.find("Mesa 22") != version.npos)
            GTEST_SKIP() << version << " waits for ever for its last picture";
    }
    // Xvfb chooses a free display and writes its number to descriptor 3, the file that the loop
    // waits for. The program gets 6 seconds to start before its display is killed. The tail
    // command ends when the program does; if that takes longer than 10 seconds, the program is
    // killed and its status is 137 and not the expected 1.
    home.Put("script",
             "Xvfb -displayfd 3 -screen 0 1920x1200x24 -nolisten tcp 3>display 2>/dev/null &\n"
             "server=$!; until [ -s display ]; do sleep 0.05; done\n"
             "DISPLAY=:$(cat display) XDG_DATA_HOME=$PWD " PROGRAM " " PROJECT
             " 2>/dev/null &\n"
             "program=$!; sleep 6; kill -KILL $server\n"
             "timeout 10 tail --pid=$program -f /dev/null || kill -KILL $program\n"
             "wait $program 2>/dev/null; echo status $?\n");
    EXPECT_EQ(GetOutput("cd '" + home.path.string() + "'; bash script 2>/dev/null"), "status 1\n");
}

TEST_F(ProgramTests, AKeyOfTheUserLeadsToFullScreenAndTheMouseBack) {
    BindKeys();
    // This wait_for looks at the state of the window instead of a title, as the title need not
    // change. FULLSCREEN must appear after F11, and after the menu entry the list of states must
    // be empty, which the pattern '= $' finds.
    EXPECT_EQ(Run("",
                  "wait_for() { until xprop -id $window _NET_WM_STATE | grep -q \"$1\"; do "
                  "sleep 0.05; done; }\n"
                  "xdotool key F11; wait_for FULLSCREEN\n"
                  "xdotool mousemove 900 600 click 3 sleep 0.5 key Down Return\n"
                  "wait_for '= $'\n" +
                      close),
              "status 0\n");
}

}  // namespace
