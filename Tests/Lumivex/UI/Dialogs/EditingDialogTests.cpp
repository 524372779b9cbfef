/*
 * Plays a keyboard user against the editing dialogs and checks what they leave in the project. A
 * test gives Converse the answers for the expected windows and a function that opens the dialog; a
 * shell beside the program then waits for each title and types, while the dialog blocks the test.
 * CancelThenAccept builds on this and types the same keys twice, so that a cancelled dialog must
 * leave the undo history alone and an accepted one must add a single step. For that count to hold,
 * tests prepare their objects without undo. The fixture supplies the project, its first lamp, the
 * view and the focused owner window. A desktop with xdotool is needed.
 */
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <functional>
#include <string>
#include <vector>

#include "Application/Settings/Translator.h"
#include "Core/Resource.h"
#include "Lumivex/Model/Operations/OperationTest.h"
#include "Model/Base/Media/MappingRegion.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Support/Desktop.h"
#include "Support/TemporaryFolder.h"
#include "UI/Dialogs/AlignDialogs.h"
#include "UI/Dialogs/DuplicateDialog.h"
#include "UI/Dialogs/InsertionPointDialog.h"
#include "UI/Dialogs/MappingRegionsDialog.h"
#include "UI/Dialogs/MirrorDialog.h"
#include "UI/Dialogs/RecordCueDialog.h"
#include "UI/Dialogs/SequentialDialogs.h"
#include "UI/Dialogs/TransformDialog.h"
#include "UI/PromptHandlers/PatchPromptHandler.h"
#include "UI/Support/Properties/TableState.h"

namespace UI::Dialogs {
namespace {

using namespace Model::Operations;
using Communication::Base::CueRecorder;

// A selected lamp at (6, 2, 3), a view, and a user who has only a keyboard.
class EditingDialogTest : public DesktopTest {
protected:
    // What the user does in the window of that title, once it has the focus.
    struct Answer {
        // Compared with the whole window name, and set between single quotes in the script, so it
        // must not contain one.
        std::string title;
        // Starts with an xdotool command such as key or type. Since it is pasted into the script,
        // more shell commands may follow after a semicolon.
        std::string actions;
    };

    static void SetUpTestSuite() { ASSERT_TRUE(Core::Resource::Initialize()); }
    static void TearDownTestSuite() { Core::Resource::Release(); }

    // Checks with EXPECT, as the ASSERT macros return from the function and a constructor does not
    // allow that.
    EditingDialogTest() {
        project.CreateDefaultSimulatorViews();
        view = project.SimulatorViews[0];
        view->Type.SetWithoutUndo(SimulatorView::Types::Live);
        lamp = &AddLamp({6, 2, 3});
        EXPECT_TRUE(owner->Create({}, U"Stage", 0, 0, 0, 900, 600));
        owner->SetVisible(true);
        // Or it could take the focus from the first dialog.
        EXPECT_TRUE(PumpUntil([&] { return owner->HasFocus(); }));
    }
    void TearDown() override { owner->DestroyHandle(); }

    LightingFixture& AddLamp(const Vector3f& position) {
        LightingFixture& added = *project.Objects.AddWithoutUndo(MakeSpot(&project));
        // Placed and added without an undo step, or the counts in CancelThenAccept would start
        // from the wrong history.
        added.SetSceneTransformation(Place(position), false);
        Selection::Select(added);
        return added;
    }

    // Turns the live view into a plot seen from above. The dialogs then work on plot positions, or
    // leave y as the one direction the view cannot show.
    void LookFromTheTop() {
        view->Type.SetWithoutUndo(SimulatorView::Types::Plot);
        view->Camera->SetTopView();
    }

