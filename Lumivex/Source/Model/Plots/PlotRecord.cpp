/*
 * Converts text sizes between the current form and the older one, which holds them smaller.
 */
#include "Model/Plots/PlotRecord.h"

namespace Model::Plots {

float PlotRecord::VisitTextSize(Base::DocumentProperty<float>& size, const Core::Types::String& tag,
                                float missing) {
    if (Has(firstVersionWithTextLayout)) {
        Visit(size);
        return size;
    }
    constexpr float growth = 1.3f, shrinkage = 0.7692308f;
    // A size of 13 is written as about 10, which reads back as 13.
    float stored = SetsValues() ? missing : size * shrinkage;
    Visit(stored, tag);
    if (SetsValues())
        size.Edit() = stored * growth;
    return stored;
}

}  // namespace Model::Plots
