/*
 * Checks how objects get selected and what the commands on a selection do to the document:
 * grouping, ungrouping, duplicating and deleting. The PickTest cases share a small tree of objects
 * named by single letters, so a selection or a whole project can be written as a short string. The
 * other tests build their own projects and compare parents and matrices in the scenes. Commands
 * work on whatever is selected at that moment, so the selection has to be set up before each call.
 * Undo is tested by comparing complete snapshots of the project.
 */
#include "Model/Base/Objects/Selection.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <random>
#include <string>
#include <tuple>
#include <vector>

#include "Lumivex/Model/Base/Objects/TestObject.h"
#include "Model/Base/Objects/Highlight.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/Duplicate.h"
#include "Model/Operations/SelectPicked.h"

namespace Model::Base {
namespace {

using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;
using Selection::PickMode;

// Objects with letters for names, and what is selected in the order in which it was.
struct PickTest : testing::Test {
    // The tree is A(B(x, y), z), p, q, s. A walk visits a group before its members, which gives
    // ABxyzpqs, the order the strings in the tests below rely on.
    PickTest() {
        outer = AddGroup(project.Objects, 'A');
        inner = AddGroup(outer->Members, 'B');
        for (char name : {'x', 'y'})
            Add(inner->Members, name, ObjectKind::Static, 0);
        Add(outer->Members, 'z', ObjectKind::Static, 0);
        Add(project.Objects, 'p', ObjectKind::Static, 3);
        Add(project.Objects, 'q', ObjectKind::Static, 1);
        Add(project.Objects, 's', ObjectKind::Smoke, 2);
    }
    Group* AddGroup(DocumentNodeList<Object>& list, char name) {
        Group* group = list.AddWithoutUndo(std::make_unique<Group>(&project));
        group->Note.Edit() = Core::Types::String::FromUcs1(&name, 1);
        return group;
    }
    // With y as the square of x, p is at (3, 9), q at (1, 1) and s at (2, 4). Sorting by x gives
    // q, s, p and sorting from the top gives p, s, q, so the two directions can be told apart.
    void Add(DocumentNodeList<Object>& list, char name, ObjectKind kind, float x) {
        Thing* thing = list.AddWithoutUndo(std::make_unique<Thing>(&project, kind));
        thing->Note.Edit() = Core::Types::String::FromUcs1(&name, 1);
        thing->Transformation.Edit() = At(x, x * x);
    }
    static char GetName(const Object& object) {  // labels have none
        return object.Note->IsEmpty() ? '.' : static_cast<char>(object.Note.Get()[0]);
    }
    // Returns the objects in the order of the letters, not in that of the walk, since callers
    // select them one after the other and that order matters. For a letter that is not in names,
    // find returns npos, which the comparison with the size rejects. A letter without an object
    // would leave a null pointer.
    std::vector<Object*> Find(const std::string& names) {
        std::vector<Object*> found(names.size());
        ObjectVisitor([&](Object& object) {
            const size_t index = names.find(GetName(object));
            if (index < names.size())
                found[index] = &object;
        }).Walk(project);
        return found;
    }
    // The walk yields tree order, so the stamps are needed to get back the order of selection.
    // Labels can be selected too, but have no letter and are left out.
    std::string GetSelected() {
        std::vector<Object*> selected;
        ObjectVisitor([&](Object& object) {
            if (object.Selected && GetName(object) != '.')
                selected.push_back(&object);
        }).Walk(project);
        std::ranges::sort(selected, {}, &Object::SelectionStamp);
        std::string names;
        for (const Object* object : selected)
            names += GetName(*object);
        return names;
    }

