#pragma once

#include <memory>

#include "Application/Settings/Configuration.h"
#include "Application/Settings/Translator.h"
#include "Communication/Base/CommunicationManager.h"
#include "Core/Imaging/Image.h"
#include "Model/Base/Dmx/Snapshot.h"
#include "Model/Base/Fixtures/SourceInput.h"
#include "Model/Base/Project/ModelResources.h"
#include "Model/Base/Project/Project.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Gx/Viewport/ViewportRenderer.h"

namespace DemoShow {

// Plays a project file as the program does, but without a window and by a clock of its own, and
// takes pictures of it. There can be one at a time.
class Photographer {
public:
    explicit Photographer(UI::Gx::RenderResources& resources) : resources(resources) {}

    Model::Base::Project* Open(const Core::Types::String& path);  // once; null when it fails

    // Its first frame, until the heads have arrived and the flames stand.
    void Play(const Model::Base::Snapshot& snapshot);
    // Null when the device fails.
    Core::Types::Ref<Core::Imaging::Image> Take(const Model::Base::SimulatorView& view,
                                                int32_t width, int32_t height);

private:
    static inline int64_t now = 0;

    UI::Gx::RenderResources& resources;
    const std::unique_ptr<Application::Translator> translator = Application::Translator::Create();
    const Application::Configuration configuration{*translator};  // as delivered
    const std::unique_ptr<Model::Base::ModelResources> models = Model::Base::ModelResources::Load();
    Communication::Base::CommunicationManager network;  // without providers
    Model::RealTime::RealTimeManager simulation{network, [] { return now; }};
    std::unique_ptr<Model::Base::Project> project;
    std::unique_ptr<Model::Base::SourceInput> sources;
    std::unique_ptr<UI::Gx::ViewportRenderer> viewport;
};

}  // namespace DemoShow
