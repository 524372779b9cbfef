/*
 * Plays a frame of a snapshot in up to three holds on the project, with the slow decoding of
 * pictures between the first two. The first hold picks the frame and gathers the media records in
 * use, the second sets DMX overrides and stream pictures, and a third, for writing, is taken only
 * when a camera has to move. stillPlays is asked at the start of each hold, since the project is
 * free in between. The media list is rebuilt on each call, while videoStates lives on to give
 * successive pictures of a stream a stable identity.
 */
#include "Model/Operations/PlaySnapshotOperation.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <utility>

#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Media/TextureGenerator.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Scenery/Truss.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Wizards/Wizard.h"

namespace Model::Operations {

using namespace Base;
using Core::Types::String;
using Core::Types::Uuid;

namespace {

// Finds what a snapshot has a say in among the objects: DMX inputs, and whatever shows a stream.
template <typename VisitBroker, typename VisitController>
class DeviceVisitor final : public ProjectVisitor {
public:
    DeviceVisitor(VisitBroker visitBroker, VisitController visitController)
        : ProjectVisitor(VisitorFilter::All, Scope::None),
          visitBroker(visitBroker),
          visitController(visitController) {}

private:
    bool VisitLightingFixture(LightingFixture& fixture) override {
        visitBroker(fixture.GetMediaBroker());
        return VisitFixture(fixture);
    }
    bool VisitFixture(Fixture& fixture) override {
        for (FixtureController* controller : fixture.Controllers)
            visitController(*controller);
        return true;
    }
    bool VisitStatic(Static& object) override { return VisitSlot(object.MaterialSlot); }
    bool VisitTruss(Truss& truss) override { return VisitSlot(truss.MaterialSlot); }
    bool VisitWizard(Wizards::Wizard& wizard) override {
        for (Wizards::WizardPart* part : wizard.GetParts())
            VisitSlot(part->MaterialSlot);
        return true;
    }
    bool VisitSlot(MaterialProperty& slot) {
        if (Material* material = slot.Material.Get())
            visitBroker(material->Broker);
        return true;
    }

