/*
 * Places, measures and stores a plot symbol that stands in the scene by itself. GetExtent goes
 * through GetSymbolMatrix, while CollectTriangles lays the lines out in the object's own
 * coordinates. VisitRecord takes the fields in file order, each from its version on, and leaves
 * the plot symbol to VisitPlotSymbol, which treats tagged files and a missing symbol apart. The
 * plot symbol may be null, so the methods that draw or measure it check first; the label is made
 * in the constructor and used unchecked.
 */
#include "Model/Base/Drafting/Symbol.h"

#include <cmath>

#include "Core/IO/BlockTree.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Bodies/TriangleCollector.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Objects/Visitor.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {

using Core::IO::BlockTree;
using Core::Types::BoundingBox;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr uint32_t firstVersionWithSymbolText = 240000005;
constexpr uint32_t firstVersionWithSymbolScale = 240000009;
constexpr uint32_t firstVersionWithCoordinates = 2019000007;
constexpr uint32_t firstVersionWithCoordinatePrecision = 2019001001;
constexpr uint32_t firstVersionWithCoordinateStyles = 2020000015;
constexpr uint32_t firstVersionWithAllCoordinateStyles = 2023000012;

}  // namespace

Symbol::Symbol(Project* project)
    : RecordedObject(project, ObjectKind::Symbol, true, NodeType::Symbol) {
    Label.Set(std::make_unique<SymbolAnnotation>(*this), false);
}

void Symbol::NotifyPropertyChanged(PropertyChange change) {
    Object::NotifyPropertyChanged(change);
    // The second round carries drawingChanged instead of the scale's identifier, so it goes no
    // deeper.
    if (IsAttached() && change.id == Scale.GetId())
        NotifyPropertyChanged(change.WithId(drawingChanged));
}

void Symbol::NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) {
    Object::NotifyChildPropertyChanged(child, change);
    // An edit inside the plot symbol goes on as a change of this object. The label listens for
    // that one, because the drawing decides whether the unit number is shown inside it.
    if (IsAttached() && change.id == Base::PlotSymbol::appearanceChanged)
        NotifyPropertyChanged(change.WithId(plotAppearanceChanged));
}

void Symbol::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitSymbol(*this))
        Object::Accept(visitor);
}

void Symbol::AcceptParts(ProjectVisitor& visitor, bool matches) {
    if (visitor.WalkScope == ProjectVisitor::Scope::All && matches && PlotSymbol)
        visitor.VisitPlotSymbol(*PlotSymbol.Get());
    Object::AcceptParts(visitor, matches);
}

void Symbol::ForEachLabel(const LabelFunction& function) const {
    function(*Label.Get());
}

// Points are multiplied from the left, so the turn and scale come first, then the plot adjustment
// about the symbol's own origin, and the position last. With a Scale of 2 and a style's
// SymbolScale of 1.5, the factor is 3 in plot space and 2 elsewhere. A view without an adjustment
// leaves before either scale is used.
Matrix4f Symbol::GetSymbolMatrix(ViewClass view, ModelSpace space, const Plots::PlotStyle* style,
                                 const Scene* scene, bool adjusted) const {
    const Matrix4f position =
        Matrix4f::FromTranslation(GetSceneTransformation(scene).GetTranslation());
    const Matrix4f* const adjustment = GetPlotAdjustment(view);
    if (!adjustment)
        return Base::Annotation::GetTurnIntoView(ViewClass::Top) * position;
    const bool isPlot = space == ModelSpace::Plot;
    const float scale = Scale * (isPlot ? Plots::PlotStyle::OrDefault(style).SymbolScale : 1.0f);
    Matrix4f turn = Base::Annotation::GetTurnIntoView(view);
    // Scaling the three rows scales the symbol along its own axes before it is turned, and leaves
    // the row of the translation alone.
    for (int axis = 0; axis < 3; ++axis)
        turn.SetRow(axis, turn.GetRow(axis) * scale);
    return (isPlot && adjusted ? turn * *adjustment : turn) * position;
}

BoundingBox Symbol::GetExtent(const ExtentQuery& query) const {
    if (!PlotSymbol)
        return {};
    return PlotSymbol->GetTransformedBounds(
        0, GetSymbolMatrix(query.View, query.Space, query.Style) * query.ViewMatrix);
}

void Symbol::CollectTriangles(TriangleCollector& collector) const {
    if (!PlotSymbol)
        return;
    // Lays u along x and v along z, with the formula of the plot symbol, then applies this
    // object's Scale. Point (1, 2) with a plot scale of 0.5, an offset of 0.1 and a Scale of 2
    // becomes (1, 0, -2.2).
    const auto place = [&](const Vector2f& point) {
        const float scale = PlotSymbol->Scale;
        return Vector3f{scale * point.x, 0, -scale * point.y - PlotSymbol->VerticalOffset} * Scale;
    };
    for (const Base::PlotSymbol::Shape& shape : PlotSymbol->GetShapes()) {
        if (shape.Type != Base::PlotSymbol::Shape::Types::Polyline)
            continue;
        // Starts at the second point, so n points give n - 1 lines, and a single point gives none.
        // The last is not joined to the first.
        for (uint32_t index = 1; index < shape.Points.GetCount(); ++index)
            collector.CollectLine(place(shape.Points[index - 1]), place(shape.Points[index]));
    }
}

