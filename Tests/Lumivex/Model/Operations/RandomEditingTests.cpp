/*
 * Runs a shuffled list of edits on random selections of a demo show and checks that each makes at
 * most one undo step. The project is saved as bytes after each step, and undoing and redoing them
 * all must give the same bytes again. All random choices come from one generator, so a seed stands
 * for a sequence. Selection changes between the steps are not undone, so the comparison relies on
 * their not being saved.
 */
#include <functional>
#include <random>

#include "Core/Resource.h"
#include "DemoShow/Show.h"
#include "Lumivex/Model/Operations/OperationTest.h"
#include "Model/Base/Drafting/PlotSymbol.h"
#include "Model/Base/Project/ModelResources.h"
#include "Model/Operations/AlignOperations.h"
#include "Model/Operations/Duplicate.h"
#include "Model/Operations/GeometryOperations.h"
#include "Model/Operations/MaterialOperations.h"
#include "Model/Operations/MirrorOperation.h"
#include "Model/Operations/PatchOperation.h"
#include "Model/Operations/PropertyOperations.h"
#include "Model/Operations/ReplaceOperations.h"
#include "Model/Operations/SelectByOperations.h"
#include "Model/Operations/SelectionOperationMask.h"
#include "Model/Operations/SequentialNumbering.h"
#include "Model/Operations/TransformOperation.h"

namespace Model::Operations {
namespace {

class RandomEditingTest : public OperationTest, protected PatchOperation::PromptHandler {
protected:
    struct Edit {
        // Must be a literal, since the list of steps keeps only the pointer.
        const char* name;
        std::function<void()> run;
    };

    RandomEditingTest() {
        // The order matters: resources are set up first, then the models are loaded, and only then
        // is the show built.
        EXPECT_TRUE(Core::Resource::Initialize());
        models = ModelResources::Load();
        DemoShow::BuildShow(project);
        project.Snapshots.Clear();  // most of the file, and no operation touches them
        if (project.Scenes.IsEmpty())
            AddTwoScenes();
        // These make sure that some edits have something to work on: the cable has handles to
        // split, the single line can become a pipe, and the lamp already has a yoke.
        AddCable({}, {3, 0, 0});
        BodyModelBuilder builder;
        builder.Model->Lines.Append({{0, 0, 0}, {1, 0, 0}});
        AddStatic(builder.Finish());
        Add(MakeProfile(&project)).Yoke.Set(MakeYoke(&project), false);
        // About one object in three is included in scenes, so that both cases come up.
        for (Object* object : project.Objects)
            object->IncludeInScenes.SetWithoutUndo(Draw(3) == 0);
        // The test compares the undo count with its own steps, so it has to start at 0.
        history.Clear();
    }

    bool Confirm(PatchOperation&) override { return true; }
    // Draws among all four answers. The patch edit starts at channel 480, which leaves 32 of 512,
    // so an overflow is likely.
    Overflow AskOverflow(const PatchOperation&, const DmxUniverse&, const DmxUniverse*) override {
        return Overflow(Draw(4));
    }

    // The count must not be 0, as it is the divisor.
    uint32_t Draw(size_t count) { return random() % count; }
    // Whole metres, from -4 to 4 in x and z and from 0 to 8 in height.
    Vector3f DrawPoint() { return {Draw(9) - 4.0f, float(Draw(9)), Draw(9) - 4.0f}; }
    // Two times in three the scene, else one of the targets with the values 2 to 4.
    TransformationTarget DrawTarget() {
        return Draw(3) ? TransformationTarget::Scene : TransformationTarget(2 + Draw(3));
    }

    // Whole objects and parts of them, selected and highlighted alike.
    void Pick() {
        // Includes members, labels and handles, which project.Objects does not list by themselves.
        const std::vector<Object*> all = Collect(project, VisitorFilter::All);
        Select({});
        for (int i = 0; i < 5; ++i) {
            Selection::Select(*project.Objects[Draw(project.Objects.GetCount())]);
            Selection::Select(*all[Draw(all.size())]);
        }

        if (Draw(4) == 0)
            SelectByLocationOperation::Execute(project, [](const Object&) { return true; });
        // Some edits work on the selection and others on what is highlighted, so both have to hold
        // the same objects.
        Selection::CopyToHighlightVisitor().Walk(project);
        // The result is not used. The mask only has to cope with whatever was picked.
        GetSelectionOperationMaskOperation::Execute(project, {});
    }

