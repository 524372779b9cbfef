/*
 * Holds a camera of a project: how it is stored, how a console drives it and how a user moves it.
 * VisitRecord reads and writes files of many versions and repairs what was read. Changes of the
 * patch pass through NotifyPropertyChanged, which tells the universes and lets a CameraMotion
 * follow the levels. The navigation methods work out a new pose and mostly apply it through
 * SetPose, which keeps the focal distance and the transformation in step.
 */
#include "Model/Base/Views/Camera.h"

#include <bit>
#include <cmath>
#include <iterator>
#include <numbers>
#include <span>

#include "Core/IO/BlockTree.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"
#include "Model/Base/Views/CameraMotion.h"

namespace Model::Base {

using Core::Types::BoundingBox;
using Core::Types::Color;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Channel = UniversePatchable::PatchChannel;

namespace {

// The versions at which the layout of a record changed. Its fields are found by position, so
// VisitPicture and VisitPatch must test these limits the same way for reading and writing.
constexpr uint32_t firstVersionWithFillLighting = 230000019;
constexpr uint32_t firstVersionWithAmbientColor = 230000020;
constexpr uint32_t firstVersionWithSecondSpareFlag = 230000023;
constexpr uint32_t firstVersionWithoutFirstSpareFlag = 240000008;
constexpr uint32_t firstVersionWithHueClamp = 240000016;
constexpr uint32_t firstVersionWithWhiteBalance = 2019000009;
constexpr uint32_t firstVersionWith16BitPatchModes = 2020000019;
constexpr uint32_t firstVersionWithPositionRange = 2021000009;
constexpr uint32_t firstVersionWithAngleRanges = 2021000015;
// Files between firstVersionWithHueClamp and this one hold a value that is read past but not taken
// over.
constexpr uint32_t firstVersionWithUsableHueClamp = 2022000000;
constexpr uint32_t firstVersionWithStandardPatchModes = 2022000016;
constexpr uint32_t firstVersionWithAspectRatioMasking = 2024000021;

// The functions by which views of a universe sort channels.
enum Functions : int32_t {
    Other = 0,
    Intensity = 1,
    Exposure = 10,
    Zoom = 11,
    Turn = 14,
    Time = 15
};

// The number in each row is the index of the channel's other half: X at 0 names 1, and X Fine at 1
// names 0. Inserting a channel shifts the indices of those behind it.
constexpr Channel poseChannels[] = {
    {U"X", Channel::Coarse, 1, Other},     {U"X Fine", Channel::Fine, 0, Other},
    {U"Y", Channel::Coarse, 3, Other},     {U"Y Fine", Channel::Fine, 2, Other},
    {U"Z", Channel::Coarse, 5, Other},     {U"Z Fine", Channel::Fine, 4, Other},
    {U"Pan", Channel::Coarse, 7, Turn},    {U"Pan Fine", Channel::Fine, 6, Turn},
    {U"Tilt", Channel::Coarse, 9, Turn},   {U"Tilt Fine", Channel::Fine, 8, Turn},
    {U"Pitch", Channel::Coarse, 11, Turn}, {U"Pitch Fine", Channel::Fine, 10, Turn},
};
// Behind the pose.
constexpr Channel legacy8BitChannels[] = {
    {U"-", Channel::Single, -1, Other},           {U"Ambient", Channel::Single, -1, Intensity},
    {U"Exposure", Channel::Single, -1, Exposure}, {U"-", Channel::Single, -1, Other},
    {U"Filter", Channel::Single, -1, Other},      {U"Scene", Channel::Single, -1, Other},
};
// The indices count from the start of the whole mode, so they hold only behind the twelve channels
// of the pose: FoV is at 12 and its fine half at 13.
constexpr Channel legacy16BitChannels[] = {
    {U"FoV", Channel::Coarse, 13, Zoom},          {U"FoV Fine", Channel::Fine, 12, Zoom},
    {U"Ambient", Channel::Coarse, 15, Intensity}, {U"Ambient Fine", Channel::Fine, 14, Intensity},
    {U"Exposure", Channel::Coarse, 17, Exposure}, {U"Exposure Fine", Channel::Fine, 16, Exposure},
    {U"Filter", Channel::Single, -1, Other},      {U"Scene", Channel::Single, -1, Other},
};
// Used without a pose, so these indices start at 0: Time is at 2 and names 3.
constexpr Channel positionChannels[] = {
    {U"Catalog", Channel::Single, -1, Other},     {U"Camera Position", Channel::Single, -1, Other},
    {U"Time", Channel::Coarse, 3, Time},          {U"Time Fine", Channel::Fine, 2, Time},
    {U"Dampening", Channel::Coarse, 5, Other},    {U"Dampening Fine", Channel::Fine, 4, Other},
    {U"Curvature", Channel::Coarse, 7, Other},    {U"Curvature Fine", Channel::Fine, 6, Other},
    {U"Ambient", Channel::Coarse, 9, Intensity},  {U"Ambient Fine", Channel::Fine, 8, Intensity},
    {U"Exposure", Channel::Coarse, 11, Exposure}, {U"Exposure Fine", Channel::Fine, 10, Exposure},
    {U"Filter", Channel::Single, -1, Other},      {U"Scene", Channel::Single, -1, Other},
};

struct Personality {
    Uuid identifier;
    // The spans refer to the constant tables above and own nothing.
    std::span<const Channel> pose;
    std::span<const Channel> others;  // "Filter" and "Scene" come only with the extended ones
};
// Indexed by the value of PatchModes, so the rows must keep the order of that enumeration. They
// come to 16, 18, 18, 20, 12 and 14 channels.
const Personality personalities[] = {
    {{{0xD4, 0xF2, 0xD8, 0x89, 0x94, 0x87, 0x4E, 0x06, 0x84, 0x15, 0x07, 0x62, 0xC1, 0x3A, 0x51,
       0x52}},
     poseChannels,
     std::span(legacy8BitChannels).first(4)},
    {{{0x6B, 0x0F, 0x4E, 0xE9, 0x32, 0x93, 0x40, 0x59, 0x92, 0xAD, 0x2C, 0xA6, 0x93, 0x1B, 0xE7,
       0xB4}},
     poseChannels,
     legacy8BitChannels},
    {{{0x64, 0xCB, 0x64, 0xBF, 0xCB, 0xC5, 0x40, 0x9A, 0x80, 0xD3, 0x6E, 0xE6, 0x9F, 0xA2, 0xD7,
       0x24}},
     poseChannels,
     std::span(legacy16BitChannels).first(6)},
    {{{0xF5, 0xE1, 0xF8, 0x73, 0x60, 0x7F, 0x42, 0x22, 0xBF, 0x4C, 0xB2, 0x9A, 0xF4, 0xE4, 0xF2,
       0xBE}},
     poseChannels,
     legacy16BitChannels},
    {{{0xD1, 0x15, 0x03, 0x0B, 0xC0, 0x6C, 0x46, 0x17, 0x8A, 0x0C, 0x9D, 0x55, 0xA2, 0x6F, 0x70,
       0xC3}},
     {},
     std::span(positionChannels).first(12)},
    {{{0x41, 0xD1, 0xC0, 0xED, 0x39, 0xA6, 0x47, 0x82, 0xA8, 0x33, 0xA3, 0x5A, 0xD4, 0x8E, 0xA9,
       0x48}},
     {},
     positionChannels},
};

// Null for what a damaged file may hold.
const Personality* FindPersonality(Camera::PatchModes mode) {
    // The cast makes a negative value large, so one comparison rejects values on both sides of the
    // table.
    const auto index = static_cast<uint32_t>(mode);
    return index < std::size(personalities) ? &personalities[index] : nullptr;
}

// Older programs know only the modes up to this one.
Camera::PatchModes GetNewestPatchMode(uint32_t version) {
    // Modes are compared by their order, so a newer one must have a higher value than those that
    // older versions know.
    if (version >= firstVersionWithStandardPatchModes)
        return Camera::PatchModes::Extended;
    return version >= firstVersionWith16BitPatchModes ? Camera::PatchModes::Legacy16BitExtended
                                                      : Camera::PatchModes::Legacy8BitExtended;
}

// Versions before firstVersionWithPositionRange store only a flag, which chooses between these
// two.
constexpr float finePositionRange = 6553.5f;
constexpr float coarsePositionRange = 655.35f;

// One key is enough, as the builder below takes no measurements and makes the same mesh for each
// camera.
constexpr uint32_t meshKey = 0xBC98A0DF;

// A film camera with its reels on top, and a square hood around its lens.
void BuildBodyModel(BodyModelBuilder& builder) {
    constexpr float reelHeight = 0.274f;
    builder.AddBox({0.2f, 0.3f, 0.42f});
    builder.SetTransform(Matrix4f::FromTranslation({0, reelHeight, 0}));
    builder.AddBox({0.1f, 0.2f, 0.3f});
    // The cylinders below state their own height, so the shift of the upper box must not apply to
    // them.
    builder.SetTransform({});
    for (const float side : {-1.0f, 1.0f}) {
        // Half cylinders at the two ends of the upper box, at 0.15, half its length of 0.3. The
        // sign of the start angle turns their round sides away from each other.
        builder.AddCylinder({.from = {-0.05f, reelHeight, side * 0.15f},
                             .to = {0.05f, reelHeight, side * 0.15f},
                             .fromDiameter = 0.2f,
                             .toDiameter = 0.2f,
                             .openFraction = 0.5f,
                             .segments = 10,
                             .startAngle = side * 90,
                             .closeOpenSides = true});
    }
    // Four segments make the cylinder a square funnel, and the turn of 45 degrees sets its sides
    // level and upright. It starts at half the depth of the body, 0.42 / 2, and has no caps, so it
    // stays open.
    builder.AddCylinder({.from = {0, 0, -0.21f},
                         .to = {0, 0, -0.31f},
                         .fromDiameter = 0.15f,
                         .toDiameter = 0.25f,
                         .noFromCap = true,
                         .noToCap = true,
                         .segments = 4,
                         .startAngle = 45,
                         .closeOpenSides = true});
}

}  // namespace

Camera::Camera(Project* project)
    : RecordedObject(project, ObjectKind::Camera, false, NodeType::Camera),
      Patch(this, 0x1000C, project) {
    // Stands back from the origin by the focal distance, so a new camera has the origin in focus.
    Transformation.Edit().SetTranslation({0.0f, 0.0f, CameraPose::defaultFocalDistance});
    Body.Set(std::make_unique<Base::Body>(project), false);
    Body->Build(BodyModelKey(meshKey), BuildBodyModel);
}

Camera::~Camera() = default;

void Camera::Attach(DocumentNode* newParent, bool replayed, bool silent) {
    Object::Attach(newParent, replayed, silent);
    // A silent attachment leaves the motion unregistered.
    if (!silent)
        FollowConsole();
}

void Camera::Detach(bool replayed) {
    // The motion is only unregistered, not destroyed, so that attaching the camera again can
    // register the same one. This and the message to the universes come before the base class
    // detaches the camera.
    if (motion)
        motion->Unregister();
    Patch.TellUniverses({.id = 0, .replayed = replayed}, true);
    Object::Detach(replayed);
}

void Camera::FollowConsole() {
    // Created when there is first a patch to follow. It then outlives the patch, which is why the
    // test below asks for the motion and not for the patch.
    if (!motion && Patch)
        motion = std::make_unique<CameraMotion>(*this);
    if (!motion)
        return;
    motion->Register();
    // Takes up the present levels at once, without waiting for the next change.
    motion->HandleDmx();
}

void Camera::NotifyPropertyChanged(PropertyChange change) {
    // What a camera of a plot looks like changes nothing that anybody draws.
    const bool isDrawing = change.id == drawingChanged || change.id == lightChanged ||
                           change.id == plotAppearanceChanged;
    // Leaves before the base class hears of the change, so nothing is passed on from here.
    if (isDrawing && IsAttached() && GetParent() && GetParent()->GetType() == NodeType::PlotView)
        return;
    if (change.IsOneOf(Patch, PatchMode) || change.id == contentAttached)
        Patch.TellUniverses(change);
    // Another mode gives the channels another meaning, so a transition that was started under the
    // old one ends. A new patch, in contrast, makes the camera follow again.
    if (motion && change.id == PatchMode.GetId())
        motion->StopTransition();
    else if (IsAttached() && change.id == Patch.GetId())
        FollowConsole();
    Object::NotifyPropertyChanged(change);
    // What the camera shows depends on the angle, so a second notification follows the first. It
    // carries another id and so cannot repeat itself, and it passes the test for plots above
    // again.
    if (IsAttached() && change.id == VerticalFieldOfView.GetId())
        NotifyPropertyChanged(change.WithId(drawingChanged));
}

void Camera::NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) {
    Object::NotifyReferencedNodeChanged(node, change);
    // The camera hears of nodes it refers to for other reasons too; only changes that bring levels
    // for the patch move it.
    if (motion && Patch.BringsLevels(change))
        motion->HandleDmx();
}

