/*
 * Checks the optics and light sources of fixtures: reading and writing them in several versions,
 * the tagged form, the refusal of damaged records, and the text that describes an optics.
 * MakeOpticsRecord builds one optics as bytes, and MakeSourceRecord puts two of them into a light
 * source. The tests mostly compare single fields first and then the whole record written from a
 * clone, so that a field lost in reading, cloning or writing shows up.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "Core/Types/StringFormatter.h"
#include "Core/Types/Units.h"
#include "Lumivex/Model/Base/Optics/Records.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"
#include "Support/PrintString.h"

namespace Model::Base {
namespace {

using namespace Records;
using Core::Types::String;
using Core::Types::XyyColor;
using Optics = LightingFixtureOptics;
using Source = LightingFixtureLightSource;

// Handed to Read as the auxiliary colours of a source whose own record has none.
const std::vector<XyyColor> amber{{{0.57f, 0.42f}, 0.3f}};
const std::string opticsHead = std::string(16, 'i') + Text("Zoom") + Bytes(575.0f);
const std::string noWeb(1, 0);

std::string MakeOpticsRecord(const std::string& curve) {
    // The 8, 4 and 8 are lengths in bytes: two vertical angles, one horizontal angle and two
    // samples.
    const std::string web = Bytes(true, 1, 8, 0.0f, 10.0f, 4, 0.0f, 8, 100.0f, 0.0f);
    return opticsHead + Bytes(0.1f, 0.2f, 0.5f, 120.0f) + Bytes(20.0f, 30.0f, 8000.0f) + web +
           Bytes(40.0f, 50.0f, 9000.0f) + noWeb + curve;
}

// The auxiliary colours start with their length in bytes, so the default of 0 stands for an empty
// list, and 12 for one colour of three floats.
std::string MakeSourceRecord(int32_t activeOptics, const std::string& auxiliary = Bytes(0)) {
    const std::string optics = MakeOpticsRecord(Bytes(2, 0.0f, 0.0f, 1.0f, 1.0f));
    return Bytes(11, 1, 2, 2) + Bytes(1.0f, 2.0f, 3.0f, 0.0f, 1.0f, 0.0f, 1.0f, 0.0f, 0.0f) +
           Bytes(800, 600, 1) +
           Bytes(XyyColor::FromTemperature(3200), amber[0], XyyColor(), XyyColor()) + auxiliary +
           Bytes(1, 0.1f, 0.7f, 0.2f, 0.8f, 1) + Bytes(1, 4, 0.5f, -0.5f, 0.1f, 0.2f, 0.3f, 0.4f) +
           Bytes(2) + optics + optics + Bytes(activeOptics);
}

TEST(OpticsTest, ReadsAndWritesItsRecords) {
    const std::string record = MakeOpticsRecord(Bytes(3, 0.0f, 0.1f, 0.5f, 0.2f, 1.0f, 0.8f));
    const auto optics = Read<Optics>(record, newest, nullptr);
    ASSERT_TRUE(optics);
    EXPECT_EQ(optics->VerticalShiftRange, 0.2f);
    EXPECT_EQ(optics->EmissionAngle, 120);
    EXPECT_EQ(optics->MaxField.Lumen, 9000);
    EXPECT_EQ(optics->MinField.IesData->Sample(0, 5), 50);
    // The curve runs through (0.5, 0.2) and (1, 0.8), so halfway between them, at 0.75, it gives
    // 0.5. GetX goes the opposite way.
    EXPECT_FLOAT_EQ(optics->ZoomCurve.GetY(0.75f), 0.5f);
    EXPECT_FLOAT_EQ(optics->ZoomCurve.GetX(0.5f), 0.75f);
    // Outside its points the curve holds its end values: 0 lies below the lowest y of 0.1, and 2
    // beyond the last x.
    EXPECT_EQ(optics->ZoomCurve.GetX(0), 0);
    EXPECT_EQ(optics->ZoomCurve.GetY(2), 0.8f);
    EXPECT_EQ(Write(*optics->Clone(nullptr)), record);

    // The record expected below has no web, so it is taken out first.
    optics->MinField.IesData = nullptr;
    // This version has one angle per field, written as the mean: 25 for 20 by 30, and 45 for 40 by
    // 50. Shifts, emission angle and curve are left out.
    const std::string old =
        opticsHead + Bytes(25.0f, 8000.0f) + noWeb + Bytes(45.0f, 9000.0f) + noWeb;
    EXPECT_EQ(Write(*optics, 230000020), old);
    EXPECT_EQ(Read<Optics>(old, 230000020, nullptr)->MinField.VerticalAngle, 25);
}

TEST(OpticsTest, RefusesACurveOfOnePointAndIgnoresOneThatIsNoNumber) {
    const std::string record = MakeOpticsRecord(Bytes(1, 0.0f, 0.0f));
    Core::IO::MemoryStreamReader reader(record.data(), uint32_t(record.size()));
    ProjectDeserializationContext context;
    context.Version = newest;
    // The reader is called directly here, since the message has to be fetched from the context
    // afterwards.
    EXPECT_FALSE(Optics::Deserialize(context, reader, nullptr));
    EXPECT_EQ(context.GetMessage(), U"Not enough samples in curve.");

    const auto optics =
        Read<Optics>(MakeOpticsRecord(Bytes(2, 0.0f, NAN, 1.0f, 1.0f)), newest, nullptr);
    // The record is still accepted, but the curve acts as the straight line on which y equals x.
    EXPECT_EQ(optics->ZoomCurve.GetY(0.25f), 0.25f);
}

TEST(OpticsTest, DescribesItself) {
    namespace Units = Core::Types::Units;
    // The expected texts go through Units as well, so the test does not depend on how a unit is
    // spelled.
    const auto angle = [](float value) { return Units::Format(value, Units::Kind::Angle); };
    const auto join = [](const String& format, const String& a, const String& b) {
        return String::FormatWithString(format, a).AddArgument(b).ToString();
    };
    Optics optics(nullptr);
    optics.MinField = optics.MaxField = {360, 360, 0, nullptr};
    // A full circle without any lumen says nothing worth describing.
    EXPECT_TRUE(optics.Describe(true, false, false, U"IES").IsNull());

    optics.MinField = {20, 20, 100, nullptr};
    optics.MaxField = {40, 30, 200, nullptr};
    // Equal sides are given once, unequal ones as a product, so the range runs from 20 to 40 x 30.
    const String angles = join(U"{0} - {1}", angle(20), join(U"{0} x {1}", angle(40), angle(30)));
    optics.Name = U"Wide";
    EXPECT_EQ(optics.Describe(false, false, false, {}), join(U"{0}, {1}", U"Wide", angles));
    optics.HasDistinctName = true;
    EXPECT_EQ(optics.Describe(true, false, false, {}), join(U"{0}, {1}", U"Wide", angles));
    // The luminous flux takes the place of the angles, and the larger of the two, 200, is shown.
    EXPECT_EQ(optics.Describe(false, false, true, {}),
              join(U"{0}, {1}", U"Wide", Units::Format(200, Units::Kind::LuminousFlux)));

    optics.MinField = optics.MaxField = {28.0725f, 28.0725f, 0, nullptr};
    // Half the angle is 14.036 degrees with a tangent of 0.25, so the throw ratio is 1 / (2 *
    // 0.25) = 2.
    EXPECT_EQ(optics.DescribeFieldAngles(true), Units::Format(2, Units::Kind::Ratio));
}

TEST(LightSourceTest, ReadsAndWritesItsRecord) {
    const std::string record = MakeSourceRecord(1, Bytes(12, amber[0]));
    const auto source = Read<Source>(record, newest, nullptr, std::vector<XyyColor>());
    ASSERT_TRUE(source);
    EXPECT_EQ(source->HostPartIndex, 2);
    EXPECT_EQ(source->VideoResolutionHeight, 600);
    EXPECT_EQ(source->RedColor, amber[0]);
    EXPECT_EQ(source->LightRanges[3], 0.8f);
    EXPECT_EQ(source->Apertures[0].DimD, 0.4f);
    EXPECT_EQ(source->GetActiveOptics(), source->Optics[1]);
    // Both optics are called Zoom.
    EXPECT_FALSE(source->Optics[0]->HasDistinctName);
    EXPECT_EQ(Write(*source->Clone(nullptr)), record);

    // A record cut off at any byte has to be refused, never half read.
    for (size_t length = 0; length < record.size(); ++length)
        EXPECT_FALSE(Read<Source>(record.substr(0, length), newest, nullptr, amber)) << length;
    // 13 is no multiple of the 12 bytes of a colour. 0xFFFFFFF0 is one, so it has to be refused
    // for reaching far beyond the end of the record.
    for (const uint32_t size : {13u, 0xFFFFFFF0u})
        EXPECT_FALSE(Read<Source>(MakeSourceRecord(0, Bytes(size) + std::string(13, 0)), newest,
                                  nullptr, amber));
    // There are two optics, so these indices lie outside 0 to 1 and fall back to the first.
    for (const int32_t index : {-2, -1, 2, 7})
        EXPECT_EQ(Read<Source>(MakeSourceRecord(index), newest, nullptr, amber)->ActiveOptics, 0);
}

TEST(LightSourceTest, OlderFilesKeepWhatTheyCan) {
    const auto source = Read<Source>(MakeSourceRecord(0), newest, nullptr, amber);
    // Writes the source as an older version and reads it back as the same version, which shows
    // what that version can hold.
    const auto through = [&](uint32_t version) {
        return Read<Source>(Write(*source, version), version, nullptr, amber);
    };
    EXPECT_NEAR(through(230000008)->WhiteColor.x, source->WhiteColor.x, 0.002f);
    // Only white is kept, and only roughly; red returns to the value of a new source.
    EXPECT_EQ(through(230000008)->RedColor, Source(nullptr).RedColor);
    // This version stores no auxiliary colours, so the one from amber is used. The next version
    // stores the empty list, which then counts.
    EXPECT_EQ(through(230000008)->AuxiliaryColors.GetCount(), 1u);
    EXPECT_EQ(through(230000009)->AuxiliaryColors.GetCount(), 0u);
    EXPECT_EQ(through(230000023)->ApertureType, ApertureType::Profile);
    EXPECT_EQ(through(230000024)->ApertureType, ApertureType::Beam);
    EXPECT_EQ(through(2021000010)->Optics[0]->EffectBeamFactor, 0.5f);
    // The shift of 0.1 is lost in this version, whereas the effect factor of 0.5 above comes
    // through.
    EXPECT_EQ(through(2021000010)->Optics[0]->HorizontalShiftRange, 0);
}

TEST(LightSourceTest, ReadsTheTaggedForm) {
    std::vector<std::string> children{
        Tag("ApertureType", 3),
        Tag("ColorTemperature", 3200.0f),
        Tag("CustomLocationDirection", 0.0f, NAN, 1.0f),
        Element("Aperture", {Tag("Cell", 1), Tag("Center", 0.5f, 0.25f), Tag("DimA", 0.2f)}),
        Element("Optics", {TextTag("Name", "A"), Tag("MinFieldAngle", 20.0f),
                           Tag("MaxFieldAngle", 40.0f), Tag("MaxFieldVerticalAngle", 30.0f)}),
        Element("Optics", {TextTag("Name", "B")})};
    const auto source = ReadTagged<Source>(Element("LightSource", children), 5, amber);
    ASSERT_TRUE(source);
    EXPECT_EQ(source->HostPartIndex, 5);
    EXPECT_EQ(source->WhiteColor, XyyColor::FromTemperature(3200));
    EXPECT_EQ(source->AuxiliaryColors[0], amber[0]);
    // One NaN makes the direction unusable, and y comes out as -1.
    EXPECT_EQ(source->CustomLocationDirection.y, -1);
    EXPECT_EQ(source->Apertures[0].Center.y, 0.25f);
    const Optics& optics = *source->GetActiveOptics();
    EXPECT_TRUE(optics.HasDistinctName);
    // Without a vertical angle of its own the field takes the 20 given for the other one. The
    // larger field has both, so its mean is (40 + 30) / 2 = 35.
    EXPECT_EQ(optics.MinField.VerticalAngle, 20);
    EXPECT_EQ(optics.MaxField.GetMeanAngle(), 35);

    // Without optics there is nothing to select, which -1 expresses.
    EXPECT_EQ(ReadTagged<Source>(Element("LightSource"), 0, amber)->ActiveOptics, -1);
    EXPECT_FALSE(ReadTagged<Source>(Element("Lamp"), 0, amber));
    children.push_back(
        Element("Optics", {Element("MinFieldIesData", {Tag("PhotometricType", 1)})}));
    // A web with a type but neither angles nor samples makes the whole light source fail, not just
    // its optics.
    EXPECT_FALSE(ReadTagged<Source>(Element("LightSource", children), 0, amber));
}

}  // namespace
}  // namespace Model::Base
