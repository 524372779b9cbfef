/*
 * Holds the settings in memory and moves them between two stores: the user's native preferences
 * for the language and the graphics processor notes, and one settings file for the rest. The
 * constructor reads the file into a shared file object, but the properties keep their defaults
 * until Load copies the stored values into them. Save goes the other way, from the properties into
 * the file object and from there to disk. The groups of the providers lie in the same file object,
 * so whatever writes the file writes them too.
 */
#include "Application/Settings/Configuration.h"

#include <algorithm>

#include "Application/Settings/Product.h"
#include "Core/IO/Directory.h"
#include "Core/IO/Path.h"
#include "Core/Log.h"
#include "Core/NativePreferences.h"
#include "Core/Process.h"
#include "Core/Types/StringFormatter.h"

namespace Application {

using Core::NativePreferences;
using Core::Types::Ref;
using Core::Types::String;
using FilePreferences = Core::PreferencesFile::FilePreferences;

namespace {

NativePreferences OpenUserSettings() {
    return NativePreferences(Product::Name, Product::DataFolder, U"Configuration");
}

// Beside the program, or with the user's data where that folder is not the user's to change.
String GetFilePath() {
    const String program = Core::Process::GetProgramPath();
    if (program.IsNull())
        return nullptr;
    const String path = Core::IO::Path::ChangeExtension(program, U"cfg");
    if (Core::IO::Directory::IsWritable(Core::IO::Path::GetDirectory(path)))
        return path;
    const String folder = Core::Process::GetLocalAppDataDirectory(Product::DataFolder, true);
    // A null folder is passed on as a null path; otherwise the file has the same name in either
    // place.
    return folder.IsNull() ? folder
                           : Core::IO::Path::Join(folder, Core::IO::Path::GetFileName(path));
}

}  // namespace

Configuration::YesNo::YesNo(Configuration& owner, const Names& names, int32_t value)
    : Setting(owner, names, value) {
    AddAlternative(Translator::Translate(U"Common", U"Yes"), 1);
    AddAlternative(Translator::Translate(U"Common", U"No"), 0);
}

// The texts come from the static Translate, so the translator must be registered before the
// members are built. Language is a plain property that does not enter itself in the stored list,
// which is why Load and Save treat it apart.
Configuration::Configuration(const Translator& translator)
    : Language(Translator::Translate(U"OptionsWindow", U"Language"), -1),
      translator(translator),
      path(GetFilePath()),
      file(new Core::PreferencesFile) {
    Language.AddAlternative(Translator::Translate(U"OptionsWindow", U"LanguageUseSettings"), -1);
    // The value of a language is its position in the translator's list, 0, 1, 2 and so on, which
    // Save uses as an index to get back to the ISO code.
    for (int32_t position = 0; const Translator::Language& language : translator.GetLanguages())
        Language.AddAlternative(language.Name, position++);
    Measurements.AddAlternative(Translator::Translate(U"OptionsWindow", U"MeasurementsUseSettings"),
                                OfComputer);
    Measurements.AddAlternative(Translator::Translate(U"OptionsWindow", U"MeasurementsMetric"),
                                Metric);
    Measurements.AddAlternative(Translator::Translate(U"OptionsWindow", U"MeasurementsImperial"),
                                Imperial);
    ThreeDxNavigation.AddAlternative(
        Translator::Translate(U"OptionsWindow", U"3DMouseNavigationCamera"), Camera);
    ThreeDxNavigation.AddAlternative(
        Translator::Translate(U"OptionsWindow", U"3DMouseNavigationObject"), Object);
    file->Load(path);
}

Configuration::~Configuration() {
    Store();
}

void Configuration::Load() {
    const auto& languages = translator.GetLanguages();
    const String wanted = ReadLanguageSetting();
    const auto found = std::ranges::find(languages, wanted, &Translator::Language::IsoCode);
    // With the codes de, en and fr in the list, "en" gives 1. A code that the list lacks gives -1,
    // the language of the computer.
    Language.SetValue(found == languages.end() ? -1 : int32_t(found - languages.begin()), true);
    const FilePreferences group(file, U"Configuration");
    // The pointers in the list lead to members of this very object, so a copy of it would load
    // into the wrong one.
    for (const Stored& setting : stored)
        setting.property->LoadFrom(group, setting.key);
}

bool Configuration::Save() {
    NativePreferences userSettings = OpenUserSettings();
    // For -1 the entry has to go. When Remove reports false, the result still counts as saved if
    // no language can be read back.
    const bool isLanguageSaved =
        Language.GetValue() >= 0
            ? userSettings.SetString(U"Language",
                                     translator.GetLanguages()[Language.GetValue()].IsoCode)
            : userSettings.Remove(U"Language") || ReadLanguageSetting().IsNull();

    FilePreferences group(file, U"Configuration");
    for (const Stored& setting : stored)
        setting.property->SaveTo(group, setting.key);
    // Store comes first, since && would otherwise skip writing the file whenever the language
    // could not be saved.
    return Store() && isLanguageSaved;
}

// What could not be written counts as changed, so that the next occasion tries again.
bool Configuration::Store() {
    if (!file->IsModified() || file->Save(path))
        return true;
    Core::Log::Write(Core::Log::warning, U"Application::Configuration::Save",
                     String::FormatWithString(U"Settings not saved to {0}", path).ToString());
    return false;
}

Ref<Core::Preferences> Configuration::CreateProviderPreferences(const String& provider) const {
    // The prefix keeps a provider's keys apart from the group "Configuration" in the same file.
    return new FilePreferences(file,
                               String::FormatWithString(U"Provider {0}", provider).ToString());
}

String Configuration::ReadLanguageSetting() {
    // Null stands for no choice; Translator::Create then turns to the locale of the user.
    String code;
    OpenUserSettings().GetString(U"Language", code);
    return code;
}

void Configuration::StoreStartupGpu(const String& description, const String& driverVersion) {
    // Goes straight to the native preferences, so it needs neither a Configuration nor a later
    // Save.
    NativePreferences userSettings = OpenUserSettings();
    userSettings.SetString(U"StartupGPU", description);
    userSettings.SetString(U"StartupGPUVersion", driverVersion);
}

}  // namespace Application
