/*
 * Runs a complete simulator view against a project in memory and draws into textures, so that
 * tests can send mouse events and actions and read the result. A test fills the project, calls
 * Open, and then works through the helpers, most of which settle the view themselves. Events given
 * to Send do not, so a test that needs their effect on the project to reach the view has to settle
 * afterwards. Open may be called again to get a fresh window on the same project.
 */
#pragma once

#include "Application/Settings/Configuration.h"
#include "Communication/Base/CommunicationManager.h"
#include "Lumivex/UI/Gx/GraphicsTest.h"
#include "Lumivex/UI/Gx/SceneSamples.h"
#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Support/Actions/UserActionTable.h"
#include "UI/Windows/Simulator/SimulatorViewWindow.h"

namespace UI::Windows {

// A whole view without a display: a wireframe from the top, 800 x 600 pixels of 1/30 m around the
// origin.
//
//   Open(InteractionState::Editing);
//   Select({&AddBox({1, 1, 1}, {2, 0, 0})});
//   EXPECT_TRUE(Invoke(actions.DeleteAction));
class ViewTest : public Gx::GraphicsTest {
protected:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using Point = Core::Windows::Point;
    using MouseEvent = Core::Windows::MouseEvent;

    // At 10 m a field of 90 degrees shows 2 * 10 * tan 45 = 20 m, which over 600 pixels gives the
    // 1/30 m. Zoom takes a difference, hence the subtraction.
    ViewTest() {
        view.Camera->VerticalFieldOfView.SetWithoutUndo(90);
        view.Camera->Zoom(10 - view.Camera->FocalDistance);
    }

    void Open(InteractionState state = InteractionState::Editing) {
        // The old window goes before the new one is made, so two never share the actions and the
        // coordinator.
        window.reset();
        window = std::make_unique<SimulatorViewWindow>(
            view,
            SimulatorViewWindow::Services{*ownResources, configuration, realTime, actions,
                                          coordinator},
            state);
        ASSERT_TRUE(window->InitializeGx());
        window->OnSize(message, 800, 600);
    }

    // Lets the view catch up with the project, as the main loop does.
    void Settle() {
        // The project is brought up to date first, as the states of the commands are derived from
        // it.
        realTime.RunFrame();
        window->UpdateCommandStates();
    }

    // As from a menu. False when the command is disabled.
    bool Invoke(Core::Windows::UserAction& action) {
        // Whether the action is enabled is known only after the states are updated. The second
        // call carries its effects into the view.
        Settle();
        const bool hasRun = action.Enabled && window->HandleUserAction(action);
        Settle();
        return hasRun;
    }

    void Send(MouseEvent event, Point point, uint32_t modifiers = 0) {
        window->OnMouse(message, event, point, {}, modifiers);
    }

    // One frame. The navigator knows the camera only from its frames.
    Gx::Picture Render() {
        Settle();
        // Takes the size from the camera of the window, so the target follows a call of OnSize.
        const auto [width, height] = window->camera.GetSize();
        const Gx::TextureHandle output = CreateTarget(width, height, Gx::Format::Bgra8Srgb);
        EXPECT_TRUE(window->frame.Render(output));
        return ReadPicture(output);
    }

    // Added without undo, to keep the history free for what a test does. The project owns the box,
    // and the reference holds until it is removed.
    Model::Base::Static& AddBox(const Vector3f& size, const Vector3f& centre) {
        std::unique_ptr<Model::Base::Static> box = Gx::MakeBox(project, size);
        box->SetSceneTransformation(Matrix4f::FromTranslation(centre), false);
        return *project.Objects.AddWithoutUndo(std::move(box));
    }

    void Select(std::initializer_list<Model::Base::Object*> objects) {
        {
            // The block ends the transaction before settling, so the view sees the old selection
            // replaced in one go.
            const Model::Base::DocumentWriteTransactionLock lock(&project);
            Model::Base::Selection::DeselectAll(project);
            for (Model::Base::Object* object : objects)
                Model::Base::Selection::Select(*object);
        }
        Settle();
    }

    // Order matters from here on: the translator comes before the configuration, the communication
    // before the real time, and the project before the view, as each is used to make the next.
    const std::unique_ptr<Application::Translator> translator = Application::Translator::Create();
    Application::Configuration configuration{*translator};
    Communication::Base::CommunicationManager communication;
    Model::RealTime::RealTimeManager realTime{communication};
    // The fonts are loaded once and kept in the function, which returns the same ones for either
    // value of its argument.
    const std::unique_ptr<Gx::RenderResources> ownResources =
        Gx::RenderResources::Create(*renderer, [fonts = LoadFonts()](bool) { return fonts; });
    Model::Base::Project project;
    Model::Base::SimulatorView& view = *project.SimulatorViews.AddWithoutUndo(
        Model::Base::SimulatorView::CreateDefault(&project, 1, {0, 20, 0}, {}));
    Support::UserActionTable actions;
    Support::ProjectCoordinator coordinator;
    Core::Windows::Window::Message message;
    // Last, so that it is destroyed first, while everything it was given still exists.
    std::unique_ptr<SimulatorViewWindow> window;
};

}  // namespace UI::Windows