void Camera::VisitPicture(RecordVisitor& record) {
    const uint32_t version = record.GetVersion();
    // Fills the places of flags that no longer mean anything. Versions from
    // firstVersionWithSecondSpareFlag until firstVersionWithoutFirstSpareFlag have two of them in
    // a row.
    uint8_t unused = 0;
    const auto visitIf = [&](bool present, auto& value) {
        if (present)
            record.Visit(value);
    };
    record.Visit(FocalDistance);
    record.Visit(VerticalFieldOfView);
    // Works on a copy, so that saving for an older version does not change the camera. Ratios
    // beyond 16 to 9 are unknown there and become View.
    AspectRatios aspectRatio = AspectRatio;
    if (version < firstVersionWithAspectRatioMasking && aspectRatio > AspectRatios::Ratio16To9)
        aspectRatio = AspectRatios::View;
    record.Visit(aspectRatio);
    visitIf(version >= firstVersionWithAspectRatioMasking, AspectRatioMasking);
    visitIf(version < firstVersionWithoutFirstSpareFlag, unused);
    visitIf(version >= firstVersionWithSecondSpareFlag, unused);
    visitIf(version >= firstVersionWithWhiteBalance, WhiteBalance);
    // Kept apart from the property, since a value from some versions must be read but not used.
    float hueClamp = HueClamp;
    visitIf(version >= firstVersionWithHueClamp, hueClamp);
    record.Visit(BloomAmount);
    record.Visit(LaserFlickerEffect);
    // True on writing, so the value counts when it is read back. Reading a version without the
    // field leaves it false, which turns the lighting to 0 below.
    bool hasFillLighting = record.IsWriting();
    float fillLighting = FillLighting;
    visitIf(version >= firstVersionWithFillLighting, hasFillLighting);
    visitIf(version >= firstVersionWithFillLighting, fillLighting);
    record.Visit(AmbientLighting);
    // Red comes first, unlike in the colours of other records.
    auto ambientColor = std::bit_cast<uint32_t>(AmbientLightingColor.Get());
    visitIf(version >= firstVersionWithAmbientColor, ambientColor);
    record.Visit(AutomaticExposure);
    record.Visit(ExposureAdjustment);
    // Copies go back into the properties only when the record sets values; on writing they are
    // simply dropped.
    if (record.SetsValues()) {
        AspectRatio.Edit() = aspectRatio;
        AmbientLightingColor.Edit() = std::bit_cast<Color>(ambientColor);
        FillLighting.Edit() = hasFillLighting ? fillLighting : 0.0f;
        if (version >= firstVersionWithUsableHueClamp)
            HueClamp.Edit() = hueClamp;
    }
}

