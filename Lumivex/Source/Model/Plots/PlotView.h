/*
 * Declares a view that owns its camera but only refers to its layer set, scene and style, which
 * the project holds and other views may use too. The two notification methods turn changes of
 * these nodes into changes of the view. VisitRecord covers all the properties, and leaves the
 * camera to VisitCamera.
 */
#pragma once

#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Plots/PlotItem.h"

namespace Model::Base {
class Camera;
class FilterSet;
class Scene;
}  // namespace Model::Base

namespace Model::Plots {

class PlotStyle;

// The scene on a sheet, through a camera of its own.
class PlotView final : public PlotItem {
public:
    PlotView(Plot& owner, const Placement& placement, int32_t type = 0);

    void NotifyChildPropertyChanged(DocumentNode& child, Base::PropertyChange change) override;
    void NotifyReferencedNodeChanged(DocumentNode& node, Base::PropertyChange change) override;
    void Accept(Base::ProjectVisitor& visitor) override;

    Property<Core::Types::String> Title{this, 0x1C0001, U""};
    Property<float> TitleSize{this, 0x1C0002, 14.0f};
    Property<int32_t> Type{this, 0x1C0003};                           // of projection; only kept
    // The member has the same name as its type, so within the class the type needs its namespace.
    // Scene and PlotStyle below are alike.
    Base::DocumentNodeProperty<Base::Camera> Camera{this, 0x1C0004};  // there always is one
    Base::DocumentNodeReferenceProperty<Base::FilterSet> LayerSet{this, 0x1C0005};
    Base::DocumentNodeReferenceProperty<Base::Scene> Scene{this, 0x1C0006};
    // May be null; PlotStyle::OrDefault gives a style for that case.
    Base::DocumentNodeReferenceProperty<Plots::PlotStyle> PlotStyle{this, 0x1C0007};
    Property<bool> Grid{this, 0x1C0008};
    Property<float> GridWidth{this, 0x1C0009, 1.0f};  // metres in the scene
    Property<float> GridHeight{this, 0x1C000A, 1.0f};
    Property<bool> ShowScale{this, 0x1C000C};
    Property<float> ScaleSize{this, 0x1C000D, 10.0f};  // of its text

private:
    bool ChangesLooks(Base::PropertyChange change) const override;
    void VisitRecord(PlotRecord& record) override;
    void VisitCamera(PlotRecord& record);
};

}  // namespace Model::Plots
