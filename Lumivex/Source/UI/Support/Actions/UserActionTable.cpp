/*
 * Keeps the key bindings of the commands between sessions and enables or disables commands to suit
 * the project and the device. While a table is built, the actions enter themselves in Registry;
 * only then does the constructor lay the stored bindings over the defaults, matching by id. Saving
 * builds a second table from the file, compares the two, and writes the bindings that differ from
 * their defaults. Reader and writer must agree field by field, since an entry does not carry its
 * length.
 */
#include "UI/Support/Actions/UserActionTable.h"

#include <algorithm>

#include "Application/Settings/Product.h"
#include "Application/Settings/Translator.h"
#include "Core/IO/File.h"
#include "Core/IO/FileStreamReader.h"
#include "Core/IO/FileStreamWriter.h"
#include "Core/IO/Path.h"
#include "Core/Log.h"
#include "Core/Process.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Document/Document.h"

namespace UI::Support {

using Application::Translator;
using Core::Types::String;
using Core::Windows::KeyBinding;

namespace {

// Of the file with the changed bindings:
//
//   i32 count | i32 id, u8 kind [, i32 key or character, i32 modifiers] | ...
//
// The part in brackets is missing for actions without a key.
String GetFilePath(bool create) {
    const String folder =
        Core::Process::GetLocalAppDataDirectory(Application::Product::DataFolder, create);
    return folder.IsNull() ? folder : Core::IO::Path::Join(folder, U"KeyBindings.cnf");
}

}  // namespace

// The phrase is translated once, at construction, so the action does not follow a later change of
// language by itself.
ManagedUserAction::ManagedUserAction(UserActionTable& table, int32_t id, const Phrase& phrase,
                                     KeyBinding defaultBinding, uint32_t position)
    : ManagedUserAction(
          table, id,
          String::FormatWithUnsigned(Translator::Translate(phrase.Section, phrase.Key), position)
              .ToString(),
          defaultBinding) {}

ManagedUserAction::ManagedUserAction(UserActionTable& table, int32_t id, String text,
                                     KeyBinding defaultBinding)
    : UserAction(std::move(text), false, defaultBinding), Id(id), DefaultBinding(defaultBinding) {
    // The list gets the address of this very object, so an action has to stay where it was built,
    // as a member of its table.
    table.Registry.Append(this);
}

// A null project means that none is open. Actions that are in none of the three lists keep the
// state they had, except for Undo and Redo; Cut is one of them.
void UserActionTable::RefreshStates(Model::Base::Document* project, bool isDeviceHealthy) {
    for (Action* action : {&NewProject, &OpenProject})
        action->SetEnabled(isDeviceHealthy);
    for (Action* action : {&ClearRecentProjectsMenu, &Exit, &EditTranslation, &OpenLogFolder,
                           &ResizeToFullHD, &SaveStaticAsBodyResource, &AnalyseLibrary, &Options,
                           &Quad, &Wide, &Welcome, &WebSite, &Manual, &CheckForUpdates, &About})
        action->SetEnabled(true);
    for (Action* action : {&SaveProject,
                           &SaveProjectAs,
                           &ImportModel,
                           &ImportFixtureData,
                           &ImportProjectContent,
                           &ExportProject,
                           &ExportModel,
                           &ExportFixtureData,
                           &ExportFocusSheets,
                           &ExportDocumentation,
                           &ExportPresentation,
                           &AlphaName,
                           &BetaName,
                           &GammaName,
                           &SelectionToolPane,
                           &ViewsToolPane,
                           &LayersToolPane,
                           &FiltersToolPane,
                           &FixtureGroupsToolPane,
                           &CameraPositionsToolPane,
                           &MaterialsToolPane,
                           &FixtureTab,
                           &UniverseTab,
                           &WriteModelToLog,
                           &VisualisationSettings,
                           &Selection,
                           &Layers,
                           &Filters,
                           &FixtureGroups,
                           &CameraPositions,
                           &Materials,
                           &Fixtures,
                           &Universes})
        action->SetEnabled(project);

    // Held to the end of the function, so both counts come from the same state of the document.
    const Model::Base::DocumentReadTransactionLock lock(project);
    Undo.SetEnabled(project && project->GetUndo().GetUndoCount() > 0);
    Redo.SetEnabled(project && project->GetUndo().GetRedoCount() > 0);
}

// If three actions have Ctrl+S, the first goes to seen and the other two to duplicates, so the
// result holds Ctrl+S twice.
std::vector<KeyBinding> UserActionTable::FindDuplicateKeyBindings() const {
    std::vector<KeyBinding> seen;
    std::vector<KeyBinding> duplicates;
    for (const Action* action : Registry) {
        // Without this test, all actions without a key would count as duplicates of each other.
        if (action->Binding.Kind != KeyBinding::None)
            (std::ranges::count(seen, action->Binding) ? duplicates : seen)
                .push_back(action->Binding);
    }
    return duplicates;
}

// By now the members hold their defaults, so leaving early for want of a folder or file still
// gives a complete table.
UserActionTable::UserActionTable() {
    const String path = GetFilePath(false);
    if (path.IsNull() || !Core::IO::File::Exists(path))
        return;
    Core::IO::File file(path);
    Core::IO::FileStreamReader reader(file);
    for (uint32_t left = reader.ReadUInt32(); left > 0; --left) {
        const auto id = reader.ReadValue<int32_t>();
        // The kind decides what follows: 8 bytes for a key or a character, nothing for an action
        // whose key was taken away.
        KeyBinding binding{.Kind = reader.ReadUInt8()};
        if (binding.Kind == KeyBinding::SpecialKey)
            binding.KeyCode = reader.ReadUInt32();
        else if (binding.Kind == KeyBinding::CharacterKey)
            binding.Character = reader.ReadUInt32();
        if (binding.Kind != KeyBinding::None)
            binding.Modifiers = reader.ReadUInt32();
        // Tested after the entry is read and before it is used, so a cut-off entry changes nothing
        // while those before it stay. This also ends the loop when the count promises more entries
        // than there are.
        if (reader.HasFailed() || binding.Kind > KeyBinding::CharacterKey)
            return;
        // An id that no action has is passed over; if one comes twice, the later entry wins.
        for (Action* action : Registry) {
            if (action->Id == id)
                action->Binding = binding;
        }
    }
}

// The temporary table reads the file and lives to the end of the comparison. Both registries have
// the same order, so comparing them pair by pair is enough. Without a file the other side holds
// the defaults, and an untouched table writes nothing.
bool UserActionTable::SaveKeyBindings() const {
    // What the file says already needs no writing, which could fail.
    if (std::ranges::equal(Registry, UserActionTable().Registry, {}, &Action::Binding,
                           &Action::Binding))
        return true;
    std::vector<const Action*> changed;
    for (const Action* action : Registry) {
        if (!(action->Binding == action->DefaultBinding))
            changed.push_back(action);
    }
    const String path = GetFilePath(true);
    if (path.IsNull())
        return false;
    Core::IO::File file(path);
    Core::IO::FileStreamWriter writer(file);
    // This is 0 when the user has gone back to the defaults; the constructor then reads no
    // entries.
    writer.WriteUInt32(uint32_t(changed.size()));
    for (const Action* action : changed) {
        const KeyBinding& binding = action->Binding;
        writer.WriteUInt32(uint32_t(action->Id));
        writer.WriteUInt8(uint8_t(binding.Kind));
        // An entry without a key takes 5 bytes and one with a key 13, so a file with one of each
        // has 4 + 5 + 13 = 22.
        if (binding.Kind == KeyBinding::None)
            continue;
        writer.WriteUInt32(binding.Kind == KeyBinding::SpecialKey ? binding.KeyCode
                                                                  : binding.Character);
        writer.WriteUInt32(binding.Modifiers);
    }
    writer.Finish();
    // The result counts only after Finish has run and Close has returned true. After a write error
    // the explicit Close is skipped.
    if (!writer.HasFailed() && file.Close())
        return true;
    Core::Log::Write(Core::Log::warning, U"UI::Support::UserActionTable::SaveKeyBindings",
                     String::FormatWithString(U"Key bindings not saved to {0}", path).ToString());
    return false;
}

}  // namespace UI::Support
