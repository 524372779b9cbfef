#pragma once

#include "Core/Windows/Window.h"
#include "Model/Operations/PatchOperation.h"

namespace UI::PromptHandlers {

// Puts the questions of a patch to the user: the patch dialog, and a message when a universe is
// full.
class PatchPromptHandler final : public Model::Operations::PatchOperation::PromptHandler {
public:
    explicit PatchPromptHandler(Core::Windows::WindowHandle owner) : owner(owner) {}

    bool Confirm(Model::Operations::PatchOperation& operation) override;
    Overflow AskOverflow(const Model::Operations::PatchOperation& operation,
                         const Model::Base::DmxUniverse& full,
                         const Model::Base::DmxUniverse* next) override;

private:
    const Core::Windows::WindowHandle owner;
};

}  // namespace UI::PromptHandlers
