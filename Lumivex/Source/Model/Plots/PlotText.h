#pragma once

#include "Model/Plots/PlotItem.h"

namespace Model::Plots {

// Lines of text on a sheet. One that begins with "#" is a heading. Macros such as "$(ProjectName)"
// stand for what the project says of itself, and are kept as they are.
class PlotText final : public PlotItem {
public:
    PlotText(Plot& owner, const Placement& placement);

    Property<Core::Types::String> Text{this, 0x1B0001, U""};
    Property<float> TextSize{this, 0x1B0002, 11.0f};
    Property<float> HeadingSize{this, 0x1B0003, 14.0f};
    Property<float> LineSpacing{this, 0x1B0004, 1.15f};  // by the height of a line
    Property<float> ParagraphSpacing{this, 0x1B0005, 0.5f};
    Property<float> MarginSize{this, 0x1B0006, 4.0f};

private:
    void VisitRecord(PlotRecord& record) override;
    void VisitOldRecord(PlotRecord& record);
};

}  // namespace Model::Plots
