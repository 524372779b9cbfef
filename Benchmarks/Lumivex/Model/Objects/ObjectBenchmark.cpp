#include <malloc.h>

#include <deque>
#include <memory>

#include "Model/Base/Objects/Group.h"
#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Scene.h"
#include "Ratio.h"

using namespace Model::Base;
using Core::Types::Composite::Matrix4f;

namespace {

// Groups of ten, every other one with places of its own in each scene.
struct Stage {
    explicit Stage(int objectCount) {
        const DocumentWriteTransactionLock lock(&project);
        for (int count = 0; count < 3; ++count)
            project.Scenes.AddWithoutUndo(std::make_unique<Scene>(&project));
        project.CurrentScene.Set(project.Scenes[0], false);
        for (int count = 0; count < objectCount; count += 10) {
            auto* group = project.Objects.AddWithoutUndo(std::make_unique<Group>(&project));
            group->IncludeInScenes.Set(count % 20 == 0, false);
            for (int member = 1; member < 10; ++member)
                group->Members.AddWithoutUndo(
                    std::make_unique<Object>(&project, ObjectKind::Static, true, NodeType::Static));
        }
    }
    void Select() {
        const DocumentWriteTransactionLock lock(&project);
        Selection::DeselectAll(project);
        for (Object* object : project.Objects)
            Selection::Select(*object);
    }
    void Transform() {
        {
            const DocumentWriteTransactionLock lock(&project);
            const Matrix4f matrix = Matrix4f::FromTranslation({1, 2, 3});
            ObjectVisitor([&](Object& object) {
                object.Transform(TransformationTarget::Scene, matrix, TransformationMode::World,
                                 true);
            }).Walk(project);
        }
        project.GetUndo().Clear();
    }

    Project project;
};

}  // namespace

// Time must grow with the number of objects and no faster: the target is 1.2. The small projects
// are as many as make up the large one, so that the caches of the processor help neither.
int main() {
    // Only the large project would return its history to the system and wait for new pages.
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    mallopt(M_MMAP_THRESHOLD, 1 << 30);
    Stage large(100000);
    std::deque<Stage> small;
    for (int count = 0; count < 10; ++count)
        small.emplace_back(10000);
    const auto compare = [&](const char* name, void (Stage::*edit)()) {
        return PrintRatio(
            name, 1.8, [&] { (large.*edit)(); },
            [&] {
                for (Stage& stage : small)
                    (stage.*edit)();
            },
            10);
    };
    const bool select = compare("Selecting 100,000 objects / 10 x 10,000", &Stage::Select);
    const bool transform = compare("Transforming them / 10 x 10,000", &Stage::Transform);
    return select && transform ? 0 : 1;
}
