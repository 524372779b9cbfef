#pragma once

#include <memory>

#include "Model/Base/Optics/CatalogItem.h"
#include "Model/Base/Optics/FilterColor.h"

namespace Model::Base {

class ProjectDeserializationContext;
class ProjectSerializationContext;

// A gel, a dichroic glass or a frost. Its copies do not follow each other.
class Filter final : public CatalogItem {
public:
    explicit Filter(Project* project);

    std::unique_ptr<Filter> Clone(Project* target) const;  // with an identifier of its own

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer);
    // Null, and a failed context, when the data is damaged.
    static std::unique_ptr<Filter> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project* project);
    // Null also for an element of another name.
    static std::unique_ptr<Filter> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                        const Core::IO::BlockTree& element,
                                                        Project* project);

    // In texts, colour and frost, whatever the identifiers and the reference temperature.
    bool Equals(const Filter& other) const;

    void SetColor(const FilterColor& color) { Color.SetWithoutUndo(color); }
    Core::Types::Composite::Vector3f GetColorForLamp(float kelvin) const {
        return Color->GetColorForLamp(kelvin);
    }
    Core::Types::Color GetDisplayColor() const { return Color->GetDisplayColor(); }

    DocumentProperty<FilterColor> Color{this, 0x100007};
    DocumentProperty<float> HorizontalFrost{this, 0x100008};
    DocumentProperty<float> VerticalFrost{this, 0x100009};

private:
    void VisitFrost(FieldVisitor& fields);
};

}  // namespace Model::Base
