#pragma once

#include <atomic>
#include <optional>

#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Document/DocumentTrigger.h"
#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support {

// Brings a number of the document from the thread that changes it to the widget that shows it, and
// asks for the frame in which that happens.
class WatchedNumber final : private Model::Base::DocumentTriggerHandler {
public:
    WatchedNumber(GxUiSpace& space, const Model::Base::DocumentProperty<float>& property)
        : space(space), property(property), number(property.Get()) {
        trigger->Attach(property.GetOwner());
    }

    // The first time, and then once after each change.
    std::optional<float> TakeNews() {
        return isNew.exchange(false) ? std::optional(number.load()) : std::nullopt;
    }

private:
    void Fire(Model::Base::DocumentTrigger&, bool) override {
        number = property.Get();
        isNew = true;
        space.RequestRedraw();
    }

    GxUiSpace& space;
    const Model::Base::DocumentProperty<float>& property;
    std::atomic<float> number;
    std::atomic<bool> isNew = true;
    // Last, so that it has left the node before anything else goes.
    const Core::Types::Ref<Model::Base::DocumentTrigger> trigger{
        new Model::Base::DocumentNodePropertiesTrigger(*this, {property.GetId()})};
};

}  // namespace UI::Support
