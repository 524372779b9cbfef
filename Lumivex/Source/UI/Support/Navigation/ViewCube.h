#pragma once

#include "Core/Types/String.h"
#include "UI/Support/Widgets/GxUiWindow.h"

namespace Application {
class Configuration;
}

namespace UI::Support {

// Shows from which side the camera sees the stage. Clicks on it do nothing.
class ViewCube final : public GxUiWindow {
public:
    ViewCube(GxUiWindow& parent, const Application::Configuration& configuration)
        : GxUiWindow(parent, 0), configuration(configuration) {}

    void Draw(const GxUiDrawContext& context, DrawState& state) override;

    Core::Types::Composite::Matrix4f orientation;  // from the world to the camera, without moving

private:
    Core::Types::Composite::Matrix4f GetProjection() const;
    void DrawFace(const GxUiDrawContext& context, DrawState state,
                  const Core::Types::String& label) const;

    const Application::Configuration& configuration;
};

}  // namespace UI::Support