    VisitBroker visitBroker;
    VisitController visitController;
};

template <typename VisitBroker>
void ForEachBroker(Project& project, VisitBroker visitBroker) {
    DeviceVisitor visitor(visitBroker, [](FixtureController&) {});
    project.Accept(visitor, true);
}

// Of all universes, as a device may have been patched elsewhere since its levels were set.
void ClearOverrides(Project& project) {
    for (DmxUniverse* universe : project.DmxUniverses)
        universe->ClearOverrides();
}

// Only a camera that is patched follows a snapshot.
const Snapshot::CameraRecord* FindRecord(const Snapshot::Frame& frame, const Camera& camera) {
    const auto found =
        std::ranges::find(frame.CameraRecords, camera.Identifier, &Snapshot::CameraRecord::Camera);
    return camera.Patch.Get() && found != frame.CameraRecords.end() ? &*found : nullptr;
}

// The marker for a missing value, NaN and the infinities all leave the property as it is.
void SetIfRecorded(DocumentProperty<float>& property, float value) {
    if (value != Snapshot::CameraRecord::notRecorded && std::isfinite(value))
        property.SetWithoutUndo(value);
}

}  // namespace

void PlaySnapshotOperation::Execute(const Snapshot& snapshot, size_t frameIndex,
                                    const std::function<bool()>& stillPlays, bool replacesAll) {
    // Stays null for an index past the last frame, and Apply then clears the stream pictures
    // instead of showing new ones.
    const Frame* frame = nullptr;
    media.clear();
    {
        const DocumentReadTransactionLock lock(&project);
        if (!stillPlays())
            return;
        if (frameIndex < snapshot.GetFrames().size()) {
            frame = &snapshot.GetFrames()[frameIndex];
            CopyMediaRecords(*frame);
        }
    }
    // Under a hold every picture would keep the levels of the network waiting.
    for (MediaRecordContent& content : media)
        Decode(content);
    {
        const DocumentReadTransactionLock lock(&project);
        if (!stillPlays())
            return;
        Apply(frame, snapshot.UsesCameraRecords(), replacesAll);
        // Checked under the read hold, so that a frame that moves no camera does not ask for a
        // write hold.
        if (!frame || !snapshot.UsesCameraRecords() || !MovesCamera(*frame))
            return;
    }
    const DocumentWriteTransactionLock lock(&project);
    if (stillPlays())
        MoveCameras(*frame);
}

void PlaySnapshotOperation::Release(Project& project) {
    ClearOverrides(project);
    ForEachBroker(project, [](MediaStreamBroker& broker) { broker.ClearSnapshotFrame(); });
}

void PlaySnapshotOperation::CopyMediaRecords(const Frame& frame) {
    if (frame.MediaStreamRecords.empty())
        return;
    ForEachBroker(project, [&](MediaStreamBroker& broker) {
        const String& key = broker.GetBinding().Name;
        // Several objects can show the same stream; its record is taken once, and so decoded once.
        if (key.IsEmpty() || FindMedia(key))
            return;
        if (const Snapshot::MediaStreamRecord* record = frame.FindMediaStreamRecord(key))
            media.push_back({*record, nullptr, nullptr});
    });
}

void PlaySnapshotOperation::Decode(MediaRecordContent& content) {
    const auto& [key, video, laser] = content.record;
    // Laser and video are independent: a record may have either, both or neither, and a video that
    // gives no image leaves laserImage in place.
    if (!laser.IsEmpty())
        content.laserImage =
            Communication::Base::LaserImage::Deserialize({laser.GetData(), laser.GetCount()});
    if (!video.IsEmpty())
        content.image = Core::Imaging::Image::DecodeWithId({}, {video.GetData(), video.GetCount()});
    if (!content.image)
        return;

    auto state = std::ranges::find(videoStates, key, &MediaStreamVideoState::key);
    if (state == videoStates.end())
        state = videoStates.insert(state, {key, 0, 0, {}, 0});
    Core::Imaging::Image& image = *content.image;
    // A new size starts a new identifier: two pictures of 640 x 480 get the revisions 1 and 2, and
    // one of 1280 x 720 after them gets another identifier with revision 1.
    if (state->width != image.width || state->height != image.height)
        *state = {key, image.width, image.height, Uuid::CreateRandom(), 0};
    image.identifier = state->identifier;
    image.revision = ++state->revision;
}

const PlaySnapshotOperation::MediaRecordContent* PlaySnapshotOperation::FindMedia(
    const String& key) const {
    for (const MediaRecordContent& content : media) {
        if (content.record.RecreationData == key)
            return &content;
    }
    return nullptr;
}

void PlaySnapshotOperation::LevelsIndex::Build(std::span<const Record> newRecords) {
    records = newRecords;
    // At least twice as many buckets as records, rounded up to a power of two for the mask in
    // GetBucket: 100 records get 256. Without records there is still one bucket, so a search ends
    // at none instead of reading outside the array.
    firstInBucket.assign(std::bit_ceil(2 * records.size()), none);
    // Links each record to the next one in its bucket. When records 0 and 2 share a bucket, 2 goes
    // in first and 0 in front of it, so the bucket holds 0 and nextInBucket[0] is 2.
    nextInBucket.resize(records.size());
    // From the end, so that the records of a fixture are found in their order.
    for (auto index = static_cast<uint32_t>(records.size()); index-- > 0;)
        nextInBucket[index] =
            std::exchange(firstInBucket[GetBucket(records[index].Fixture)], index);
}

size_t PlaySnapshotOperation::LevelsIndex::GetBucket(const Uuid& fixture) const {
    constexpr uint64_t goldenRatio = 0x9E3779B97F4A7C15;  // spreads identifiers that count up
    const auto [low, high] = std::bit_cast<std::array<uint64_t, 2>>(fixture.bytes);
    const uint64_t folded = low ^ high;
    // The multiplication carries differences in the low bits upwards, so the bucket is taken from
    // bit 32 on. The mask works as a remainder because the number of buckets is a power of two.
    return ((folded ^ folded >> 32) * goldenRatio >> 32) & (firstInBucket.size() - 1);
}

template <typename IsMode>
const Snapshot::DmxLevelsRecord* PlaySnapshotOperation::LevelsIndex::Find(const Uuid& fixture,
                                                                          IsMode isMode) const {
    // A fixture may have several records, told apart by mode; the first in the frame's order whose
    // mode fits wins. Build must have run before, as the bucket array must not be empty.
    for (uint32_t index = firstInBucket[GetBucket(fixture)]; index != none;
         index = nextInBucket[index]) {
        if (records[index].Fixture == fixture && isMode(records[index].Mode))
            return &records[index];
    }
    return nullptr;
}

template <typename IsMode>
void PlaySnapshotOperation::Override(UniversePatchable& device, const Frame* frame,
                                     IsMode isMode) const {
    const UniversePatchProperty& patch = device.GetPatchProperty();
    DmxUniverse* universe = patch.Get();
    if (!universe)
        return;
    const auto set = [&](std::span<const uint8_t> all) {
        // Takes the shorter of the two lengths: a record of 20 levels for a device of 16 channels
        // sets 16.
        universe->SetOverrides(patch.Channel,
                               all.first(std::min<size_t>(all.size(), device.GetChannelCount())));
    };
    // With a frame but no fitting record nothing is set, and earlier overrides of the device stay
    // unless Apply has cleared them.
    if (!frame)
        set(DmxUniverse::Levels{});
    else if (const auto* record = levels.Find(device.GetFixtureIdentifier(), isMode))
        set({record->Levels.GetData(), record->Levels.GetCount()});
}

void PlaySnapshotOperation::Apply(const Frame* frame, bool usesCameraRecords, bool replacesAll) {
    // Must come before the new levels are set, or it would wipe them.
    if (replacesAll)
        ClearOverrides(project);
    if (frame)
        levels.Build(frame->DmxLevelsRecords);
    const auto overrideInMode = [&](UniversePatchable& device) {
        Override(device, frame,
                 [&](const Uuid& mode) { return mode == device.GetModeIdentifier(); });
    };
    const auto show = [&](MediaStreamBroker& broker) {
        // A stream that the frame has no record for keeps its picture when the frame only adds to
        // what is showing.
        if (const MediaRecordContent* content = FindMedia(broker.GetBinding().Name))
            broker.SetSnapshotFrame(content->image, content->laserImage);
        else if (!frame || replacesAll)
            broker.ClearSnapshotFrame();
    };
    DeviceVisitor visitor(show, overrideInMode);
    project.Accept(visitor, true);
    // Cameras follow either their DMX levels or the camera records, not both.
    if (!usesCameraRecords) {
        for (SimulatorView* view : project.SimulatorViews)
            overrideInMode(*view->Camera.Get());
    }
    for (TextureGenerator* generator : project.TextureGenerators)
        Override(*generator, frame,
                 [&](const Uuid& mode) { return generator->IsRecordedMode(mode); });
}

bool PlaySnapshotOperation::MovesCamera(const Frame& frame) const {
    for (const SimulatorView* view : project.SimulatorViews) {
        if (FindRecord(frame, *view->Camera.Get()))
            return true;
    }
    return false;
}

void PlaySnapshotOperation::MoveCameras(const Frame& frame) const {
    for (SimulatorView* view : project.SimulatorViews) {
        Camera& camera = *view->Camera.Get();
        const Snapshot::CameraRecord* record = FindRecord(frame, camera);
        if (!record)
            continue;
        // The placement is set for any record found, while each other value is set only if it is
        // usable, so an incomplete record still moves the camera.
        camera.SetSceneTransformation(record->Transformation, false);
        if (Camera::IsFieldOfView(record->VerticalFieldOfView))
            camera.VerticalFieldOfView.SetWithoutUndo(record->VerticalFieldOfView);
        SetIfRecorded(camera.AmbientLighting, record->AmbientLighting);
        SetIfRecorded(camera.ExposureAdjustment, record->Exposure);
    }
}

}  // namespace Model::Operations
