#pragma once

#include <optional>

#include "UI/Support/Widgets/GxUiSlider.h"
#include "UI/Windows/Universes/UniverseDisplay.h"

namespace UI::Windows {

// The one channel, or the two, that make a value of a device.
struct LevelChannels {
    // For a row of the group's channels. None for a fine byte, and past the end of the universe. A
    // coarse byte stands alone when its partner is no other channel of the device in this universe.
    static std::optional<LevelChannels> Find(const PatchableGroup& group, int32_t row);

    uint32_t GetMaximum() const { return fine ? 65535 : 255; }
    uint32_t GetLevel(const Model::Base::DmxUniverse& universe) const;
    float GetValue(const Model::Base::DmxUniverse& universe) const;  // 0 to 1
    void SetValue(Model::Base::DmxUniverse& universe, float value) const;

    uint16_t coarse;
    std::optional<uint16_t> fine;
};

// Its bar shows the level in the universe, its knob what the user has set.
class LevelSlider final : public Support::GxUiSlider {
public:
    LevelSlider(GxUiWindow& parent, Support::GxUiSliderHandler& handler,
                const UniverseDisplay::Content& content, const PatchableGroup& group, int32_t row,
                LevelChannels channels);

    void FollowLevel() { value = Channels.GetValue(*content.universe); }

    const LevelChannels Channels;
    const int32_t Function;  // of the channel, which chooses its icon

private:
    void DrawBackground(const Support::GxUiDrawContext& context, DrawState& state,
                        const Support::Rect& bounds, bool isHighlighted) override;
    void DrawTrack(const Support::GxUiDrawContext& context, DrawState& state,
                   const Support::Rect& track) override;
    void DrawKnob(const Support::GxUiDrawContext& context, DrawState& state,
                  const Support::Rect& knob) override;

    const UniverseDisplay::Content& content;
    const PatchableGroup& group;
    const Core::Types::String label;
};

}  // namespace UI::Windows
