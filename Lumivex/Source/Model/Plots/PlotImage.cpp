#include "Model/Plots/PlotImage.h"

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Plots/PlotRecord.h"

namespace Model::Plots {

using namespace Base;

PlotImage::PlotImage(Plot& owner, const Placement& placement)
    : PlotItem(owner, NodeType::PlotImage, Kinds::Image, placement) {}

void PlotImage::VisitRecord(PlotRecord& record) {
    record.VisitContent(*this);
    record.Fields.Visit(LockAspectRatio);
    if (record.Version >= PlotRecord::firstVersionWithBorderSize)
        record.Fields.Visit(MarginSize);
    else if (record.Fields.IsReading())
        MarginSize.Edit() = BorderSize / 2;
}

void PlotImage::WriteContent(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    writer.WriteUInt8(bool(Image.Get()));
    if (Image.Get())
        Image.Get()->Serialize(context, writer);
}

void PlotImage::ReadContent(ProjectDeserializationContext& context,
                            Core::IO::StreamReader& reader) {
    if (reader.ReadUInt8() != 0)
        Image.Edit() =
            ImageStoredImage::Deserialize(context, reader, GetProject()->GetImageStore());
}

void PlotImage::ReadTaggedContent(ProjectDeserializationContext& context,
                                  const Core::IO::BlockTree& element) {
    Image.Edit() = ImageStoredImage::DeserializeBlockTree(context, element, U"Image",
                                                          GetProject()->GetImageStore());
    // Of its four bytes only the first means anything.
    if (uint32_t word = 0; element.ReadUInt32(context, U"LockAspectRatio", word))
        LockAspectRatio.Edit() = (word & 0xFF) != 0;
}

void PlotImage::CopyContent(const PlotItem& source) {
    if (const auto& image = static_cast<const PlotImage&>(source).Image.Get())
        Image.Edit() = ImageStoredImage::Create(image, GetProject()->GetImageStore());
}

}  // namespace Model::Plots