    // The user is a script beside the program, as message boxes run none of its posted calls.
    void Converse(const std::vector<Answer>& answers, const std::function<void()>& show) {
        // All answers become one line of shell, run in order. The script needs no signal from the
        // program: it polls the focus every 0.05 s, so a dialog may take its time to open.
        std::string script;
        for (const auto& [title, actions] : answers) {
            // The window is remembered by its identifier, not its title, since two windows in a
            // row can have the same title, as a dialog and the question that follows it.
            script += "until [ \"$(xdotool getwindowfocus getwindowname)\" = '" + title +
                      "' ]; do sleep 0.05; done; window=$(xdotool getwindowfocus); ";
            // Pictures are taken just when the variable names a folder. The wait of half a second
            // gives the window time to paint before it is photographed.
            if (const char* folder = std::getenv("LUMIVEX_PHOTOS"))
                script += "sleep 0.5; import -frame -window $window " + std::string(folder) +
                          "/dialog-" + std::to_string(100 + photographs++) + ".png; ";
            // Waits until the focus has left this window. Without it, the next answer could find
            // the same title still in front and type into the window that is about to close.
            script += "xdotool " + actions +
                      "; while [ \"$(xdotool getwindowfocus)\" = $window ]; do sleep 0.05; done; ";
        }
        alarm(120);  // ends the test when a dialog stays open
        // The shell has its own limit of 120 s, so it does not outlive a test that the alarm has
        // ended. Error output is dropped, as the polling may fail while no window has the focus.
        FILE* user = popen("timeout 120 sh 2>/dev/null", "w");
        std::fputs((script + "exit\n").c_str(), user);
        // The script must be on its way before show blocks. Left in the buffer, it would reach the
        // shell only at pclose, after the dialog that waits for it.
        std::fflush(user);
        show();
        // Waits for the shell to end, so that no keys of this conversation can fall into the next
        // one. Only then is the alarm called off.
        pclose(user);
        alarm(0);
    }

    // First with Escape in the place of the last key.
    void CancelThenAccept(const std::string& title, const std::string& keys,
                          const std::function<void()>& show) {
        // Taken once, before both runs: the cancelled run must end at this count and the accepted
        // one at exactly one more, however many values the dialog has changed.
        const int32_t steps = project.GetUndo().GetUndoCount();
        Converse({{title, "key " + keys + " Escape"}}, show);
        EXPECT_EQ(project.GetUndo().GetUndoCount(), steps) << title;
        Converse({{title, "key " + keys + " Return"}}, show);
        EXPECT_EQ(project.GetUndo().GetUndoCount(), steps + 1) << title;
    }

