#pragma once

#include <memory>
#include <vector>

#include "UI/Support/Control/ControlPane.h"
#include "UI/Support/Widgets/GxUiLabel.h"

namespace UI::Support {

// The wells of fixtures that are set together, below their name, count and channels.
class ControlPane::FixtureWindow final : public GxUiWindow {
public:
    struct Group {
        std::shared_ptr<const FixtureFeatures> features;
        std::vector<Model::Base::Fixture*> fixtures;  // at least one
    };

    FixtureWindow(GxUiWindow& parent, PaneWindow& paneWindow, Group newGroup);
    ~FixtureWindow() override;

    void CollectRows(std::vector<Row*>& rows) const;

    PaneWindow& paneWindow;
    const Group group;
    const Core::Types::Ref<GxUiLabel> name, details;

private:
    std::vector<Core::Types::Ref<Well>> wells;
};

}  // namespace UI::Support
