#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <memory>
#include <mutex>
#include <span>

#include "Communication/Base/Universe.h"
#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/RecordedItem.h"

namespace Model::Base {

class ProjectDeserializationContext;
class ProjectSerializationContext;

// A universe of the project, with the levels that its devices follow wherever they come from:
//
//   overrides   the playback of a snapshot, channel by channel
//   blind       what an operator prepares at the console, while BlindLevelsMode lets it through
//   live        the console, the controls of the program, or what the file has kept
//
// The first that there is becomes the effective level. All but SetOverrides belong to the main
// thread.
class DmxUniverse final : public RecordedItem<DmxUniverse> {
public:
    static constexpr uint16_t channelCount = Communication::Base::Universe::slotCount;
    using Levels = Communication::Base::Universe::Slots;

    enum class PatchStyles : uint32_t {
        Indexed,     // "Stage.12"
        Contiguous,  // counted through all universes: "524"
    };
    enum class BlindModes : uint32_t { Never, Automatic, Only };

    // News for the devices that are patched here.
    static constexpr uint32_t patchChanged = 0xBF001;
    static constexpr uint32_t programLevelsChanged = 0xBF002;
    static constexpr uint32_t networkLevelsChanged = 0xBF003;

    explicit DmxUniverse(Project* project);

    void NotifyPropertyChanged(PropertyChange change) override;

    const Levels& GetEffectiveLevels() const { return effectiveLevels; }
    bool IsInputActive() const;  // whether the blind levels are the ones that count

    // These recompute the effective levels and tell the devices.
    void ReceiveLevels(const Communication::Base::Universe::Levels& received, uint8_t changes);
    void SetLevel(uint16_t channel, uint8_t level);
    void ApplyFeedbackLevels(const Levels& newLevels, const std::bitset<channelCount>& changed);
    void UpdateEffectiveLevels(bool fromNetwork);

    // On any thread; the next frame applies them.
    void SetOverrides(uint16_t firstChannel, std::span<const uint8_t> newLevels);
    void ClearOverrides();
    bool ApplyOverrides();  // false when there is nothing new

    // The network's universe to follow when BlockAutoConnection keeps the number from deciding. The
    // key finds it again in later runs; null for none. With undo.
    void SetExternalUniverse(const Core::Types::String& key) { externalUniverseKey.Set(key, true); }
    const Core::Types::String& GetExternalUniverseKey() const { return externalUniverseKey; }

    static constexpr Core::Types::String elementName = U"DMXUniverse";
    void VisitRecord(RecordVisitor& record);

    // The addresses of a universe with that number, as "513-1024" or "2.1-512".
    static Core::Types::String FormatPatchBase(int32_t number, PatchStyles style);
    // "Stage.12", "524" or "Unpatched". Channels count from 0 here and from 1 in texts.
    static Core::Types::String FormatPatchAddress(const DmxUniverse* universe, uint16_t channel);
    struct PatchAddress {
        DmxUniverse* Universe = nullptr;  // null: the user wants it unpatched
        uint16_t Channel = 0;
    };
    // Also reads "Stage/12", "2:12" and the like. False for what names no channel of the project.
    static bool ParsePatchAddress(const Core::Types::String& text, const Project& project,
                                  PatchAddress& address);

    DocumentProperty<Core::Types::String> Name{this, 0xB0001, U""};
    DocumentProperty<int32_t> PatchBase{this, 0xB0002};  // its number, from 1; 0 for none
    DocumentProperty<PatchStyles> PatchStyle{this, 0xB0003};
    DocumentProperty<bool> BlockAutoConnection{this, 0xB0004};
    DocumentProperty<bool> ShowLevelsInDMX{this, 0xB0005};
    DocumentProperty<BlindModes> BlindLevelsMode{this, 0xB0006, BlindModes::Automatic};

    uint32_t Index = 0;  // in the project's list, which keeps it up to date

private:
    void TellOverrides();
    static DmxUniverse* FindByText(const Core::Types::String& text, const Project& project);

    DocumentProperty<Core::Types::String> externalUniverseKey{this, BlockAutoConnection.GetId()};
    Communication::Base::Universe::Levels levels;
    Levels effectiveLevels{};
    std::bitset<channelCount> overridden;
    Levels overrides{};
    bool inputActive = false;

    std::mutex overrideLock;  // guards what SetOverrides leaves for the next frame
    std::bitset<channelCount> nextOverridden;
    Levels nextOverrides{};
    bool hasNextOverrides = false;
};

// By name, 2 before 10.
bool IsUniverseBefore(const DmxUniverse& a, const DmxUniverse& b);

}  // namespace Model::Base
