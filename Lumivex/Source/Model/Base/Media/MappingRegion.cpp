/*
 * Turns a pixel region of an output into fractions of that output, and lists the region's fields
 * for the record.
 */
#include "Model/Base/Media/MappingRegion.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

MappingRegion::MappingRegion(Project* project) : RecordedItem(project, NodeType::MappingRegion) {}

std::optional<MappingRegion::Rectangle> MappingRegion::GetNormalizedRectangle() const {
    // Works in 64 bits, so that the sum of two large 32-bit values cannot overflow and pass.
    const auto fits = [](int64_t offset, int64_t size, int64_t resolution) {
        return offset >= 0 && size > 0 && offset + size <= resolution;
    };
    if (!fits(XOffset, Width, ResolutionWidth) || !fits(YOffset, Height, ResolutionHeight))
        return std::nullopt;
    // The checks above imply a resolution above 0, so neither division is by zero. For example,
    // offset 960 and width 960 of 1920 give left 0.5 and right 1.
    const float pixelWidth = 1.0f / float(ResolutionWidth);
    const float pixelHeight = 1.0f / float(ResolutionHeight);
    return Rectangle{float(XOffset) * pixelWidth, float(YOffset) * pixelHeight,
                     float(XOffset + Width) * pixelWidth, float(YOffset + Height) * pixelHeight};
}

void MappingRegion::VisitRecord(RecordVisitor& record) {
    record.VisitItem(*this);
    record.Visit(Name);
    for (auto* number : {&ResolutionWidth, &ResolutionHeight, &XOffset, &YOffset, &Width, &Height})
        record.Visit(*number);
}

}  // namespace Model::Base
