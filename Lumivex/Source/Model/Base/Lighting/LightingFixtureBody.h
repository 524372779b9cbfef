#pragma once

#include <memory>

#include "Core/Types/Ref.h"
#include "Model/Base/Bodies/Body.h"
#include "Model/Base/Lighting/Housing.h"

namespace Core::IO {
class BlockTree;
class StreamReader;
class StreamWriter;
}  // namespace Core::IO

namespace Model::Base {

class Project;
class ProjectDeserializationContext;
class ProjectSerializationContext;

// What is seen of one part of a fixture: the mesh that came with it, or else one that is made from
// its housing and shared with all equal ones.
class LightingFixtureBody final : public Body {
public:
    using Vector3f = Core::Types::Composite::Vector3f;

    // `storedModel` is null or belongs to the project.
    LightingFixtureBody(Project* project, const Base::Housing& housing,
                        const Core::Types::Ref<StoredBodyModel>& storedModel = nullptr);

    std::unique_ptr<LightingFixtureBody> Clone(Project* target) const;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null, and a failed context, when the data is damaged.
    static std::unique_ptr<LightingFixtureBody> Deserialize(ProjectDeserializationContext& context,
                                                            Core::IO::StreamReader& reader,
                                                            Project* project,
                                                            const Vector3f& origin,
                                                            ConnectorLocation connector);
    // Null also for an element of another name.
    static std::unique_ptr<LightingFixtureBody> DeserializeBlockTree(
        ProjectDeserializationContext& context, const Core::IO::BlockTree& element,
        const Core::Types::String& name, Project* project, const Vector3f& origin,
        ConnectorLocation connector);

    // Where light sources and accessories sit: on a stored mesh at its front and back.
    const Vector3f& GetAperturePoint() const { return aperturePoint; }
    const Vector3f& GetSecondPoint() const { return secondPoint; }

    const Base::Housing Housing;
    const bool HasStoredModel;

private:
    void BuildBodyModel();
    void UpdateBodyPoints();

    Vector3f aperturePoint, secondPoint;
};

}  // namespace Model::Base
