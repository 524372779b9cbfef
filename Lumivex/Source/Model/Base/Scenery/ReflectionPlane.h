/*
 * A horizontal plane with a record and a visitor call of its own, which is left out of files older
 * than the first version that knows it.
 */
#pragma once

#include <memory>

#include "Model/Base/Records/RecordedObject.h"
#include "Model/Base/Scenery/HorizontalPlane.h"

namespace Model::Base {

// A floor that mirrors the scene.
class ReflectionPlane final : public RecordedObject<ReflectionPlane, HorizontalPlane> {
public:
    explicit ReflectionPlane(Project* project);

    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void VisitRecord(RecordVisitor& record);
    void Accept(ProjectVisitor& visitor) override;
};

}  // namespace Model::Base