    std::string Save() {
        Core::IO::Buffer stream;
        Core::IO::MemoryStreamWriter writer(stream);
        ProjectSerializationContext context;
        context.ImageSink = [](const auto&) { return true; };  // spares most of the time
        project.Serialize(context, writer);
        EXPECT_FALSE(context.HasFailed());
        // Built from two pointers, so zero bytes do not end the string.
        return {stream.data, stream.data + stream.length};
    }

    // The lambdas draw their values when they run, not when the list is made, and they refer to
    // this fixture, so the list must not outlive it.
    std::vector<Edit> GetEdits() {
        namespace WithLamp = ReplaceWithLightingFixtureOperation;
        return {
            {"transform",
             [&] {
                 TransformOperation::Execute(project, Place(DrawPoint(), 20),
                                             {DrawTarget(), TransformationMode(Draw(3))});
             }},
            {"reset", [&] { ResetTransformationOperation::Execute(project, DrawTarget()); }},
            {"align",
             [&] {
                 AlignOperation::Execute(project, {}, Axis(Draw(3)), AlignOperation::Edge::Centre,
                                         DrawTarget());
             }},
            {"spread", [&] { SpreadEvenOperation::Execute(project, {}, Axis::X, DrawTarget()); }},
            {"mirror",
             [&] {
                 MirrorOperation::Execute(project, DrawPoint(), {1, 0, 0});
             }},
            {"patch",
             [&] { PatchOperation(project).Execute(*this, project.DmxUniverses[0], 480); }},
            {"unpatch", [&] { UnpatchSelection(project); }},
            {"spot", [&] { WithLamp::ExecuteOnHighlighted(project, *MakeSpot(nullptr)); }},
            {"profile", [&] { WithLamp::ExecuteOnHighlighted(project, *MakeProfile(nullptr)); }},
            {"yoke", [&] { WithLamp::ExecuteOnHighlighted(project, *MakeYoke(nullptr)); }},
            {"attach",
             [&] {
                 // The sample belongs to no project and is gone after this statement, so the
                 // operation has to copy what it needs. The same goes for the other samples in
                 // this list.
                 AttachLightingFixtureOperation::ExecuteOnHighlighted(project, *MakeYoke(nullptr));
             }},
            {"shape",
             [&] {
                 ReplaceWithLightingShapeOperation::ExecuteOnHighlighted(project,
                                                                         *MakeBulb(nullptr));
             }},
            {"hoist",
             [&] {
                 ReplaceWithMotionFixtureOperation::ExecuteOnHighlighted(project,
                                                                         *MakeHoist(nullptr));
             }},
            {"truss",
             [&] {
                 ReplaceWithTrussOperation::ExecuteOnHighlighted(project,
                                                                 Truss(nullptr, TrussType::Ladder));
             }},
            {"material",
             [&] {
                 const Material material(nullptr);
                 SetMaterialOperation::Execute(project, &material);
             }},
            {"mapping style",
             [&] {
                 SetMaterialMappingStyleOperation::Execute(project,
                                                           MaterialProperty::MappingStyles::Manual);
             }},
            {"move mapping",
             [&] {
                 // Unlike the next edit, which sets the mapping, this one moves what is there.
                 TransformMaterialMappingOperation::Execute(project, Place(DrawPoint()), true);
             }},
            {"set mapping",
             [&] {
                 SetMaterialMappingTransformationOperation::Execute(project, Place(DrawPoint()));
             }},
            {"reset mapping",
             [&] { ResetMaterialMappingTransformationOperation::Execute(project); }},
            {"layer",
             [&] {
                 SetLayerOperation::Execute(project, VisitorFilter::Highlighted, project.Layers[0],
                                            true);
             }},
            {"carry", [&] { Carry(); }},
            {"symbol", [&] { SetPlotSymbolOperation::Execute(project, PlotSymbol(nullptr)); }},
            {"filter", [&] { AddFilterOperation::Execute(project, Filter(nullptr)); }},
            {"gobo", [&] { AddGoboOperation::Execute(project, Gobo(nullptr)); }},
            {"remove frames",
             [&] {
                 RemoveSlotFramesOperation::Execute(project,
                                                    RemoveSlotFramesOperation::Frames(Draw(2)));
             }},
            {"focus",
             [&] {
                 DmxUniverseFeedbackBuffer buffer;
                 FocusOperation::Execute(project, DrawPoint(), &buffer, true);
             }},
            {"refine", [&] { EdgeRefineOperation::Execute(project); }},
            {"pipes", [&] { ConvertLinesToPipesOperation::Execute(project); }},
            {"split", [&] { Split(); }},
            {"units", [&] { NumberUnitsSequentially(project, {.Start = Draw(99)}); }},
            {"circuits", [&] { NumberCircuitsSequentially(project, {.Start = Draw(99)}); }},
            {"channels", [&] { NumberChannelsSequentially(project, {.Start = Draw(99)}); }},
            {"duplicate",
             [&] {
                 // Duplicate is called inside a transaction opened here, so that all copies
                 // together are one step.
                 const DocumentWriteTransactionLock lock(&project);
                 Selection::Duplicate(project, DrawPoint(), {0, 30, 0}, {}, 2);
             }},
        };
    }

