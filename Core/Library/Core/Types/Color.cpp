/*
 * Converts colours with XYZ as the hub: a step into or out of it is a matrix product, with a gamma
 * curve on the sRGB side. Clamping comes between the matrix and the curve or the scaling, so that
 * these get finite components that are not negative. Chromaticities are first given a luminance of
 * 1 and then take the same path. The only shared state is a table that is filled on first use.
 */
#include "Core/Types/Color.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Core::Types {

using Composite::Matrix3f;
using Composite::Vector3f;

namespace {

// All matrices take rows: colour * matrix.
constexpr Matrix3f rgbToXyz{
    {{0.4124f, 0.2126f, 0.0193f}, {0.3576f, 0.7152f, 0.1192f}, {0.1805f, 0.0722f, 0.9505f}}};
// The inverse of rgbToXyz to four decimals, so a round trip gives nearly, not exactly, the same
// colour.
constexpr Matrix3f xyzToRgb{
    {{3.2406f, -0.9689f, 0.0557f}, {-1.5372f, 1.8758f, -0.2040f}, {-0.4986f, 0.0415f, 1.0570f}}};
constexpr Matrix3f xyzToAces{{{1.0498110175f, -0.4959030231f, 0},
                              {0, 1.3733130458f, 0},
                              {-0.0000974845f, 0.0982400361f, 0.9912520182f}}};
constexpr Matrix3f xyzToAp1{{{1.6410233797f, -0.6636628587f, 0.0117218943f},
                             {-0.3248032942f, 1.6153315917f, -0.0082844420f},
                             {-0.2364246952f, 0.0167563477f, 0.9883948585f}}};
// The inverse of xyzToAp1. Its middle column holds the luminance weights that GetLuminance relies
// on; they add up to 1.
constexpr Matrix3f ap1ToXyz{{{0.6624541811f, 0.2722287168f, -0.0055746495f},
                             {0.1340042065f, 0.6740817658f, 0.0040607335f},
                             {0.1561876870f, 0.0536895174f, 1.0103391003f}}};
constexpr Matrix3f xyzToCones{{{0.8951f, -0.7502f, 0.0389f},  //
                               {0.2664f, 1.7135f, -0.0685f},
                               {-0.1614f, 0.0367f, 1.0296f}}};
constexpr Matrix3f conesToXyz{{{0.9869929f, 0.4323053f, -0.0085287f},
                               {-0.1470543f, 0.5183603f, 0.0400428f},
                               {0.1599627f, 0.0492912f, 0.9684867f}}};

template <typename Function>
Vector3f ForEach(const Vector3f& v, Function function) {
    return {function(v.x), function(v.y), function(v.z)};
}

float Decode(float v) {
    // The factors are 1 / 1.055, 0.055 / 1.055 and 1 / 12.92. 0.5 becomes about 0.214. Negative
    // input takes the straight part, so pow never gets a negative base.
    return v > 0.04045f ? std::pow(v * 0.94786733f + 0.052132703f, 2.4f) : v * 0.07739938f;
}
float Encode(float v) {
    return v > 0.0031308f ? 1.055f * std::pow(v, 0.41666666f) - 0.055f : 12.92f * v;
}

// Always a number, for the results end in bytes.
float AtLeast0(float v) {
    // The comparison fails for a NaN, which thus becomes 0. Infinity becomes the largest float,
    // because WithLargest1 would otherwise divide infinity by infinity.
    return v > 0 ? std::min(v, std::numeric_limits<float>::max()) : 0;
}
float Clamp(float v) {
    // AtLeast0 has to come first: std::min would hand a NaN on.
    return std::min(AtLeast0(v), 1.f);
}

Vector3f WithLargest1(const Vector3f& v) {
    // Keeps the ratios: (0.5, 0.25, 0) becomes (1, 0.5, 0). Black has nothing to scale by and
    // stays as it is.
    const float largest = std::max({v.x, v.y, v.z});
    return largest != 0 ? ForEach(v, [&](float component) { return component / largest; }) : v;
}

Vector3f XyzFromChromaticity(float x, float y) {
    // XYZ at luminance Y = 1. The white x = 0.3127, y = 0.3290 gives about (0.950, 1, 1.089). The
    // result is finite only for a y other than 0.
    return {x / y, 1, (1 - x - y) / y};
}

}  // namespace

