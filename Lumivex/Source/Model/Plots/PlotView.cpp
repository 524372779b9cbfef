/*
 * Connects a view with what it shows: its own camera, and the layer set, scene and style that it
 * refers to in the project. Changes of the camera's transformation or of the style's looks become
 * itemChanged of the view, so whoever watches the view need not watch them too. One pair of
 * methods handles copying, writing and both ways of reading. A view from before there were styles
 * has its switches turned into a style of the project, which like views then share.
 */
#include "Model/Plots/PlotView.h"

#include <algorithm>
#include <memory>

#include "Application/Settings/Translator.h"
#include "Core/IO/BlockTree.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Scene.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Plots/PlotRecord.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Plots {

using namespace Base;
using Application::Translator;
using Core::Types::String;

namespace {

constexpr uint32_t firstVersionWithPlotStyles = 200000000;
constexpr uint32_t firstVersionWithScene = 2024000011;

// Before there were styles, each view had these switches.
constexpr struct {
    // A tag may occur twice: the one old switch for slot frames sets both filters and gobos, so a
    // converted style has them equal.
    String tag;
    DocumentProperty<bool> PlotStyle::*property;
} oldSwitches[] = {
    {U"ShowSymbolFocus", &PlotStyle::LightingFixtureFocus},
    {U"ShowSymbolSlotFrames", &PlotStyle::LightingFixtureFilters},
    {U"ShowSymbolSlotFrames", &PlotStyle::LightingFixtureGobos},
    {U"ShowSymbolOptics", &PlotStyle::LightingFixtureOptics},
    {U"ShowSymbolUnit", &PlotStyle::LightingFixtureUnit},
    {U"ShowSymbolWattage", &PlotStyle::LightingFixtureWattage},
    {U"ShowSymbolChannel", &PlotStyle::LightingFixtureChannel},
    {U"ShowSymbolPatch", &PlotStyle::LightingFixturePatch},
    {U"ShowSymbolCircuit", &PlotStyle::LightingFixtureCircuit},
};

// The first style of the project that has the view's switches, which gets one if there is none.
PlotStyle* ConvertPlotStyle(PlotRecord& record, Project& project) {
    // Serves as the pattern for the search, and is thrown away if a style of the project fits.
    auto wanted = std::make_unique<PlotStyle>(&project);
    for (const auto& [tag, property] : oldSwitches)
        record.Visit(*wanted.*property, tag);
    // Only the old switches are compared. A style that fits may still differ in its sizes or its
    // other switches, and the view then takes these on.
    const auto isAlike = [&](const PlotStyle& style) {
        return std::ranges::all_of(oldSwitches, [&](const auto& old) {
            return (style.*old.property).Get() == (*wanted.*old.property).Get();
        });
    };
    // Finds styles added by earlier views as well, so ten old views with the same switches add one
    // style at most.
    if (PlotStyle* known = project.PlotStyles.Find(isAlike))
        return known;
    wanted->Name.Edit() =
        String::Formatter(U"{0} ({1})")
            .AddArgument(Translator::Translate(U"PlotStylesToolPane", U"NewPlotStyleName"))
            .AddArgument(Translator::Translate(U"Common", U"Converted"))
            .ToString();
    return project.PlotStyles.AddWithoutUndo(std::move(wanted));
}

}  // namespace

PlotView::PlotView(Plot& owner, const Placement& placement, int32_t type)
    : PlotItem(owner, NodeType::PlotView, Kinds::View, placement) {
    Type.Edit() = type;
    // The other methods dereference the camera without a check, so there must be one from the
    // start. Reading replaces it only when it finds another.
    Camera.Set(std::make_unique<Base::Camera>(GetProject()), false);
}

// Setting the camera property does not count here. What the camera does to the looks comes through
// NotifyChildPropertyChanged.
bool PlotView::ChangesLooks(PropertyChange change) const {
    return !change.IsOneOf(Camera) && PlotItem::ChangesLooks(change);
}

void PlotView::NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) {
    PlotItem::NotifyChildPropertyChanged(child, change);
    // Only the transformation matters; other changes of the camera stop here.
    if (IsAttached() && &child == Camera.Get() && change.id == Camera->Transformation.GetId())
        NotifyPropertyChanged(change.WithId(itemChanged));
}

void PlotView::NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) {
    PlotItem::NotifyReferencedNodeChanged(node, change);
    // Changes of all referenced nodes arrive here, and the id alone picks out those of a style.
    // Renaming a style does not use this id.
    if (IsAttached() && change.id == PlotStyle::styleChanged)
        NotifyPropertyChanged(change.WithId(itemChanged));
}

void PlotView::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitPlotView(*this))
        PlotItem::Accept(visitor);
}

void PlotView::VisitRecord(PlotRecord& record) {
    const Project& project = *GetProject();
    record.Visit(Title, U"Title");
    record.VisitTextSize(TitleSize, U"TitleSize", 11);
    record.Visit(Type, U"Type");
    record.Visit(Grid, U"Grid");
    record.Visit(GridWidth, U"GridWidth");
    record.Visit(GridHeight, U"GridHeight");
    record.Visit(ShowScale, U"ShowScale");
    record.VisitTextSize(ScaleSize, U"ScaleSize", 8);
    record.VisitReference(LayerSet, project.LayerSets, U"LayerSet");
    if (record.Has(firstVersionWithScene))
        record.VisitReference(Scene, project.Scenes);
    record.VisitReference(PlotStyle, project.PlotStyles, U"PlotStyle");
    // Comes after the visit to the reference, so that the converted style is the one that stays.
    if (record.IsTagged() && !record.Has(firstVersionWithPlotStyles))
        PlotStyle.Set(ConvertPlotStyle(record, *GetProject()), false);
    VisitCamera(record);
}

// Copying assigns to the camera that is already there, while reading makes a new one and puts it
// in. If none can be read, the one from the constructor stays.
void PlotView::VisitCamera(PlotRecord& record) {
    if (record.IsCopying()) {
        Camera->Assign(*record.GetSource(Camera).Get(), Object::AssignForClone);
    } else if (record.IsWriting()) {
        // The qualified name calls the Serialize of Object itself, whatever Camera may declare
        // under that name.
        Camera->Object::Serialize(record.GetWriting(), record.GetWriter());
    } else if (record.IsTagged()) {
        // The camera has no fixed place among the children, so each is tried, and those that are
        // not cameras give null.
        for (const auto& child : record.GetElement().GetChildren()) {
            if (auto camera =
                    Camera::DeserializeBlockTree(record.GetReading(), *child, GetProject()))
                Camera.Set(std::move(camera), false);
        }
    } else if (auto camera = record.GetReading().DeserializeObject<Base::Camera>(record.GetReader(),
                                                                                 GetProject())) {
        Camera.Set(std::move(camera), false);
    }
}

}  // namespace Model::Plots
