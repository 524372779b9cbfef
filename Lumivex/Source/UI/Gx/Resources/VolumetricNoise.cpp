/*
 * Computes a cube of noise that can be tiled, from simplex noise at four frequencies. Each voxel
 * blends the fractal noise of eight points one unit apart, which makes opposite faces join; the
 * finished cube is then scaled to bytes by its largest deviation from 0. Gradients come from a
 * hash of the lattice corner, not from a random generator, so each call gives the same cube.
 */
#include "UI/Gx/Resources/VolumetricNoise.h"

#include <algorithm>
#include <cmath>

#include "Core/Concurrency/WorkerThread.h"
#include "Core/Types/Composite/Vector3f.h"

namespace UI::Gx {

using Core::Types::Composite::Vector3f;

namespace {

// Towards the middle of one of the twelve edges of a cube.
Vector3f GetGradient(const Vector3f& corner) {
    // Unsigned products wrap, so negative corners can be hashed too. Two bits of the result choose
    // the signs and the others, modulo 3, the axis that stays 0: 4 * 3 = 12 edges.
    uint32_t hash = int32_t(corner.x) * 0x8DA6B343u + int32_t(corner.y) * 0xD8163841u +
                    int32_t(corner.z) * 0xCB1AB31Fu;
    hash = (hash ^ hash >> 15) * 0x2C1B3C6Du >> 16;
    const float a = hash & 1 ? 1 : -1, b = hash & 2 ? 1 : -1;
    const Vector3f gradients[] = {{a, b, 0}, {a, 0, b}, {0, a, b}};
    return gradients[(hash >> 2) % 3];
}

// Perlin 2001
float SimplexNoise(const Vector3f& point) {
    constexpr Vector3f diagonal{1, 1, 1};
    const auto unskew = [&](const Vector3f& v) { return v - diagonal * (v.Dot(diagonal) / 6); };
    const Vector3f skewed = point + diagonal * (point.Dot(diagonal) / 3);
    const Vector3f cell{std::floor(skewed.x), std::floor(skewed.y), std::floor(skewed.z)};
    const Vector3f within = skewed - cell;
    // The simplex is walked along the axes, the one on which the point lies furthest first.
    const int xy = within.x >= within.y, xz = within.x >= within.z, yz = within.y >= within.z;
    // Ranks the axes from 2 for the furthest to 0; >= settles ties, so the ranks always differ.
    // For (0.7, 0.2, 0.5) they are 2, 0, 1, and the walk goes (0,0,0), (1,0,0), (1,0,1), (1,1,1).
    const int ranks[] = {xy + xz, 1 - xy + yz, 2 - xz - yz};
    float sum = 0;
    for (int step = 0; step < 4; ++step) {
        const Vector3f corner =
            cell + Vector3f{float(ranks[0] + step > 2), float(ranks[1] + step > 2),
                            float(ranks[2] + step > 2)};
        const Vector3f offset = point - unskew(corner);
        // A corner's influence ends at a distance of √0.5, no further than the opposite face of
        // its simplex, so the sum does not jump where the walk changes corners.
        if (const float weight = 0.5f - offset.Dot(offset); weight > 0)
            sum += weight * weight * weight * weight * GetGradient(corner).Dot(offset);
    }
    return sum;
}

float FractalNoise(const Vector3f& point) {
    float sum = 0;
    for (const float frequency : {1, 2, 4, 8})
        sum += SimplexNoise(point * frequency) / frequency;
    return sum;
}

// Fades along each axis from the noise one further on to that here, so that the ends meet.
float GetRepeatingNoise(const Vector3f& point) {
    // Along one axis, 0.25 gives 0.25 * noise(0.25) + 0.75 * noise(1.25). Both 0 and 1 give
    // noise(1). The weights add up to 1 only while the point lies between 0 and 1.
    float sum = 0;
    for (int corner = 0; corner < 8; ++corner) {
        const Vector3f shift{float(corner & 1), float(corner >> 1 & 1), float(corner >> 2)};
        const Vector3f weights = point - shift;
        sum += std::abs(weights.x * weights.y * weights.z) * FractalNoise(point + shift);
    }
    return sum;
}

}  // namespace

std::vector<uint8_t> GenerateVolumetricNoise() {
    constexpr uint32_t size = volumetricNoiseSize;
    std::vector<float> noise(size * size * size);
    Core::Concurrency::ParallelFor(size, [&](uint32_t slice) {
        for (uint32_t voxel = 0; voxel < size * size; ++voxel)
            noise[slice * size * size + voxel] = GetRepeatingNoise(
                Vector3f{float(slice), float(voxel / size), float(voxel % size)} / size);
    });
    const auto [lowest, highest] = std::ranges::minmax(noise);
    // One factor for both signs keeps 0 at 127. With extremes of -0.5 and 0.4, the first becomes 0
    // and the second 229.
    const float largest = std::max(-lowest, highest);
    std::vector<uint8_t> voxels(noise.size());
    std::ranges::transform(noise, voxels.begin(),
                           [&](float value) { return uint8_t((value / largest + 1) * 127.5f); });
    return voxels;
}

}  // namespace UI::Gx
