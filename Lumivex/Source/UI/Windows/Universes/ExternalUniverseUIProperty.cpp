/*
 * Lets the user pick the external universe that feeds a DMX universe. The choice is held in two
 * places, BlockAutoConnection and the external key: not blocked means automatic, blocked without a
 * key means none, and blocked with a key means that source. GetValue, SetValue and GetChoices must
 * agree on this scheme.
 */
#include "UI/Windows/Universes/ExternalUniverseUIProperty.h"

#include "Application/Settings/Translator.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Dmx/DmxInput.h"
#include "Model/Base/Dmx/DmxUniverse.h"
#include "Model/Base/Document/Document.h"

namespace UI::Windows {

using Application::Translator;
using Core::Types::String;

ExternalUniverseUIProperty::ExternalUniverseUIProperty(
    String name, Model::Base::DmxUniverse& universe, const Model::Base::DmxInput& input,
    const Communication::Base::CommunicationManager& manager, Core::Types::PropertyHandler* handler)
    : ComboBoxUIProperty(std::move(name), universe, {universe.BlockAutoConnection.GetId()},
                         handler),
      universe(universe),
      input(input),
      manager(manager) {}

// A connected source gives its description, and a key without a source gives the searching text.
String ExternalUniverseUIProperty::GetText() const {
    String text = U"";
    if (const auto* source = input.GetSource(universe))
        text = source->Description;
    else if (!universe.GetExternalUniverseKey().IsEmpty())
        text = Translator::Translate(U"DMXUniverse", U"SearchingForExternalUniverse");
    // When blocked, the text stands as it is, even if empty. Otherwise parentheses mark a source
    // found automatically: "Desk" becomes "(Desk)".
    if (universe.BlockAutoConnection)
        return text;
    return text.IsEmpty() ? Translator::Translate(U"DMXUniverse", U"ExternalUniverseAuto")
                          : String::FormatWithString(U"({0})", text).ToString();
}

int ExternalUniverseUIProperty::Compare(const Property& other) const {
    return GetText().CompareNatural(other.GetText());
}

ExternalUniverse ExternalUniverseUIProperty::GetValue() const {
    const String& key = universe.GetExternalUniverseKey();
    // In automatic mode a key the universe may hold is left out, so the value matches the
    // automatic entry of GetChoices.
    if (!universe.BlockAutoConnection || key.IsEmpty())
        return {.isChosen = universe.BlockAutoConnection};
    return {true, key};
}

void ExternalUniverseUIProperty::SetValue(const ExternalUniverse& source, bool recordUndo) {
    // One lock spans both changes, so that they form a single write to the document.
    const Model::Base::DocumentWriteTransactionLock lock(universe.GetDocument());
    universe.SetExternalUniverse(source.key);
    universe.BlockAutoConnection.Set(source.isChosen, recordUndo);
}

std::vector<ExternalUniverseUIProperty::Choice> ExternalUniverseUIProperty::GetChoices() const {
    std::vector<Choice> choices{
        {Translator::Translate(U"DMXUniverse", U"ExternalUniverseAuto"), {}},
        {Translator::Translate(U"DMXUniverse", U"ExternalUniverseNo"), {.isChosen = true}}};
    // Read anew on each call, so the list follows the sources known at that moment.
    for (const auto& entry : manager.GetUniverseEntries())
        choices.push_back({entry.Description, {true, entry.Key}});
    return choices;
}

}  // namespace UI::Windows
