#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "Model/Base/Dmx/UniversePatchProperty.h"
#include "Model/Base/Dmx/UniversePatchable.h"
#include "Model/Base/Fixtures/FixtureControllerMode.h"
#include "Model/Base/Project/ProjectItem.h"

namespace Model::Base {

// One DMX input of a fixture, with its modes and its patch. Most fixtures have one. While it is
// attached the fixture shows the levels of its universe, and nothing of an earlier mode or patch.
class FixtureController final : public ProjectItem, public UniversePatchable {
public:
    static constexpr uint32_t patchTextChanged = 0x34F001;

    explicit FixtureController(Fixture& owner);

    void Attach(DocumentNode* newParent, bool replayed, bool silent) override;
    void Detach(bool replayed) override;
    void NotifyPropertyChanged(PropertyChange change) override;
    void NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) override;

    Core::Types::Uuid GetFixtureIdentifier() const override;
    UniversePatchProperty& GetPatchProperty() override { return Patch; }
    Core::Types::String GetMake() const override;
    Core::Types::String GetName() const override;
    Core::Types::Uuid GetModeIdentifier() const override;
    uint16_t GetChannelCount() const override;
    void GetChannels(std::vector<PatchChannel>& channels) const override;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Damaged data fails the context.
    void Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader);
    void DeserializeBlockTree(ProjectDeserializationContext& context,
                              const Core::IO::BlockTree& element);

    void AddMode(FixtureControllerMode mode);  // before it is attached; the first becomes active
    const FixtureControllerMode* GetActiveMode() const;  // null for none
    FixtureControllerMode* GetActiveMode();
    // The first with as many. False, and no change, when there is none.
    bool SetModeByChannelCount(uint16_t count, bool recordUndo);
    // Takes the mode that is most like the source's, and its patch. Without undo, but for a
    // universe that this project has to be given.
    void AssignFrom(const FixtureController& source, bool sameFixtureType, bool copyPatch);

    void DecodeDmx();
    void RedecodeDmx();  // also the levels that have not changed
    bool CarriesChannelFunction(const FixtureControllerCommand& request) const;
    // As the active mode does it; false when it is not patched.
    bool EncodeChannelFunction(const FixtureControllerCommand& request, float value,
                               DmxUniverseFeedbackBuffer* buffer) const;

    Fixture& Owner;
    static constexpr uint32_t patchId = 0x340001, activeModeId = 0x340002;
    UniversePatchProperty Patch{this, patchId, GetProject()};
    DocumentProperty<int32_t> ActiveMode{this, activeModeId, -1};
    Core::Types::String Name;
    std::vector<FixtureControllerMode> Modes;

private:
    int32_t FindModeLike(const FixtureControllerMode& wanted) const;
};

}  // namespace Model::Base
