#pragma once

#include <vector>

#include "UI/Support/Widgets/GxUiWindow.h"
#include "UI/Windows/Universes/PatchableGroup.h"

namespace UI::Windows {

// One way to show a universe. It is as high as its content, and its view moves it to scroll.
class UniverseDisplay : public Support::GxUiWindow {
public:
    // The view's. It makes a new display for another universe or other groups.
    struct Content {
        Model::Base::DmxUniverse* universe = nullptr;
        std::vector<PatchableGroup> groups;
        bool levelsInDmx = false;
        int32_t top = 0, bottom = 0;  // of what is in sight, the bottom not included

        bool IsInSight(const Support::Rect& area) const {
            return area.Bottom >= top && area.Top < bottom;
        }
    };

    virtual int32_t Layout(int32_t width) = 0;  // gives the height

protected:
    UniverseDisplay(Support::GxUiSpace& space, const Content& content)
        : GxUiWindow(space, nullptr), content(content) {}

    const Content& content;
};

}  // namespace UI::Windows
