/*
 * Checks the editable properties: how they limit or refuse values, validate pasted text, compare
 * with each other and pass through a settings file. A handler that counts its calls tells edits,
 * which must be reported, from refusals and loading, which must not. The fixture gives each test a
 * new preferences file, one group of settings in it and a handler at zero, so counts and saved
 * keys do not carry over.
 */
#include "Core/Types/Property.h"

#include <gtest/gtest.h>

#include <cmath>
#include <typeinfo>

#include "Core/PreferencesFile.h"
#include "Core/Types/AlternativesProperty.h"
#include "Core/Types/ColorProperty.h"
#include "Core/Types/ExpressionProperty.h"
#include "Core/Types/IPAddressProperty.h"
#include "Core/Types/IntProperty.h"
#include "Core/Types/StringProperty.h"
#include "Support/EditingHost.h"
#include "Support/PrintString.h"

namespace Core::Types {
namespace {

struct CountingHandler : PropertyHandler {
    void OnPropertyEdited(Property&) override { ++count; }
    int count = 0;
};

class PropertyTest : public testing::Test {
protected:
    Ref<PreferencesFile> file{new PreferencesFile};
    // Built from the file, which must therefore stay declared before it.
    PreferencesFile::FilePreferences settings{file, U"G"};
    CountingHandler handler;
};

TEST_F(PropertyTest, KeepWithinTheirBounds) {
    IntProperty count(U"Universes", 16, 1, 512, &handler);
    // From 16 the value goes to 1, 512 and 7, which makes the three edits counted below.
    for (const auto& [given, kept] : {std::pair{0, 1}, {600, 512}, {7, 7}}) {
        count.SetValue(given);
        EXPECT_EQ(count.GetValue(), kept);
    }
    EXPECT_EQ(handler.count, 3);
    // Bounds of 0 and 0 stand for no bounds at all.
    IntProperty unbounded(U"Any", 0, 0, 0);
    unbounded.SetValue(-70000);
    EXPECT_EQ(unbounded.GetValue(), -70000);

    ExpressionProperty angle(U"Angle", Units::Kind::Angle, 15, 2, 30);
    // NaN is neither below nor above a bound, so two plain comparisons would let it through. It
    // has to end up as the lower bound.
    for (const auto& [given, kept] :
         {std::pair{1.f, 2.f}, {31.f, 30.f}, {NAN, 2.f}, {7.5f, 7.5f}}) {
        angle.SetValue(given);
        EXPECT_EQ(angle.GetValue(), kept);
    }
}

TEST_F(PropertyTest, RefuseWhatTheyCannotHold) {
    AlternativesProperty choice(U"Interface", 1, &handler);
    choice.AddAlternative(U"Automatic", 0);
    choice.AddAlternative(U"eth0", 1);
    EXPECT_EQ(choice.GetText(), U"eth0");
    // No alternative has the value 5, so the choice stays as it was and the handler is not called;
    // the count of 0 below covers this too.
    choice.SetValue(5);
    EXPECT_EQ(choice.GetValue(), 1);

    IPAddressProperty address(U"Console", 0x0A000001, &handler);
    EXPECT_FALSE(address.SetText(U"192.168.1"));
    EXPECT_EQ(address.GetText(), U"10.0.0.1");
    EXPECT_EQ(handler.count, 0);
    EXPECT_TRUE(address.SetText(U"1.2.3.4"));
    EXPECT_EQ(handler.count, 1);
}

TEST_F(PropertyTest, TakeOneWholeNumberOfWhatIsPasted) {
    IntProperty port(U"Port", 3032, 0, 65535);
    const EditingHost host(port);
    // Only the form is judged here: -7 passes although it is below the lower bound. White space
    // around the number is accepted, other text or a second number is not.
    for (const auto& [text, isValid] : {std::pair<String, bool>{U"4100", true},
                                        {U" 4100\n", true},
                                        {U"-7", true},
                                        {U"Port 4100", false},
                                        {U"40-50", false},
                                        {U"4100 Hz", false},
                                        {U"-", false},
                                        {U"", false}})
        EXPECT_EQ(host.text.isValid(text), isValid) << testing::PrintToString(text);
}

TEST_F(PropertyTest, HaveAnOrder) {
    const auto expectBefore = [](const Property& first, const Property& second) {
        EXPECT_LT(first.Compare(second), 0) << typeid(first).name();
        EXPECT_GT(second.Compare(first), 0) << typeid(first).name();
        EXPECT_EQ(first.Compare(first), 0) << typeid(first).name();
    };
    expectBefore(StringProperty(U"a", nullptr), StringProperty(U"a", U""));
    // The difference, 2147553647, does not fit in an int32_t, so comparing by subtraction could
    // give the wrong sign.
    expectBefore(IntProperty(U"a", -70000, 0, 0), IntProperty(U"a", INT32_MAX, 0, 0));
    // 0xC0000001 would be negative as a signed number and come first.
    expectBefore(IPAddressProperty(U"a", 0x0A000001), IPAddressProperty(U"a", 0xC0000001));
    const auto number = [](float value) {
        return ExpressionProperty(U"a", Units::Kind::Number, value, 0, 0);
    };
    expectBefore(number(NAN), number(-INFINITY));
    // Compared as text, 10 would come before 2.
    expectBefore(number(2), number(10));
}

TEST_F(PropertyTest, ComeBackFromSettingsSilentlyAndWithinTheirBounds) {
    const int32_t port = 70000;
    // Written directly, past any property, so that loading itself has to bring 70000 down to
    // 65535.
    settings.SetBinary(U"Port", &port, sizeof port);
    IntProperty limited(U"Port", 3032, 0, 65535, &handler);
    EXPECT_TRUE(limited.LoadFrom(settings, U"Port"));
    EXPECT_EQ(limited.GetValue(), 65535);
    EXPECT_FALSE(limited.LoadFrom(settings, U"Missing"));
    EXPECT_EQ(limited.GetValue(), 65535);

    // The pairs share the key p, so each must be saved right before it is loaded. The loaded
    // property starts with a different value, which shows that loading replaced it.
    const auto expectSame = [&](const Property& saved, Property& loaded) {
        EXPECT_TRUE(saved.SaveTo(settings, U"p"));
        EXPECT_TRUE(loaded.LoadFrom(settings, U"p"));
        EXPECT_EQ(loaded.GetText(), saved.GetText());
    };
    StringProperty name(U"Name", nullptr, &handler);
    expectSame(StringProperty(U"Name", U"Main hall"), name);
    IPAddressProperty address(U"Address", 0, &handler);
    expectSame(IPAddressProperty(U"Address", 0xEF0A0A0A), address);
    ExpressionProperty percentage(U"Strength", Units::Kind::Percentage, 0.2f, 0, 1);
    expectSame(ExpressionProperty(U"Strength", Units::Kind::Percentage, 0.5f, 0, 1), percentage);
    EXPECT_EQ(handler.count, 0);

    ColorProperty(U"Grid", 0xFF112233).SaveTo(settings, U"c");
    // The order of the bytes is fixed: 0xFF112233 is stored as 11 22 33 FF, whereas a plain copy
    // of the integer on a little-endian machine would give 33 22 11 FF.
    uint8_t bytes[4];
    EXPECT_TRUE(settings.GetBinaryInto(U"c", bytes, 4));
    EXPECT_EQ(std::string(bytes, bytes + 4), "\x11\x22\x33\xFF");
    ColorProperty colour(U"Grid", 0);
    EXPECT_TRUE(colour.LoadFrom(settings, U"c"));
    EXPECT_EQ(colour.GetValue(), 0xFF112233);
}

}  // namespace
}  // namespace Core::Types
