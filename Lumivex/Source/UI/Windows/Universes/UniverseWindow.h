#pragma once

#include "Core/Windows/BoxLayout.h"
#include "UI/Windows/Universes/UniverseView.h"

namespace UI::Windows {

// One universe in a window of its own, so that several can be watched at once. It closes when the
// universe or the project goes.
class UniverseWindow final : public Core::Windows::Window,
                             private Support::ProjectCoordinatorHandler,
                             private Model::Base::DocumentTriggerHandler {
public:
    // Brings forward the one that the universe has already. Null when it cannot be created.
    static UniverseWindow* Open(const UniverseServices& services,
                                Model::Base::DmxUniverse& universe, UniverseView::Options options);

    bool OnCreate(Message& message) override;
    void OnFocusChanged(Message& message) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    void WindowDestroy(Message& message) override;

private:
    UniverseWindow(const UniverseServices& services, Model::Base::DmxUniverse& universe,
                   UniverseView::Options options);

    void UpdateTitle();
    void StoreState(Model::Base::Project& project) override;
    void HandleProjectClosing(Model::Base::Project* project) override;
    void Fire(Model::Base::DocumentTrigger& trigger, bool) override;

    const UniverseServices services;
    Model::Base::DmxUniverse& universe;
    const UniverseView::Options firstOptions;
    Core::Windows::BoxLayout layout{Core::Windows::BoxLayout::Vertical};
    UniverseView* view = nullptr;
    const Core::Types::Ref<Model::Base::DocumentTrigger> nameTrigger, removalTrigger;
};

}  // namespace UI::Windows
