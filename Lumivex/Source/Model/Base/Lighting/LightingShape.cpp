/*
 * Implements a fixture that is a single glowing sphere. Its colours and temperature are turned
 * into a description for the mechanical state, whose outputs come back through the change handler
 * and set the colour, size and place of the light sphere. Property changes decide which of these
 * steps must run again, and whether the bodies are rebuilt. Copying, reading and writing share one
 * set of visiting methods, and the real-time state is reset once a copy or a successfully read
 * record is complete.
 */
#include "Model/Base/Lighting/LightingShape.h"

#include "Core/IO/BlockTree.h"
#include "Model/Base/Bodies/Body.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Document/DocumentTryWriteLock.h"
#include "Model/Base/Fixtures/FixtureAnnotation.h"
#include "Model/Base/Fixtures/Rotations.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Objects/Visitor.h"
#include "Model/Base/Project/ModelResources.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"
#include "Model/RealTime/Components.h"

namespace Model::Base {

using Core::Types::BoundingBox;
using Core::Types::Color;
using Core::Types::XyyColor;
using Core::Types::Composite::Matrix4f;

namespace {

constexpr uint32_t firstVersionWithShapeTexts = 2020000002;

constexpr float daylight = 6600;  // kelvin
constexpr uint32_t sphereSeed = 0xBE95102A;
// Goes into the key of the proxy body, to tell its coarse mesh from the fine one.
constexpr int32_t proxyVariant = 2;

}  // namespace

LightingShape::LightingShape(Project* project)
    : Fixture(project, FixtureKinds::Shape, NodeType::LightingShape), Sphere(new LightSphere) {
    using Labels = FixtureAnnotation::Kinds;
    // The bodies start without triangles; BuildBodyModels supplies them when the shape is attached
    // or its diameter changes.
    SphereBody.Set(std::make_unique<Body>(project), false);
    ProxyBody.Set(std::make_unique<Body>(project), false);
    CentreAnnotation.Set(std::make_unique<FixtureAnnotation>(*this, Labels::Centre), false);
    PlotBlock.Set(std::make_unique<FixtureAnnotation>(*this, Labels::Tail), false);
}

// Defined here because the header only declares Body and FixtureAnnotation, while this file has
// their full types.
LightingShape::~LightingShape() = default;

// Before the shape is attached, changes go to the base class only. Once it is attached, bodies and
// description are renewed before the base class hears of the change, and the follow-up notices for
// a new diameter come after it.
void LightingShape::NotifyPropertyChanged(PropertyChange change) {
    const uint32_t id = change.id;
    if (IsAttached()) {
        if (id == contentAttached || id == Diameter.GetId())
            BuildBodyModels();
        else if (id == ColorTemperature.GetId())
            UpdateFixtureDescription();
        // These are the values that HandleMechanicalStateChanged hands to the sphere or that shape
        // its colour, so each of them needs a new update.
        if (change.IsOneOf(Transformation, MotionTransformation, Diameter, ThrowsLight, Lumen,
                           ColorTemperature))
            RequestUpdate();
    }
    Fixture::NotifyPropertyChanged(change);
    if (IsAttached() && id == Diameter.GetId()) {
        // Calls this method again with another id. That id is not the diameter's, so the recursion
        // ends after one step.
        NotifyPropertyChanged(change.WithId(drawingChanged));
        if (AffectsLight && !IsHidden())
            NotifyPropertyChanged(change.WithId(lightChanged));
    }
}

void LightingShape::BuildBodyModels() {
    const ModelResources* resources = ModelResources::Get();
    // Without both meshes neither body is built, and they keep what they had.
    if (!resources || !resources->SphereMesh || !resources->SimpleSphereMesh)
        return;
    const auto build = [](Body& body, const BodyModelKey& key, const auto& mesh) {
        body.Build(key, [&](BodyModelBuilder& builder) { builder.AddTriangles(mesh->Triangles); });
    };
    BodyModelKey key(sphereSeed);
    build(*SphereBody.Get(), key.Add(Diameter), resources->SphereMesh);
    build(*ProxyBody.Get(), key.Add(proxyVariant), resources->SimpleSphereMesh);
}

std::unique_ptr<Object> LightingShape::Clone(Project* target) const {
    auto copy = std::make_unique<LightingShape>(target);
    RecordVisitor record(*copy, *this);
    // Copies the colours, which Assign does not touch, and also the size and light values, which
    // Assign takes only from a shape that is user editable.
    copy->VisitLight(record);
    copy->Assign(*this, AssignForClone);
    // Must come last: the description is computed from the colours and the temperature copied
    // above.
    copy->ResetRealTimeState();
    return copy;
}

void LightingShape::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitLightingShape(*this))
        Fixture::Accept(visitor);
}

void LightingShape::ForEachLabel(const LabelFunction& function) const {
    function(*CentreAnnotation.Get());
    function(*PlotBlock.Get());
}

