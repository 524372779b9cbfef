/*
 * Keeps a table of measured intensities and answers for the intensity in a direction and the width
 * of the beam. The constructor hashes the content, checks it and finds the peak of each plane;
 * maxSample stays 0 for numbers that do not make a beam, and Sample and GetFieldAngle test that
 * before they touch the arrays. Reading fails on incomplete records but keeps unusable numbers, so
 * they can be written back unchanged.
 */
#include "Model/Base/Optics/IesData.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "Core/IO/BlockTree.h"
#include "Core/IO/ReadBuffer.h"
#include "Core/IO/WriteBuffer.h"
#include "Core/Types/Hash.h"

namespace Model::Base {

using Core::Types::Ref;

namespace {

// An angle between two measured ones.
struct Bracket {
    uint32_t low, high;
    double fraction;
};

// Walks from `index` and leaves it at the lower end. None outside the measured angles.
inline std::optional<Bracket> FindBracket(const IesData::Values& angles, float angle,
                                          uint32_t& index) {
    // Written as a negation so that NaN, for which both comparisons are false, is turned away too.
    // It also ensures that the walk down stops at index 0 at the latest.
    if (!(angle >= angles[0] && angle <= angles.Last()))
        return std::nullopt;
    // The index must be valid for these angles, so a cursor may not be carried over from data with
    // more of them.
    uint32_t low = index;
    while (angles[low] > angle)
        --low;
    // Moves past equal angles to the last of them, so the next one is truly larger and the
    // division below is never by zero.
    while (low + 1 < angles.GetCount() && angles[low + 1] <= angle)
        ++low;
    index = low;
    // Covers the last angle, which has no upper neighbour. Otherwise, with angles 0, 10 and 20, an
    // angle of 12.5 gives low 1 and fraction 0.25.
    if (angles[low] == angle)
        return Bracket{low, low, 0};
    return Bracket{low, low + 1, (angle - angles[low]) / (angles[low + 1] - angles[low])};
}

bool AreFinite(const IesData::Values& values) {
    return std::ranges::all_of(values, [](float value) { return std::isfinite(value); });
}

}  // namespace

// ContentHash is declared after the fields it is computed from, and members are initialized in
// order of declaration. Moving it up would hash unset values.
IesData::IesData(int32_t photometricType, Values verticalAngles, Values horizontalAngles,
                 Values samples)
    : PhotometricType(photometricType),
      VerticalAngles(std::move(verticalAngles)),
      HorizontalAngles(std::move(horizontalAngles)),
      Samples(std::move(samples)),
      ContentHash(ComputeHash()) {
    if (!IsWellFormed())
        return;
    for (uint32_t plane = 0; plane < HorizontalAngles.GetCount(); ++plane) {
        const float* const first = GetPlane(plane);
        const float peak = *std::max_element(first, first + VerticalAngles.GetCount());
        // A plane with nothing but negative samples counts as dark.
        planePeaks.push_back(std::max(peak, 0.0f));
    }
    // Has to be set before GetFieldAngle is asked, which returns 0 while the data is unusable. A
    // beam without width, such as one whose vertical angles are all 0, is then marked unusable
    // again.
    maxSample = std::ranges::max(planePeaks);
    if (GetFieldAngle(0.1f) == 0)
        maxSample = 0;
}

uint32_t IesData::ComputeHash() const {
    uint32_t hash = Core::Types::Hash::contentSeed;
    Core::Types::Hash::AddBytes(hash, &PhotometricType, sizeof PhotometricType);
    // The order of the arrays is part of the hash and differs from the order in Serialize.
    for (const Values* values : {&HorizontalAngles, &VerticalAngles, &Samples})
        Core::Types::Hash::AddBytes(hash, values->GetData(), values->GetCount() * sizeof(float));
    return hash;
}

bool IesData::IsWellFormed() const {
    // Multiplied in 64 bits, as 65536 by 65536 would wrap to 0 in 32. A product above 0 also means
    // that VerticalAngles[0] exists, and finiteness is tested before the order because NaN cannot
    // be sorted. Surplus samples are allowed.
    const uint64_t needed = uint64_t(HorizontalAngles.GetCount()) * VerticalAngles.GetCount();
    return needed > 0 && Samples.GetCount() >= needed && AreFinite(Samples) &&
           AreFinite(VerticalAngles) && AreFinite(HorizontalAngles) && VerticalAngles[0] >= 0 &&
           std::ranges::is_sorted(VerticalAngles) && std::ranges::is_sorted(HorizontalAngles);
}

const float* IesData::GetPlane(uint32_t index) const {
    // With 19 vertical angles, plane 2 starts at sample 38.
    return Samples.GetData() + size_t(index) * VerticalAngles.GetCount();
}

void IesData::Serialize(Core::IO::StreamWriter& writer) const {
    writer.WriteUInt32(PhotometricType);
    // Deserialize reads the arrays in this same order.
    for (const Values* values : {&VerticalAngles, &HorizontalAngles, &Samples})
        Core::IO::WriteBuffer(writer, *values);
}

Ref<IesData> IesData::Deserialize(Core::IO::StreamingContext& context,
                                  Core::IO::StreamReader& reader) {
    const auto type = reader.ReadValue<int32_t>();
    Values vertical, horizontal, samples;
    if (!Core::IO::ReadBuffer(context, reader, vertical) ||
        !Core::IO::ReadBuffer(context, reader, horizontal) ||
        !Core::IO::ReadBuffer(context, reader, samples)) {
        context.SetError();
        return nullptr;
    }
    return new IesData(type, std::move(vertical), std::move(horizontal), std::move(samples));
}

Ref<IesData> IesData::DeserializeBlockTree(Core::IO::StreamingContext& context,
                                           const Core::IO::BlockTree& element) {
    int32_t type = 0;
    Values vertical, horizontal, samples;
    if (!element.ReadData(context, U"PhotometricType", &type, sizeof type) ||
        !element.ReadArray(U"VerticalAngles", vertical) ||
        !element.ReadArray(U"HorizontalAngles", horizontal) ||
        !element.ReadArray(U"Samples", samples)) {
        context.SetError();
        return nullptr;
    }
    return new IesData(type, std::move(vertical), std::move(horizontal), std::move(samples));
}

float IesData::Sample(float horizontal, float vertical) const {
    Cursor cursor;
    return Sample(horizontal, vertical, cursor);
}

float IesData::Sample(float horizontal, float vertical, Cursor& cursor) const {
    if (!IsUsable())
        return 0;
    const auto h = FindBracket(HorizontalAngles, horizontal, cursor.horizontal);
    const auto v = FindBracket(VerticalAngles, vertical, cursor.vertical);
    if (!h || !v)
        return 0;
    const float *const low = GetPlane(h->low), *const high = GetPlane(h->high);
    // Interpolates between the two planes at the lower and at the upper vertical angle, then
    // between those results. On an exact hit low equals high and the fraction is 0, so the sample
    // comes through unchanged.
    const double inner = low[v->low] * (1 - h->fraction) + high[v->low] * h->fraction;
    const double outer = low[v->high] * (1 - h->fraction) + high[v->high] * h->fraction;
    return static_cast<float>(inner * (1 - v->fraction) + outer * v->fraction);
}

float IesData::GetFieldAngle(float fraction) const {
    if (!IsUsable())
        return 0;
    double sum = 0;
    uint32_t counted = 0;
    for (uint32_t plane = 0; plane < planePeaks.size(); ++plane) {
        // Each plane is measured against its own peak, not against maxSample.
        const float limit = fraction * planePeaks[plane];
        const auto isDim = [limit](float sample) { return sample < limit; };
        const float *const first = GetPlane(plane), *const end = first + VerticalAngles.GetCount();
        // A beam may be dark in its middle.
        const float* const edge = std::find_if(std::find_if_not(first, end, isDim), end, isDim);
        // The plane never falls below the limit, so it tells nothing about the edge. Past this
        // test the index is at least 1, since the search for a dim sample began at a bright one.
        if (edge == end)
            continue;
        const auto index = static_cast<uint32_t>(edge - first);
        // The edge lies midway between the two angles, and their sum is twice that, the full
        // angle. With angles 0, 10, 20, samples 100, 60, 4 and fraction 0.1, the limit is 10 and
        // the sum 10 + 20 = 30.
        sum += double(VerticalAngles[index - 1]) + VerticalAngles[index];
        ++counted;
    }
    return counted > 0 ? static_cast<float>(sum / counted) : 2 * VerticalAngles.Last();
}

}  // namespace Model::Base