    // Shared by the tests of one run, so that pictures do not overwrite each other. Counting from
    // 100 keeps the file names in order when sorted.
    static inline int photographs = 0;
    // Declared before the project, so it is created earlier and destroyed later.
    const std::unique_ptr<Application::Translator> translator = Application::Translator::Create();
    Project project;
    SimulatorView* view;
    LightingFixture* lamp;
    Core::Windows::Window* const owner = new Core::Windows::Window;
};

TEST_F(EditingDialogTest, DuplicatePutsItsFirstCopyWhereTransformMovesTheSelection) {
    // The fields are the offset in x, y and z, then the three angles: y gets 1, and the angles 10,
    // 20 and 30. One string serves both dialogs, which shows that their fields come in the same
    // order.
    const std::string keys = "Tab 1 Tab Tab 1 0 Tab 2 0 Tab 3 0";
    CancelThenAccept("Transform", keys, [&] {
        TransformDialog::Show(*owner, *view, {5, 0, 0}, false);
    });
    // About the pivot (5, 0, 0) the lamp lies at (1, 2, 3). The turn makes this (0.7274, 0.6130,
    // 3.6187), of the same length √14, and the offset then adds 1 to y.
    EXPECT_AT(GetPosition(*lamp), 5.7274f, 1.6130f, 3.6187f);
    EXPECT_EQ(project.TransformAngle.Get(), (Vector3f{10, 20, 30}));
    // Puts the lamp back, so that the copies start from the position that the transformation
    // started from.
    project.GetUndo().Undo();

    // The dialog has the number of copies ahead of the shared fields. With 3 copies and the
    // original the project holds 4 objects, and index 1 is the first copy.
    CancelThenAccept("Duplicate", "3 Tab " + keys, [&] {
        DuplicateDialog::Show(*owner, *view, {5, 0, 0});
    });
    ASSERT_EQ(project.Objects.GetCount(), 4u);
    EXPECT_AT(GetPosition(*project.Objects[1]), 5.7274f, 1.6130f, 3.6187f);

    // Accepted without typing, the dialog seen from above keeps just the turn about the vertical:
    // of 10, 20 and 30 only the 20 for y remains.
    LookFromTheTop();
    Converse({{"Duplicate", "key Return"}}, [&] { DuplicateDialog::Show(*owner, *view, {}); });
    EXPECT_EQ(project.CloneAngle.Get(), (Vector3f{0, 20, 0}));
}

TEST_F(EditingDialogTest, SpreadAndAlignWorkOnTheSceneOrOnThePlot) {
    // With the fixture's lamp, y is 2, 3 and 10, and z is 3, 4 and 9. Down goes from x to y, so
    // the middle lamp moves to (2 + 10) / 2 = 6 and keeps its z.
    const Object& middle = AddLamp({6, 3, 4});
    AddLamp({6, 10, 9});
    CancelThenAccept("Spread even", "Down",
                     [&] { SpreadEvenDialog::Show(*owner, *view, nullptr, false); });
    EXPECT_AT(GetPosition(middle), 6, 6, 4);

    LookFromTheTop();
    CancelThenAccept("Align", "Down Down Tab Down Down",
                     [&] { AlignDialog::Show(*owner, *view, nullptr, true); });
    EXPECT_AT(GetPosition(middle), 6, 6, 4);
    // The plot transformation comes on top of the scene position, which stays. The middle lamp has
    // z 4, so 5 more brings it to 9, the largest z of the three.
    EXPECT_AT(middle.PlotTopTransformation->GetTranslation(), 0, 0, 5);
}

TEST_F(EditingDialogTest, MirrorKeepsAllDigitsOfThePivotAndTheOriginal) {
    LookFromTheTop();
    // Gives the plot a position that differs from the scene, 3 + 1 = 4 in z, so that a mirror
    // image that heeds only one of them is noticed.
    lamp->PlotTopTransformation.SetWithoutUndo(Place({0, 0, 1}));
    CancelThenAccept("Mirror", "Down Tab Tab Tab Tab space", [&] {
        MirrorDialog::Show(*owner, *view, {0, 0, 1.00004f}, true);
    });
    EXPECT_AT(GetPosition(*lamp), 6, 2, 3);
    ASSERT_EQ(project.Objects.GetCount(), 2u);
    // Mirrored at the pivot, z becomes 2 * 1.00004 - 3 = -0.99992. A pivot rounded to four
    // decimals would give -1, which the tolerance of 1e-6 does not let pass.
    EXPECT_NEAR(GetPosition(*project.Objects[1]).z, -0.99992f, 1e-6f);
    // On the plot, 4 is mirrored to 2.00008 - 4 = -1.99992. That is 1 below the scene position of
    // the copy, hence the offset of -1.
    EXPECT_AT(project.Objects[1]->PlotTopTransformation->GetTranslation(), 0, 0, -1);
}

TEST_F(EditingDialogTest, APlanAsksForTheDepthOfTheInsertionPoint) {
    LookFromTheTop();
    // Starts at the height of the lamp, 2. The typed 7 replaces it, and the selected lamp goes
    // along to y = 7 while its x and z stay.
    project.InsertionPointOffset.SetWithoutUndo({0, 2, 0});
    CancelThenAccept("Insertion point", "7", [&] { InsertionPointDialog::Show(*owner, *view); });
    EXPECT_AT(GetPosition(*lamp), 6, 7, 3);
    EXPECT_AT(project.InsertionPointOffset, 0, 7, 0);
}

TEST_F(EditingDialogTest, NumberingGoesOnFromRunToRun) {
    // Two lamps are selected, so each run uses two numbers: the first gives u5 and u6, and the
    // second, with nothing typed but Tab, goes on with u7 and u8.
    const LightingFixture& second = AddLamp({});
    CancelThenAccept("Sequential units", "u Tab Tab 5",
                     [&] { SequentialUnitDialog::Show(*owner, project); });
    CancelThenAccept("Sequential units", "Tab",
                     [&] { SequentialUnitDialog::Show(*owner, project); });
    CancelThenAccept("Sequential circuits", "Tab a Tab Tab 2",
                     [&] { SequentialCircuitDialog::Show(*owner, project); });
    CancelThenAccept("Sequential channels", "1 0 Tab Tab 9",
                     [&] { SequentialChannelDialog::Show(*owner, project); });
    EXPECT_EQ(second.Unit.Get(), U"u8");
    EXPECT_EQ(second.Circuit.Get(), U"1a");
    EXPECT_EQ(second.Channel, 20);
}

TEST_F(EditingDialogTest, PatchAsksWhenAUniverseIsFull) {
    // References to the patches themselves, so the checks below read the state after the latest
    // run. As a condition, a patch is false while it has no universe.
    const UniversePatchProperty &first = lamp->Controllers[0]->Patch,
                                &second = AddLamp({}).Controllers[0]->Patch;
    PromptHandlers::PatchPromptHandler prompt(*owner);
    const auto patch = [&] { PatchOperation(project).Execute(prompt); };
    const auto addUniverse = [&](const String& name) {
        auto* universe =
            project.DmxUniverses.AddWithoutUndo(std::make_unique<DmxUniverse>(&project));
        universe->Name.SetWithoutUndo(name);
        // Counted after the universe was added, so the bases are 1 for A and 2 for B.
        universe->PatchBase.SetWithoutUndo(int32_t(project.DmxUniverses.GetCount()));
    };
    // The project has no universe yet. Escape follows Return so that the dialog closes even if
    // Return is refused.
    Converse({{"Patch", "key Return Escape"}}, patch);

    addUniverse(U"A");
    CancelThenAccept("Patch", "Tab Tab 2 0", patch);
    EXPECT_EQ(second.Channel, 20);

    // Typed as a.500, counted from 1, and stored as channel 499, counted from 0. Only 13 of the
    // 512 channels of a DMX universe are left from there, too few for both lamps, so a second
    // window with the same title asks what to do.
    const Answer atTheEnd{"Patch", "key a period 5 0 0 Return"};
    Converse({atTheEnd, {"Patch", "key Escape"}}, patch);
    // Escape at the question gives up the whole patch: the first lamp still has channel 0 from the
    // run before, though it would have fitted.
    EXPECT_EQ(first.Channel, 0);
    Converse({atTheEnd, {"Patch", "key Return"}}, patch);
    EXPECT_EQ(first.Channel, 499);
    // With no further universe to go to, going on patches the first lamp and leaves the second
    // without a patch.
    EXPECT_FALSE(second);

    addUniverse(U"B");
    Converse({atTheEnd, {"Patch", "key Return"}}, patch);
    // Now that B follows, Return accepts the next universe for the lamp that does not fit.
    EXPECT_EQ(second.Get(), project.DmxUniverses[1]);
    // The answer no keeps the first lamp at the end of A but takes the second one out of B, where
    // the run before had put it.
    Converse({atTheEnd, {"Patch", "key alt+n"}}, patch);
    EXPECT_EQ(first.Channel, 499);
    EXPECT_FALSE(second);
}

// Starts with two regions, added without undo, and reuses the conversations of the base class.
class MappingRegionsDialogTest : public EditingDialogTest {
protected:
    MappingRegionsDialogTest() {
        for (const String& name : {String(U"Left"), String(U"Right")})
            regions.AddWithoutUndo(std::make_unique<MappingRegion>(&project))
                ->Name.SetWithoutUndo(name);
    }

