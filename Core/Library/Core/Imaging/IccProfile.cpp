/*
 * Builds two ICC display profiles as byte arrays, each on the first call for it. MakeDisplayTags
 * derives the tags that both have from the primaries and a tone curve, GetSrgb appends two more,
 * and MakeProfile joins header, directory and contents. All of them append to Bytes, whose Put
 * methods return the object for chaining.
 */
#include "Core/Imaging/IccProfile.h"

#include <algorithm>
#include <cmath>
#include <string_view>
#include <utility>
#include <vector>

#include "Core/Types/Color.h"

namespace Core::Imaging::IccProfile {

using Types::Color;
using Types::Composite::Vector3f;

namespace {

// All numbers in a profile are big-endian.
class Bytes : public std::vector<uint8_t> {
public:
    Bytes& Put16(uint32_t value) { return Put(value, 2); }
    Bytes& Put32(uint32_t value) { return Put(value, 4); }
    // Signed, with 16 bits after the binary point: 1 becomes 0x00010000 and 0.9642 becomes
    // 0x0000F6D6. Negative values are stored in two's complement.
    Bytes& PutFixed(double value) { return Put32(uint32_t(int32_t(std::lround(value * 65536)))); }
    Bytes& PutVector(const Vector3f& v) { return PutFixed(v.x).PutFixed(v.y).PutFixed(v.z); }
    Bytes& PutText(std::string_view text) {
        insert(end(), text.begin(), text.end());
        return *this;
    }

private:
    Bytes& Put(uint32_t value, int size) {
        for (int i = size; i-- > 0;)
            push_back(uint8_t(value >> 8 * i));
        return *this;
    }
};

constexpr Vector3f connectionWhite{0.9642f, 1, 0.8249f};  // D50
constexpr Vector3f displayWhite{0.95047f, 1, 1.08883f};   // D65

Bytes MakeTag(std::string_view type) {
    return Bytes().PutText(type).Put32(0);
}
Bytes MakeText(std::string_view text) {
    Bytes tag = MakeTag("mluc").Put32(1).Put32(12).PutText("enUS").Put32(uint32_t(text.size()) * 2);
    // Where the characters start: 8 bytes of type and zeros, 4 each for the record count and size,
    // and one record of 12. Each character becomes one UTF-16 unit, so the text must be ASCII.
    tag.Put32(28);
    for (const char character : text)
        tag.Put16(character);
    return tag;
}
Bytes MakeXyz(const Vector3f& xyz) {
    return MakeTag("XYZ ").PutVector(xyz);
}

struct Chromaticities {
    Vector3f red, green, blue;  // x, y, 1
};
using Tags = std::vector<std::pair<std::string_view, Bytes>>;

// Tags that every display has, in the order of the sRGB profile.
Tags MakeDisplayTags(std::string_view description, const Chromaticities& primaries,
                     const Bytes& curve) {
    const auto adaptation = Color::ChromaticAdaptation(displayWhite, connectionWhite);
    // Vectors are rows here, so the right factor acts last and takes the result from D65 to D50.
    // For the same reason row i of the product is the XYZ of primary i.
    const auto toXyz =
        Color::MatrixFromPrimaries(primaries.red, primaries.green, primaries.blue, displayWhite)
            .toXyz *
        adaptation;
    Bytes chad = MakeTag("sf32");
    for (int row = 0; row < 3; ++row)  // for columns, where ours is for rows
        for (int column = 0; column < 3; ++column)
            chad.PutFixed(adaptation.m[column][row]);
    const auto getPrimary = [&](int i) {
        return MakeXyz({toXyz.m[i][0], toXyz.m[i][1], toXyz.m[i][2]});
    };
    // As the three curves are neighbours, MakeProfile stores them once; the PQ table alone takes
    // 8204 bytes.
    return {{"desc", MakeText(description)},
            {"cprt", MakeText("No copyright, use freely")},
            {"wtpt", MakeXyz(connectionWhite)},
            {"chad", chad},
            {"rXYZ", getPrimary(0)},
            {"bXYZ", getPrimary(2)},
            {"gXYZ", getPrimary(1)},
            {"rTRC", curve},
            {"gTRC", curve},
            {"bTRC", curve}};
}

Bytes MakeProfile(const Tags& tags) {
    constexpr uint32_t headerSize = 128;
    Bytes directory = Bytes().Put32(uint32_t(tags.size()));
    Bytes content;
    const uint32_t contentOffset = headerSize + 4 + 12 * uint32_t(tags.size());
    const Bytes* previous = nullptr;
    uint32_t offset = 0;
    for (const auto& [name, tag] : tags) {
        if (!previous || *previous != tag) {  // equal neighbours share their content
            offset = contentOffset + uint32_t(content.size());
            content.insert(content.end(), tag.begin(), tag.end());
            // Contents start at multiples of four, but the directory gives the length without
            // padding: a text of seven characters has 42 bytes, then two zeros.
            content.resize((content.size() + 3) / 4 * 4);
        }
        directory.PutText(name).Put32(offset).Put32(uint32_t(tag.size()));
        previous = &tag;
    }

    Bytes profile;
    profile.Put32(contentOffset + uint32_t(content.size())).Put32(0).Put32(0x04300000);
    profile.PutText("mntrRGB XYZ ");
    for (const int part : {2024, 1, 1, 0, 0, 0})  // a date is required
        profile.Put16(part);
    // The fields up to here fill 40 bytes; zeros up to 68 bring the white to its place in the
    // header, and more complete the 128.
    profile.PutText("acsp").resize(68);  // no platform, maker or flags; perceptual
    profile.PutVector(connectionWhite).resize(headerSize);
    profile.insert(profile.end(), directory.begin(), directory.end());
    profile.insert(profile.end(), content.begin(), content.end());
    return profile;
}

// SMPTE ST 2084, from the signal to light, both 0..1.
double DecodePq(double signal) {
    constexpr double m1 = 2610 / 16384., m2 = 2523 / 4096. * 128;
    constexpr double c1 = 3424 / 4096., c2 = 2413 / 4096. * 32, c3 = 2392 / 4096. * 32;
    const double power = std::pow(signal, 1 / m2);
    // A signal of 0 would leave a negative base, for which pow gives NaN with this exponent; the
    // maximum makes it 0.
    return std::pow(std::max(power - c1, 0.) / (c2 - c3 * power), 1 / m1);
}

}  // namespace

std::span<const uint8_t> GetSrgb() {
    static const Bytes profile = [] {
        constexpr Chromaticities primaries{{0.64f, 0.33f, 1}, {0.30f, 0.60f, 1}, {0.15f, 0.06f, 1}};
        // Function type 3 is (a * x + b)^g from d on and c * x below, with the parameters in the
        // order g, a, b, c, d.
        Bytes curve = MakeTag("para").Put16(3).Put16(0);
        for (const double parameter : {2.4, 0.94786, 0.05214, 0.07739, 0.04045})
            curve.PutFixed(parameter);
        Tags tags = MakeDisplayTags("sRGB", primaries, curve);
        constexpr int channels = 3, bt709 = 1;
        Bytes chrm = MakeTag("chrm").Put16(channels).Put16(bt709);
        for (const Vector3f& primary : {primaries.red, primaries.green, primaries.blue})
            chrm.PutFixed(primary.x).PutFixed(primary.y);
        tags.push_back({"chrm", chrm});
        tags.push_back({"dmnd", MakeText("Lumivex")});
        return MakeProfile(tags);
    }();
    return profile;
}

std::span<const uint8_t> GetPq() {
    static const Bytes profile = [] {
        constexpr uint32_t points = 4096;
        Bytes curve = MakeTag("curv").Put32(points);
        // Dividing by 4095 gives the last point the signal 1 and so 65535; the 0.5 rounds to the
        // nearest number.
        for (uint32_t i = 0; i < points; ++i)
            curve.Put16(uint32_t(DecodePq(i / (points - 1.)) * 65535 + 0.5));
        return MakeProfile(MakeDisplayTags(
            "BT.2020 PQ", {{0.708f, 0.292f, 1}, {0.170f, 0.797f, 1}, {0.131f, 0.046f, 1}}, curve));
    }();
    return profile;
}

}  // namespace Core::Imaging::IccProfile
