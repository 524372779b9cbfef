/*
 * Checks the way from a measured web, or from bare field angles, to the images and profiles that
 * describe a beam. MakeWeb and MakeCosineWeb supply webs whose results can be worked out by hand,
 * and GetIntensity reads one spot of an image back as linear light. The tests climb from sampling
 * a web, through generating and sharing images, to pairs of BeamProfile, which follow the
 * photometry where it is usable and the aperture type where it is not.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "Lumivex/Model/Base/Optics/Records.h"
#include "Model/Base/Optics/BeamProfile.h"
#include "Model/Base/Optics/LightingFixtureOptics.h"
#include "Model/Base/Optics/LuminosityImageCache.h"
#include "Model/Base/Project/Project.h"
#include "Support/PrintString.h"

namespace Model::Base {
namespace {

using Core::Types::Ref;
using Floats = std::vector<float>;

constexpr float pi = std::numbers::pi_v<float>;

// The samples run plane by plane: all vertical angles of the first horizontal angle, then those of
// the next.
Ref<IesData> MakeWeb(const Floats& vertical, const Floats& horizontal, const Floats& samples) {
    const auto toValues = [](const Floats& floats) {
        IesData::Values values;
        for (float value : floats)
            values.Append(value);
        return values;
    };
    return new IesData(1, toValues(vertical), toValues(horizontal), toValues(samples));
}

Ref<IesData> MakeCosineWeb(float power, float step) {
    Floats angles, samples;
    for (float angle = 0; angle <= 90; angle += step) {
        angles.push_back(angle);
        // In float the cosine of 90 degrees comes out slightly below zero, so it is held at zero
        // before it is raised to the power.
        samples.push_back(1000 * std::pow(std::max(std::cos(angle * pi / 180), 0.0f), power));
    }
    return MakeWeb(angles, {0}, samples);
}

// At x to the right and y upwards, each from -1 to 1.
float GetIntensity(const LuminosityImage& image, float x, float y) {
    // The 128 pixels span -1 to 1, so x = -1 is column 0 and x = 1 is column 127. Rows count
    // downwards, hence the minus for y.
    const long column = std::lround(63.5f + 63.5f * x), row = std::lround(63.5f - 63.5f * y);
    // Pixels hold the square root of the intensity, so a pixel of 81 means (81 / 255)² or about
    // 0.1.
    return std::pow(image.Pixels[row * 128 + column] / 255.0f, 2.0f);
}

TEST(IesDataTest, SamplesBetweenTheMeasuredAnglesOnly) {
    const auto web = MakeWeb({0, 10, 20}, {0, 90}, {100, 80, 40, 100, 40, 0});
    EXPECT_EQ(web->Sample(90, 10), 40);
    EXPECT_EQ(web->Sample(0, 20), 40);
    // A quarter of the way from 10 to 20 degrees the planes give 70 and 30, and halfway between
    // the planes that makes 50.
    EXPECT_FLOAT_EQ(web->Sample(45, 12.5f), 50);
    EXPECT_EQ(web->Sample(91, 10), 0);
    EXPECT_EQ(web->Sample(0, 21), 0);
    EXPECT_EQ(web->Sample(NAN, 0), 0);
}

TEST(IesDataTest, FieldAnglesAreFullAngles) {
    const Floats angles{0, 10, 20, 30};
    // The limit is 50, passed between 10 (80) and 20 (40). The angle is taken midway between the
    // two samples, at 15, and doubled to 30.
    EXPECT_EQ(MakeWeb(angles, {0}, {100, 80, 40, 5})->GetFieldAngle(0.5f), 30);
    EXPECT_EQ(MakeWeb(angles, {0}, {100, 80, 40, 5})->GetFieldAngle(0.01f), 60) << "never so dim";
    EXPECT_EQ(MakeWeb(angles, {0}, {0, 100, 40, 0})->GetFieldAngle(0.1f), 50) << "a dark middle";
    // Plane 0 falls off at 5 degrees and plane 90 at 25, giving full angles of 10 and 50 with a
    // mean of 30. Plane 180 never falls off and is left out of the mean.
    EXPECT_EQ(
        MakeWeb(angles, {0, 90, 180}, {9, 0, 0, 0, 9, 9, 9, 0, 9, 9, 9, 9})->GetFieldAngle(0.1f),
        30);
    // The cube of the cosine is 0.1 at 62.34 degrees, which doubles to 124.69.
    EXPECT_NEAR(MakeCosineWeb(3, 0.5f)->GetFieldAngle(0.1f), 124.69f, 0.25f);
}

TEST(IesDataTest, DamagedWebsStayInTheFileAndOutOfThePicture) {
    // In order: a sample too few, no vertical angles, no horizontal angles, a NaN sample, an
    // infinite angle, angles starting below zero, no sample above zero, a single vertical angle,
    // and falling angles.
    const Ref<IesData> webs[] = {MakeWeb({0, 10, 20}, {0, 90}, {9, 5, 0, 9, 5}),
                                 MakeWeb({}, {0}, {9}),
                                 MakeWeb({0, 10}, {}, {9, 0}),
                                 MakeWeb({0, 10}, {0}, {9, NAN}),
                                 MakeWeb({0, INFINITY}, {0}, {9, 0}),
                                 MakeWeb({-90, 0, 90}, {0}, {0, 9, 0}),
                                 MakeWeb({0, 10}, {0}, {0, -1}),
                                 MakeWeb({0}, {0}, {9}),
                                 MakeWeb({20, 10, 0}, {0}, {0, 5, 9})};
    Project project;
    for (const Ref<IesData>& web : webs) {
        SCOPED_TRACE(&web - webs);
        LightingFixtureOptics optics(&project);
        optics.MinField = optics.MaxField = {20, 20, 1000, web};
        const std::string bytes = Records::Write(optics);
        const auto read = Records::Read<LightingFixtureOptics>(bytes, Records::newest, &project);
        ASSERT_TRUE(read);
        // The web has to survive reading and writing unchanged even though it cannot be drawn, or
        // saving a project would lose the user's data.
        EXPECT_EQ(read->MinField.IesData->ContentHash, web->ContentHash);
        EXPECT_EQ(Records::Write(*read), bytes);
        BeamProfile narrow, wide;
        read->BuildBeamProfiles(ApertureType::Profile, narrow, wide);
        // The angle is the field's own 20 and the image is the generated face, so nothing of the
        // web reaches the profile.
        EXPECT_EQ(narrow.FieldAngle, 20);
        EXPECT_EQ(narrow.CoreImage->Key,
                  LuminosityImage::GetFaceKey(ApertureType::Profile, 1, false));
    }
}

TEST(LuminosityImageTest, EqualRequestsShareAnImage) {
    LuminosityImageCache cache;
    const auto even = cache.GetFaceImage(ApertureType::Projector, 1, false);
    EXPECT_EQ(even->Key.ToString(), U"9118b21c-bd09-5c3e-aa2d-cee7a722bcd2");
    EXPECT_EQ(std::ranges::min(even->Pixels), 255);
    EXPECT_EQ(even->MeanLuminance, 1);
    EXPECT_EQ(cache.GetFaceImage(ApertureType::Projector, 1, false), even);
    EXPECT_NE(cache.GetFaceImage(ApertureType::Projector, 1, true), even);
    // The two webs are separate objects with equal contents, so the cache has to look them up by
    // content and not by address.
    EXPECT_EQ(cache.GetPhotometricImage(*MakeCosineWeb(2, 5), 40, 40, EdgeMode::Soft),
              cache.GetPhotometricImage(*MakeCosineWeb(2, 5), 40, 40, EdgeMode::Soft));
    for (const int type : {-1, 13, 21})
        EXPECT_EQ(cache.GetFaceImage(ApertureType(type), 1, false)->MeanLuminance, 0);
}

TEST(LuminosityImageTest, ATenthOfThePeakIsLeftAtTheFieldAngle) {
    LightingFixtureOptics optics(nullptr);
    optics.MinField = optics.MaxField = {30, 30, 1000, nullptr};
    for (const int type : {2, 3, 4, 5, 7, 8, 9, 10, 11, 12}) {
        BeamProfile profile;
        // Both ends of the zoom are equal, so one profile can take both results.
        optics.BuildBeamProfiles(ApertureType(type), profile, profile);
        const LuminosityImage& image = *profile.TailImage;
        EXPECT_GT(GetIntensity(image, 0, 0), 0.9f) << type;
        // The image reaches out to the tail angle, so the field angle lies at the ratio of the
        // two.
        EXPECT_NEAR(GetIntensity(image, profile.FieldAngle / profile.TailAngle, 0), 0.1f, 0.02f)
            << type;
        EXPECT_EQ(GetIntensity(image, 1, 0), 0) << type;
        EXPECT_EQ(GetIntensity(*profile.CoreImage, 0, 1), 0) << type;
    }
}

TEST(LuminosityImageTest, SolidAnglesAgreeWithArithmetic) {
    const auto panel =
        LuminosityImage::GeneratePhotometricImage(*MakeCosineWeb(1, 1), 179, 179, EdgeMode::None);
    // A cosine to the power n fills 2π / (n + 1) steradians over the hemisphere, which is π for n
    // = 1 and 2π / 5 for n = 4.
    EXPECT_NEAR(panel->GetSolidAngle(179), pi, 0.01f);
    const auto wash =
        LuminosityImage::GeneratePhotometricImage(*MakeCosineWeb(4, 1), 150, 150, EdgeMode::None);
    EXPECT_NEAR(wash->GetSolidAngle(150), 2 * pi / 5, 0.01f);
    const auto narrow = LuminosityImage::GenerateFaceImage(ApertureType::Projector, 1, false);
    // An evenly filled square of one degree by one degree covers about (π / 180)² steradians.
    EXPECT_NEAR(narrow->GetSolidAngle(1) / std::pow(pi / 180, 2), 1, 0.002f);
}

TEST(LuminosityImageTest, SymmetricWebsAreUnfolded) {
    // Plane 0 is upwards and plane 90 to the left.
    const auto draw = [](const Floats& planes, const Floats& samples) {
        // The samples reach 60 degrees off the axis and the picture only 45, so even its rim lies
        // within the measured range.
        return LuminosityImage::GeneratePhotometricImage(*MakeWeb({0, 60}, planes, samples), 90, 90,
                                                         EdgeMode::None);
    };
    const auto expectAround = [](const LuminosityImage& image, const Floats& expected) {
        const float places[][2] = {{0, 1}, {-1, 0}, {0, -1}, {1, 0}};
        for (int index = 0; index < 4; ++index)
            EXPECT_NEAR(GetIntensity(image, places[index][0], places[index][1]), expected[index],
                        0.02f)
                << index;
    };
    // A web of planes 0 to 90 is mirrored both ways: down repeats up, and right repeats left.
    expectAround(*draw({0, 90}, {10, 10, 5, 5}), {1, 0.5f, 1, 0.5f});
    // Planes 0 to 180 are mirrored once, so right repeats left. The negative samples of plane 180
    // count as dark.
    expectAround(*draw({0, 90, 180}, {10, 10, 5, 5, -1, -1}), {1, 0.5f, 0, 0.5f});
    expectAround(*draw({0, 90, 180, 270, 360}, {10, 10, 5, 5, 2, 2, 7, 7, 10, 10}),
                 {1, 0.5f, 0.2f, 0.7f});
}

TEST(BeamProfileTest, FollowsTheApertureTypeWithoutPhotometry) {
    struct Case {
        ApertureType type;
        float width, height, field, cutoff, tail;
    };
    // For a field of 30 by 10, Par goes by the larger side, 30, and PlanoConvex by the mean, 20.
    // An unknown type has neither a soft edge nor a tail.
    const Case cases[] = {{ApertureType::Profile, 20, 20, 20, 20.2f, 20.2f},
                          {ApertureType::Beam, 100, 100, 100, 179, 198.35f},
                          {ApertureType::Fresnel, 100, 100, 100, 126.42f, 179},
                          {ApertureType::Par, 30, 10, 30, 32.31f, 73.85f},
                          {ApertureType::PlanoConvex, 30, 10, 20, 21.41f, 22.27f},
                          {ApertureType(-3), 20, 20, 20, 20, 20}};
    Project project;
    LightingFixtureOptics optics(&project);
    BeamProfile narrow, wide;
    for (const Case& c : cases) {
        optics.MinField = optics.MaxField = {c.width, c.height, 500, nullptr};
        // The two profiles are reused from case to case, so each build has to replace whatever the
        // last one left in them.
        optics.BuildBeamProfiles(c.type, narrow, wide);
        EXPECT_EQ(narrow, wide);
        EXPECT_EQ(narrow.FieldAngle, c.field);
        EXPECT_NEAR(narrow.CutoffAngle, c.cutoff, 0.01f);
        EXPECT_NEAR(narrow.TailAngle, c.tail, 0.01f);
    }
    optics.MinField = optics.MaxField = {30, 10, 500, nullptr};
    optics.BuildBeamProfiles(ApertureType::Par, narrow, wide);
    // The field is three times as wide as high, so 0.6 across is as bright as 0.2 upwards.
    EXPECT_NEAR(GetIntensity(*narrow.CoreImage, 0.6f, 0), GetIntensity(*narrow.CoreImage, 0, 0.2f),
                0.03f);
}

TEST(BeamProfileTest, FollowsPhotometryThatCoversTheZoom) {
    const auto web = MakeWeb({0, 10, 20, 30}, {0}, {100, 80, 40, 2});
    LightingFixtureOptics optics(nullptr);
    BeamProfile narrow, wide;
    optics.MinField = {20, 20, 500, nullptr};
    optics.MaxField = {20, 20, 900, web};
    // Both fields have the same angles, so the two ends are one: the web comes from MaxField
    // although MinField has none, and the 500 lumen from MinField.
    optics.BuildBeamProfiles(ApertureType::PlanoConvex, narrow, wide);
    EXPECT_EQ(narrow, wide);
    EXPECT_EQ(wide.Lumen, 500);
    // The web passes a tenth of its peak between 20 and 30 degrees; the middle, 25, doubles to 50.
    EXPECT_EQ(wide.FieldAngle, 50);
    EXPECT_EQ(wide.TailAngle, 60);

    optics.MaxField = {40, 40, 900, web};
    optics.BuildBeamProfiles(ApertureType::PlanoConvex, narrow, wide);
    EXPECT_EQ(wide.FieldAngle, 40) << "one end of a zoom is not enough";

    optics.MinField.IesData = MakeWeb({0, 10, 20, 80}, {0}, {100, 2, 2, 2});
    optics.BuildBeamProfiles(ApertureType::PlanoConvex, narrow, wide);
    EXPECT_EQ(wide.Lumen, 900);
    // The drop from 100 to 2 lies between 0 and 10 degrees, so the cutoff is twice 5.
    EXPECT_EQ(narrow.CutoffAngle, 10);
    EXPECT_EQ(narrow.TailAngle, 20) << "at most twice the cutoff";
    EXPECT_FLOAT_EQ(narrow.TailFraction, 0.02f);
    // The web still has 2 percent here, so the image itself has to fade to black at its rim.
    EXPECT_EQ(GetIntensity(*narrow.TailImage, 1, 0), 0);

    // The wide plane never falls to the tail's fraction, and leaves the narrow one to speak alone.
    optics.MinField.IesData = MakeWeb({0, 10, 20, 30}, {0, 90}, {100, 0, 0, 0, 100, 90, 80, 2});
    optics.BuildBeamProfiles(ApertureType::PlanoConvex, narrow, wide);
    // The planes fall off at full angles of 10 and 50, and the mean is 30.
    EXPECT_EQ(narrow.CutoffAngle, 30);
    // The narrow plane alone would end the tail at 10, but the tail does not end inside the
    // cutoff.
    EXPECT_EQ(narrow.TailAngle, 30);
}

TEST(ApertureTypeTest, BladesBlurByTheLens) {
    // The scale depends on both arguments: for PlanoConvex it drops from 1 at 3 to 0.5 at 12,
    // while the other two types give 0 for the values tried.
    EXPECT_EQ(GetKindScale(ApertureType::PlanoConvex, 3), 1);
    EXPECT_EQ(GetKindScale(ApertureType::PlanoConvex, 12), 0.5f);
    EXPECT_EQ(GetKindScale(ApertureType::Projector, 0), 0);
    EXPECT_EQ(GetKindScale(ApertureType::LedRing, 5), 0);
}

}  // namespace
}  // namespace Model::Base