    const std::string title = "Mapping regions";
    // Kept as a member because each test opens the same dialog, some of them twice.
    const std::function<void()> show = [this] { MappingRegionsDialog::Show(*owner, project); };
    DocumentNodeList<MappingRegion>& regions = project.MappingRegions;
};

TEST_F(MappingRegionsDialogTest, KeptRegionsKeepTheirNodes) {
    // The address is kept to tell the node itself from an equal copy: after the first region is
    // deleted, the very same node must stand at index 0.
    const MappingRegion* const right = regions[1];
    // Deletes the first, gives up one edit of the other and makes another, adds one, and goes to
    // OK.
    CancelThenAccept(title,
                     "Tab Tab space Return x Escape Right Return 8 0 0 Return "
                     "Tab space n Return Tab Tab Tab Tab Tab",
                     show);
    ASSERT_EQ(regions.GetCount(), 2u);
    EXPECT_EQ(regions[0], right);
    EXPECT_EQ(right->Name.Get(), U"Right");
    EXPECT_EQ(right->ResolutionWidth, 800);
    EXPECT_EQ(regions[1]->Name.Get(), U"n");
    EXPECT_EQ(regions[1]->Height, 1080);
}

TEST_F(MappingRegionsDialogTest, ColumnsKeepTheirWidths) {
    const String name = U"MappingRegionsDialogTableState";
    // Seven different widths, so that columns which change places are noticed as well.
    Support::TableState state{.Widths = {90, 91, 92, 93, 94, 95, 96}, .SortColumn = 1};
    // A copy for the comparison, since Load writes into the state that was saved.
    const std::vector<int32_t> widths = state.Widths;
    state.Save(project.WindowSettings, name);
    Converse({{title, "key Tab Tab Tab Tab Tab Return"}}, show);
    ASSERT_TRUE(state.Load(project.WindowSettings, name));
    EXPECT_EQ(state.Widths, widths);
    EXPECT_EQ(state.SortColumn, -1) << "as the table has left it";
}

TEST_F(MappingRegionsDialogTest, ImportAppendsWhatWasExported) {
    const TemporaryFolder folder;
    // Follows the xdotool that Converse writes, so a second xdotool is needed to press Return
    // after the path.
    const std::string path =
        "type '" + std::string(folder.path) + "/regions.csv'; xdotool key Return";
    // Space presses the button that opens the file dialog, and that takes the focus, which lets
    // the script go on. On the way back the focus is still on this button, and shift+Tab leads to
    // the one for the import.
    Converse({{title, "key Tab Tab Tab Tab space"},
              {"Export mapping regions", path},
              {title, "key shift+Tab space"},
              {"Import mapping regions", path},
              {title, "key Tab Tab Tab Tab Tab Return"}},
             show);
    // The two regions are exported and then appended to themselves, 2 + 2 = 4, in their order, so
    // the last is Right again.
    ASSERT_EQ(regions.GetCount(), 4u);
    EXPECT_EQ(regions[3]->Name.Get(), U"Right");
}

TEST_F(MappingRegionsDialogTest, TabsAreChosenByFormatOrByEndingAndFailuresAreTold) {
    const TemporaryFolder folder;
    const std::string base = std::string(folder.path) + "/";
    // Ends in the middle of a command: the caller must add the keys to press after the path.
    const auto type = [](const std::string& path) { return "type '" + path + "'; xdotool key "; };
    // The temporary stream closes the file at the end of the statement, before the dialog can read
    // it.
    std::ofstream(base + "short.csv") << "Name,Width\nCentre,5\n";
    // A link into a folder that does not exist, so that writing fails although the folder of the
    // link itself can be written to.
    std::filesystem::create_symlink("missing/regions.csv", base + "lost.csv");
    const Answer again{title, "key space"};
    Converse({{title, "key Tab Tab Tab Tab space"},
              {"Export mapping regions", type(base + "chosen") + "Tab Down Return"},
              again,
              {"Export mapping regions", type(base + "typed.tsv") + "Return"},
              again,
              {"Export mapping regions", type(base + "lost.csv") + "Return"},
              {"Export mapping regions", "key Return"},
              {title, "key shift+Tab space"},
              {"Import mapping regions", type(base + "short.csv") + "Return"},
              {"Import mapping regions", "key Return"},
              {title, "key Tab Tab Tab Return"}},
             show);
    // Neither the refused import nor the failed export has changed the list. Both failures were
    // told in a window titled like the file dialog, which Return closed.
    EXPECT_EQ(regions.GetCount(), 2u);
    for (const char* name : {"chosen.tsv", "typed.tsv"}) {
        std::string headers;
        // The first line must be separated by tabs in both files: one got its ending from the
        // chosen format, the other had it typed.
        std::getline(std::ifstream(base + name), headers);
        EXPECT_THAT(headers, testing::StartsWith("Name\tResolution Width\t")) << name;
    }
}

// Stands in for a lighting desk and keeps each name and value it is sent, one after the other, in
// a flat list that a test can compare at once.
struct Recorder : CueRecorder {
    void RecordCue(std::span<const RecordingValue> values) override {
        for (const auto& [name, value] : values)
            recorded.insert(recorded.end(), {name, value});
    }
    void ClearRecorder() override {}
    String GetName() const override { return U"Desk"; }
    bool IsRecordingAvailable() const override { return true; }
    std::vector<RecordingOption> GetRecordingOptions() const override {
        return {{U"Cue", U"", U"The number of the cue; <b>empty</b> for the next & free one."},
                {U"Mode", U"Merge, Replace", U""}};
    }
    bool SupportsClearing() const override { return false; }
    bool CanClearNow() const override { return false; }

    std::vector<String> recorded;
};

TEST_F(EditingDialogTest, ACueIsRecordedAfterOkWhileTheRecorderIsThere) {
    Communication::Base::CommunicationManager manager;
    Recorder recorder;
    manager.AddCueRecorder(recorder);
    // Taken while the recorder is registered and used again after its removal, as happens when a
    // device goes away while its entry is still at hand.
    const CueRecorder::Entry entry = manager.GetCueRecorderEntries().at(0);
    const auto show = [&] { RecordCueDialog::Show(*owner, manager, entry); };
    Converse({{"Record in Desk", "key 4 Escape"}}, show);
    Converse({{"Record in Desk", "key 5 Tab m Return"}}, show);
    manager.RemoveCueRecorder(recorder);
    Converse({{"Record in Desk", "key 6 Return"}}, show);
    // Of the three conversations only the second has recorded: 4 was cancelled, and 6 came after
    // the recorder had been removed. The mode arrives as the typed m, although the option lists
    // Merge and Replace.
    EXPECT_EQ(recorder.recorded, (std::vector<String>{U"Cue", U"5", U"Mode", U"m"}));
}

}  // namespace
}  // namespace UI::Dialogs
