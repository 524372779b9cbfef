#pragma once

#include <cstdint>
#include <memory>

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/RealTime/OpticalState.h"
#include "Model/RealTime/ParticleSystem.h"

namespace Model::Base {

// A jet of gas, fire or water that pans and tilts. At rest it points along its own Y axis. Its
// first free value opens it and its second one throttles it.
class EffectFixture final : public Fixture {
public:
    using EffectKinds = RealTime::ParticleSystem::Kind;

    EffectFixture(Project* project, EffectKinds kind);
    ~EffectFixture() override;

    void Attach(DocumentNode* newParent, bool replayed, bool silent) override;
    void Detach(bool replayed) override;
    void NotifyPropertyChanged(PropertyChange change) override;

    std::unique_ptr<Object> Clone(Project* target) const override;
    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void SerializeRecord(ProjectSerializationContext& context,
                         Core::IO::StreamWriter& writer) override;
    void Accept(ProjectVisitor& visitor) override;
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override;

    void ResetRealTimeState() override;
    std::optional<float> GetFeatureValue(Feature feature, uint32_t index) const override;
    bool SetFeatureValue(Feature feature, uint32_t index, float value,
                         DmxUniverseFeedbackBuffer* buffer = nullptr,
                         bool noFeedback = false) override;

    // Behind the byte that names the kind of fixture. Null, and a failed context, when damaged.
    static std::unique_ptr<EffectFixture> Deserialize(ProjectDeserializationContext& context,
                                                      Core::IO::StreamReader& reader,
                                                      Project* project);
    // Null also for an element of another name.
    static std::unique_ptr<EffectFixture> DeserializeBlockTree(
        ProjectDeserializationContext& context, const Core::IO::BlockTree& element,
        Project* project);

    // There is one while the fixture is attached.
    RealTime::ParticleSystem* GetParticleSystem() const { return particles.get(); }

    const EffectKinds EffectKind;
    DocumentProperty<float> Height{this, 0x90001, 5};  // that the jet reaches, metres
    DocumentProperty<float> Diameter{this, 0x90002, 0.02f};
    DocumentProperty<float> FloorOffset{this, 0x90003};  // how far water falls below the nozzle
    static constexpr uint32_t panRangeId = 0x90004, tiltRangeId = 0x90005;
    DocumentProperty<float> PanRange{this, panRangeId, 360};  // degrees
    DocumentProperty<float> TiltRange{this, tiltRangeId, 110};

private:
    void HandleMechanicalStateChanged(RealTime::MechanicalState& state) override;
    void VisitRecord(RecordVisitor& record);
    void BuildFixtureDescription();
    void UpdateEmitter();

    std::unique_ptr<RealTime::ParticleSystem> particles;
    RealTime::OpticalState outputs;
};

}  // namespace Model::Base