void Camera::VisitPatch(RecordVisitor& record) {
    // A mode that the file cannot name leaves the camera unpatched there.
    const PatchModes newest = GetNewestPatchMode(record.GetVersion());
    if (record.IsWriting() && PatchMode > newest)
        UniversePatchProperty::WriteUnpatched(record.GetWriter());
    else
        record.VisitPatch(Patch);
    // An Extended camera saved for a version before firstVersionWithStandardPatchModes but with 16
    // bit modes is written unpatched, with Legacy16BitExtended as its mode. When reading, the
    // property is filled directly and FindPersonality deals with unknown values.
    PatchModes known = std::min(PatchMode.Get(), newest);
    record.Visit(record.IsWriting() ? known : PatchMode.Edit());
    if (record.Has(firstVersionWithPositionRange)) {
        record.Visit(PatchPositionRange);
    } else {
        // An exact comparison, so any range other than the fine one, even a larger one, is written
        // as coarse.
        uint32_t isFine = PatchPositionRange == finePositionRange;
        record.Visit(isFine);
        if (record.SetsValues())
            PatchPositionRange.Edit() = isFine ? finePositionRange : coarsePositionRange;
    }
    // Older records lack these three, and the camera then keeps the values it has.
    if (record.Has(firstVersionWithAngleRanges)) {
        record.Visit(PatchAngleRange);
        record.Visit(PatchMinVerticalFoV);
        record.Visit(PatchMaxVerticalFoV);
    }
}

