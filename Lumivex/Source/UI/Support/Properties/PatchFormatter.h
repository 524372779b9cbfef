#pragma once

#include "Core/Windows/Controls/EditBox.h"
#include "Model/Base/Project/Project.h"

namespace UI::Support {

// Lets a field accept only the address of a channel in one of the project's universes.
class PatchFormatter final : public Core::Windows::Controls::EditBoxFormatter {
public:
    explicit PatchFormatter(const Model::Base::Project& project) : project(project) {}

    Core::Types::String GetAllowedCharacters() const override { return nullptr; }
    bool Validate(const Core::Types::String& text) const override {
        Model::Base::DmxUniverse::PatchAddress address;
        return Model::Base::DmxUniverse::ParsePatchAddress(text, project, address) &&
               address.Universe;
    }

private:
    const Model::Base::Project& project;
};

}  // namespace UI::Support
