#pragma once

#include <cstdint>

#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Project/ProjectItem.h"

namespace Model::Base {

class ProjectDeserializationContext;
class ProjectSerializationContext;

// How the project is drawn: the choice between speed and detail, and the scale of the heat map.
class RenderingSettings final : public ProjectItem {
public:
    static constexpr int32_t highestPriority = 4;

    explicit RenderingSettings(Project* project);

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    void Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader);

    // These three suit the computer, so a project brings them along only where it was saved.
    DocumentProperty<int32_t> Priority{this, 0x3E0001, 2};  // from 0, speed, to 4, detail
    DocumentProperty<bool> AdaptiveQuality{this, 0x3E0002, true};
    DocumentProperty<int32_t> ResolutionLimit{this, 0x3E0003};  // height in pixels; 0 for none

    DocumentProperty<bool> ShowPerformanceInformation{this, 0x3E0005};
    DocumentProperty<float> EffectRate{this, 0x3E0006, 0.25f};
    DocumentProperty<float> HeatmapMin{this, 0x3E0007, 10.0f};
    DocumentProperty<float> HeatmapMax{this, 0x3E0008, 3000.0f};
};

}  // namespace Model::Base