// Damaged files must not leave a view that shows nothing and cannot be moved.
void Camera::Repair() {
    // The navigation methods refuse steps to a distance that is not allowed, so a bad one from a
    // file could keep the camera stuck.
    FocalDistance = CameraPose::RepairFocalDistance(FocalDistance);
    if (!IsFieldOfView(VerticalFieldOfView))
        VerticalFieldOfView.Edit() = 45.0f;
}

void Camera::VisitRecord(RecordVisitor& record) {
    // The result is needed only after the reading, because the focal distance in the record would
    // overwrite the default set below.
    const bool moved = record.VisitObject(*this);
    if (record.IsTagged()) {
        ReadTagged(record);
    } else {
        VisitPicture(record);
        VisitPatch(record);
    }
    if (moved)
        FocalDistance = CameraPose::defaultFocalDistance;
    // Comes last, when the focal distance has its final value. Writing repairs nothing.
    if (record.SetsValues())
        Repair();
}

void Camera::ReadTagged(RecordVisitor& record) {
    record.Visit(FocalDistance, U"FocalDistance");
    record.Visit(VerticalFieldOfView, U"VerticalFieldOfView");
    record.Visit(AspectRatio, U"AspectRatio");
    // Has a value only if ReadBool succeeds, and is used only then.
    bool hasBloom;
    if (record.GetElement().ReadBool(record.GetReading(), U"BloomEffect", hasBloom))
        BloomAmount.Edit() = hasBloom ? 0.1f : 0.0f;
    // Follows the older flag, so that an amount in the file takes precedence over the 0.1 or 0
    // derived from it.
    record.Visit(BloomAmount, U"BloomAmount");
    record.Visit(LaserFlickerEffect, U"LaserFlickerEffect");
    record.Visit(AmbientLighting, U"AmbientLighting");
    // This flag takes one byte, so it needs a visitor of its own with that size.
    RecordVisitor(record.GetReading(), record.GetElement(), {.flagSize = sizeof(uint8_t)})
        .Visit(AutomaticExposure, U"AutomaticExposure");
    record.Visit(ExposureAdjustment, U"Exposure_v2");
    record.VisitPatch(Patch);
    record.Visit(PatchMode, U"PatchMode");
    // Stays 0 if the file gives no precision, which selects the coarse range.
    uint32_t isFine = 0;
    record.Visit(isFine, U"PatchPrecision");
    PatchPositionRange.Edit() = isFine ? finePositionRange : coarsePositionRange;
    FillLighting.Edit() = 0.0f;  // newer than such files
}

