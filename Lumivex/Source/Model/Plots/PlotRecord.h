#pragma once

#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Plots {

// Adds to a record what several plot items need. They go by the version of a tagged file, too.
class PlotRecord final : public Base::RecordVisitor {
public:
    // Before, the sizes of texts were stored smaller, and margins and spacings not at all.
    static constexpr uint32_t firstVersionWithTextLayout = 2021000001;
    static constexpr uint32_t firstVersionWithBorderSize = 2021000003;

    using RecordVisitor::RecordVisitor;

    // In points. `missing` is what stands in for the number when a tagged file lacks it. Returns
    // the number as it is stored.
    float VisitTextSize(Base::DocumentProperty<float>& size, const Core::Types::String& tag,
                        float missing);
};

}  // namespace Model::Plots
