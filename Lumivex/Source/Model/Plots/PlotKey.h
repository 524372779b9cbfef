#pragma once

#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Plots/PlotItem.h"

namespace Model::Base {
class FilterSet;
}

namespace Model::Plots {

// What the two legends share: a heading, a text below it, and the layers that they are about.
class PlotKey : public PlotItem {
public:
    Property<Core::Types::String> Title{this, GetPropertyId(1), U""};
    Property<float> TitleSize{this, GetPropertyId(2), 14.0f};
    Base::DocumentNodeReferenceProperty<Base::FilterSet> LayerSet{this, GetPropertyId(3)};
    Property<Core::Types::String> Text{this, GetPropertyId(5), U""};
    Property<float> TextSize{this, GetPropertyId(6), 10.0f};
    Property<float> MarginSize{this, GetPropertyId(7), 5.0f};

protected:
    using PlotItem::PlotItem;

    uint32_t GetPropertyId(uint32_t index) const { return uint32_t(GetType()) | index; }

    // The records of the two have these in different orders.
    void VisitTitle(PlotRecord& record);
    void VisitLayerSet(PlotRecord& record);
    void VisitText(PlotRecord& record);
};

}  // namespace Model::Plots
