#include "Model/Operations/PlaySnapshotOperation.h"

#include <algorithm>
#include <cmath>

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
class DeviceVisitor final : public ProjectVisitor {
public:
    static void Walk(Project& project, std::function<void(MediaStreamBroker&)> visitBroker,
                     std::function<void(FixtureController&)> visitController = nullptr) {
        DeviceVisitor visitor;
        visitor.visitBroker = std::move(visitBroker);
        visitor.visitController = std::move(visitController);
        project.Accept(visitor, true);
    }

private:
    DeviceVisitor() : ProjectVisitor(VisitorFilter::All, Scope::None) {}

    bool VisitLightingFixture(LightingFixture& fixture) override {
        Visit(fixture.GetMediaBroker());
        return false;
    }
    bool VisitFixture(Fixture& fixture) override {
        if (visitController) {
            for (FixtureController* controller : fixture.Controllers)
                visitController(*controller);
        }
        return false;
    }
    bool VisitStatic(Static& object) override { return Visit(object.MaterialSlot); }
    bool VisitTruss(Truss& truss) override { return Visit(truss.MaterialSlot); }
    bool VisitWizard(Wizards::Wizard& wizard) override {
        for (Wizards::WizardPart* part : wizard.GetParts())
            Visit(part->MaterialSlot);
        return true;
    }

    bool Visit(MaterialProperty& slot) {
        if (Material* material = slot.Material.Get())
            Visit(material->Broker);
        return true;
    }
    void Visit(MediaStreamBroker& broker) { visitBroker(broker); }

    std::function<void(MediaStreamBroker&)> visitBroker;
    std::function<void(FixtureController&)> visitController;
};

// Only a camera that is patched follows a snapshot.
const Snapshot::CameraRecord* FindRecord(const Snapshot::Frame& frame, const Camera& camera) {
    const auto found =
        std::ranges::find(frame.CameraRecords, camera.Identifier, &Snapshot::CameraRecord::Camera);
    return camera.Patch.Get() && found != frame.CameraRecords.end() ? &*found : nullptr;
}

void SetIfRecorded(DocumentProperty<float>& property, float value) {
    if (value != Snapshot::CameraRecord::notRecorded && std::isfinite(value))
        property.SetWithoutUndo(value);
}

}  // namespace

void PlaySnapshotOperation::Execute(const Snapshot& snapshot, size_t frameIndex,
                                    const std::function<bool()>& stillPlays) {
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
        Apply(frame, snapshot.UsesCameraRecords());
        if (!frame || !snapshot.UsesCameraRecords() || !MovesCamera(*frame))
            return;
    }
    const DocumentWriteTransactionLock lock(&project);
    if (stillPlays())
        MoveCameras(*frame);
}

// All universes, as a device may have been patched elsewhere since its levels were set.
void PlaySnapshotOperation::Release(Project& project) {
    for (DmxUniverse* universe : project.DmxUniverses)
        universe->ClearOverrides();
    DeviceVisitor::Walk(project, [](MediaStreamBroker& broker) { broker.ClearSnapshotFrame(); });
}

void PlaySnapshotOperation::CopyMediaRecords(const Frame& frame) {
    if (frame.MediaStreamRecords.empty())
        return;
    DeviceVisitor::Walk(project, [&](MediaStreamBroker& broker) {
        const String& key = broker.GetBinding().Name;
        if (key.IsEmpty() || FindMedia(key))
            return;
        if (const Snapshot::MediaStreamRecord* record = frame.FindMediaStreamRecord(key))
            media.push_back({*record, nullptr, nullptr});
    });
}

void PlaySnapshotOperation::Decode(MediaRecordContent& content) {
    const auto& [key, video, laser] = content.record;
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

// Records of one fixture keep their order, so the first that fits is the one found.
void PlaySnapshotOperation::IndexLevels(const Frame& frame) {
    levels.clear();
    for (const Snapshot::DmxLevelsRecord& record : frame.DmxLevelsRecords)
        levels.push_back(&record);
    std::ranges::sort(levels, [](const auto* a, const auto* b) {
        return a->Fixture == b->Fixture ? a < b : a->Fixture < b->Fixture;
    });
}

template <typename IsMode>
void PlaySnapshotOperation::Override(UniversePatchable& device, const Frame* frame,
                                     IsMode isMode) const {
    const UniversePatchProperty& patch = device.GetPatchProperty();
    DmxUniverse* universe = patch.Get();
    if (!universe)
        return;
    const auto set = [&](std::span<const uint8_t> all) {
        universe->SetOverrides(patch.Channel,
                               all.first(std::min<size_t>(all.size(), device.GetChannelCount())));
    };
    if (!frame)
        return set(DmxUniverse::Levels{});
    const Uuid fixture = device.GetFixtureIdentifier();
    auto record = std::ranges::partition_point(
        levels, [&](const auto* other) { return other->Fixture < fixture; });
    for (; record != levels.end() && (*record)->Fixture == fixture; ++record) {
        if (isMode((*record)->Mode))
            return set({(*record)->Levels.GetData(), (*record)->Levels.GetCount()});
    }
}

void PlaySnapshotOperation::Apply(const Frame* frame, bool usesCameraRecords) {
    if (frame)
        IndexLevels(*frame);
    const auto overrideInMode = [&](UniversePatchable& device) {
        Override(device, frame,
                 [&](const Uuid& mode) { return mode == device.GetModeIdentifier(); });
    };
    const auto show = [&](MediaStreamBroker& broker) {
        if (!frame)
            broker.ClearSnapshotFrame();
        else if (const MediaRecordContent* content = FindMedia(broker.GetBinding().Name))
            broker.SetSnapshotFrame(content->image, content->laserImage);
    };
    DeviceVisitor::Walk(project, show, overrideInMode);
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
        camera.SetSceneTransformation(record->Transformation, false);
        if (Camera::IsFieldOfView(record->VerticalFieldOfView))
            camera.VerticalFieldOfView.SetWithoutUndo(record->VerticalFieldOfView);
        SetIfRecorded(camera.AmbientLighting, record->AmbientLighting);
        SetIfRecorded(camera.ExposureAdjustment, record->Exposure);
    }
}

}  // namespace Model::Operations
