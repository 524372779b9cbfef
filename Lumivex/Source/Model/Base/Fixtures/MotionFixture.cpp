/*
 * Works out how far a motion fixture has taken its load from the resting place, and keeps the
 * result as the matrix that GetMovement returns. Linear and rotating fixtures scale channel values
 * by their ranges; tracked ones use the last pose from the broker. New channel values and poses
 * only raise the project's MotionsChanged, and UpdateMotionTransformation later computes and
 * announces the matrix. Attaching, resetting and changed measures call it directly. The pose has
 * its own lock, as it is stored without the document's.
 */
#include "Model/Base/Fixtures/MotionFixture.h"

#include <algorithm>

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Fixtures/Rotations.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Core::Types::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr float fastestTurnTime = 0.1f;  // seconds

// Of the box between two corners, when it is transformed.
BoundingBox GetCornersExtent(const Vector3f& from, const Vector3f& to, const Matrix4f& matrix) {
    // Takes all eight corners, since after a rotation any of them may be the outermost.
    BoundingBox box;
    for (const float x : {from.x, to.x}) {
        for (const float y : {from.y, to.y}) {
            for (const float z : {from.z, to.z})
                box.IncludePoint(matrix.TransformPoint({x, y, z}));
        }
    }
    return box;
}

}  // namespace

MotionFixture::MotionFixture(Project* project, Types type)
    : Fixture(project, FixtureKinds::Motion, NodeType::MotionFixture), Type(type) {
    ResetRealTimeState();
}

MotionFixture::~MotionFixture() = default;

void MotionFixture::Attach(DocumentNode* newParent, bool replayed, bool silent) {
    Fixture::Attach(newParent, replayed, silent);
    // A fixture attached silently is not bound here, but can be later, when SourceInput connects
    // the network or MotionConstruct changes.
    if (!silent)
        Bind();
    UpdateMotionTransformation();
}

// The base goes first, so that Bind finds the fixture detached and has the broker follow no
// network.
void MotionFixture::Detach(bool replayed) {
    Fixture::Detach(replayed);
    Bind();
}

void MotionFixture::Bind() {
    const Project* project = IsAttached() ? GetProject() : nullptr;
    broker.Follow(project ? project->Network : nullptr, MotionConstruct);
}

// Brings the binding, the description and the movement up to date before the base tells others, so
// that they find the new state.
void MotionFixture::NotifyPropertyChanged(PropertyChange change) {
    const bool isMeasure =
        change.IsOneOf(XRange, YRange, ZRange, XOrigin, YOrigin, ZOrigin, AlphaRange, AlphaOrigin);
    if (IsAttached()) {
        if (change.IsOneOf(MotionConstruct))
            Bind();
        else if (change.IsOneOf(AlphaRange))
            BuildFixtureDescription();
        if (isMeasure || change.IsOneOf(Transformation))
            UpdateMotionTransformation();
    }
    Fixture::NotifyPropertyChanged(change);
    // The drawing depends on the measures, so a second notice follows. It carries another id,
    // which is no measure, and so the nested call goes no deeper.
    if (IsAttached() && isMeasure)
        NotifyPropertyChanged(change.WithId(drawingChanged));
}

std::unique_ptr<Object> MotionFixture::Clone(Project* target) const {
    // Type is const and has to come through the constructor. Assign takes what the base shares,
    // and the visitor then copies the fields of this class, for which the base's VisitRecord does
    // nothing.
    auto copy = std::make_unique<MotionFixture>(target, Type);
    copy->Assign(*this, AssignForClone);
    RecordVisitor record(*copy, *this);
    copy->VisitRecord(record);
    return copy;
}

void MotionFixture::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitMotionFixture(*this))
        Fixture::Accept(visitor);
}

BoundingBox MotionFixture::GetExtent(const ExtentQuery& query) const {
    if (query.Space == ModelSpace::Plot && PlotSymbol)
        return Fixture::GetExtent(query);
    const Matrix4f frame = GetFrameOfExtent(query);
    // A linear fixture covers its whole travel, from rest to full range, wherever it stands now.
    // The others have fixed sizes: a flat square of 2 by 2 about the Y axis, and a cube of side 1.
    switch (Type) {
        case Types::Linear:
            return GetCornersExtent({}, {XRange, YRange, ZRange}, frame);
        case Types::Rotator:
            return GetCornersExtent({-1, 0, -1}, {1, 0, 1}, frame);
        case Types::Tracked:
            return GetCornersExtent({-0.5f, -0.5f, -0.5f}, {0.5f, 0.5f, 0.5f}, frame);
    }
    return {};
}