void Camera::Accept(ProjectVisitor& visitor) {
    // A visitor that declines the camera gets it as a plain object.
    if (!visitor.VisitCamera(*this))
        Object::Accept(visitor);
}

void Camera::Assign(const Object& source, uint32_t flags) {
    Object::Assign(source, flags);
    // Must come before the cast below. From an object of another kind only the common part is
    // taken, by the base class.
    if (source.Kind != ObjectKind::Camera)
        return;
    const auto& camera = static_cast<const Camera&>(source);
    if (flags & AssignContent)
        ViewName = camera.ViewName;
    if (!(flags & AssignSettings))
        return;
    // Bypasses the undo history, so whoever calls Assign has to provide for undoing it.
    const auto assign = [](auto& property, const auto& from) { property.SetWithoutUndo(from); };
    assign(VerticalFieldOfView, camera.VerticalFieldOfView);
    assign(AspectRatio, camera.AspectRatio);
    assign(AspectRatioMasking, camera.AspectRatioMasking);
    assign(WhiteBalance, camera.WhiteBalance);
    assign(HueClamp, camera.HueClamp);
    assign(BloomAmount, camera.BloomAmount);
    assign(LaserFlickerEffect, camera.LaserFlickerEffect);
    assign(AutomaticExposure, camera.AutomaticExposure);
    assign(ExposureAdjustment, camera.ExposureAdjustment);
    assign(AmbientLighting, camera.AmbientLighting);
    assign(PatchMode, camera.PatchMode);
    assign(PatchPositionRange, camera.PatchPositionRange);
    assign(PatchAngleRange, camera.PatchAngleRange);
    assign(PatchMinVerticalFoV, camera.PatchMinVerticalFoV);
    assign(PatchMaxVerticalFoV, camera.PatchMaxVerticalFoV);
    FocalDistance = camera.FocalDistance;
    ViewAspectRatio = camera.ViewAspectRatio;
}

