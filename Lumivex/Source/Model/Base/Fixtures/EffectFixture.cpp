/*
 * Turns the control values of an effect fixture into the emitter of a particle system, as a jet of
 * water or as one of the other effect kinds. The mechanical state reports new values to
 * HandleMechanicalStateChanged, which stores them in outputs; UpdateEmitter combines these with
 * the fixture's properties and position. Changes of properties lead to UpdateEmitter as well. The
 * particle system exists only between Attach and Detach, so outside that time updates have no
 * effect. The same record function serves for files and for cloning.
 */
#include "Model/Base/Fixtures/EffectFixture.h"

#include <algorithm>
#include <cmath>

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Document/DocumentTryWriteLock.h"
#include "Model/Base/Drafting/PlotSymbol.h"
#include "Model/Base/Fixtures/Rotations.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/ModelResources.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Core::Types::BoundingBox;

namespace {

constexpr uint32_t firstVersionWithFloorOffset = 230000018;
constexpr uint32_t firstVersionWithGasAndFire = 2021000020;

constexpr float gravity = 9.80665f;
constexpr float fastestTravelTime = 0.1f;  // seconds

}  // namespace

// The reset already runs UpdateEmitter, which returns at once as there are no particles yet.
// Attach makes up for that.
EffectFixture::EffectFixture(Project* project, EffectKinds kind)
    : Fixture(project, FixtureKinds::Effect, NodeType::EffectFixture), EffectKind(kind) {
    ResetRealTimeState();
}

EffectFixture::~EffectFixture() = default;

// The base class goes first, because the emitter needs the world transformation that the new
// parent gives.
void EffectFixture::Attach(DocumentNode* newParent, bool replayed, bool silent) {
    Fixture::Attach(newParent, replayed, silent);
    if (!particles)
        particles = std::make_unique<RealTime::ParticleSystem>(EffectKind);
    UpdateEmitter();
}

void EffectFixture::Detach(bool replayed) {
    Fixture::Detach(replayed);
    particles.reset();
}

// PanRange needs both steps: the description holds a spin wrap derived from it, and the emitter
// uses it for the angle. A new property that UpdateEmitter reads has to be added to the second
// list, or the effect keeps its old shape until the next control value.
void EffectFixture::NotifyPropertyChanged(PropertyChange change) {
    if (IsAttached() && change.IsOneOf(PanRange))
        BuildFixtureDescription();
    if (change.IsOneOf(Transformation, MotionTransformation, Height, Diameter, FloorOffset,
                       PanRange, TiltRange))
        UpdateEmitter();
    Fixture::NotifyPropertyChanged(change);
    // Passes the change on a second time as one of the drawing. That call has another id, so it
    // does not come back here again.
    if (IsAttached() && change.IsOneOf(Height, FloorOffset))
        NotifyPropertyChanged(change.WithId(drawingChanged));
}

// The visitor copies the fields of the record from this fixture to the copy. A property added to
// VisitRecord is thereby cloned too, while one left out of it would have to be copied separately.
std::unique_ptr<Object> EffectFixture::Clone(Project* target) const {
    auto copy = std::make_unique<EffectFixture>(target, EffectKind);
    copy->Assign(*this, AssignForClone);
    RecordVisitor record(*copy, *this);
    copy->VisitRecord(record);
    return copy;
}

// A visitor that does not handle effect fixtures returns false and then gets this one as a plain
// fixture.
void EffectFixture::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitEffectFixture(*this))
        Fixture::Accept(visitor);
}

// Apart from its symbol in plots, the fixture counts as a single point. The particles add nothing
// to the extent, however far they fly.
BoundingBox EffectFixture::GetExtent(const ExtentQuery& query) const {
    if (query.Space == ModelSpace::Plot && PlotSymbol)
        return Fixture::GetExtent(query);
    BoundingBox box;
    box.IncludePoint(GetFrameOfExtent(query).GetTranslation());
    return box;
}

void EffectFixture::BuildFixtureDescription() {
    RealTime::FixtureDescription description;
    // UpdateEmitter reads exactly these two free values and the one motion part added below.
    description.FreeValueCount = 2;
    auto& part = description.MotionParts.emplace_back();
    part.Pan.FastestTravelTime = part.Tilt.FastestTravelTime = fastestTravelTime;
    part.Pan.SpinWrap = GetSpinWrap(PanRange);
    mechanicalState.Configure(description);
}

void EffectFixture::ResetRealTimeState() {
    BuildFixtureDescription();
    mechanicalState.Reset();
    HandleMechanicalStateChanged(mechanicalState);
}

// Does not wait for the document. If it is locked elsewhere, the old outputs stay and the state is
// asked for another update, so the new values are not lost.
void EffectFixture::HandleMechanicalStateChanged(RealTime::MechanicalState& state) {
    const DocumentTryWriteLock lock(GetDocument());
    if (!lock) {
        state.RequestUpdate();
        return;
    }
    state.GetCellOutputs(false, outputs);
    UpdateEmitter();
}

