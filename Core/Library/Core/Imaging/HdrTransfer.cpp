/*
 * Encodes pixels by lookup: a half float has only 65,536 bit patterns, so each curve is computed
 * for all of them on its first use, and Apply then replaces every colour channel by its table
 * entry.
 */
#include "Core/Imaging/HdrTransfer.h"

#include <Imath/half.h>

#include <algorithm>
#include <cmath>
#include <vector>

namespace Core::Imaging::HdrTransfer {

namespace {

using Table = std::vector<uint16_t>;  // by the bits of a half float

uint16_t ToPq(double luminance) {
    const double power = std::pow(std::min(luminance / 10000, 1.0), 0.1593017578125);
    const double signal =
        std::pow((0.8359375 + 18.8515625 * power) / (1 + 18.6875 * power), 78.84375);
    return uint16_t(std::lround(signal * 0xFFFF));
}

// Both branches meet at a twelfth of full light with the signal 0.5. Light above 1000 cd/m² is not
// cut off but gives signals above 1.
uint16_t ToHlg(double luminance) {
    const double light = luminance / 1000;
    const double signal = light > 1.0 / 12
                              ? 0.17883277 * std::log(12 * light - 0.28466892) + 0.5599107
                              : std::sqrt(3 * light);
    return Imath::half(float(signal)).bits();
}

// There are fewer half floats than a small picture has values.
Table MakeTable(uint16_t (*encode)(double luminance)) {
    Table table(0x10000);
    for (size_t bits = 0; bits < table.size(); ++bits) {
        const double value = Imath::half(Imath::half::FromBits, uint16_t(bits));
        // NaN fails the comparison and so becomes 0 like negative values; infinity is cut to the
        // largest finite half float, 65504.
        table[bits] = encode(value > 0 ? std::min(value, HALF_MAX) * referenceWhite : 0);
    }
    return table;
}

void Apply(const Table& table, uint16_t opaque, std::span<uint16_t> pixels) {
    const uint16_t* const encoded = table.data();
    // An incomplete pixel at the end stays as it is.
    for (size_t i = 0; i + 4 <= pixels.size(); i += 4) {
        pixels[i] = encoded[pixels[i]];
        pixels[i + 1] = encoded[pixels[i + 1]];
        pixels[i + 2] = encoded[pixels[i + 2]];
        pixels[i + 3] = opaque;
    }
}

}  // namespace

void EncodePq(std::span<uint16_t> pixels) {
    static const Table table = MakeTable(ToPq);
    Apply(table, 0xFFFF, pixels);
}

void EncodeHlg(std::span<uint16_t> pixels) {
    static const Table table = MakeTable(ToHlg);
    Apply(table, Imath::half(1.0f).bits(), pixels);
}

}  // namespace Core::Imaging::HdrTransfer
