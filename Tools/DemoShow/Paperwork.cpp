/*
 * Gives the project a drawing style, an equipment report and an A3 page that uses both.
 * AddPaperwork makes the style first and hands it to the simulator views, then passes it with the
 * finished report to AddPage, so the page refers to objects that the project already holds. The
 * plan on the page copies the camera of the second simulator view, so that view has to be set up
 * beforehand.
 */
#include "DemoShow/Paperwork.h"

#include "Model/Base/Views/SimulatorView.h"
#include "Model/Plots/Plot.h"
#include "Model/Plots/PlotLayerKey.h"
#include "Model/Plots/PlotReferenceGrid.h"
#include "Model/Plots/PlotReport.h"
#include "Model/Plots/PlotStyle.h"
#include "Model/Plots/PlotSymbolKey.h"
#include "Model/Plots/PlotText.h"
#include "Model/Plots/PlotView.h"
#include "Model/Reports/Report.h"
#include "Model/Reports/ReportTable.h"

namespace DemoShow {

using namespace Model::Plots;
using namespace Model::Reports;

namespace {

PlotStyle& AddStyle(Project& project) {
    PlotStyle& style = *project.PlotStyles.AddWithoutUndo(std::make_unique<PlotStyle>(&project));
    style.Name.SetWithoutUndo(U"Lighting plan");
    // Large enough to be read on a screen that shows the whole stage.
    style.TextSize.SetWithoutUndo(0.23f);
    style.MeasurementTextSize.SetWithoutUndo(0.3f);
    style.MeasurementSize.SetWithoutUndo(0.2f);
    return style;
}

Report& AddEquipmentList(Project& project) {
    Report& report = *project.Reports.AddWithoutUndo(std::make_unique<Report>(&project));
    report.Name.SetWithoutUndo(U"Equipment");
    // The first layer set is the one BuildEmptyStage adds, so that has to run before this.
    report.LayerSet.Set(project.LayerSets[0], false);
    const auto addTable = [&](uint32_t source, const String& title) {
        ReportTable& table = *report.Tables.AddWithoutUndo(std::make_unique<ReportTable>(&project));
        table.Title.SetWithoutUndo(title);
        table.Sources.SetWithoutUndo({source});
        table.AddColumns({Column::count, Column::name});
        table.AddSorting({Column::name});
    };
    addTable(Source::fixtures, U"Fixtures");
    addTable(Source::filters, U"Gels");
    addTable(Source::trusses, U"Trusses");
    return report;
}

// In millimetres from the top left corner of the sheet.
template <typename Item>
Item& AddItem(Plot& page, float left, float top, float width, float height) {
    // Placements are in metres, so a left edge of 315 becomes 0.315.
    const PlotItem::Placement placement{{left / 1000, top / 1000}, {width / 1000, height / 1000}};
    return *page.Items.AddWithoutUndo(std::make_unique<Item>(page, placement));
}

// A3: the plan, and beside it the keys, the list and the title block.
void AddPage(Project& project, PlotStyle& style, Report& report) {
    Plot& page = *project.Plots.AddWithoutUndo(std::make_unique<Plot>(&project));
    page.Name.SetWithoutUndo(U"Lighting plan");
    // Keeps a margin of 10 on a sheet of 420 by 297: 10 + 400 = 410 and 10 + 277 = 287.
    AddItem<PlotReferenceGrid>(page, 10, 10, 400, 277);

    PlotView& plan = AddItem<PlotView>(page, 15, 15, 300, 267);
    // Assigned as a copy, so the page has a camera of its own beside that of the simulator view.
    plan.Camera->Assign(*project.SimulatorViews[1]->Camera.Get(), Object::AssignForClone);
    plan.LayerSet.Set(project.LayerSets[0], false);
    plan.PlotStyle.Set(&style, false);
    plan.ShowScale.SetWithoutUndo(true);

    // This column begins where the plan ends, at 15 + 300 = 315. Its items stack without gaps,
    // from 15 to 115, 165, 247 and 282, which is also the lower edge of the plan. A change to one
    // height therefore shifts those below it.
    PlotSymbolKey& symbols = AddItem<PlotSymbolKey>(page, 315, 15, 90, 100);
    symbols.Title.SetWithoutUndo(U"Fixtures");
    symbols.RefreshSymbolsFromProject(false);
    PlotLayerKey& layers = AddItem<PlotLayerKey>(page, 315, 115, 90, 50);
    layers.Title.SetWithoutUndo(U"Layers");
    layers.LayerSet.Set(project.LayerSets[0], false);
    AddItem<PlotReport>(page, 315, 165, 90, 82).Report.Set(&report, false);
    AddItem<PlotText>(page, 315, 247, 90, 35)
        .Text.SetWithoutUndo(
            U"#$(ProjectName)\n$(ClientName) at $(ProjectLocation)\n"
            U"$(PlotName), version $(DrawingVersion)\nLight: $(LightingDesigner)");
}

}  // namespace

void AddPaperwork(Project& project) {
    PlotStyle& style = AddStyle(project);
    for (SimulatorView* view : project.SimulatorViews)
        view->PlotStyle.Set(&style, false);
    AddPage(project, style, AddEquipmentList(project));
}

}  // namespace DemoShow
