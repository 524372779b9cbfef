#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Records/RecordedItem.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {

// A 3-D view that is kept with the project: its camera, what it draws and how.
class SimulatorView final : public RecordedItem<SimulatorView>, public CameraHandler {
public:
    enum class Types : int32_t { Wireframe, Plot, Live, Custom };
    // These three count for the custom type only.
    enum class Projections : int32_t { Orthographic, Perspective };
    enum class FaceStyles : int32_t { Wireframe, Solid };

    explicit SimulatorView(Project* project, int32_t viewNumber = 0);
    // With a camera that looks from one point to another.
    static std::unique_ptr<SimulatorView> CreateDefault(
        Project* project, int32_t viewNumber, const Core::Types::Composite::Vector3f& eye,
        const Core::Types::Composite::Vector3f& target);

    Core::Types::String GetDefaultName() const;
    bool IsOrthographic() const;
    ModelSpace GetModelSpace() const;
    bool HasSolidFaces() const;
    // The kind of plot that shows the project as the view does.
    std::optional<TransformationTarget> GetAlignedPlotView() const;

    struct Ray {
        Core::Types::Composite::Vector3f Origin;
        Core::Types::Composite::Vector3f Direction;  // of any length
    };
    // Through the middle of a pixel. None when the camera or the window cannot have one.
    std::optional<Ray> GetPickRay(float x, float y, float width, float height) const;
    // Where that ray meets the plane through a point that faces the camera; the origin when it does
    // not.
    Core::Types::Composite::Vector3f PickPointOnPlane(
        float x, float y, float width, float height,
        const Core::Types::Composite::Vector3f& point) const;

    void SelectFilterSet(Base::FilterSet* filterSet) override;

    void VisitRecord(RecordVisitor& record);
    void Clone(Project*) const = delete;  // the record can only be written and read
    // Null also for an element of another name.
    static std::unique_ptr<SimulatorView> DeserializeBlockTree(
        ProjectDeserializationContext& context, const Core::IO::BlockTree& element,
        Project* project);

    DocumentProperty<Types> Type{this, 0x70001};
    DocumentProperty<Projections> CustomTypeProjection{this, 0x70002, Projections::Perspective};
    DocumentProperty<FaceStyles> CustomTypeFaceStyle{this, 0x70003, FaceStyles::Solid};
    DocumentProperty<ModelSpace> CustomTypeModelSpace{this, 0x70004};
    DocumentNodeProperty<Base::Camera> Camera{this, 0x70005};
    DocumentNodeReferenceProperty<FilterSet> LayerSet{this, 0x70006};
    DocumentNodeReferenceProperty<Plots::PlotStyle> PlotStyle{this, 0x70007};
    DocumentProperty<bool> Widgets{this, 0x70008, true};
    DocumentProperty<bool> HiddenObjects{this, 0x70009};
    DocumentProperty<bool> ProjectInformation{this, 0x7000A, true};
    DocumentProperty<bool> FixtureInformation{this, 0x7000B};
    DocumentProperty<bool> SelectionNavigator{this, 0x7000D, true};
    DocumentProperty<bool> ViewNavigator{this, 0x7000E, true};
    DocumentProperty<bool> Grid{this, 0x7000F, true};
    DocumentProperty<float> GridWidth;  // metres; a foot for users of imperial units
    DocumentProperty<float> GridHeight;

    int32_t ViewNumber;  // decides about the name

private:
    void TakeCamera(std::unique_ptr<Base::Camera> camera);
};

}  // namespace Model::Base