// A source of another type gives only what the base class can take. The type check also makes the
// cast below valid.
void LightingShape::Assign(const Object& source, uint32_t flags) {
    Fixture::Assign(source, flags);
    if (source.GetType() != GetType())
        return;
    const auto& shape = static_cast<const LightingShape&>(source);
    // It is the source's flag that counts here, not that of the shape being assigned to. The
    // labels further down are assigned in either case.
    if ((flags & AssignSettings) && shape.UserEditable) {
        Weight.SetWithoutUndo(shape.Weight);
        Diameter.SetWithoutUndo(shape.Diameter);
        ThrowsLight.SetWithoutUndo(shape.ThrowsLight);
        Lumen.SetWithoutUndo(shape.Lumen);
        ColorTemperature.SetWithoutUndo(shape.ColorTemperature);
    }
    CentreAnnotation->Assign(*shape.CentreAnnotation.Get(), flags);
    PlotBlock->Assign(*shape.PlotBlock.Get(), flags);
}

// A plot symbol replaces the sphere in plot space, so the base class measures it. Otherwise the
// box is that of the sphere itself, seen through the matrix for the plan or for the frame asked
// for.
BoundingBox LightingShape::GetExtent(const ExtentQuery& query) const {
    if (query.Space == ModelSpace::Plot && PlotSymbol)
        return Fixture::GetExtent(query);
    return GetPartsExtent(IsPlan(query)
                              ? GetPlotTransformation(query.View, query.Space) * query.ViewMatrix
                              : GetFrameOfExtent(query));
}

void LightingShape::CollectTriangles(TriangleCollector& collector) const {
    ProxyBody->CollectTriangles(MakeScale(Diameter / 2), collector);
}

BoundingBox LightingShape::GetPartsExtent(const Matrix4f& matrix) const {
    // Points are row vectors here, so a column holds what each axis adds to one output coordinate.
    // The furthest a unit sphere reaches along that coordinate is the column's length: for column
    // (3, 4, 0) and diameter 2 the reach is 5. This fits the sphere tightly even when rotated,
    // where transformed box corners would give too large a box.
    const auto getReach = [&](int column) {
        const auto& m = matrix.m;
        return Vector3f{m[0][column], m[1][column], m[2][column]}.GetLength() * Diameter / 2;
    };
    const Vector3f reach{getReach(0), getReach(1), getReach(2)};
    BoundingBox box;
    box.IncludePoint(matrix.GetTranslation() - reach);
    box.IncludePoint(matrix.GetTranslation() + reach);
    return box;
}

void LightingShape::UpdateFixtureDescription() {
    RealTime::FixtureDescription description;
    // One cell with one colour mode, driven by a single calibration.
    description.Cells.emplace_back().ColorModes[0] = GetColorMode(0, 0);
    RealTime::EmitterColorimetry& calibration = description.Calibrations.emplace_back();
    calibration.Channels = GetCellFunctions(1, true);
    // White comes first, then red, green and blue. A temperature of 0 is replaced by the daylight
    // value before the conversion.
    calibration.ChannelColors = {
        XyyColor::FromTemperature(ColorTemperature != 0 ? ColorTemperature : daylight), RedColor,
        GreenColor, BlueColor};
    // Follows the two assignments above, which would overwrite anything put into those lists
    // earlier.
    SetExtraChannels(calibration, AuxiliaryColors);
    mechanicalState.Configure(description);
}

// To be called whenever the colours have been filled in directly, since these are plain fields and
// raise no property change that would renew the description.
void LightingShape::ResetRealTimeState() {
    UpdateFixtureDescription();
    mechanicalState.Reset();
    RequestUpdate();
}

void LightingShape::HandleMechanicalStateChanged(RealTime::MechanicalState& state) {
    const DocumentTryWriteLock lock(GetDocument());
    if (!lock) {
        // The document is busy, so the state is asked to report again instead of blocking here.
        state.RequestUpdate();
        return;
    }
    // Built once, on the first call. The first three start as sRGB cyan, magenta and yellow and
    // are converted to AP1; the last two are used as they stand.
    static const RealTime::OpticalState::FlagColors flags = [] {
        const auto toAp1 = [](const Vector3f& srgb) {
            return Core::Types::AcesColor::XyzToAp1(Color::SrgbToXyz(srgb));
        };
        return RealTime::OpticalState::FlagColors{toAp1({0, 1, 1}), toAp1({1, 0, 1}),
                                                  toAp1({1, 1, 0}), Vector3f{0, 0.36f, 0.69f},
                                                  Vector3f{0.5f, 0.25f, 0}};
    }();
    state.GetCellOutputs(false, outputs);
    // Without a cell the sphere is black.
    const Vector3f color = outputs.Cells.empty() ? Vector3f() : outputs.Cells.front().Color;
    Sphere->SetParameters({.ThrowsLight = ThrowsLight,
                           .Transformation = GetWorldTransformation(),
                           .Color = RealTime::MultiplyComponents(
                               color, outputs.ComputeFilteredColor(true, flags, false)),
                           .Lumen = Lumen,
                           .Radius = Diameter / 2});
}

