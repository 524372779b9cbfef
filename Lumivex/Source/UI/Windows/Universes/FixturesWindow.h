#pragma once

#include <vector>

#include "UI/Windows/Universes/UniverseDisplay.h"

namespace UI::Windows {

class FixturesPatchableWindow;

// Shows each group of devices as a block with a slider for each of its values. They set levels in
// the universe, and send nothing to a console.
class FixturesWindow final : public UniverseDisplay {
public:
    FixturesWindow(Support::GxUiSpace& space, const Content& content);
    ~FixturesWindow() override;

    int32_t Layout(int32_t width) override;
    void SetRect(const Support::Rect& newRect) override;

    void SetEditable(bool isEditable);
    // Brings the knobs to the levels, but not within a second after the user has moved one in the
    // same block. Then the answer is false, and the caller asks again. The time is Core::Clock's.
    bool UpdateLevels(int64_t now);

private:
    std::vector<Core::Types::Ref<FixturesPatchableWindow>> blocks;
};

}  // namespace UI::Windows