Color Color::InvertInLinearLight() const {
    const auto invert = [](uint8_t byte) {
        // Adding 0.5 rounds to the nearest byte. 128 is only about 0.216 of full light, so it
        // becomes 229 and not 127.
        return uint8_t(255 * Encode(1 - SrgbToLinearTable()[byte]) + 0.5f);
    };
    return {invert(red), invert(green), invert(blue), alpha};
}

Vector3f Color::RgbToHsl(const Vector3f& rgb) {
    const auto [r, g, b] = rgb;
    const float max = std::max({r, g, b}), min = std::min({r, g, b}), chroma = max - min;
    const float lightness = (max + min) / 2;
    // Greys have no hue, and both divisions by chroma or lightness below would fail for black.
    if (chroma == 0)
        return {0, 0, lightness};
    // Adding 360 before fmod keeps the reds that lean to blue positive: (1, 0, 0.5) gives -30 +
    // 360 = 330.
    const float hue = max == r   ? std::fmod((g - b) * 60 / chroma + 360, 360.f)
                      : max == g ? (b - r) * 60 / chroma + 120
                                 : (r - g) * 60 / chroma + 240;
    // Chroma relative to the largest one possible at this lightness. (1, 0.5, 0.5) has chroma 0.5
    // and lightness 0.75, so its saturation is 0.5 / 0.5 = 1.
    return {hue, lightness > 0.5f ? chroma / (2 - 2 * lightness) : chroma * (0.5f / lightness),
            lightness};
}

Vector3f Color::HslToRgb(const Vector3f& hsl) {
    const auto [hue, s, l] = hsl;
    // q is the largest component and p the smallest; their mean is the lightness. Hue 330,
    // saturation 1 and lightness 0.5 give q = 1, p = 0 and the colour (1, 0, 0.5).
    const float q = l >= 0.5f ? l + s - l * s : (1 + s) * l;
    const float p = 2 * l - q;
    const auto channel = [&](float t) {
        // One turn of correction is enough for hues from 0 to 360, where t lies between -1/3 and
        // 4/3.
        t = t < 0 ? t + 1 : t > 1 ? t - 1 : t;
        return t < 1 / 6.f   ? p + (q - p) * 6 * t
               : t < 1 / 2.f ? q
               : t < 2 / 3.f ? p + (q - p) * 6 * (2 / 3.f - t)
                             : p;
    };
    const float turn = hue / 360;
    return {channel(turn + 1 / 3.f), channel(turn), channel(turn - 1 / 3.f)};
}

const std::array<float, 256>& Color::SrgbToLinearTable() {
    // A local static is initialised once, even when several threads come here first.
    static const std::array<float, 256> table = [] {
        std::array<float, 256> result;
        for (int byte = 0; byte < 256; ++byte)
            result[byte] = Decode(byte * 0.003921569f);
        return result;
    }();
    return table;
}

Vector3f Color::LinearToSrgb(const Vector3f& rgb) {
    return ForEach(rgb, Encode);
}

Vector3f Color::SrgbToXyz(const Vector3f& rgb) {
    return ForEach(rgb, Decode) * rgbToXyz;
}

Vector3f Color::XyzToSrgb(const Vector3f& xyz) {
    // Each component is cut on its own, so a colour outside sRGB may change its hue.
    return LinearToSrgb(ForEach(xyz * xyzToRgb, Clamp));
}

Vector3f Color::XyzToSrgbNormalized(const Vector3f& xyz) {
    return LinearToSrgb(WithLargest1(ForEach(xyz * xyzToRgb, AtLeast0)));
}

Vector3f Color::LabToXyz(const Vector3f& lab) {
    // Lightness 100 gives fy = 1 and, with a = b = 0, the white (0.95047, 1, 1.08883). The cube
    // and the straight line meet at t = 6/29, which is lightness 8.
    const float fy = (lab.x + 16) / 116;
    const auto decode = [](float t) {
        constexpr float limit = 6 / 29.f;
        return t > limit ? t * t * t : 3 * limit * limit * (t - 4 / 29.f);
    };
    return {0.95047f * decode(fy + lab.y / 500), decode(fy), 1.08883f * decode(fy - lab.z / 200)};
}

