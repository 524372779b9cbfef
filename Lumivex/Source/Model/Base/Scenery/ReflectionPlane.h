#pragma once

#include <memory>

#include "Model/Base/Scenery/HorizontalPlane.h"

namespace Model::Base {

// A floor that mirrors the scene.
class ReflectionPlane final : public HorizontalPlane {
public:
    explicit ReflectionPlane(Project* project);

    std::unique_ptr<Object> Clone(Project* target) const override;
    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void SerializeRecord(ProjectSerializationContext& context,
                         Core::IO::StreamWriter& writer) override;
    void Accept(ProjectVisitor& visitor) override;

    // Null, and a failed context, when the data is damaged.
    static std::unique_ptr<ReflectionPlane> Deserialize(ProjectDeserializationContext& context,
                                                        Core::IO::StreamReader& reader,
                                                        Project* project);

private:
    void VisitFields(FieldVisitor&& fields);
};

}  // namespace Model::Base
