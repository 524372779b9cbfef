/*
 * Drives property cells through the editors they offer and checks the effect on the project and
 * its undo steps. EditingHost opens a cell's editor, whose commit plays the user's part; the
 * fixture counts in news how often a property reports an edit. The project starts with three
 * universes, and adding them is already one undo step.
 */
#include <gmock/gmock.h>

#include "Model/Operations/AddUniversesOperation.h"
#include "Support/EditingHost.h"
#include "Support/PrintString.h"
#include "UI/Support/Properties/AlternativesUIProperty.h"
#include "UI/Support/Properties/PatchBaseUIProperty.h"
#include "UI/Support/Properties/PatchFormatter.h"
#include "UI/Support/Properties/StringUIProperty.h"

namespace UI::Support {
namespace {

using Core::Types::String;
using Model::Base::DmxUniverse;
using testing::ElementsAre;

class UIPropertyTest : public testing::Test, protected Core::Types::PropertyHandler {
protected:
    void OnPropertyEdited(Core::Types::Property&) override { ++news; }

    Model::Base::Project project;
    std::vector<DmxUniverse*> universes =
        Model::Operations::AddUniversesOperation::Execute(project, 3);
    DmxUniverse& first = *universes[0];
    Model::Base::DocumentUndo& undo = project.GetUndo();
    int news = 0;
};

// The first commit leaves no step, so undoing the second returns to Stage and not to the name
// before both. The undo is news as well, which makes three with the two commits.
TEST_F(UIPropertyTest, AnEditIsOneStepThatTheCellFollowsBack) {
    StringUIProperty name(U"Name", first.Name, this);
    name.SkipUndoOfNextEdit();
    EditingHost(name).text.commit(U"Stage");
    EditingHost(name).text.commit(U"Floor");
    EXPECT_EQ(undo.GetUndoCount(), 2) << "adding, and the second edit";
    undo.Undo();
    EXPECT_EQ(name.GetText(), String(U"Stage"));
    EXPECT_EQ(news, 3);
}

TEST_F(UIPropertyTest, OneCellEditsItsWholeGroupInOneStep) {
    using Modes = DmxUniverse::BlindModes;
    AlternativesUIProperty<Modes> shown(U"Mode", first.BlindLevelsMode, this),
        other(U"Mode", universes[1]->BlindLevelsMode, nullptr);
    shown.AddAlternative(U"Only", Modes::Only);
    shown.AddAlternative(U"Never", Modes::Never);
    // The value is still Automatic, which was not added as an alternative; so there is no text,
    // and the editor opens with -1 selected.
    EXPECT_TRUE(shown.GetText().IsNull());
    other.SetValue(Modes::Only, false);
    UIPropertyGroup group({&shown, &other});
    EXPECT_FALSE(group.AreValuesEqual());

    const EditingHost host(shown);
    EXPECT_EQ(host.choice.selected, -1);
    host.choice.commit(1);
    EXPECT_EQ(shown.GetText(), String(U"Never"));
    EXPECT_EQ(other.GetValue(), Modes::Never);
    EXPECT_TRUE(group.AreValuesEqual());
    // One undo has to restore both members to their own earlier values, not to a common one.
    undo.Undo();
    EXPECT_EQ(shown.GetValue(), Modes::Automatic);
    EXPECT_EQ(other.GetValue(), Modes::Only);
}

// The list holds the three universes of the project and then the current 10 as index 3. Compared
// as text, 10 would come before 2.
TEST_F(UIPropertyTest, ANumberAboveTheCountIsOfferedLastAndSortsAsANumber) {
    first.PatchBase.Set(10, false);
    PatchBaseUIProperty number(U"Number", first, this), second(U"Number", *universes[1], this);
    const EditingHost host(number);
    EXPECT_THAT(host.choice.texts, ElementsAre(String(U"1.1-512"), String(U"2.1-512"),
                                               String(U"3.1-512"), String(U"10.1-512")));
    EXPECT_EQ(host.choice.selected, 3);
    EXPECT_GT(number.Compare(second), 0);
}

TEST_F(UIPropertyTest, AnAddressIsValidOnlyInAUniverseOfTheProject) {
    const PatchFormatter formatter(project);
    EXPECT_TRUE(formatter.Validate(U"3.512"));
    // With three universes the last address is 3 * 512 = 1536, so 1537 is the first one too many.
    for (const String& text : {String(U"4.1"), String(U"1537"), String(U"")})
        EXPECT_FALSE(formatter.Validate(text));
}

}  // namespace
}  // namespace UI::Support