std::optional<Color> LightingShape::GetFeatureColour(Feature feature) const {
    const XyyColor* color = FindExtraColor(AuxiliaryColors, feature);
    if (!color)
        return {};
    // The luminance is set to 1, so only the chromaticity counts: a dim and a bright emitter of
    // the same hue give the same colour.
    const Vector3f srgb = Color::XyzToSrgbNormalized(XyyColor{*color, 1}.ToXyz());
    return XyyColor::FromXyz(Color::SrgbToXyz(srgb)).ToSrgb();
}

// The shutter is read from the outputs stored by the last mechanical update, and its index is
// ignored.
std::optional<float> LightingShape::GetFeatureValue(Feature feature, uint32_t index) const {
    return feature == Feature::Shutter ? GetShutterValue(outputs)
                                       : Fixture::GetFeatureValue(feature, index);
}

bool LightingShape::SetFeatureValue(Feature feature, uint32_t index, float value,
                                    DmxUniverseFeedbackBuffer* buffer, bool) {
    // A range check on the enumeration, so it relies on the order in which the features are
    // declared. True means that the feature lies in this range.
    if (feature < Feature::Lamp || feature > Feature::Extra5)
        return false;
    SetChannelFunctionValue(GetChannelFunction(feature, index), value, buffer);
    return true;
}

// Versions with measured colours hold the three primaries and the auxiliary buffer. Older ones
// hold only auxiliary colours in sRGB, so reading them leaves the primaries at their defaults, and
// writing them leaves the primaries out.
void LightingShape::VisitColors(RecordVisitor& record) {
    if (record.Has(firstVersionWithMeasuredColors)) {
        record.VisitNumbers(RedColor, U"RedColor");
        record.VisitNumbers(GreenColor, U"GreenColor");
        record.VisitNumbers(BlueColor, U"BlueColor");
        record.VisitBuffer(AuxiliaryColors, U"AuxiliaryLightColors");
        // In a tagged record the same buffer is visited under a second name as well.
        if (record.IsTagged())
            record.VisitBuffer(AuxiliaryColors, U"AuxiliaryColors");
    } else if (record.SetsValues()) {
        AuxiliaryColors = ReadSrgbColors(record.GetReading(), record.GetReader());
    } else {
        WriteSrgbColors(record.GetWriter(), AuxiliaryColors);
    }
}

void LightingShape::VisitLight(RecordVisitor& record) {
    record.Visit(UserEditable, U"UserEditable");
    // Visited here only from the first of these versions up to, but not including, the second.
    if (record.Has(firstVersionWithShapeTexts) && !record.Has(firstVersionWithInheritedText))
        record.Visit(InheritedText);
    VisitColors(record);
    record.Visit(Diameter, U"Diameter");
    record.Visit(ThrowsLight, U"ThrowsLight");
    record.Visit(Lumen, U"Lumen");
    record.Visit(ColorTemperature, U"ColorTemperature");
}

// Serves reading and writing alike, so both follow the same order of fields. A change to that
// order, or a new field without a version check, would alter how existing untagged records are
// read.
void LightingShape::VisitRecord(RecordVisitor& record) {
    Fixture::VisitRecord(record);
    VisitLight(record);
    if (record.IsTagged())
        ReadPlotSymbol(record.GetReading(), record.GetElement(), U"PlotSymbol");
    else if (record.Has(firstVersionWithCentreLabels))
        record.VisitPart(CentreAnnotation);
    record.VisitPart(PlotBlock, U"PlotBlock");
    // Only after a complete read, because the description needs the final colours. A failed shape
    // is dropped by the callers.
    if (record.SetsValues() && !record.HasFailed())
        ResetRealTimeState();
}

void LightingShape::SerializeRecord(ProjectSerializationContext& context,
                                    Core::IO::StreamWriter& writer) {
    writer.WriteUInt8(uint8_t(FixtureKind));
    RecordVisitor record(context, writer);
    VisitRecord(record);
}

std::unique_ptr<LightingShape> LightingShape::Deserialize(ProjectDeserializationContext& context,
                                                          Core::IO::StreamReader& reader,
                                                          Project* project) {
    auto shape = std::make_unique<LightingShape>(project);
    RecordVisitor record(context, reader);
    shape->VisitRecord(record);
    // Failure is tested once, after the whole visit. The explicit move is needed because a
    // conditional expression would otherwise try to copy the pointer.
    return record.HasFailed() ? nullptr : std::move(shape);
}

std::unique_ptr<LightingShape> LightingShape::DeserializeBlockTree(
    ProjectDeserializationContext& context, const Core::IO::BlockTree& element, Project* project) {
    // Tested before the context is used, so a different name yields null without marking a
    // failure.
    if (element.GetName() != U"LightingShape")
        return nullptr;
    auto shape = std::make_unique<LightingShape>(project);
    RecordVisitor record(context, element);
    shape->VisitRecord(record);
    return record.HasFailed() ? nullptr : std::move(shape);
}

}  // namespace Model::Base