void MotionFixture::BuildFixtureDescription() {
    RealTime::FixtureDescription description;
    description.FreeValueCount = 3;
    auto& part = description.MotionParts.emplace_back();
    if (Type == Types::Rotator) {
        part.Pan.FastestTravelTime = fastestTurnTime;
        // The wrap is one turn as a share of the range: 1 for 360 degrees, 0.5 for 720.
        part.Pan.SpinWrap = GetSpinWrap(AlphaRange);
    }
    mechanicalState.Configure(description);
}

void MotionFixture::ResetRealTimeState() {
    BuildFixtureDescription();
    mechanicalState.Reset();
    UpdateMotionTransformation();
}

// May come while the document isn't held for writing, so it leaves only the flag.
void MotionFixture::HandleMechanicalStateChanged(RealTime::MechanicalState&) {
    if (Project* project = GetProject())
        project->MotionsChanged = true;
}

void MotionFixture::HandleMotionConstructTransformation(MotionConstructBroker&,
                                                        const Matrix4f& transformation,
                                                        ConstructKind kind) {
    StorePose(Pose{transformation, kind});
}

void MotionFixture::HandleMotionConstructUnbound(MotionConstructBroker&) {
    StorePose({});
}

// Stores the pose before raising the flag. An update that has already cleared the flag is thus
// followed by another, and no pose is lost.
void MotionFixture::StorePose(const std::optional<Pose>& newPose) {
    const std::scoped_lock guard(poseLock);
    pose = newPose;
    GetProject()->MotionsChanged = true;
}

void MotionFixture::UpdateMotionTransformation() {
    if (!IsAttached())
        return;
    const Matrix4f computed = ComputeMovement();
    // An unchanged matrix is not announced. One with NaN or infinity is dropped, and the last good
    // movement stays.
    if (computed == movement || !computed.IsFinite())
        return;
    // Set before the notice, so that whoever is told can already ask for the new movement.
    movement = computed;
    NotifyPropertyChanged({.id = motionChanged, .fire = false});
}

Matrix4f MotionFixture::ComputeMovement() const {
    const Matrix4f& placement = GetSceneTransformation();
    const auto get = [&](Feature feature) { return GetFeatureValue(feature, 0).value_or(0); };
    switch (Type) {
        case Types::Linear:
            // TransformVector turns the travel into the fixture's own directions without adding
            // its position, so the result is an offset from rest.
            return Matrix4f::FromTranslation(placement.TransformVector(
                {get(Feature::MotionX), get(Feature::MotionY), get(Feature::MotionZ)}));
        case Types::Rotator:
            // MakeRotation counts counter-clockwise, so the minus makes growing values turn
            // clockwise seen from the tip of the axis: 90 degrees with an origin of 0 become
            // -pi/2.
            return MakeRotation(placement.TransformVector(yAxis),
                                -(get(Feature::MotionRotation) + AlphaOrigin) * radiansPerDegree,
                                placement.GetTranslation());
        case Types::Tracked:
            return ComputeTrackedMovement();
    }
    return {};
}

Matrix4f MotionFixture::ComputeTrackedMovement() const {
    const std::scoped_lock guard(poseLock);
    // Without a pose the load stays at its resting place.
    if (!pose)
        return {};
    // An axis says how far it has gone from the fixture; a tracker says where it is in the world.
    const Vector3f position = GetSceneTransformation().GetTranslation();
    const Vector3f start = pose->kind == ConstructKind::Axis ? position : Vector3f();
    // The left factor acts first: the load goes to the world's origin, takes the pose, and is then
    // put at its start. For a fixture at x = 2, a pose of x = 5 and an XOrigin of 1, an axis takes
    // it to 2 + 5 - 1 = 6, a tracker to 5 - 1 = 4.
    return Matrix4f::FromTranslation(-position) * pose->transformation *
           Matrix4f::FromTranslation(start - Vector3f{XOrigin, YOrigin, ZOrigin});
}

