/*
 * Saves settings through one Configuration and reads them back through a second one, through
 * ReadLanguageSetting or straight from the file. The fixture sets a data folder of its own for
 * each test and deletes the settings file before and after, so that no test sees what another has
 * stored. Inner blocks end the first Configuration before the next one loads, as a restart of the
 * program would.
 */
#include "Application/Settings/Configuration.h"

#include <gtest/gtest.h>
#include <stdlib.h>

#include "Core/IO/File.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/Path.h"
#include "Core/Process.h"
#include "Support/PrintString.h"
#include "Support/TemporaryFolder.h"

namespace Application {

using Core::Types::String;

namespace {

std::vector<Translator::Language> MakeLanguages() {
    std::vector<Translator::Language> languages;
    // English is made first, yet index 0 is Deutsch in the tests below, so the Translator has an
    // order of its own.
    for (const char* text : {"Language English\nISO en\nVersion 1\nWarnings 0\nAuthor A\n",
                             "Language Deutsch\nISO de\nVersion 1\nWarnings 0\nAuthor A\n"}) {
        Core::IO::MemoryStreamReader reader(text, uint32_t(strlen(text)));
        EXPECT_TRUE(languages.emplace_back().Parse(reader));
    }
    return languages;
}

// With a home of its own. The settings file lies beside the test program.
class ConfigurationTest : public testing::Test {
protected:
    ConfigurationTest() {
        setenv("XDG_DATA_HOME", home.path.c_str(), 1);
        // The file lies outside the new home, so a run that was broken off may have left one
        // behind.
        Core::IO::File::Delete(path);
    }
    ~ConfigurationTest() override {
        unsetenv("XDG_DATA_HOME");
        Core::IO::File::Delete(path);
    }

    const TemporaryFolder home;
    const String path = Core::IO::Path::ChangeExtension(Core::Process::GetProgramPath(), U"cfg");
    const Translator translator{MakeLanguages(), U"en"};
};

TEST_F(ConfigurationTest, SettingsSurviveARestart) {
    {
        Configuration configuration(translator);
        configuration.Load();
        // -1 stands for no language chosen.
        EXPECT_EQ(configuration.Language.GetValue(), -1);
        EXPECT_EQ(configuration.ValidateTDRSettings.GetValue(), 1);
        EXPECT_EQ(configuration.LabelColor.GetValue(), 0x9BFF00u);
        configuration.Language.SetValue(0);
        configuration.Measurements.SetValue(Configuration::Imperial);
        configuration.RotationSnapAngle.SetValue(7.5f);
        configuration.ThreeDxNavigation.SetValue(Configuration::Object);
        configuration.Save();
        // Later changes of a provider are stored at the end.
        configuration.CreateProviderPreferences(U"Art-Net")->SetBool(U"Enabled", true);
    }
    EXPECT_EQ(Configuration::ReadLanguageSetting(), U"de");
    Configuration configuration(translator);
    configuration.Load();
    EXPECT_EQ(configuration.Language.GetText(), U"Deutsch");
    EXPECT_EQ(configuration.Measurements.GetValue(), Configuration::Imperial);
    EXPECT_EQ(configuration.RotationSnapAngle.GetValue(), 7.5f);
    EXPECT_EQ(configuration.ThreeDxNavigation.GetValue(), Configuration::Object);
    bool enabled = false;
    EXPECT_TRUE(configuration.CreateProviderPreferences(U"Art-Net")->GetBool(U"Enabled", enabled));
    EXPECT_TRUE(enabled);
}

TEST_F(ConfigurationTest, TellsWhetherAllIsSaved) {
    // A folder in the place of a file cannot be written to, which makes Save fail for one of the
    // two files at a time.
    for (const std::filesystem::path& file :
         {std::filesystem::path(path.View()), home / "Lumivex 2024/User.cfg"}) {
        Configuration configuration(translator);
        configuration.Language.SetValue(0);
        // Clears what an earlier Save may have left, since no folder can be made where a file is.
        // An absent file is no error.
        std::filesystem::remove(file);
        std::filesystem::create_directories(file);
        EXPECT_FALSE(configuration.Save()) << file;
        std::filesystem::remove(file);
        EXPECT_TRUE(configuration.Save()) << file;
    }
}

TEST_F(ConfigurationTest, TheFileKeepsItsNamesAndForms) {
    {
        Configuration configuration(translator);
        configuration.ThreeDxNavigation.SetValue(Configuration::Object);
        configuration.Save();
    }
    Core::PreferencesFile file;
    file.Load(path);
    // The anchor angle is a little-endian float, 0x41700000 or 15. The colour 0x9BFF00 is stored
    // with 9B first, while a little-endian number would be 00 FF 9B 00.
    const struct {
        String key;
        std::string bytes;
    } cases[] = {
        {U"ThreeDxNavigation", {1, 0, 0, 0}},
        {U"LabelColor", {'\x9B', '\xFF', 0, 0}},
        {U"RotationAnchorAngle", {0, 0, 0x70, 0x41}},
    };
    for (const auto& [key, bytes] : cases) {
        const auto* entry = file.Find(U"Configuration", key);
        ASSERT_TRUE(entry) << testing::PrintToString(key);
        EXPECT_EQ(std::string(entry->bytes.begin(), entry->bytes.end()), bytes);
    }
    EXPECT_EQ(file.Find(U"Configuration", U"Language"), nullptr);
}

TEST_F(ConfigurationTest, ALanguageThatIsGoneIsForgotten) {
    {
        Configuration configuration(translator);
        configuration.Language.SetValue(0);
        configuration.Save();
    }
    // Knows no language at all, so the stored "de" cannot be found and the setting becomes -1.
    const Translator withoutLanguages({}, nullptr);
    Configuration configuration(withoutLanguages);
    configuration.Load();
    EXPECT_EQ(configuration.Language.GetValue(), -1);
    // Saving without a language also takes the old entry out, so "de" does not come back at the
    // next start.
    configuration.Save();
    EXPECT_EQ(Configuration::ReadLanguageSetting(), nullptr);
}

}  // namespace
}  // namespace Application
