#pragma once

#include <atomic>
#include <cstdint>
#include <map>
#include <string_view>

#include "Model/Base/Document/DocumentTrigger.h"
#include "UI/Support/Control/FixtureFeaturesCache.h"
#include "UI/Support/Widgets/GxUiTypes.h"

namespace Model::Base {
class Project;
}

namespace UI::Support {

class ConsoleLink;
class GxUiSpace;
class ProjectCoordinator;

// Lets the user set the selected fixtures by hand, from the top left of a view.
//
//   PaneWindow        the button that folds it, and side by side
//     FixtureWindow   for the fixtures of one type: their name and channels, and
//       Well          an icon, a title and
//         Row         a label, a slider and the value
//
// Rows only note what the user wants. Update sets it, once a frame, and reads the fixtures back;
// nothing else touches them, so they may go at any time. Main thread only; it goes before the
// space.
class ControlPane final : private Model::Base::DocumentTriggerHandler {
public:
    class PaneWindow;
    class FixtureWindow;
    class Well;
    class Row;

    // Without a link all values go into the project.
    ControlPane(GxUiSpace& space, Model::Base::Project& project,
                const ProjectCoordinator& coordinator, ConsoleLink* link);
    ~ControlPane();

    void SetShown(bool shown);
    void Toggle() { SetShown(!isShown); }
    // Not while there is nothing to set.
    bool IsVisible() const;
    Rect GetRect() const;  // not valid while it is not visible
    // It takes no more of the room than it needs, and scrolls where that is too little.
    void Layout(const Rect& room);

    // Before each frame, without a hold on the project. The time is in milliseconds.
    void Update(int64_t now);

    Core::Types::Ref<Core::Imaging::Image> GetImage(const char* name);  // from the resource pack

private:
    void Fire(Model::Base::DocumentTrigger&, bool) override { isDirty = true; }

    void Rebuild();
    void SendChange(Row& row);

    Model::Base::Project& project;
    const ProjectCoordinator& coordinator;
    ConsoleLink* const link;
    FixtureFeaturesCache cache;
    std::map<std::string_view, Core::Types::Ref<Core::Imaging::Image>> images;

    bool isShown = false;
    // The windows may point to fixtures that have gone, or show rows that they no longer have.
    std::atomic<bool> isDirty = true;
    uint32_t fixtureListChangeCount = 0;  // the project's, at the last rebuild

    const Core::Types::Ref<PaneWindow> window;
    const Core::Types::Ref<Model::Base::DocumentTrigger> trigger;
};

}  // namespace UI::Support
