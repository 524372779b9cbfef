#pragma once

#include <memory>

#include "Model/Base/Optics/CatalogItem.h"
#include "Model/Base/Optics/FilterColor.h"
#include "Model/Base/Records/RecordedItem.h"

namespace Model::Base {

// A gel, a dichroic glass or a frost. Its copies do not follow each other.
class Filter final : public RecordedItem<Filter, CatalogItem> {
public:
    explicit Filter(Project* project);

    // In texts, colour and frost, whatever the identifiers and the reference temperature.
    bool Equals(const Filter& other) const;

    void SetColor(const FilterColor& color) { Color.SetWithoutUndo(color); }
    Core::Types::Composite::Vector3f GetColorForLamp(float kelvin) const {
        return Color->GetColorForLamp(kelvin);
    }
    Core::Types::Color GetDisplayColor() const { return Color->GetDisplayColor(); }

    static constexpr Core::Types::String elementName = U"Filter";
    void VisitRecord(RecordVisitor& record);

    DocumentProperty<FilterColor> Color{this, 0x100007};
    DocumentProperty<float> HorizontalFrost{this, 0x100008};
    DocumentProperty<float> VerticalFrost{this, 0x100009};

private:
    void VisitColor(RecordVisitor& record);
};

}  // namespace Model::Base
