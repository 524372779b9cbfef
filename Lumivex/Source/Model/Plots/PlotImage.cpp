/*
 * Builds the picture item and lists its values in stored order, turning older forms into current
 * ones while reading.
 */
#include "Model/Plots/PlotImage.h"

#include "Model/Base/Project/Project.h"
#include "Model/Plots/PlotRecord.h"

namespace Model::Plots {

using namespace Base;

PlotImage::PlotImage(Plot& owner, const Placement& placement)
    : PlotItem(owner, NodeType::PlotImage, Kinds::Image, placement) {}

void PlotImage::VisitRecord(PlotRecord& record) {
    record.VisitImage(Image, U"Image");
    if (record.IsTagged()) {  // of its four bytes only the first means anything
        uint32_t word = LockAspectRatio;
        record.Visit(word, U"LockAspectRatio");
        // A word of 0x100 therefore reads as false, since its low byte is zero.
        LockAspectRatio.Edit() = (word & 0xFF) != 0;
    } else {
        record.Visit(LockAspectRatio);
    }
    // PlotItem has visited the border by now, so the 1 or 0 points of an older file become a
    // margin of 0.5 or 0.
    if (record.Has(PlotRecord::firstVersionWithBorderSize))
        record.Visit(MarginSize);
    else if (record.SetsValues())
        MarginSize.Edit() = BorderSize / 2;
}

}  // namespace Model::Plots
