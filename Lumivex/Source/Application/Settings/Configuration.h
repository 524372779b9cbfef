#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "Application/Settings/Translator.h"
#include "Core/Destructable.h"
#include "Core/PreferencesFile.h"
#include "Core/Types/AlternativesProperty.h"
#include "Core/Types/ColorProperty.h"
#include "Core/Types/ExpressionProperty.h"
#include "Core/Types/Ref.h"

namespace Application {

// The user's settings. The language and what is noted for support belong to the user; all others
// stand in the program's own settings file, together with those of the communication providers.
//
// Main thread only.
class Configuration : public Core::Destructable {
public:
    explicit Configuration(const Translator& translator);  // which must outlive it
    ~Configuration() override;  // stores what has changed since it was saved
    Configuration(const Configuration&) = delete;

    void Load();
    bool Save();  // false when something is not saved

    // The settings of a communication provider. They stay in memory until Save or the end.
    Core::Types::Ref<Core::Preferences> CreateProviderPreferences(
        const Core::Types::String& provider) const;

    // The ISO code of the language that the user has chosen; null when there is none. For the
    // translator, which comes before the configuration.
    static Core::Types::String ReadLanguageSetting();
    // Notes for support which graphics processor the program last ran on.
    static void StoreStartupGpu(const Core::Types::String& description,
                                const Core::Types::String& driverVersion);

private:
    struct Stored {
        Core::Types::String key;
        Core::Types::Property* property;
    };
    std::vector<Stored> stored;  // first, as the settings below enter themselves

    // Where a setting has its name, and its key in the file.
    struct Names {
        Core::Types::String section;
        Core::Types::String phrase;
        Core::Types::String key = phrase;
    };
    template <typename Kind>
    struct Setting : Kind {
        template <typename... Value>
        Setting(Configuration& owner, const Names& names, Value... value)
            : Kind(Translator::Translate(names.section, names.phrase), value...) {
            owner.stored.push_back({names.key, this});
        }
    };
    struct YesNo : Setting<Core::Types::AlternativesProperty> {  // 1 and 0
        YesNo(Configuration& owner, const Names& names, int32_t value);
    };
    using Choice = Setting<Core::Types::AlternativesProperty>;
    using Number = Setting<Core::Types::ExpressionProperty>;
    using Color = Setting<Core::Types::ColorProperty>;
    using Unit = Core::Types::Units::Kind;

public:
    enum MeasurementSystem : int32_t { OfComputer, Metric, Imperial };
    enum ThreeDxTarget : int32_t { Camera, Object };

    // The position in the translator's list, -1 for the language of the computer. Changes show at
    // the next start.
    Core::Types::AlternativesProperty Language;
    Choice Measurements{*this, {U"OptionsWindow", U"Measurements"}, OfComputer};
    YesNo IgnoreCDrive{*this, {U"OptionsWindow", U"IgnoreCDrive"}, 0};
    YesNo ValidateTDRSettings{*this, {U"OptionsWindow", U"ValidateTDRSettings"}, 1};
    YesNo WarnOnOldVideoCardDrivers{*this, {U"OptionsWindow", U"WarnOnOldVideoCardDrivers"}, 1};
    YesNo CheckForUpdates{*this, {U"OptionsWindow", U"CheckForUpdates"}, 1};
    Color DrawingInformationColor{*this, {U"OptionsWindow", U"DrawingInformationColor"}, 0x9BFF00};
    Color NavigatorColor{*this, {U"OptionsWindow", U"NavigatorColor"}, 0xFF0000};
    Color SelectionColor{*this, {U"OptionsWindow", U"SelectionColor"}, 0xFF0000};
    Color HighlightColor{*this, {U"OptionsWindow", U"HighlightColor"}, 0x8C54FF};
    Number PlotTransformationShadowStrength{
        *this, {U"OptionsWindow", U"PlotTransformationShadowStrength"}, Unit::Percentage, 0.2f, 0,
        1};
    Color LabelColor{*this, {U"OptionsWindow", U"LabelColor"}, 0x9BFF00};
    Color GridColor{*this, {U"OptionsWindow", U"GridColor"}, 0x1C2F00};
    Color GridHighlightColor{*this, {U"OptionsWindow", U"GridHighlightColor"}, 0x487900};
    Color GridPaperColor{*this, {U"OptionsWindow", U"GridPaperColor"}, 0xF0F0F0};
    Color GridPaperHighlightColor{*this, {U"OptionsWindow", U"GridPaperHighlightColor"}, 0xBEBEBE};
    YesNo FreeFlightNavigation{*this, {U"OptionsWindow", U"FreeFlightNavigation"}, 0};
    YesNo DisableTrackpadPanoration{*this, {U"OptionsWindow", U"DisableTrackpadPanoration"}, 0};
    YesNo InvertZoom{*this, {U"OptionsWindow", U"InvertZoom"}, 0};
    YesNo ZoomToCursor{*this, {U"OptionsWindow", U"ZoomToCursor"}, 1};
    YesNo SlidingEdges{*this, {U"OptionsWindow", U"SlidingEdges"}, 1};
    Choice ThreeDxNavigation{
        *this, {U"OptionsWindow", U"3DMouseNavigation", U"ThreeDxNavigation"}, Camera};
    YesNo LiveUpdateTransformations{*this, {U"OptionsWindow", U"LiveUpdateTransformations"}, 1};
    YesNo NavigatorOnExternalSelection{
        *this, {U"OptionsWindow", U"NavigatorOnExternalSelection"}, 1};
    Number RotationAnchorAngle{
        *this, {U"OptionsWindow", U"RotationAnchorAngle"}, Unit::Angle, 15, 2, 30};
    Number RotationAnchorLength{
        *this, {U"OptionsWindow", U"RotationAnchorLength"}, Unit::Number, 100, 5, 300};
    Number RotationSnapAngle{*this, {U"OptionsWindow", U"RotationSnapAngle"}, Unit::Angle, 5, 0.1f,
                             45};
    YesNo UseHDR{*this, {U"OptionsWindow", U"UseHDR"}, 1};
    YesNo SupportFTDIDevices{*this, {U"OptionsWindow", U"SupportFTDIDevices"}, 1};
    YesNo AutomaticConsoleLink{*this, {U"OptionsWindow", U"AutomaticConsoleLink"}, 1};

private:
    bool Store();

    const Translator& translator;
    const Core::Types::String path;
    const Core::Types::Ref<Core::PreferencesFile> file;
};

}  // namespace Application
