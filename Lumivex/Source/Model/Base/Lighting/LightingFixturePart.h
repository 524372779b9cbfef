#pragma once

#include <cstdint>
#include <memory>

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Lighting/LightingFixtureBody.h"
#include "Model/Base/Lighting/LightingFixtureLensBody.h"
#include "Model/Base/Project/ProjectItem.h"

namespace Model::Base {

class RecordVisitor;

// The base, yoke, head or mirror of a lighting fixture, and the axis that it turns about. Its plain
// fields are filled before it is attached; the fixture keeps the matrices up to date.
class LightingFixturePart final : public ProjectItem {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;

    enum class Axes : int32_t { None, Pan, Tilt, Pitch };

    // With a lens that has no mesh yet.
    LightingFixturePart(Project* project, std::unique_ptr<LightingFixtureBody> body);

    // What files hold of it: the copy's lens and matrices are new.
    std::unique_ptr<LightingFixturePart> Clone(Project* target) const;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer);
    // Null, and a failed context, when the data is damaged. The fixture's record has the connector.
    static std::unique_ptr<LightingFixturePart> Deserialize(ProjectDeserializationContext& context,
                                                            Core::IO::StreamReader& reader,
                                                            Project* project,
                                                            ConnectorLocation connector);
    // Null also for an element of another name.
    static std::unique_ptr<LightingFixturePart> DeserializeBlockTree(
        ProjectDeserializationContext& context, const Core::IO::BlockTree& element,
        Project* project, ConnectorLocation connector);

    static constexpr uint32_t mountOffsetId = 0x410003, livePoseTransformationId = 0x410005;
    DocumentNodeProperty<LightingFixtureBody> Body{this, 0x410001};          // never null
    DocumentNodeProperty<LightingFixtureLensBody> LensBody{this, 0x410002};  // nor this
    // Of an accessory: to the aperture of the part that carries it.
    DocumentProperty<Matrix4f> MountOffset{this, mountOffsetId};
    // In the frame of the fixture: with all axes centred, and as they stand now.
    DocumentProperty<Matrix4f> RestPoseTransformation{this, 0x410004};
    DocumentProperty<Matrix4f> LivePoseTransformation{this, livePoseTransformationId};

    int32_t HostPartIndex = -1;  // of the part that carries it, unchecked; -1 is the fixture
    Axes HostAxis = Axes::None;
    int32_t HostAxisIndex = 0;  // of the simulated motion that drives it, from 1; 0 for none
    Vector3f HostAxisOrigin;    // in the frame of the fixture
    Vector3f HostAxisDirection;
    float HostAxisRange = 0;    // degrees
    float HostAxisMinTime = 0;  // seconds for the whole range

private:
    void VisitFields(RecordVisitor&& fields);
};

}  // namespace Model::Base
