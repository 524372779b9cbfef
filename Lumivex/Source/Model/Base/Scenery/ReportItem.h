#pragma once

#include <cstdint>
#include <memory>

#include "Model/Base/Dmx/UniversePatchProperty.h"
#include "Model/Base/Dmx/UniversePatchable.h"
#include "Model/Base/Records/RecordedObject.h"

namespace Model::Base {

// Equipment without a model, which counts in reports and totals and may occupy DMX channels.
class ReportItem final : public RecordedObject<ReportItem>, public UniversePatchable {
public:
    explicit ReportItem(Project* project);

    void Detach(bool replayed) override;
    void NotifyPropertyChanged(PropertyChange change) override;
    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void VisitRecord(RecordVisitor& record);
    void Accept(ProjectVisitor& visitor) override;
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override;  // its position

    Core::Types::Uuid GetFixtureIdentifier() const override { return Identifier; }
    UniversePatchProperty& GetPatchProperty() override { return Patch; }
    Core::Types::String GetMake() const override { return U"Lumivex"; }
    Core::Types::String GetName() const override { return Name; }
    Core::Types::Uuid GetModeIdentifier() const override;  // one for each number of channels
    uint16_t GetChannelCount() const override;             // as many as a universe can have
    void GetChannels(std::vector<PatchChannel>& channels) const override;

    DocumentProperty<int32_t> Section{this, 0x480001, 1};  // of reports, in which it is listed
    DocumentProperty<Core::Types::String> ItemText{this, 0x480002, U""};
    DocumentProperty<Core::Types::String> Name{this, 0x480003, U""};
    UniversePatchProperty Patch;
    DocumentProperty<int32_t> ChannelCount{this, 0x480005, 1};
    DocumentProperty<int32_t> Multiplier{this, 0x480006, 1};  // how many units it stands for
    DocumentProperty<float> Rating{this, 0x480007};           // watts of one unit
    DocumentProperty<float> Weight{this, 0x480008};           // kilograms of one unit
    DocumentProperty<Core::Types::String> ExtraText{this, 0x480009, U""};  // its circuit
};

}  // namespace Model::Base
