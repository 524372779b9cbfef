#pragma once

#include <memory>

#include "Core/Types/Ref.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Lighting/AuxiliaryColors.h"
#include "Model/Base/Optics/LightSphere.h"
#include "Model/RealTime/OpticalState.h"

namespace Model::Base {

class Body;
class FixtureAnnotation;

// A sphere that glows: a bulb, a lantern or a balloon light. It has one cell.
class LightingShape final : public Fixture {
public:
    explicit LightingShape(Project* project);
    ~LightingShape() override;

    void NotifyPropertyChanged(PropertyChange change) override;

    std::unique_ptr<Object> Clone(Project* target) const override;
    void SerializeRecord(ProjectSerializationContext& context,
                         Core::IO::StreamWriter& writer) override;
    void Accept(ProjectVisitor& visitor) override;
    void Assign(const Object& source, uint32_t flags) override;
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override;
    void CollectTriangles(TriangleCollector& collector) const override;
    Core::Types::BoundingBox GetPartsExtent(const Matrix4f& matrix) const override;

    void ResetRealTimeState() override;
    std::optional<Core::Types::Color> GetFeatureColour(Feature feature) const override;
    std::optional<float> GetFeatureValue(Feature feature, uint32_t index) const override;
    bool SetFeatureValue(Feature feature, uint32_t index, float value,
                         DmxUniverseFeedbackBuffer* buffer = nullptr,
                         bool noFeedback = false) override;

    // Behind the byte that names the kind of fixture. Null, and a failed context, when damaged.
    static std::unique_ptr<LightingShape> Deserialize(ProjectDeserializationContext& context,
                                                      Core::IO::StreamReader& reader,
                                                      Project* project);
    // Null also for an element of another name.
    static std::unique_ptr<LightingShape> DeserializeBlockTree(
        ProjectDeserializationContext& context, const Core::IO::BlockTree& element,
        Project* project);

    const Core::Types::Ref<LightSphere> Sphere;

    // Filled before it is attached.
    bool UserEditable = false;  // then a shape that replaces it takes its size and light
    Core::Types::XyyColor RedColor{{0.64f, 0.33f}, 0.2126f};
    Core::Types::XyyColor GreenColor{{0.30f, 0.60f}, 0.7152f};
    Core::Types::XyyColor BlueColor{{0.15f, 0.06f}, 0.0722f};
    Base::AuxiliaryColors AuxiliaryColors;

    static constexpr uint32_t diameterId = 0x440001;
    DocumentProperty<float> Diameter{this, diameterId, 0.1f};
    DocumentProperty<bool> ThrowsLight{this, 0x440002, true};
    DocumentProperty<float> Lumen{this, 0x440003, 500};
    DocumentProperty<float> ColorTemperature{this, 0x440004, 3200};  // kelvin; 0 is daylight

    // Spheres of radius 1, to be scaled by half the diameter: a fine one, and a coarse one for
    // picking and plots. They have their meshes while the shape is attached.
    DocumentNodeProperty<Body> SphereBody{this, 0x440005};
    DocumentNodeProperty<Body> ProxyBody{this, 0x440006};
    DocumentNodeProperty<FixtureAnnotation> CentreAnnotation{this, 0x440008};
    DocumentNodeProperty<FixtureAnnotation> PlotBlock{this, 0x440009};

private:
    void ForEachLabel(const LabelFunction& function) const override;
    void HandleMechanicalStateChanged(RealTime::MechanicalState& state) override;
    void VisitColors(RecordVisitor& record);
    void VisitLight(RecordVisitor& record);
    void VisitRecord(RecordVisitor& record);
    void UpdateFixtureDescription();
    void BuildBodyModels();

    RealTime::OpticalState outputs;
};

}  // namespace Model::Base
