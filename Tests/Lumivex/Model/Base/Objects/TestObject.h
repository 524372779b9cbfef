/*
 * Gives tests a minimal object and a project ready to hold it. TestProject creates its scenes as
 * it is constructed; Add then places a Thing, for instance with a matrix from At, and hands it to
 * the project, which owns it from then on. The returned pointer does not own the Thing.
 */
#pragma once

#include <memory>

#include "Model/Base/Objects/Group.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Scene.h"

namespace Model::Base {

// A point that can be copied.
class Thing : public Object {
public:
    explicit Thing(Project* project, ObjectKind kind = ObjectKind::Static,
                   NodeType type = NodeType::Static)
        : Object(project, kind, true, type) {}

    std::unique_ptr<Object> Clone(Project* target) const override {
        auto copy = std::make_unique<Thing>(target, Kind, GetType());
        copy->Assign(*this, AssignForClone);
        return copy;
    }
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override {
        Core::Types::BoundingBox box;
        // The box holds this single point, so turning or scaling the Thing itself does not widen
        // it.
        box.IncludePoint((GetSceneTransformation() * query.ViewMatrix).GetTranslation());
        return box;
    }
};

inline Core::Types::Composite::Matrix4f At(float x, float y = 0, float z = 0) {
    return Core::Types::Composite::Matrix4f::FromTranslation({x, y, z});
}

// Scenes one to three, the first being the current one.
class TestProject : public Project {
public:
    TestProject() {
        for (int count = 0; count < 3; ++count)
            Scenes.AddWithoutUndo(std::make_unique<Scene>(this));
        // This has to follow the loop, since Scenes[0] does not exist before it.
        CurrentScene.Set(Scenes[0], false);
    }

    Thing* Add(const Core::Types::Composite::Matrix4f& placement = {}) {
        auto thing = std::make_unique<Thing>(this);
        thing->Transformation.Edit() = placement;
        return Objects.AddWithoutUndo(std::move(thing));
    }
};

}  // namespace Model::Base
