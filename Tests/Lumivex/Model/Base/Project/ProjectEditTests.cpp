/*
 * Drives a sample project through random edits, undo and redo, and compares the files it writes
 * along its history. The editor draws its choices from a seeded generator, so a failing seed can
 * be run again. The files are kept in a list whose index is the undo count, which tells what the
 * project must look like after a step back or forth. A second test counts the notices about drawn
 * content under a lock and during a suspension.
 */
#include <gtest/gtest.h>

#include <functional>
#include <random>
#include <vector>

#include "Lumivex/Model/Base/Files/ProjectBytes.h"
#include "Lumivex/Model/Base/Files/SampleProject.h"
#include "Lumivex/Model/Base/Objects/TestObject.h"
#include "Model/Base/Objects/Selection.h"
#include "Model/Operations/Duplicate.h"

namespace Model::Base {
namespace {

using ProjectBytes::Write;

// What users do with a project, each with any object or whatever is selected.
class ProjectEditor {
public:
    explicit ProjectEditor(uint32_t seed) : random(seed) { FillSampleProject(project); }

    void Edit() {
        // The pointers are collected anew for each edit, since the edit before may have deleted
        // objects.
        std::vector<Object*> objects;
        ObjectVisitor([&](Object& object) {
            if (object.Kind != ObjectKind::Annotation)
                objects.push_back(&object);
        }).Walk(project);
        const std::function<void(Object&)> edits[] = {
            [&](Object& o) { o.SetSceneTransformation(At(float(Random(9))), true); },
            [&](Object& o) { o.SetSceneHidden(Random(2), true); },
            [&](Object& o) { o.IncludeInScenes.Set(Random(2), true); },
            [&](Object& o) { o.Layer.Set(Pick(project.Layers), true); },
            [&](Object&) { project.CurrentScene.Set(Pick(project.Scenes), true); },
            [&](Object&) { project.Scenes.Add(std::make_unique<Scene>(&project)); },
            [&](Object&) { project.Layers.Add(std::make_unique<Layer>(&project)); },
            [&](Object&) { project.Objects.Add(std::make_unique<FocusPlane>(&project)); },
            [&](Object&) { Remove(project.Scenes); },
            [&](Object&) { Remove(project.Layers); },
            [&](Object&) { Remove(project.LayerSets); },
            [&](Object&) { Remove(project.TextureGenerators); },
            [&](Object&) { Remove(project.DmxUniverses); },
            [&](Object&) { Selection::GroupSelected(project); },
            [&](Object&) { Selection::UngroupSelected(project); },
            [&](Object&) { Selection::RemoveSelectedFromGroups(project); },
            [&](Object&) { Selection::DeleteSelected(project); },
            [&](Object&) {
                Selection::Duplicate(project, {1, 0, 0}, {0, 10, 0}, {}, 1);
            },
        };
        for (Object* object : objects)
            object->SetSelected(Random(4) == 0, true);
        // The edits take a reference, so nothing runs in a project without objects; Random(0)
        // would also divide by zero.
        if (!objects.empty())
            edits[Random(std::size(edits))](*objects[Random(objects.size())]);
    }
    uint32_t Random(size_t below) { return uint32_t(random() % below); }

    Project project;

private:
    // Gives null for an empty list, so that a layer or the current scene can also be set to
    // nothing.
    template <typename T>
    T* Pick(const DocumentNodeList<T>& list) {
        return list.IsEmpty() ? nullptr : list[Random(list.GetCount())];
    }
    template <typename T>
    void Remove(DocumentNodeList<T>& list) {
        if (!list.IsEmpty())
            list.RemoveAt(Random(list.GetCount()));
    }

    std::mt19937 random;
};

TEST(ProjectEditTest, UndoAndRedoGiveTheFilesOfBeforeAndFilesComeBackWhole) {
    for (uint32_t seed = 0; seed < 10 && !testing::Test::HasFailure(); ++seed) {
        ProjectEditor editor(seed);
        Project& project = editor.project;
        ASSERT_EQ(project.GetUndo().GetUndoCount(), 0);
        std::vector<std::vector<uint8_t>> files{Write(project)};  // by the length of the history
        for (int round = 0; round < 20; ++round) {
            {
                // Holds up to two edits, which must add at most one step to the history: with two
                // steps the resize below would insert an empty file.
                const DocumentWriteTransactionLock lock(&project);
                for (uint32_t left = editor.Random(3); left-- > 0;)
                    editor.Edit();
            }
            // With steps left to redo, the history has not grown and the list still fits.
            // Otherwise the files of a dropped branch go: after undoing from 5 to 3 and one new
            // step the count is 4, files 0 to 3 stay and the new one gets index 4.
            if (project.GetUndo().GetRedoCount() == 0) {
                files.resize(project.GetUndo().GetUndoCount());
                files.push_back(Write(project));
            }
            // More undos may be asked for than there are steps; at count 0 the project must go on
            // giving files[0].
            for (uint32_t left = editor.Random(4); left-- > 0;) {
                project.GetUndo().Undo();
                ASSERT_TRUE(Write(project) == files[project.GetUndo().GetUndoCount()]) << seed;
            }
            if (editor.Random(2)) {
                project.GetUndo().Redo();
                ASSERT_TRUE(Write(project) == files[project.GetUndo().GetUndoCount()]) << seed;
            }
        }
        const std::vector<uint8_t> file = Write(project);
        Project::LoadResult result;
        const auto read = ProjectBytes::Read(file, result);
        ASSERT_TRUE(read) << seed;
        EXPECT_TRUE(Write(*read) == file) << seed;
    }
}

TEST(ProjectEditTest, TellsOnceWhenSomethingDrawnHasChanged) {
    struct Listener : TestProject {
        void NotifyPropertyChanged(PropertyChange change) override {
            told += change.id == contentChanged;
            TestProject::NotifyPropertyChanged(change);
        }
        int told = 0;
    } project;
    Thing* thing = project.Add();
    Object* camera = project.Objects.AddWithoutUndo(std::make_unique<Camera>(&project));
    // Adding the two objects may have been told as well, so the count starts here.
    project.told = 0;
    camera->SetSceneTransformation(At(1), true);
    EXPECT_EQ(project.told, 0);
    {
        const DocumentWriteTransactionLock lock(&project);
        thing->SetSceneTransformation(At(1), true);
        thing->SetSceneTransformation(At(2), true);
    }
    // The camera told nothing, and two changes under one lock are told once.
    EXPECT_EQ(project.told, 1);
    project.SetChangeNotificationSuspended(true);
    thing->SetSceneTransformation(At(3), true);
    thing->SetSceneTransformation(At(4), true);
    EXPECT_EQ(project.told, 1);
    // Lifting the suspension makes up for both changes with a single notice, from 1 to 2.
    project.SetChangeNotificationSuspended(false);
    EXPECT_EQ(project.told, 2);
}

}  // namespace
}  // namespace Model::Base
