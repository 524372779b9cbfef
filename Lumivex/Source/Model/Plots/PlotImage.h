/*
 * Holds a picture's stored image, its aspect lock and its margin as properties, which VisitRecord
 * puts into the record behind the values that plot items share.
 */
#pragma once

#include "Model/Base/Media/ImageStoredImage.h"
#include "Model/Plots/PlotItem.h"

namespace Model::Plots {

// A picture on a sheet.
class PlotImage final : public PlotItem {
public:
    PlotImage(Plot& owner, const Placement& placement);

    Property<Core::Types::Ref<Base::ImageStoredImage>> Image{this, 0x190001};
    Property<bool> LockAspectRatio{this, 0x190002, true};
    Property<float> MarginSize{this, 0x190003, 4.0f};

private:
    void VisitRecord(PlotRecord& record) override;
};

}  // namespace Model::Plots