void EffectFixture::UpdateEmitter() {
    if (!particles || outputs.MotionParts.empty())
        return;
    const bool isWater = EffectKind == EffectKinds::Water;
    // The second value dims the first: 0.8 and 0.25 give 0.8 * 0.75 = 0.6.
    const float level = outputs.FreeValues[0] * (1 - outputs.FreeValues[1]);
    // Kinds other than water know only on and off; exactly 0.5 is still off.
    const float valve = level > 0.5f ? 1 : 0;
    // The speed at which something thrown straight up reaches Height: for 5 it is the root of 2 *
    // 9.80665 * 5, about 9.9. Water is scaled by the level, and as height grows with the square of
    // speed, half the level reaches a quarter of the height. A negative Height counts as 0, which
    // keeps the root valid.
    const float speed =
        std::sqrt(2 * gravity * std::max<float>(Height, 0)) * (isWater ? level : valve);

    const RealTime::OpticalState::MotionPart& motion = outputs.MotionParts.front();
    // Tilt is applied first, then pan, then the place of the fixture in the world. The range
    // covers both directions, hence the half: a Tilt of 0.5 with a TiltRange of 90 turns by 22.5
    // degrees. The rotations do not move the origin.
    const Matrix4f nozzle = MakeRotation(xAxis, motion.Tilt * TiltRange / 2 * radiansPerDegree) *
                            MakeRotation(yAxis, -motion.Pan * PanRange / 2 * radiansPerDegree) *
                            GetWorldTransformation();
    const Vector3f origin = nozzle.GetTranslation();
    particles->SetEmitter({.Origin = origin,
                           .Diameter = Diameter,
                           .Velocity = nozzle.TransformVector(yAxis) * speed,
                           .Limit = isWater ? origin.y - FloorOffset : Height});
}

// The index is ignored, as there is one of each feature. An empty result means that the fixture
// lacks the feature.
std::optional<float> EffectFixture::GetFeatureValue(Feature feature, uint32_t) const {
    if (feature == Feature::EffectLevel)
        return GetCurrentValue(GetChannelFunction(feature));
    if (feature == Feature::Pan || feature == Feature::Tilt)
        return Fixture::GetFeatureValue(feature, 0);
    return {};
}

bool EffectFixture::SetFeatureValue(Feature feature, uint32_t, float value,
                                    DmxUniverseFeedbackBuffer* buffer, bool) {
    const bool isAxis = feature == Feature::Pan || feature == Feature::Tilt;
    if (!isAxis && feature != Feature::EffectLevel)
        return false;
    // Pan and tilt come in from -1 to 1 while the channel takes 0 to 1, so -1 becomes 0, 0 becomes
    // 0.5 and 1 stays 1. The effect level is passed on unchanged.
    SetChannelFunctionValue(GetChannelFunction(feature), isAxis ? (value + 1) / 2 : value, buffer);
    return true;
}

// Used for writing, reading, trees and cloning alike, so the order here is the order of the bytes
// in a stream.
void EffectFixture::VisitRecord(RecordVisitor& record) {
    Fixture::VisitRecord(record);
    record.Visit(Height, U"VerticalHeight");
    record.Visit(Diameter, U"Diameter");
    if (record.Has(firstVersionWithFloorOffset))
        record.Visit(FloorOffset);
    record.Visit(PanRange, U"PanRange");
    record.Visit(TiltRange, U"TiltRange");
}

// Older versions have no field for the kind and are read back as water, so other kinds are left
// out rather than changed into water jets.
bool EffectFixture::CanSerialize(const ProjectSerializationContext& context) const {
    return EffectKind == EffectKinds::Water || context.Version >= firstVersionWithGasAndFire;
}

// Deserialize starts behind the first byte, the fixture kind, so that one has to be consumed
// before it is called.
void EffectFixture::SerializeRecord(ProjectSerializationContext& context,
                                    Core::IO::StreamWriter& writer) {
    writer.WriteUInt8(uint8_t(FixtureKind));
    if (context.Version >= firstVersionWithGasAndFire)
        writer.WriteUInt32(uint32_t(EffectKind));
    RecordVisitor record(context, writer);
    VisitRecord(record);
}

std::unique_ptr<EffectFixture> EffectFixture::Deserialize(ProjectDeserializationContext& context,
                                                          Core::IO::StreamReader& reader,
                                                          Project* project) {
    constexpr auto water = uint32_t(EffectKinds::Water);
    const uint32_t kind =
        context.Version >= firstVersionWithGasAndFire ? reader.ReadUInt32() : water;
    // Water has the highest number of the known kinds. Anything above is refused before it is
    // cast, so a kind added after it needs a new bound here.
    if (kind > water) {
        context.SetError();
        return nullptr;
    }
    auto effect = std::make_unique<EffectFixture>(project, EffectKinds(kind));
    RecordVisitor record(context, reader);
    effect->VisitRecord(record);
    return record.HasFailed() ? nullptr : std::move(effect);
}

std::unique_ptr<EffectFixture> EffectFixture::DeserializeBlockTree(
    ProjectDeserializationContext& context, const Core::IO::BlockTree& element, Project* project) {
    // Null without an error only says that the element is of another sort.
    if (element.GetName() != U"WaterJetFixture")
        return nullptr;
    auto effect = std::make_unique<EffectFixture>(project, EffectKinds::Water);
    RecordVisitor record(context, element);
    effect->VisitRecord(record);
    // The symbol is not part of the record, so it is set here. The project gets its own clone of
    // the shared one; without resources the fixture keeps the symbol it has.
    if (const ModelResources* resources = ModelResources::Get();
        resources && resources->CentrifugalPumpSymbol)
        effect->PlotSymbol.Set(resources->CentrifugalPumpSymbol->Clone(project), false);
    return context.HasFailed() ? nullptr : std::move(effect);
}

}  // namespace Model::Base
