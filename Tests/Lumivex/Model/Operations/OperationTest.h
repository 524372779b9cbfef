/*
 * Gives the operation tests an empty project and short ways to fill it, select in it and read
 * positions back. What the Add methods make is owned by the project or by a group in it, and the
 * references returned stay valid only as long as it is there. Nothing here is meant to leave an
 * undo step, so tests can count the steps of the operation alone.
 */
#pragma once

#include <gmock/gmock.h>

#include <initializer_list>
#include <memory>
#include <vector>

#include "Lumivex/Model/Base/Fixtures/Stage.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Drafting/Measure.h"
#include "Model/Base/Objects/Group.h"
#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Scene.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Scenery/Truss.h"
#include "Model/Operations/Walk.h"

namespace Model::Operations {

using namespace Base;
using namespace Base::Samples;
using Core::Types::Ref;
using Core::Types::String;
using testing::ElementsAre;

inline Vector3f GetPosition(const Object& object, const Scene* scene = nullptr) {
    return object.GetSceneTransformation(scene).GetTranslation();
}

// The factor turns degrees into radians. Without an angle the rotation is skipped, so the matrix
// stays exact, and the position is set last and is not turned.
inline Matrix4f Place(const Vector3f& position, float degreesAboutY = 0) {
    Matrix4f matrix;
    if (degreesAboutY != 0)
        matrix.SetRotationY(degreesAboutY * 0.017453293f);
    matrix.SetTranslation(position);
    return matrix;
}

// An empty project, and short ways to fill it without undo.
class OperationTest : public testing::Test {
protected:
    // The position is in the scene, also for members: a box at x = 9 in a group at x = 10 stands
    // at 9, not at 19.
    template <typename T>
    T& Add(std::unique_ptr<T> object, const Vector3f& position = {}, Group* group = nullptr) {
        object->SetSceneTransformation(Place(position), false);
        return *(group ? group->Members : project.Objects).AddWithoutUndo(std::move(object));
    }

    Static& AddStatic(const Ref<BodyModel>& model, const Vector3f& position = {},
                      Group* group = nullptr) {
        auto object = std::make_unique<Static>(&project);
        object->Body->Model.SetWithoutUndo(StoredBodyModel::FindOrCreate(model, &project));
        return Add(std::move(object), position, group);
    }
    // The box reaches half its size to each side of the position.
    Static& AddBox(const Vector3f& position, const Vector3f& size = {1, 1, 1},
                   Group* group = nullptr) {
        BodyModelBuilder builder;
        builder.AddBox(size);
        return AddStatic(builder.Finish(), position, group);
    }
    Group& AddGroup(const Vector3f& position = {}, Group* group = nullptr) {
        return Add(std::make_unique<Group>(&project), position, group);
    }
    // Two metres long.
    Truss& AddTruss(const Vector3f& position, Group* group = nullptr) {
        return Add(std::make_unique<Truss>(&project, TrussType::Square), position, group);
    }
    Measure& AddCable(const Vector3f& from, const Vector3f& to) {
        Measure& cable = Add(std::make_unique<Measure>(&project, Measure::Types::Cable));
        cable.Handles[0]->SetSceneTransformation(Place(from), false);
        cable.Handles[1]->SetSceneTransformation(Place(to), false);
        return cable;
    }
    Layer* AddLayer() { return project.Layers.AddWithoutUndo(std::make_unique<Layer>(&project)); }
    // Returns the one that is not current.
    Scene* AddTwoScenes() {
        project.CurrentScene.Set(project.Scenes.AddWithoutUndo(std::make_unique<Scene>(&project)),
                                 false);
        return project.Scenes.AddWithoutUndo(std::make_unique<Scene>(&project));
    }

    // These and all that they hold, and nothing else.
    void Select(std::initializer_list<Object*> objects) {
        Selection::DeselectAll(project);
        for (Object* object : objects)
            Selection::Select(*object);
    }
    // Goes through the selection and leaves it empty, so an operation that reads the wrong one of
    // the two finds nothing.
    void Highlight(std::initializer_list<Object*> objects) {
        Select(objects);
        Selection::CopyToHighlightVisitor().Walk(project);
        Select({});
    }
    // Without labels and handles.
    std::vector<Object*> GetSelected() {
        std::vector<Object*> selected = Collect(project, VisitorFilter::Selected);
        std::erase_if(selected, [](const Object* object) { return IsLabelOrHandle(*object); });
        return selected;
    }

    Project project;
    // Must come after project, from which it is initialised.
    DocumentUndo& history = project.GetUndo();
};

}  // namespace Model::Operations
