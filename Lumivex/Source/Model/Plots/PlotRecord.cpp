#include "Model/Plots/PlotRecord.h"

#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Plots {

using namespace Base;

PlotRecord PlotRecord::Writing(FieldVisitor& fields, ProjectSerializationContext& context,
                               Core::IO::StreamWriter& writer) {
    return {fields, context.Version, [&](PlotItem& item) { item.WriteContent(context, writer); }};
}

PlotRecord PlotRecord::Reading(FieldVisitor& fields, ProjectDeserializationContext& context,
                               Core::IO::StreamReader& reader) {
    return {fields, context.Version, [&](PlotItem& item) { item.ReadContent(context, reader); }};
}

PlotRecord PlotRecord::ReadingTagged(FieldVisitor& fields, ProjectDeserializationContext& context,
                                     const Core::IO::BlockTree& element) {
    return {fields, context.Version,
            [&](PlotItem& item) { item.ReadTaggedContent(context, element); }};
}

PlotRecord PlotRecord::Copying(FieldVisitor& fields, const PlotItem& source) {
    return {fields, fields.GetVersion(), [&](PlotItem& item) { item.CopyContent(source); },
            &source};
}

float PlotRecord::VisitTextSize(DocumentProperty<float>& size, const Core::Types::String& tag,
                                float missing) {
    if (Version >= firstVersionWithTextLayout) {
        Fields.Visit(size);
        return size;
    }
    constexpr float growth = 1.3f, shrinkage = 0.7692308f;
    float stored = Fields.IsReading() ? missing : size * shrinkage;
    Fields.Visit(stored, tag);
    if (Fields.IsReading())
        size.Edit() = stored * growth;
    return stored;
}

}  // namespace Model::Plots