// The cubic splines of Kim et al.
Vector3f Color::ChromaticityFromTemperature(float kelvin) {
    // A NaN ends as 25000, because std::min keeps its first argument when the comparison fails.
    const double t = std::max(1667., std::min(25000., double(kelvin)));
    // Cubic polynomials, x in 1 / t and then y in x, so x must come first. 6500 kelvin gives about
    // (0.3135, 0.3237).
    const double x = t < 4000 ? ((-0.2661239e9 / t - 0.2343589e6) / t + 0.8776956e3) / t + 0.179910
                              : ((-3.0258469e9 / t + 2.1070379e6) / t + 0.2226347e3) / t + 0.240390;
    const double y = t < 2222   ? ((-1.1063814 * x - 1.34811020) * x + 2.18555832) * x - 0.20219683
                     : t < 4000 ? ((-0.9549476 * x - 1.37418593) * x + 2.09137015) * x - 0.16748867
                                : ((3.0817580 * x - 5.87338670) * x + 3.75112997) * x - 0.37001483;
    return {float(x), float(y), 1};
}

// Robertson's method: between which two lines of equal temperature does the colour lie?
std::optional<float> Color::TemperatureFromXyz(const Vector3f& xyz) {
    struct Line {
        double reciprocal;  // 1 / megakelvin
        double u, v;        // in the CIE 1960 diagram
        double slope;
    };
    // Ordered from hot to cold; the search compares neighbours and depends on it.
    static constexpr Line lines[] = {
        {0, 0.18006, 0.26352, -0.24341},   {10, 0.18066, 0.26589, -0.25479},
        {20, 0.18133, 0.26846, -0.26876},  {30, 0.18208, 0.27119, -0.28539},
        {40, 0.18293, 0.27407, -0.30470},  {50, 0.18388, 0.27709, -0.32675},
        {60, 0.18494, 0.28021, -0.35156},  {70, 0.18611, 0.28342, -0.37915},
        {80, 0.18740, 0.28668, -0.40955},  {90, 0.18880, 0.28997, -0.44278},
        {100, 0.19032, 0.29326, -0.47888}, {125, 0.19462, 0.30141, -0.58204},
        {150, 0.19962, 0.30921, -0.70471}, {175, 0.20525, 0.31647, -0.84901},
        {200, 0.21142, 0.32312, -1.0182},  {225, 0.21807, 0.32909, -1.2168},
        {250, 0.22511, 0.33439, -1.4512},  {275, 0.23247, 0.33904, -1.7298},
        {300, 0.24010, 0.34308, -2.0637},  {325, 0.24792, 0.34655, -2.4681},  // not 0.24702
        {350, 0.25591, 0.34951, -2.9641},  {375, 0.26400, 0.35200, -3.5814},
        {400, 0.27218, 0.35407, -4.3633},  {425, 0.28039, 0.35577, -5.3762},
        {450, 0.28863, 0.35714, -6.7262},  {475, 0.29685, 0.35823, -8.5955},
        {500, 0.30505, 0.35907, -11.324},  {525, 0.31320, 0.35968, -15.628},
        {550, 0.32129, 0.36011, -23.325},  {575, 0.32931, 0.36038, -40.770},
        {600, 0.33724, 0.36051, -116.45}};

    if (xyz.x < 1e-20f && xyz.y < 1e-20f && xyz.z < 1e-20f)
        return {};
    const double sum = xyz.x + 15. * xyz.y + 3. * xyz.z;
    const double u = 4. * xyz.x / sum, v = 6. * xyz.y / sum;
    // The signed distance from the line, measured along v. It changes sign between the two lines
    // that enclose the colour. NaN components never show a change and end without a result.
    const auto getOffset = [&](const Line& line) { return v - line.v - line.slope * (u - line.u); };
    for (size_t i = 1; i < std::size(lines); ++i) {
        const Line &before = lines[i - 1], &after = lines[i];
        const double a = getOffset(before), b = getOffset(after);
        if ((a < 0) == (b < 0))
            continue;
        // Dividing by the length of (1, slope) turns the distance along v into the perpendicular
        // one.
        const double fromBefore = a / std::hypot(1, before.slope);
        const double fromAfter = b / std::hypot(1, after.slope);
        const double p = fromBefore / (fromBefore - fromAfter);
        return float(1e6 / ((1 - p) * before.reciprocal + p * after.reciprocal));
    }
    return {};
}

