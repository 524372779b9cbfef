#pragma once

#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Plots/PlotItem.h"

namespace Model::Reports {
class Report;
}

namespace Model::Plots {

// A report of the project on a sheet.
class PlotReport final : public PlotItem {
public:
    static constexpr uint32_t reportChanged = 0x310005;

    PlotReport(Plot& owner, const Placement& placement);

    void NotifyReferencedNodeChanged(DocumentNode& node, Base::PropertyChange change) override;
    bool ResolveReferences() override;

    Base::DocumentNodeReferenceProperty<Reports::Report> Report{this, 0x310001};
    Property<bool> IncludeHeader{this, 0x310002};
    Property<float> TextSize{this, 0x310003, 10.0f};
    Property<float> MarginSize{this, 0x310004, 4.0f};

private:
    void VisitRecord(PlotRecord& record) override;

    Core::Types::Uuid pendingReport;  // files hold the reports behind the plots
};

}  // namespace Model::Plots