    // Without a hoist nothing happens, and the test then expects an unchanged project. Labels and
    // handles are left out of what is to be carried.
    void Carry() {
        const auto hoists = Collect<MotionFixture>(project, VisitorFilter::All);
        if (!hoists.empty())
            SetMotionFixtureOperation::Execute(GetSelected(), *hoists[Draw(hoists.size())]);
    }
    // Replaces what Pick has selected, since a split needs a single handle. It relies on the cable
    // from the constructor, for without handles Draw would divide by 0.
    void Split() {
        const auto handles = Collect<MeasureHandle>(project, VisitorFilter::All);
        Select({handles[Draw(handles.size())]});
        SplitOperation::Execute(project);
    }

    std::unique_ptr<ModelResources> models;
    std::mt19937 random{uint32_t(GTEST_FLAG_GET(random_seed))};
};

// --gtest_random_seed gives other sequences.
TEST_F(RandomEditingTest, EachEditIsOneStepThatUndoAndRedoReplayExactly) {
    std::vector<Edit> edits = GetEdits();
    // Holds one more than steps: states[i] is the project before step i and states[i + 1] the
    // project after it.
    std::vector<std::string> states{Save()};
    std::vector<const char*> steps;
    // Each edit runs once, so the seed decides which edits come before it and what they leave for
    // it.
    std::ranges::shuffle(edits, random);
    for (const Edit& edit : edits) {
        Pick();
        edit.run();
        // An edit may find nothing to do in what was picked. That is fine as long as the project
        // is really unchanged, since a change without a step could not be undone.
        if (size_t(history.GetUndoCount()) == steps.size()) {
            ASSERT_TRUE(Save() == states.back()) << edit.name << " has left no step";
            continue;
        }
        states.push_back(Save());
        steps.push_back(edit.name);
        // Fails when one edit has left two or more steps.
        ASSERT_EQ(size_t(history.GetUndoCount()), steps.size()) << edit.name;
    }
    // Guards against a run in which hardly any edit did something: of 33 edits at least 17 must
    // have made a step.
    EXPECT_GT(steps.size(), edits.size() / 2);
    // Counts down to 0 with an unsigned index: the test comes before the decrement, so the body
    // sees size - 1 first and 0 last.
    for (size_t step = steps.size(); step-- > 0;) {
        history.Undo();
        // Compared inside ASSERT_TRUE, because ASSERT_EQ would print both saved projects in full.
        ASSERT_TRUE(Save() == states[step]) << "undo of " << steps[step];
    }
    for (size_t step = 0; step < steps.size(); ++step) {
        history.Redo();
        // Redo starts from the state that the last undo restored, so an undo that left something
        // behind outside the saved bytes can still show up here.
        ASSERT_TRUE(Save() == states[step + 1]) << "redo of " << steps[step];
    }
}

}  // namespace
}  // namespace Model::Operations
