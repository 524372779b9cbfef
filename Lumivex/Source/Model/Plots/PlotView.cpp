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
PlotStyle* ConvertPlotStyle(FieldVisitor&& fields, Project& project) {
    auto wanted = std::make_unique<PlotStyle>(&project);
    for (const auto& [tag, property] : oldSwitches)
        fields.Visit(*wanted.*property, tag);
    const auto isAlike = [&](const PlotStyle& style) {
        return std::ranges::all_of(oldSwitches, [&](const auto& old) {
            return (style.*old.property).Get() == (*wanted.*old.property).Get();
        });
    };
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
    Camera.Set(std::make_unique<Base::Camera>(GetProject()), false);
}

bool PlotView::ChangesLooks(uint32_t id) const {
    return id != Camera.GetId() && PlotItem::ChangesLooks(id);
}

void PlotView::NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) {
    PlotItem::NotifyChildPropertyChanged(child, change);
    if (IsAttached() && &child == Camera.Get() && change.id == Camera->Transformation.GetId())
        NotifyPropertyChanged(change.WithId(itemChanged));
}

void PlotView::NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) {
    PlotItem::NotifyReferencedNodeChanged(node, change);
    if (IsAttached() && change.id == PlotStyle::styleChanged)
        NotifyPropertyChanged(change.WithId(itemChanged));
}

void PlotView::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitPlotView(*this))
        PlotItem::Accept(visitor);
}

void PlotView::VisitRecord(PlotRecord& record) {
    const Project& project = *GetProject();
    record.Fields.Visit(Title, U"Title");
    record.VisitTextSize(TitleSize, U"TitleSize", 11);
    record.Fields.Visit(Type, U"Type");
    record.Fields.Visit(Grid, U"Grid");
    record.Fields.Visit(GridWidth, U"GridWidth");
    record.Fields.Visit(GridHeight, U"GridHeight");
    record.Fields.Visit(ShowScale, U"ShowScale");
    record.VisitTextSize(ScaleSize, U"ScaleSize", 8);
    record.VisitReference(*this, &PlotView::LayerSet, project.LayerSets, U"LayerSet");
    if (record.Version >= firstVersionWithScene)
        record.VisitReference(*this, &PlotView::Scene, project.Scenes);
    record.VisitReference(*this, &PlotView::PlotStyle, project.PlotStyles, U"PlotStyle");
    record.VisitContent(*this);
}

void PlotView::WriteContent(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    Camera->Object::Serialize(context, writer);
}

void PlotView::ReadContent(ProjectDeserializationContext& context, Core::IO::StreamReader& reader) {
    std::unique_ptr<Object> object = context.DeserializeObject(reader, GetProject());
    if (object && object->Kind == ObjectKind::Camera)
        Camera.Set(std::unique_ptr<Base::Camera>(static_cast<Base::Camera*>(object.release())),
                   false);
    else
        context.SetError();
}

void PlotView::ReadTaggedContent(ProjectDeserializationContext& context,
                                 const Core::IO::BlockTree& element) {
    if (context.Version < firstVersionWithPlotStyles)
        PlotStyle.Set(ConvertPlotStyle(TaggedFieldReader(context, element), *GetProject()), false);
    for (const auto& child : element.GetChildren()) {
        if (auto camera = Camera::DeserializeBlockTree(context, *child, GetProject()))
            Camera.Set(std::move(camera), false);
    }
}

void PlotView::CopyContent(const PlotItem& source) {
    Camera->Assign(*static_cast<const PlotView&>(source).Camera.Get(), Object::AssignForClone);
}

}  // namespace Model::Plots
