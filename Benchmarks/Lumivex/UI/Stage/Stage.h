#pragma once

#include <memory>
#include <vector>

#include "Application/Settings/Configuration.h"
#include "Lumivex/Communication/TestProvider.h"
#include "Model/Base/Dmx/DmxInput.h"
#include "Model/Base/Dmx/DmxUniverseFeedbackBuffer.h"
#include "Model/Base/Project/Project.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Model/RealTime/RealTimeRenderer.h"
#include "UI/Gx/Viewport/ViewportRenderer.h"

namespace Model::Base {
class LightingFixture;
}

// Moving heads in haze over a floor, a wall and twenty cubes, and the console that runs them. A
// frame goes the way of the program's: universes of the network, decoding, the tick, a live view.
class Stage final : private Model::RealTime::RealTimeRenderer {
public:
    using Vector3f = Core::Types::Composite::Vector3f;

    Stage(UI::Gx::RenderResources& resources, int headCount);
    ~Stage();

    // The console's work: it aims every head anew, and sends its universes.
    void SendNextLook();
    void RunFrame();
    void WaitForDevice();

    void SetView(const UI::Gx::RenderView& newView);
    UI::Gx::RenderView MakeLiveView(int width, int height) const;

    const std::unique_ptr<Application::Translator> translator = Application::Translator::Create();
    Application::Configuration configuration{*translator};
    Communication::Base::CommunicationManager network;
    Model::RealTime::RealTimeManager simulation{network, [] { return now; }};
    Model::Base::Project project;
    UI::Gx::ViewportRenderer viewport;
    UI::Gx::RenderCamera camera;
    UI::Gx::RenderOptions options{.qualityPreset = 2, .adaptiveQuality = false};
    UI::Gx::TextureHandle output;

private:
    void RenderRealTimeFrame() override;

    void AddScenery();
    void AddBox(const Vector3f& size, const Vector3f& centre);
    void AddHead(const Vector3f& pivot);
    void AddUniverse();

    static inline int64_t now = 0;  // milliseconds

    UI::Gx::Renderer& renderer;
    UI::Gx::RenderView view = MakeLiveView(1280, 720);
    TestProvider& console = AddTestProvider(network);
    std::vector<std::unique_ptr<Communication::Base::Universe>> universes;
    Model::Base::DmxInput input{project, network};
    std::vector<std::pair<Model::Base::LightingFixture*, Vector3f>> heads;  // with their pivots
    Model::Base::DmxUniverseFeedbackBuffer levels;
    int look = 0;
};
