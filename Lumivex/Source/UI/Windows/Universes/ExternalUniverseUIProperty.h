#pragma once

#include "UI/Support/Properties/ComboBoxUIProperty.h"

namespace Communication::Base {
class CommunicationManager;
}
namespace Model::Base {
class DmxInput;
class DmxUniverse;
}  // namespace Model::Base

namespace UI::Windows {

// Which universe of the network one of the project follows. As it is made: that with its number.
struct ExternalUniverse {
    bool operator==(const ExternalUniverse&) const = default;

    bool isChosen = false;          // by the user
    Core::Types::String key = U"";  // of the chosen one; empty for none
};

// Shows what a universe follows at present, in parentheses where its number has decided.
class ExternalUniverseUIProperty final : public Support::ComboBoxUIProperty<ExternalUniverse> {
public:
    ExternalUniverseUIProperty(String name, Model::Base::DmxUniverse& universe,
                               const Model::Base::DmxInput& input,
                               const Communication::Base::CommunicationManager& manager,
                               Core::Types::PropertyHandler* handler);

    String GetText() const override;
    int Compare(const Property& other) const override;
    ExternalUniverse GetValue() const override;
    void SetValue(const ExternalUniverse& source, bool recordUndo) override;
    std::vector<Choice> GetChoices() const override;  // without a hold on the project

private:
    Model::Base::DmxUniverse& universe;
    const Model::Base::DmxInput& input;
    const Communication::Base::CommunicationManager& manager;
};

}  // namespace UI::Windows
