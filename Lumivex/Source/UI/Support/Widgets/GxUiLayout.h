#pragma once

#include <vector>

#include "Core/ReferenceCounted.h"
#include "Core/Types/Ref.h"
#include "UI/Support/Widgets/GxUiTypes.h"

namespace UI::Support {

class GxUiSpace;
class GxUiWindow;

// A row or a column of windows, other layouts and spaces. Each gets its preferred size, and of the
// room that is left the share of its weight; in too little room all shrink alike. Windows that are
// hidden or have gone take no part.
class GxUiLayout final : public Core::ReferenceCounted {
public:
    GxUiLayout(const GxUiSpace& space, Orientation orientation) : space(space), axis(orientation) {}

    void AddItem(GxUiWindow& window, int32_t weight = 0);
    void AddItem(Core::Types::Ref<GxUiLayout> layout, int32_t weight = 0);
    void AddSpace(int32_t size, int32_t weight = 0);  // at 96 dpi
    void RemoveWindow(const GxUiWindow& window);

    Size Measure() const;
    void Arrange(const Rect& rect);

    // Pixels at 96 dpi
    int32_t margin = 0, spacing = 0;
    int32_t minimumWidth = 0, minimumHeight = 0;

private:
    struct Item {
        bool Counts() const;

        GxUiWindow* window = nullptr;
        Watched::Watch watch{};  // of the window
        Core::Types::Ref<GxUiLayout> layout{};
        int32_t fixedSize = 0;
        int32_t weight = 0;
    };

    Size Measure(const Item& item) const;

    const GxUiSpace& space;
    const Axis axis;
    std::vector<Item> items;
};

}  // namespace UI::Support
