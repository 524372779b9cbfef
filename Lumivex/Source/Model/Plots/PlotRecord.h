#pragma once

#include <cstdint>
#include <functional>

#include "Core/Types/Uuid.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Plots/PlotItem.h"

namespace Model::Plots {

// One pass over the record of a plot item, which writes it, reads it from either form of file, or
// copies it. Adds to a FieldVisitor what several items need.
class PlotRecord {
public:
    // Before, the sizes of texts were stored smaller, and margins and spacings not at all.
    static constexpr uint32_t firstVersionWithTextLayout = 2021000001;
    static constexpr uint32_t firstVersionWithBorderSize = 2021000003;

    static PlotRecord Writing(Base::FieldVisitor& fields,
                              Base::ProjectSerializationContext& context,
                              Core::IO::StreamWriter& writer);
    static PlotRecord Reading(Base::FieldVisitor& fields,
                              Base::ProjectDeserializationContext& context,
                              Core::IO::StreamReader& reader);
    static PlotRecord ReadingTagged(Base::FieldVisitor& fields,
                                    Base::ProjectDeserializationContext& context,
                                    const Core::IO::BlockTree& element);
    static PlotRecord Copying(Base::FieldVisitor& fields, const PlotItem& source);

    // In points. `missing` is what stands in for the number when a tagged file lacks it. Returns
    // the number as it is stored.
    float VisitTextSize(Base::DocumentProperty<float>& size, const Core::Types::String& tag,
                        float missing);

    // By the identifier of one of these nodes, which is returned.
    template <typename Item, typename Node>
    Core::Types::Uuid VisitReference(Item& item,
                                     Base::DocumentNodeReferenceProperty<Node> Item::*member,
                                     const Base::DocumentNodeList<Node>& nodes,
                                     const Core::Types::String& tag = {}) {
        Node* const present = ((source ? static_cast<const Item&>(*source) : item).*member).Get();
        Core::Types::Uuid identifier = present ? present->Identifier : Core::Types::Uuid();
        if (!source)
            Fields.Visit(identifier, tag);
        if (source && source->GetDocument() == item.GetDocument())
            (item.*member).Set(present, false);
        else if (Fields.IsReading())
            (item.*member).Set(nodes.FindByIdentifier(identifier), false);
        return identifier;
    }

    // Calls WriteContent, ReadContent, ReadTaggedContent or CopyContent.
    void VisitContent(PlotItem& item) const { visitContent(item); }

    bool IsCopying() const { return source != nullptr; }

    Base::FieldVisitor& Fields;
    const uint32_t Version;  // of the file, also of a tagged one; the newest for a copy

private:
    PlotRecord(Base::FieldVisitor& fields, uint32_t version,
               std::function<void(PlotItem&)> visitContent, const PlotItem* source = nullptr)
        : Fields(fields), Version(version), visitContent(std::move(visitContent)), source(source) {}

    const std::function<void(PlotItem&)> visitContent;
    const PlotItem* const source;
};

}  // namespace Model::Plots