    TestProject project;
    Group* outer;
    Group* inner;
};

TEST_F(PickTest, SelectsWhatWasPicked) {
    // Replace keeps everything if the one hit is already selected. TopLevel turns a hit on x into
    // the outermost group with all its members. Add with Single passes over the nearest hit p,
    // which is selected already, and takes q behind it. StepIn goes one level down per pick, from
    // ABxyz to Bxy to x, and ignores several hits at once.
    const struct {
        PickMode mode;
        const char* before;
        const char* hits;  // the nearest one last
        Selection::PickOptions options;
        bool changed;
        const char* after;
    } cases[] = {
        {PickMode::Replace, "p", "", {}, true, ""},
        {PickMode::Add, "p", "", {}, false, "p"},
        {PickMode::Replace, "qp", "p", {}, false, "qp"},
        {PickMode::Replace, "p", "s", {}, true, "s"},
        {PickMode::Replace, "p", "x", {.TopLevel = true}, true, "ABxyz"},
        {PickMode::Replace, "", "xyp", {.Single = true, .TopLevel = true}, true, "p"},
        {PickMode::Replace, "", "xpy", {.Single = true, .TopLevel = true}, true, "ABxyz"},
        {PickMode::Add, "p", "qp", {.Single = true}, true, "pq"},
        {PickMode::Toggle, "pq", "q", {}, true, "p"},
        {PickMode::StepIn, "ABxyz", "x", {}, true, "Bxy"},
        {PickMode::StepIn, "Bxy", "x", {}, true, "x"},
        {PickMode::StepIn, "p", "x", {}, true, "x"},
        // Several: from left to right, or from top to bottom.
        {PickMode::Replace, "p", "pqs", {}, true, "qsp"},
        {PickMode::Replace, "p", "pqs", {.LeftToRight = false}, true, "psq"},
        {PickMode::Toggle, "p", "pqs", {}, true, "qs"},
        {PickMode::StepIn, "p", "qs", {}, false, "p"},
    };
    for (const auto& [mode, before, hits, given, changed, after] : cases) {
        Selection::DeselectAll(project);
        for (Object* object : Find(before))
            object->SetSelected(true, false);
        std::vector<Selection::ObjectEntry> entries;
        // The distances count down from 9, so for "xyp" they are 9, 8 and 7 and p is the nearest.
        for (Object* object : Find(hits))
            entries.push_back({object, 9.0f - static_cast<float>(entries.size())});
        auto options = given;
        options.Mode = mode;
        const std::string name = std::string(before) + " " + hits + " -> " + after;
        EXPECT_EQ(Selection::SelectPicked(project, entries, options), changed) << name;
        EXPECT_EQ(GetSelected(), after) << name;
    }
}

// This camera is reached through its view. An empty pick with default options has to clear it as
// well, not just the objects in the tree.
TEST_F(PickTest, CamerasOfViewsAreDeselectedWithTheRest) {
    project.CreateDefaultSimulatorViews();
    Camera* const camera = project.SimulatorViews[1]->Camera.Get();
    EXPECT_TRUE(Selection::SelectPicked(project, {{camera, 0}}, {.TopLevel = true}));
    EXPECT_TRUE(camera->Selected);
    EXPECT_TRUE(Selection::SelectPicked(project, {}, {}));
    EXPECT_FALSE(camera->Selected);
}

// A group goes only when nothing is left in it. Without x and y, B disappears too, but with x
// alone it stays for y. If A, B, x and z are selected, both groups remain because y in them is
// not.
TEST_F(PickTest, DeletesWhatIsSelectedAndNothingElse) {
    const auto list = [&] {
        std::string names;
        ObjectVisitor([&](Object& o) {
            if (GetName(o) != '.')
                names += GetName(o);
        }).Walk(project);
        return names;
    };
    const std::string all = list();
    for (const auto& [selected, left] :
         {std::pair("p", "ABxyzqs"), std::pair("x", "AByzpqs"), std::pair("xy", "Azpqs"),
          std::pair("Axz", "ABypqs"), std::pair("ABxyz", "pqs"), std::pair("ABxz", "ABypqs")}) {
        Selection::DeselectAll(project);
        for (Object* object : Find(selected))
            object->SetSelected(true, false);
        {
            // Closes at the end of this block, before Undo(). All deletions then form one step,
            // and a single Undo() has to restore the objects together with their order.
            const DocumentWriteTransactionLock lock(&project);
            Selection::DeleteSelected(project);
        }
        EXPECT_EQ(list(), left) << selected;
        project.GetUndo().Undo();
        EXPECT_EQ(list(), all) << selected;
    }
}

TEST_F(PickTest, OnlyTheCopiesAreSelectedInTheEnd) {
    const std::vector<Object*> originals = Find("ABxyz");
    Selection::Select(*outer);
    Selection::Duplicate(project, {1, 0, 0}, {}, {}, 1);
    for (const Object* object : originals)
        EXPECT_FALSE(object->Selected) << GetName(*object);
    // Copies are appended, so the last top-level object is the copy of the outer group.
    EXPECT_TRUE(project.Objects[project.Objects.GetCount() - 1]->Selected);
}

TEST_F(PickTest, RubberBandsAndCountsKnowTheKinds) {
    // Selects everything but the smoke object s.
    Selection::SetVisitor(true, false).Walk(project);
    EXPECT_EQ(GetSelected(), "ABxyzpq");
    // A new visitor for each call, so that the counts start from zero.
    const auto getHighlighted = [&] {
        Highlight::GetVisitor count;
        count.Walk(project);
        return std::tuple(count.Objects, count.TopLevel, count.WithoutLabelsAndHandles);
    };
    Selection::CopyToHighlightVisitor().Walk(project);
    // A, B, x, y, z, p and q are seven objects, and the labels of the two groups make nine. A, p
    // and q are the three at the top level.
    EXPECT_EQ(getHighlighted(), std::tuple(9, 3, 7));
    Highlight::SetVisitor(false, VisitorFilter::Selected).Walk(project);
    EXPECT_EQ(getHighlighted(), std::tuple(0, 0, 0));
    Selection::ExistsVisitor exists;
    exists.Walk(project);
    EXPECT_EQ(exists.Selected, 9u);  // with the labels of the groups
    EXPECT_EQ(exists.SelectedTopLevel, 3u);
}

// Every object with its parent and its place in every scene.
using Places =
    std::vector<std::tuple<Uuid, const DocumentNode*, std::vector<Matrix4f>, std::string>>;
// A snapshot for comparison. Scenes are passed explicitly, so it does not depend on the current
// one. Parents are compared by address, which means that redo has to bring back the very same
// group and not an equal new one. The order of the walk counts as well.
Places GetPlaces(Project& project) {
    Places places;
    ObjectVisitor([&](Object& object) {
        std::vector<Matrix4f> matrices;
        std::string hidden;
        for (const Scene* scene : project.Scenes) {
            matrices.push_back(object.GetSceneTransformation(scene));
            hidden += object.IsHidden(scene) ? 'h' : 'v';
        }
        places.emplace_back(object.Identifier, object.GetParent(), matrices, hidden);
    }).Walk(project);
    return places;
}

TEST(SelectionTest, UndoBringsBackEveryPlaceInEveryScene) {
    constexpr int count = 5000;
    TestProject project;
    // The fixed seed makes every run take the same choices, so a failure can be repeated.
    std::mt19937 random(7);
    const auto roll = [&](uint32_t sides) { return random() % sides; };
    const auto select = [&](uint32_t sides) {
        Selection::DeselectAll(project);
        for (Object* object : project.Objects) {
            if (roll(sides) == 0)
                Selection::Select(*object);
        }
    };
    for (int number = 0; number < count; ++number) {
        Thing* thing = project.Add(At(float(number), float(roll(100))));
        // About one object in three gets places per scene. For the others, the calls in the loop
        // below change the one place they have. Nothing here is recorded, so the history will hold
        // just the edits.
        thing->IncludeInScenes.Set(roll(3) == 0, false);
        for (Scene* scene : project.Scenes) {
            project.CurrentScene.Set(scene, false);
            if (roll(2) == 0)
                thing->SetSceneTransformation(At(float(roll(100))), false);
            thing->SetSceneHidden(roll(4) == 0, false);
        }
    }
    const std::function<void()> edits[] = {
        [&] { Selection::GroupSelected(project); },
        [&] { Selection::GroupSelected(project); },  // with groups in it
        [&] {
            ObjectVisitor([&](Object& object) {
                object.Transform(TransformationTarget::Scene, At(1, 2, 3),
                                 TransformationMode::World, true);
            }).Walk(project);
        },
        [&] { Selection::UngroupSelected(project); },
        [&] {
            for (Object* object : project.Objects)
                object->SetSceneHidden(object->Selected, true);
        },
        [&] { Selection::GroupSelected(project); },
        [&] {
            // Takes the last group at the top level. The pointer is dereferenced unchecked, so
            // this edit has to come after one that leaves a group there.
            Group* group = nullptr;
            for (Object* object : project.Objects) {
                if (object->Kind == ObjectKind::Group)
                    group = static_cast<Group*>(object);
            }
            Selection::AddSelectedToGroup(project, *group);
        },
        [&] {
            // The selection made before each edit starts from top-level objects, so members are
            // picked here at random to let groups lose only some of theirs.
            for (Object* object : project.Objects) {
                if (object->Kind != ObjectKind::Group)
                    continue;
                for (Object* member : static_cast<Group*>(object)->Members)
                    member->SetSelected(roll(2) == 0, false);
            }
            Selection::RemoveSelectedFromGroups(project);
        },
        [&] {
            Selection::Duplicate(project, {1, 0, 0}, {0, 0, 90}, {}, 2);
        },
        [&] { Selection::DeleteSelected(project); },
    };
    std::vector<Places> places{GetPlaces(project)};
    uint32_t edit = 0;
    for (const auto& change : edits) {
        // Not recorded either, so undo and redo later run with a different current scene than some
        // of the edits did.
        project.CurrentScene.Set(project.Scenes[roll(3)], false);
        select(2 + edit % 2);
        // Held until the end of the iteration, so that the thousands of changes in one edit become
        // a single undo step.
        const DocumentWriteTransactionLock lock(&project);
        change();
        places.push_back(GetPlaces(project));
        // An edit without effect would make the undo check below pass for nothing. For edit n,
        // places[n] is the state before it and places[n + 1] the one after.
        EXPECT_NE(places[edit], places[edit + 1]) << "edit " << edit;
        ++edit;
    }
    // The second round shows that undo and redo leave the history itself intact.
    for (int round = 0; round < 2; ++round) {
        // The decrement inside the condition lets the unsigned step run down to 0 without wrapping
        // around.
        for (uint32_t step = edit; step-- > 0;) {
            project.GetUndo().Undo();
            // Compared outside the macro, so a failure prints a bool instead of thousands of
            // matrices. It ends the test at once, as the later steps build on this one.
            ASSERT_EQ(GetPlaces(project) == places[step], true) << "undo of " << step;
        }
        for (uint32_t step = 0; step < edit; ++step) {
            project.GetUndo().Redo();
            ASSERT_EQ(GetPlaces(project) == places[step + 1], true) << "redo of " << step;
        }
    }
}

TEST(SelectionTest, GroupsFollowTheirFirstMemberWithPlacesInScenes) {
    TestProject project;
    Thing* leader = project.Add(At(2));
    Thing* other = project.Add(At(4, 2));
    leader->IncludeInScenes.Set(true, false);
    leader->SetSceneStateTransformation(*project.Scenes[1], At(10), false);
    for (Object* object : project.Objects)
        Selection::Select(*object);
    const Group* group = Selection::GroupSelected(project);
    // The group is placed midway between its members: (2, 0) and (4, 2) give (3, 1). In the other
    // scene the leader is at 10 instead of 2, so the group and the other member are shifted by 8
    // as well, to (11, 1) and (12, 2).
    EXPECT_EQ(group->GetSceneTransformation(), At(3, 1));
    EXPECT_EQ(group->GetSceneTransformation(project.Scenes[1]), At(11, 1));
    EXPECT_EQ(other->GetSceneTransformation(project.Scenes[1]), At(12, 2));

    // The group is still selected from its creation. Its scene places go with it, so the other
    // member needs states of its own to stay at (12, 2) there.
    Selection::UngroupSelected(project);
    EXPECT_EQ(project.Objects.GetCount(), 2u);
    EXPECT_TRUE(other->IncludeInScenes);
    EXPECT_EQ(other->GetSceneTransformation(project.Scenes[1]), At(12, 2));
    EXPECT_EQ(leader->GetSceneTransformation(project.Scenes[1]), At(10));
}

TEST(SelectionTest, AGroupIsNeverAddedToItself) {
    TestProject project;
    Group* outer = project.Objects.AddWithoutUndo(std::make_unique<Group>(&project));
    Group* inner = outer->Members.AddWithoutUndo(std::make_unique<Group>(&project));
    Thing* thing = project.Add();
    for (Object* object : project.Objects)
        Selection::Select(*object);
    // Outer is selected as well, but contains the target, and moving it would make a circle of
    // parents. It has to be passed over while the thing still moves.
    Selection::AddSelectedToGroup(project, *inner);
    EXPECT_EQ(project.Objects.GetCount(), 1u);
    EXPECT_EQ(inner->GetParent(), outer);
    EXPECT_EQ(thing->GetParent(), inner);
}

TEST(SelectionTest, DuplicatesWithGrowingOffsetAndRotation) {
    TestProject project;
    project
        .Add({{{0.3420201f, -0.9396926f, 0, 0},
               {0.8137977f, 0.2961981f, 0.5f, 0},
               {-0.4698463f, -0.1710101f, 0.8660254f, 0},
               {2, -3, 5, 1}}})
        ->SetSelected(true, false);
    // The third vector is the point to rotate about. The original is (-2, 2, -1) away from it, a
    // distance of 3. Taking the offset and this point off the first copy's position leaves about
    // (-0.346, 2.897, -0.698), again of length 3. The second copy is turned further and has twice
    // the offset, (2, 4, 6).
    Selection::Duplicate(project, {1, 2, 3}, {10, 20, 30}, {4, -5, 6}, 2);
    const Matrix4f expected[] = {{{{-0.1631759f, -0.9595331f, -0.229499f, 0},
                                   {0.6304242f, -0.2803399f, 0.7238611f, 0},
                                   {-0.7589064f, -0.026565f, 0.6506576f, 0},
                                   {4.654117f, -0.1028019f, 8.302427f, 1}}},
                                 {{{-0.4924039f, -0.5785318f, -0.650261f, 0},
                                   {0.1868108f, -0.7999495f, 0.5702478f, 0},
                                   {-0.8500824f, 0.1593165f, 0.5019742f, 0},
                                   {7.203571f, 1.668352f, 12.65675f, 1}}}};  // by NumPy
    // Stops here on a wrong count, as the indices below would otherwise run past the end of the
    // list.
    ASSERT_EQ(project.Objects.GetCount(), 3u);
    EXPECT_FALSE(project.Objects[0]->Selected);
    for (int copy = 0; copy < 2; ++copy) {
        EXPECT_TRUE(project.Objects[copy + 1]->Selected);
        const Matrix4f& actual = project.Objects[copy + 1]->GetSceneTransformation();
        for (int element = 0; element < 16; ++element)
            EXPECT_NEAR(actual.m[element / 4][element % 4],
                        expected[copy].m[element / 4][element % 4], 1e-5f);
    }
}

}  // namespace
}  // namespace Model::Base
