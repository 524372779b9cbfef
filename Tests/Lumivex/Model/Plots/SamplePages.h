/*
 * Fills a project with one page that carries an item of every plot class, so that tests have
 * something complete to work on. AddSamplePages adds the page and its underlay, then places the
 * items through AddItem and points them at the project's layer set, scene, logo, a new style and
 * the report from AddSampleReport. Ownership runs downwards by unique_ptr: the project takes
 * pages, reports and styles, a page takes its items, and a report takes its table.
 */
#pragma once

#include <memory>

#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Scene.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Plots/Plot.h"
#include "Model/Plots/PlotFrame.h"
#include "Model/Plots/PlotImage.h"
#include "Model/Plots/PlotLayerKey.h"
#include "Model/Plots/PlotReferenceGrid.h"
#include "Model/Plots/PlotReport.h"
#include "Model/Plots/PlotStyle.h"
#include "Model/Plots/PlotSymbolKey.h"
#include "Model/Plots/PlotText.h"
#include "Model/Plots/PlotView.h"
#include "Model/Reports/Report.h"
#include "Model/Reports/ReportTable.h"

namespace Model::Plots {

// The page owns the new item, so the reference is good only while the item stays in `plot.Items`.
// Callers that leave out the placement put their items on top of each other in the same spot.
template <typename Item>
Item& AddItem(Plot& plot, const PlotItem::Placement& placement = {{0.02f, 0.03f}, {0.1f, 0.05f}}) {
    return *plot.Items.AddWithoutUndo(std::make_unique<Item>(plot, placement));
}

// Needs a layer set at index 0. Each call adds another report, and the reference returned is to
// the one that the project now owns.
inline Reports::Report& AddSampleReport(Base::Project& project) {
    auto table = std::make_unique<Reports::ReportTable>(&project);
    table->Sources.Edit() = {Reports::Source::fixtures};
    table->AddColumns({0x10001, 2, 0x10003});
    table->AddSorting({0x10003});
    // Columns and Sorting have entries to index only after AddColumns and AddSorting. Index 1 is
    // the column added as 2.
    table->Columns[1]->Title.Edit() = U"Type";
    table->Sorting[0]->Direction.Edit() = 1;
    table->Grouping.Edit() = {4};
    table->Filtering.Edit() = {Reports::Column::fixtureNotes};
    table->SecondText.Edit() = U"As hung";
    table->Title.Edit() = U"Lamps";
    auto report = std::make_unique<Reports::Report>(&project);
    report->Name.Edit() = U"Hook-up";
    report->OptionValue.Edit() = 3;
    report->LayerSet.Set(project.LayerSets[0], false);
    report->Tables.AddWithoutUndo(std::move(table));
    return *project.Reports.AddWithoutUndo(std::move(report));
}

// A page with an item of each class, in the order of PlotItem::Kinds, and its underlay behind it.
// The project has a layer set, a scene and a logo.
inline void AddSamplePages(Base::Project& project) {
    Base::FilterSet* const layers = project.LayerSets[0];
    Plot& plot = *project.Plots.AddWithoutUndo(std::make_unique<Plot>(&project));
    plot.Name.Edit() = U"Plan";
    plot.AuxiliaryIndex.Edit() = 2;
    // The underlay is a second, empty page. It is added after the plan, so the plan comes first of
    // the two in the project.
    plot.Underlay.Set(project.Plots.AddWithoutUndo(std::make_unique<Plot>(&project)), false);

    auto& view = AddItem<PlotView>(plot);
    view.Title.Edit() = U"Overhead";
    view.Type.Edit() = 77;
    view.Grid.Edit() = true;
    view.Camera->FocalDistance = 12;
    view.LayerSet.Set(layers, false);
    view.Scene.Set(project.Scenes[0], false);
    view.PlotStyle.Set(project.PlotStyles.AddWithoutUndo(std::make_unique<PlotStyle>(&project)),
                       false);
    AddItem<PlotImage>(plot).Image.Edit() = project.DrawingLogo;
    AddItem<PlotText>(plot).Text.Edit() = U"#Notes\n$(ProjectName)";
    auto& layerKey = AddItem<PlotLayerKey>(plot);
    layerKey.LayerSet.Set(layers, false);
    layerKey.ShowSolidColor.Edit() = true;
    AddItem<PlotSymbolKey>(plot).LayerSet.Set(layers, false);
    auto& frame = AddItem<PlotFrame>(plot);
    frame.CornerRadius.Edit() = 0.002f;
    frame.BorderColor.Edit() = {1, 2, 3, 4};
    // The project keeps the report and the item is merely given its address.
    AddItem<PlotReport>(plot).Report.Set(&AddSampleReport(project), false);
    AddItem<PlotReferenceGrid>(plot).ColumnCount.Edit() = 8;
}

}  // namespace Model::Plots
