#pragma once

#include <atomic>
#include <optional>

#include "Core/Windows/Controls/ScrollWindow.h"
#include "Model/Base/Document/DocumentTrigger.h"
#include "UI/Support/Show/ConsoleLink.h"
#include "UI/Support/Show/ProjectCoordinator.h"
#include "UI/Windows/Panes/GxUiSpaceWindow.h"
#include "UI/Windows/Universes/UniverseDisplay.h"
#include "UI/Windows/Universes/UniverseServices.h"

namespace UI::Windows {

class ChannelsWindow;
class FixturesWindow;

// Shows the levels of one universe and the devices that are patched there. What is dropped on a
// channel is patched to it.
//
// News from the project only leaves a mark, which the next frame takes. So the view stays alive
// behind a dialog, where posted calls would wait.
class UniverseView final : public GxUiSpaceWindow,
                           private Core::Windows::Controls::ScrollWindow::Content,
                           private Model::Base::DocumentTriggerHandler,
                           private Support::ProjectCoordinatorHandler,
                           private Support::ConsoleLinkHandler {
public:
    enum class DisplayMode : uint32_t { Channels, Fixtures };  // as projects keep it
    struct Options {
        DisplayMode displayMode = DisplayMode::Channels;
        bool levelsInDmx = false;  // or in per cent
    };

    // As the content of the scroll window. Null when it cannot be created.
    static UniverseView* Create(Core::Windows::Controls::ScrollWindow& scrollWindow,
                                const UniverseServices& services);

    // Null shows nothing, as the view does by itself when its universe leaves the project.
    void SetUniverse(Model::Base::DmxUniverse* universe);
    Model::Base::DmxUniverse* GetUniverse() const { return content.universe; }

    void SetDisplayMode(DisplayMode mode);
    void SetLevelsInDmx(bool inDmx);
    Options GetOptions() const { return {displayMode, content.levelsInDmx}; }

    // Not while a snapshot plays, or a console is linked that would not take them.
    bool CanEditLevels() const;

    void OnKey(Message& message, uint32_t specialKey, bool down, uint32_t modifiers) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    void WindowDestroy(Message& message) override;

    int32_t QueryDrop(Core::Windows::DragAndDrop& drag, Point point, uint32_t modifiers) override;
    void Drop(Core::Windows::DragAndDrop& drag, Point point, uint32_t modifiers) override;
    void DragLeave() override;

private:
    enum News : uint32_t { Patch = 1, Selection = 2, Levels = 4, Editable = 8 };

    UniverseView(Core::Windows::Controls::ScrollWindow& scrollWindow,
                 const UniverseServices& services);
    ~UniverseView() override;

    void Render(bool flag) override;
    bool OnUnhandledMouse(const Support::GxUiMouseEvent& event) override;
    void SetViewRect(const Core::Windows::Rect& visible) override;
    void SetScrollPosition(int32_t position) override;
    void Fire(Model::Base::DocumentTrigger& trigger, bool) override;
    void HandlePlaybackChanged(bool) override { Mark(Editable); }
    void HandleConsoleLinkChanged() override { Mark(Editable); }

    void Mark(uint32_t what);  // from any thread
    void TakeNews();
    void Rebuild(bool resetScroll);
    void Layout(bool resetScroll);
    UniverseDisplay* GetDisplay() const;
    void BeginDrag();
    uint16_t GetFootprint(Core::Windows::DragAndDrop& drag) const;  // 0 for what cannot be patched

    Core::Windows::Controls::ScrollWindow& scrollWindow;
    const UniverseServices services;
    DisplayMode displayMode = DisplayMode::Channels;
    UniverseDisplay::Content content;
    int32_t contentHeight = 0;
    // One of them while there is a universe
    Core::Types::Ref<ChannelsWindow> channelsWindow;
    Core::Types::Ref<FixturesWindow> fixturesWindow;
    std::optional<uint16_t> dropChannel;

    std::atomic<uint32_t> news = 0;
    const Core::Types::Ref<Model::Base::DocumentTrigger> selectionTrigger, levelTrigger,
        patchTrigger, removalTrigger;
};

}  // namespace UI::Windows
