#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "Model/Base/Bodies/Body.h"
#include "Model/Base/Dmx/UniversePatchProperty.h"
#include "Model/Base/Dmx/UniversePatchable.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Records/RecordedObject.h"

namespace Model::Base {

// A box of haze about its origin, in which beams can be seen. A console can set its density and
// variation. Its body is a grid on the six faces.
class Smoke final : public RecordedObject<Smoke>, public UniversePatchable {
public:
    explicit Smoke(Project* project);

    void Detach(bool replayed) override;
    void NotifyPropertyChanged(PropertyChange change) override;
    void NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) override;
    void VisitRecord(RecordVisitor& record);
    void Accept(ProjectVisitor& visitor) override;
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override;

    Core::Types::Uuid GetFixtureIdentifier() const override { return Identifier; }
    UniversePatchProperty& GetPatchProperty() override { return Patch; }
    Core::Types::String GetMake() const override { return U"Lumivex"; }
    Core::Types::String GetName() const override { return U"Smoke"; }
    Core::Types::Uuid GetModeIdentifier() const override;
    uint16_t GetChannelCount() const override;
    void GetChannels(std::vector<PatchChannel>& channels) const override;

    // Around the fixtures, statics, trusses and stage objects of the project, with room to spare.
    void FitToProject(bool recordUndo);

    DocumentProperty<bool> AutoSize{this, 0x420001};       // fits whenever the project changes
    DocumentProperty<float> Width{this, 0x420002, 10.0f};  // metres
    DocumentProperty<float> Height{this, 0x420003, 10.0f};
    DocumentProperty<float> Depth{this, 0x420004, 10.0f};
    DocumentProperty<float> Density{this, 0x420005, 0.15f};  // these three from 0 to 1
    DocumentProperty<float> Variation{this, 0x420006, 0.75f};
    DocumentProperty<float> EdgeSoftness{this, 0x420009, 0.5f};
    UniversePatchProperty Patch;
    DocumentNodeProperty<Base::Body> Body{this, 0x420008};  // there always is one

private:
    void BuildBody();
    void ApplyDmx();

    DocumentNodeReferenceProperty<Project> observedProject{this, 0x421000};
    // As last received: what the user sets holds until the console sends something else.
    std::optional<uint16_t> densityLevel, variationLevel;
};

}  // namespace Model::Base