BoundingBox Camera::GetExtent(const ExtentQuery& query) const {
    return Body->GetBoundingBox(GetSceneTransformation() * query.ViewMatrix);
}

Uuid Camera::GetModeIdentifier() const {
    const Personality* personality = FindPersonality(PatchMode);
    // An unknown mode gives an empty identifier, just as it gives no channels in the two methods
    // below.
    return personality ? personality->identifier : Uuid();
}

uint16_t Camera::GetChannelCount() const {
    const Personality* personality = FindPersonality(PatchMode);
    // The extended 16 bit mode, for example, has 12 channels of the pose and 8 others.
    return personality ? uint16_t(personality->pose.size() + personality->others.size()) : 0;
}

void Camera::GetChannels(std::vector<PatchChannel>& channels) const {
    if (const Personality* personality = FindPersonality(PatchMode)) {
        // Appends behind what the vector holds, the pose first. The indices between coarse and
        // fine halves count from the first channel added here.
        for (const auto part : {personality->pose, personality->others})
            channels.insert(channels.end(), part.begin(), part.end());
    }
}

void Camera::SetPose(const CameraPose& pose) {
    // Set before the transformation, so that whatever the move sets off already finds the new
    // distance.
    FocalDistance = pose.FocalDistance;
    SetSceneTransformation(pose.Transformation, false);
}