Vector3f Color::RgbFromChromaticity(float x, float y) {
    // Written with a negation so that a NaN is turned away too.
    if (!(y > 0))
        return {};
    return WithLargest1(ForEach(XyzFromChromaticity(x, y) * xyzToRgb, Clamp));
}

Matrix3f Color::ChromaticAdaptation(const Vector3f& sourceWhite, const Vector3f& targetWhite) {
    const Vector3f source = sourceWhite * xyzToCones, target = targetWhite * xyzToCones;
    const Matrix3f scale{
        {{target.x / source.x, 0, 0}, {0, target.y / source.y, 0}, {0, 0, target.z / source.z}}};
    // Reads from left to right: to cone responses, scaled there by target over source, and back.
    // Equal whites give nearly the identity. No cone response of the source white may be 0.
    return xyzToCones * scale * conesToXyz;
}

Color::RgbMatrices Color::MatrixFromPrimaries(const Vector3f& red, const Vector3f& green,
                                              const Vector3f& blue, const Vector3f& white) {
    const auto toXyz = [](const Vector3f& primary, float scale) {
        return XyzFromChromaticity(primary.x, primary.y) * scale;
    };
    const auto fromRows = [](const Vector3f& r, const Vector3f& g, const Vector3f& b) {
        return Matrix3f{{{r.x, r.y, r.z}, {g.x, g.y, g.z}, {b.x, b.y, b.z}}};
    };
    Matrix3f inverse = fromRows(toXyz(red, 1), toXyz(green, 1), toXyz(blue, 1));
    inverse.Invert();
    // How much of each primary it takes to add up to the white. With the rows scaled by it, toXyz
    // takes (1, 1, 1) to that white.
    const Vector3f scale = white * inverse;
    RgbMatrices result;
    result.toXyz = fromRows(toXyz(red, scale.x), toXyz(green, scale.y), toXyz(blue, scale.z));
    result.fromXyz = result.toXyz;
    result.fromXyz.Invert();
    return result;
}

Vector3f AcesColor::FromChromaticity(float x, float y) {
    const Vector3f aces = XyzFromChromaticity(x, y) * xyzToAces;
    // The division by y has already happened, so its outcome is tested here and dropped if
    // useless.
    return y > 0 && aces.IsFinite() ? WithLargest1(aces) : Vector3f();
}

Vector3f AcesColor::XyzToClampedAp0(const Vector3f& xyz) {
    return ForEach(xyz * xyzToAces, AtLeast0);
}

Vector3f AcesColor::XyzToAp1(const Vector3f& xyz) {
    return xyz * xyzToAp1;
}

Vector3f AcesColor::XyzToClampedAp1(const Vector3f& xyz) {
    return ForEach(XyzToAp1(xyz), AtLeast0);
}

Vector3f AcesColor::Ap1ToXyz(const Vector3f& ap1) {
    return ap1 * ap1ToXyz;
}

float AcesColor::GetLuminance(const Vector3f& ap1) {
    return Ap1ToXyz(ap1).y;
}

Vector3f AcesColor::Saturate(const Vector3f& ap1) {
    // Mixes in 4 % of a grey of equal luminance. (1, 0, 0) has luminance 0.272 and becomes about
    // (0.971, 0.011, 0.011), whose luminance is again 0.272.
    const float grey = 0.04f * GetLuminance(ap1);
    return 0.96f * ap1 + Vector3f{grey, grey, grey};
}

Vector3f AcesColor::XyzToSaturatedAp1(const Vector3f& xyz) {
    // Clamping first keeps negative components out of the luminance from which the grey is made.
    return Saturate(XyzToClampedAp1(xyz));
}

}  // namespace Core::Types