String Symbol::GetCoordinateText() const {
    const auto [x, y, z] = GetSceneTransformation().GetTranslation();
    const auto toText = [&](float length) {
        return FormatLength(length, CoordinatePrecision, CoordinateUnits);
    };
    const auto list = [&](const String& format, std::initializer_list<float> lengths) {
        String::Formatter text(format);
        for (const float length : lengths)
            text.AddArgument(toText(length));
        return text.ToString();
    };
    // The letters carry the signs, so the lengths are absolute. For stage directions, x = -2 and z
    // = 3 read as SR 2 DS 3, each length in the chosen units; a zero counts as SL and DS.
    const auto direct = [&](const String& side, float across, float deep) {
        return String::FormatWithString(U"{0} {1} {2} {3}", side)
            .AddArgument(toText(std::abs(across)))
            .AddArgument(deep < 0 ? U"US" : U"DS")
            .AddArgument(toText(std::abs(deep)))
            .ToString();
    };
    switch (CoordinateStyle) {
        case CoordinateStyles::XZ:
            return list(U"X {0} Z{1}", {x, z});
        case CoordinateStyles::StageDirections:
            return direct(x < 0 ? U"SR" : U"SL", x, z);
        case CoordinateStyles::HouseDirections:
            return direct(x < 0 ? U"HL" : U"HR", x, z);
        case CoordinateStyles::XY:
            return list(U"X {0} Y{1}", {x, y});
        case CoordinateStyles::YZ:
            return list(U"Y {0} Z {1}", {y, z});
        case CoordinateStyles::X:
            return list(U"X {0}", {x});
        case CoordinateStyles::Y:
            return list(U"Y {0}", {y});
        case CoordinateStyles::Z:
            return list(U"Z {0}", {z});
        // Takes XYZ and any value outside the enumeration.
        default:
            return list(U"X {0} Y {1} Z {2}", {x, y, z});
    }
}

void Symbol::VisitPlotSymbol(RecordVisitor& record) {
    if (record.IsTagged())
        return ReadTaggedPlotSymbol(record.GetReading(), record.GetElement());
    // A record that sets values comes this way even while there is no plot symbol, since it may
    // bring one. What remains is writing without one.
    if (PlotSymbol || record.SetsValues())
        return record.VisitPart(PlotSymbol);
    // The record must have one. This one leaves the unit number in the label.
    Base::PlotSymbol empty(nullptr);
    // The default is true, with which GetLabelText would leave the unit number out after the file
    // is read again.
    empty.FixtureShowInstrumentNumber.Edit() = false;
    empty.Serialize(record.GetWriting(), record.GetWriter());
}

void Symbol::ReadTaggedPlotSymbol(ProjectDeserializationContext& context,
                                  const BlockTree& element) {
    // The oldest files wrap the plot symbol once more.
    const BlockTree* outline = element.FindChild(U"PlotSymbol");
    const BlockTree* const wrapper = element.FindChild(U"Symbol");
    if (!outline && wrapper && !wrapper->GetChildren().empty())
        outline = wrapper->GetChildren().front().get();
    if (outline)
        PlotSymbol.Set(Base::PlotSymbol::DeserializeBlockTree(context, *outline, GetProject()),
                       false);
    // An element with neither child is accepted and leaves no plot symbol. Once either child is
    // there, an empty wrapper or an outline that cannot be read is an error.
    if ((outline || wrapper) && !PlotSymbol)
        context.SetError();
}

void Symbol::VisitRecord(RecordVisitor& record) {
    record.VisitObject(*this);
    record.VisitPart(Label, U"UnitAnnotation");
    VisitPlotSymbol(record);
    const uint32_t version = record.GetVersion();
    if (version >= firstVersionWithSymbolScale)
        record.Visit(Scale);
    record.Visit(Annotation, U"Annotation");
    if (version >= firstVersionWithCoordinates)
        record.Visit(ShowCoordinate);
    if (version >= firstVersionWithCoordinatePrecision)
        record.Visit(CoordinatePrecision);
    if (version >= firstVersionWithLengthUnits)
        record.Visit(CoordinateUnits);
    if (version >= firstVersionWithCoordinateStyles) {
        // Versions that know only the first four styles get XYZ in place of a later one: YZ is
        // written as XYZ, while the symbol keeps YZ. The comparison relies on the order of the
        // enumeration, so new styles belong after HouseDirections.
        const bool isUnknownThere = record.IsWriting() &&
                                    version < firstVersionWithAllCoordinateStyles &&
                                    CoordinateStyle > CoordinateStyles::HouseDirections;
        CoordinateStyles substitute = CoordinateStyles::XYZ;
        record.Visit(isUnknownThere ? substitute : CoordinateStyle.Edit());
    }
    // These fields stay at the end of the record although their version is older than those of the
    // scale and the coordinates. Moving them up would misread existing files.
    if (version < firstVersionWithSymbolText)
        return;
    record.Visit(Text);
    if (IsInheritedTextInClassRecords(version))
        record.Visit(InheritedText);
    record.Visit(FirstNumber);
    record.Visit(SecondNumber);
}

}  // namespace Model::Base