Matrix4f Camera::GetViewMatrix() const {
    const CameraPose pose = GetPose();
    Matrix4f view;
    // Row 1 of the transformation is the camera's own upward axis in the scene, so a rolled camera
    // gives a rolled view.
    view.SetLookAt(pose.Transformation.GetTranslation(), pose.GetFocusPoint(),
                   pose.Transformation.GetRow(1));
    return view;
}

float Camera::GetViewHeight() const {
    // The height of what is visible at the focal distance. Dividing by 360 takes half the angle in
    // radians: 90 degrees at a distance of 5 give 2 * 5 * tan(45 degrees) = 10.
    return 2 * FocalDistance * std::tan(VerticalFieldOfView * std::numbers::pi_v<float> / 360);
}

void Camera::SetFocus(const Matrix4f& orientation, const Vector3f& focusPoint, float distance) {
    // A distance that is not allowed leaves the camera where it was.
    if (!CameraPose::IsFocalDistanceAllowed(distance))
        return;
    // Reads from left to right: back from the origin by the distance, turned about it, then moved
    // to the focus point. The orientation must therefore carry no translation of its own.
    SetPose({Matrix4f::FromTranslation({0.0f, 0.0f, distance}) * orientation *
                 Matrix4f::FromTranslation(focusPoint),
             distance});
}

// Moves the camera and changes the distance by the same amount, so the focus point stays. From a
// distance of 5, a step of -1 leads to 4.
void Camera::Zoom(float backwards) {
    if (!CameraPose::IsFocalDistanceAllowed(FocalDistance + backwards))
        return;
    SetPose({Matrix4f::FromTranslation({0.0f, 0.0f, backwards}) * GetSceneTransformation(),
             FocalDistance + backwards});
}

// Takes the focus point along, as the focal distance does not change. It accepts and refuses the
// same steps as Zoom.
void Camera::MoveAlongViewAxis(float backwards) {
    if (CameraPose::IsFocalDistanceAllowed(FocalDistance + backwards))
        SetSceneTransformation(
            Matrix4f::FromTranslation({0.0f, 0.0f, backwards}) * GetSceneTransformation(), false);
}

// Moves the eye towards a point beside the focus without turning the camera. With the focus 4
// ahead, an offset of 3 to the side and a step of 1, the eye goes 0.6 sideways and 0.8 forwards.
// The new distance is 3.2, and the focus has moved 0.6 sideways in its plane.
void Camera::ZoomTowards(float step, const Vector3f& offset) {
    const CameraPose pose = GetPose();
    const Vector3f focus = pose.GetFocusPoint();
    const Vector3f eye = pose.Transformation.GetTranslation();
    const Vector3f newEye = eye + (focus + offset - eye).Normalized() * step;
    const Vector3f forward = (focus - eye).Normalized();
    // Measured along the view axis only. A step past the focal plane gives a positive distance as
    // well, and the new focus then lies ahead of the eye again.
    const float distance = std::abs((newEye - focus).Dot(forward));
    Matrix4f orientation = pose.Transformation;
    // SetFocus adds the position itself, so only the turn may remain.
    orientation.SetTranslation({});
    SetFocus(orientation, newEye + forward * distance, distance);
}

void Camera::MoveInViewPlane(float right, float up) {
    // Changes a local copy; the camera moves once, when SetPose applies the result. The three
    // standard views below work in the same way.
    CameraPose pose = GetPose();
    pose.Translate(right, up);
    SetPose(pose);
}

void Camera::SetTopView() {
    CameraPose pose = GetPose();
    pose.SetTopView();
    SetPose(pose);
}

void Camera::SetFrontView() {
    CameraPose pose = GetPose();
    pose.SetFrontView();
    SetPose(pose);
}

void Camera::SetSideView() {
    CameraPose pose = GetPose();
    pose.SetSideView();
    SetPose(pose);
}

}  // namespace Model::Base
