#pragma once

#include <vector>

#include "UI/Support/Control/Row.h"

namespace UI::Support {

// Rows below a title, beside an icon. The label of an only row is the title.
class ControlPane::Well final : public GxUiWindow {
public:
    Well(FixtureWindow& parent, const FeatureWell& description);

    void Draw(const GxUiDrawContext& context, DrawState& state) override;

    std::vector<Core::Types::Ref<Row>> rows;

private:
    const Core::Types::Ref<Core::Imaging::Image> icon;
    Core::Types::Ref<GxUiLabel> title;
};

}  // namespace UI::Support