float MotionFixture::GetRange(Feature feature) const {
    switch (feature) {
        case Feature::MotionX:
            return XRange;
        case Feature::MotionY:
            return YRange;
        case Feature::MotionZ:
            return ZRange;
        case Feature::MotionRotation:
            return AlphaRange;
        default:
            return 0;
    }
}

std::optional<float> MotionFixture::GetFeatureValue(Feature feature, uint32_t) const {
    // Needs MotionX, MotionY and MotionZ to stand next to each other in Feature.
    const bool isTravel = feature >= Feature::MotionX && feature <= Feature::MotionZ;
    const bool isTurn = feature == Feature::MotionRotation;
    if (!(isTravel && Type == Types::Linear) && !(isTurn && Type == Types::Rotator))
        return {};
    RealTime::ChannelFunction request = GetChannelFunction(feature);
    float share = GetCurrentValue(request).value_or(0);
    // With 0.25 on the first input and 0.75 on the second, the share is 0.5, or 180 of 360
    // degrees. It can't fall below 0 but may pass 1: 0.9 and 0.9 give 1.3, or 468 degrees.
    if (isTurn) {  // a second input turns it on from there, and rests in its middle
        request.Emitter = 1;
        share = std::max(share + (GetCurrentValue(request).value_or(0.5f) - 0.5f), 0.f);
    }
    return share * GetRange(feature);
}

bool MotionFixture::SetFeatureValue(Feature feature, uint32_t, float value,
                                    DmxUniverseFeedbackBuffer* buffer, bool) {
    // A range of 0 can't be divided by and is refused; features without a range end here too.
    // Otherwise 90 of 360 degrees is sent as 0.25, and 400 is held at 1.
    const float range = GetRange(feature);
    if (range == 0)
        return false;
    SetChannelFunctionValue(GetChannelFunction(feature), std::clamp(value / range, 0.f, 1.f),
                            buffer);
    return true;
}

void MotionFixture::VisitRecord(RecordVisitor& record) {
    Fixture::VisitRecord(record);
    VisitBinding(record, MotionConstruct, U"MotionConstruct");
    record.Visit(XRange, U"XRange");
    record.Visit(YRange, U"YRange");
    record.Visit(ZRange, U"ZRange");
    record.Visit(XOrigin, U"XOrigin");
    record.Visit(YOrigin, U"YOrigin");
    record.Visit(ZOrigin, U"ZOrigin");
    record.Visit(AlphaRange, U"AlphaRange");
    record.Visit(AlphaOrigin, U"AlphaOrigin");
}

void MotionFixture::SerializeRecord(ProjectSerializationContext& context,
                                    Core::IO::StreamWriter& writer) {
    writer.WriteUInt8(uint8_t(FixtureKind));
    // Stands before the record, because Deserialize needs the type to construct the fixture.
    writer.WriteUInt32(uint32_t(Type));
    RecordVisitor record(context, writer);
    VisitRecord(record);
}

std::unique_ptr<MotionFixture> MotionFixture::Deserialize(ProjectDeserializationContext& context,
                                                          Core::IO::StreamReader& reader,
                                                          Project* project) {
    auto motion = std::make_unique<MotionFixture>(project, Types(reader.ReadUInt32()));
    RecordVisitor record(context, reader);
    motion->VisitRecord(record);
    return record.HasFailed() ? nullptr : std::move(motion);
}

std::unique_ptr<MotionFixture> MotionFixture::DeserializeBlockTree(
    ProjectDeserializationContext& context, const Core::IO::BlockTree& element, Project* project) {
    // Another name gives null without an error in the context, unlike a damaged record.
    if (element.GetName() != U"MotionFixture")
        return nullptr;
    uint32_t type = 0;
    element.ReadUInt32(context, U"Type", type);
    auto motion = std::make_unique<MotionFixture>(project, Types(type));
    RecordVisitor record(context, element);
    motion->VisitRecord(record);
    return record.HasFailed() ? nullptr : std::move(motion);
}

}  // namespace Model::Base
