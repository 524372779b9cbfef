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
    void WriteContent(Base::ProjectSerializationContext& context,
                      Core::IO::StreamWriter& writer) override;
    void ReadContent(Base::ProjectDeserializationContext& context,
                     Core::IO::StreamReader& reader) override;
    void ReadTaggedContent(Base::ProjectDeserializationContext& context,
                           const Core::IO::BlockTree& element) override;
    void CopyContent(const PlotItem& source) override;
};

}  // namespace Model::Plots
