#pragma once

#include "Core/Windows/Controls/ScrollWindow.h"
#include "UI/Support/Show/SnapshotPlayback.h"

namespace UI::Windows {

// The strip below the stage: a tile for each snapshot that the project was opened with, by name,
// and a last one for the consoles. A click plays what the tile shows.
class SnapshotPane final : public Core::Windows::Window {
public:
    static constexpr int32_t height = 127;

    SnapshotPane(Model::Base::Project& project, Support::SnapshotPlayback& playback)
        : project(project), playback(playback) {}

    bool OnCreate(Message& message) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;

    void PlayFirst();

private:
    class ContentView;

    Model::Base::Project& project;
    Support::SnapshotPlayback& playback;
    Core::Windows::Controls::ScrollWindow* scrollWindow = nullptr;
    ContentView* content = nullptr;
};

}  // namespace UI::Windows
