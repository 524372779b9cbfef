#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Media/MotionConstructBroker.h"

namespace Model::Base {

// A hoist, track or turntable, or a tracked carrier. Objects name it as their motion fixture and go
// along. The tick and the trackers only leave word of a movement; SourceInput publishes it before
// the next tick, so that a lamp and its beam arrive in the same frame.
class MotionFixture final : public Fixture, private MotionConstructBrokerHandler {
public:
    // Files may hold other codes, which move nothing.
    enum class Types : uint32_t {
        Linear,   // along its three axes, by three free values
        Rotator,  // about its Y axis, by pan
        Tracked,  // as its motion construct says
    };

    MotionFixture(Project* project, Types type);
    ~MotionFixture() override;

    void Attach(DocumentNode* newParent, bool replayed, bool silent) override;
    void Detach(bool replayed) override;
    void NotifyPropertyChanged(PropertyChange change) override;

    std::unique_ptr<Object> Clone(Project* target) const override;
    void SerializeRecord(ProjectSerializationContext& context,
                         Core::IO::StreamWriter& writer) override;
    void Accept(ProjectVisitor& visitor) override;
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override;
    Matrix4f GetMovement() const override { return movement; }

    void ResetRealTimeState() override;
    std::optional<float> GetFeatureValue(Feature feature, uint32_t index) const override;
    bool SetFeatureValue(Feature feature, uint32_t index, float value,
                         DmxUniverseFeedbackBuffer* buffer = nullptr,
                         bool noFeedback = false) override;

    // Behind the byte that names the kind of fixture. Null, and a failed context, when damaged.
    static std::unique_ptr<MotionFixture> Deserialize(ProjectDeserializationContext& context,
                                                      Core::IO::StreamReader& reader,
                                                      Project* project);
    // Null also for an element of another name.
    static std::unique_ptr<MotionFixture> DeserializeBlockTree(
        ProjectDeserializationContext& context, const Core::IO::BlockTree& element,
        Project* project);

    void Bind();  // looks for its construct in the project's network
    // Takes what it carries to where it stands now. With the document held for writing.
    void UpdateMotionTransformation();

    const Types Type;
    DocumentProperty<MotionConstructBinding> MotionConstruct{this, 0x3C0001};
    static constexpr uint32_t xRangeId = 0x3C0002, yRangeId = 0x3C0003, zRangeId = 0x3C0004,
                              alphaRangeId = 0x3C0008;
    DocumentProperty<float> XRange{this, xRangeId, 1};  // metres
    DocumentProperty<float> YRange{this, yRangeId, 1};
    DocumentProperty<float> ZRange{this, zRangeId, 1};
    DocumentProperty<float> XOrigin{this, 0x3C0005};  // taken off what the construct says
    DocumentProperty<float> YOrigin{this, 0x3C0006};
    DocumentProperty<float> ZOrigin{this, 0x3C0007};
    DocumentProperty<float> AlphaRange{this, alphaRangeId, 360};  // degrees
    DocumentProperty<float> AlphaOrigin{this, 0x3C0009};          // at the start of the range

private:
    using ConstructKind = Communication::Base::MotionConstruct::Kind;
    struct Pose {
        Matrix4f transformation;
        ConstructKind kind;
    };

    void HandleMechanicalStateChanged(RealTime::MechanicalState& state) override;
    void HandleMotionConstructTransformation(MotionConstructBroker& sender,
                                             const Matrix4f& transformation,
                                             ConstructKind kind) override;
    void HandleMotionConstructUnbound(MotionConstructBroker& sender) override;
    void VisitRecord(RecordVisitor& record);
    void BuildFixtureDescription();
    void StorePose(const std::optional<Pose>& newPose);
    float GetRange(Feature feature) const;
    Matrix4f ComputeMovement() const;
    Matrix4f ComputeTrackedMovement() const;

    Matrix4f movement;

    mutable std::mutex poseLock;
    std::optional<Pose> pose;  // while the construct sends any
    MotionConstructBroker broker{*this};
};

}  // namespace Model::Base
