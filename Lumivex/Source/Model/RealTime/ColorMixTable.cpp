/*
 * Works out beforehand which channel levels of an emitter mix a colour, so that a lookup is only a
 * blend of stored points. The points lie on three faces of a cube in AP0, where the largest
 * component is 1, which covers every colour apart from its brightness. The constructor fills them
 * in parallel with MixSearch. Lookup scales a colour onto its face and blends the four points
 * around it, and MaxLuminance uses that to weigh the luminances of the channels.
 */
#include "Model/RealTime/ColorMixTable.h"

#include <algorithm>

#include "Core/Concurrency/WorkerThread.h"
#include "Core/Types/Color.h"
#include "Model/RealTime/Components.h"

namespace Model::RealTime {

using Core::Types::AcesColor;
using Core::Types::Composite::Vector3f;
using Levels = ColorMixTable::Levels;

namespace {

constexpr int channelCount = EmitterColorimetry::ChannelCount;

// Starts with all channels at full, and keeps dimming the one that brings the mix nearest to the
// target. When none helps, the step is halved.
class MixSearch {
public:
    MixSearch(const EmitterColorimetry& calibration, uint16_t mask, float tolerance)
        : tolerance(tolerance) {
        for (int channel = 0; channel < channelCount; ++channel) {
            if (!calibration.HasChannel(channel))
                continue;
            colors[channel] =
                AcesColor::XyzToClampedAp0(calibration.ChannelColors[channel].ToXyz());
            // The lower limit keeps a black channel from dividing by zero.
            const float strength = std::max(GetLargestComponent(colors[channel]), 0.0001f);
            // At this level the largest component of the channel is half the tolerance: a
            // tolerance of 0.01 and a strength of 0.5 give 0.01.
            lowestLevels[channel] = tolerance / 2 / strength;
            // The former value is the upper limit, so the step can only shrink and the strongest
            // channel decides: a strength of 1 leaves 0.1, and 4 gives 0.05.
            firstStep = std::clamp(0.2f / strength, 0.001f, firstStep);
            // A channel outside the mask starts at 0 and stays there, as the search passes over
            // dark channels.
            fullLevels[channel] = mask >> channel & 1;
        }
    }

    // True when the levels mix the colour within the tolerance.
    bool Solve(const Vector3f& color, Levels& levels) const {
        // Measured lamps need some hundreds. The limit is for absurd luminances in a file.
        constexpr int maxRounds = 20000;
        const Vector3f target = color.Normalized();
        levels = fullLevels;
        bool solved = false;
        float step = firstStep;
        // Halving also uses up a round. From 0.1, ten halvings bring the step below its limit and
        // end the search.
        for (int round = 0; round < maxRounds && step > 0.0001f && !solved; ++round) {
            const Candidate best = FindChannelToDim(target, levels, step);
            if (best.channel < 0) {
                step /= 2;
                continue;
            }
            float& level = levels[best.channel];
            // Dimming by a share never reaches zero, so a channel that is weak enough is switched
            // off.
            level = level >= lowestLevels[best.channel] ? (1 - step) * level : 0;
            solved = best.error < tolerance * tolerance;
        }
        // Only the ratio of the levels makes the colour, so the highest is raised to 1 to get the
        // most light.
        const float highest = std::ranges::max(levels);
        for (float& level : levels)
            level = highest > 0 ? level / highest : 0;
        return solved;
    }

private:
    struct Candidate {
        int channel;
        float error;
    };

    // The squared distance between the two directions, which leaves brightness out. Solve
    // therefore compares it with the square of the tolerance.
    static float GetError(const Vector3f& target, const Vector3f& mix) {
        const Vector3f difference = target - mix.Normalized();
        return difference.Dot(difference);
    }

    Candidate FindChannelToDim(const Vector3f& target, const Levels& levels, float step) const {
        Vector3f mix;
        for (int channel = 0; channel < channelCount; ++channel) {
            if (levels[channel] > 0)
                mix += colors[channel] * levels[channel];
        }
        // The present mix is the one to beat. If no channel improves on it, -1 tells Solve to
        // halve the step.
        Candidate best{-1, GetError(target, mix)};
        for (int channel = 0; channel < channelCount; ++channel) {
            if (levels[channel] <= 0)
                continue;
            const Vector3f taken = colors[channel] * (step * levels[channel]);
            const float error = GetError(target, mix - taken);
            // Where a shorter step does better, this one has gone past the best level.
            if (error < best.error && GetError(target, mix - taken * 0.95f) >= error)
                best = {channel, error};
        }
        return best;
    }

    const float tolerance;
    std::array<Vector3f, channelCount> colors;
    Levels fullLevels{};
    Levels lowestLevels{};  // below these a channel is switched off
    float firstStep = 0.1f;
};

}  // namespace

ColorMixTable::ColorMixTable(const EmitterColorimetry& calibration, uint16_t mask, float tolerance)
    : points(3 * size * size) {
    for (int channel = 0; channel < channelCount; ++channel) {
        if (calibration.HasChannel(channel) && (mask >> channel & 1))
            luminances[channel] = calibration.ChannelColors[channel].Y;
        fullLuminance += luminances[channel];
    }
    const MixSearch search(calibration, mask, tolerance);
    // A line is one row of one face: line size + 2 is row 2 of face 1. Each writes only its own
    // points and the search is not changed, so no lock is needed.
    Core::Concurrency::ParallelFor(3 * size, [&](uint32_t line) {
        const float v = float(line % size) / (size - 1);
        for (uint32_t column = 0; column < size; ++column) {
            const float u = float(column) / (size - 1);
            // Lookup must take u and v from the components in this same order.
            const Vector3f colorOnFace[] = {{1, u, v}, {u, 1, v}, {u, v, 1}};
            Point& point = points[line * size + column];
            point.solved = search.Solve(colorOnFace[line / size], point.levels);
        }
    });
}

bool ColorMixTable::Lookup(const Core::Types::XyyColor& color, Levels& levels) const {
    levels = {};
    const Vector3f ap0 = AcesColor::XyzToClampedAp0(color.ToXyz());
    const float largest = GetLargestComponent(ap0);
    if (largest <= 0 || !ap0.IsFinite())
        return false;
    // The component that is largest becomes 1 on its face. On a tie the earlier face is taken,
    // which has the same colour on the shared edge.
    const uint32_t face = ap0.x == largest ? 0 : ap0.y == largest ? 1 : 2;
    // The colour (0.5, 1, 0.25) lies on face 1 with u at 0.5 and v at 0.25, both then scaled to
    // the grid.
    const float u = (face == 0 ? ap0.y : ap0.x) / largest * (size - 1);
    const float v = (face == 2 ? ap0.y : ap0.z) / largest * (size - 1);
    // Stopping one short of the last point leaves a neighbour to the right and below. At the very
    // edge the share of that neighbour is 1.
    const uint32_t column = std::min(uint32_t(u), size - 2), row = std::min(uint32_t(v), size - 2);
    const float right = u - column, down = v - row;

    const Point* const upper = &points[(face * size + row) * size + column];
    const Point* const lower = upper + size;
    for (int channel = 0; channel < channelCount; ++channel) {
        const auto across = [&](const Point* pair) {
            return (1 - right) * pair[0].levels[channel] + right * pair[1].levels[channel];
        };
        // Where the corners peak in different channels, the highest blended level can be below 1.
        levels[channel] = (1 - down) * across(upper) + down * across(lower);
    }
    // One unsolved corner is enough for false, but the levels are filled in all the same.
    return upper[0].solved && upper[1].solved && lower[0].solved && lower[1].solved;
}

float ColorMixTable::MaxLuminance(const Core::Types::XyColor& chromaticity) const {
    if (!(fullLuminance > 0))
        return 0;
    Levels levels;
    // The luminance of 1 is arbitrary, since Lookup divides brightness out. Its result is not
    // needed: unsolved points still give levels, and a colour that it refuses leaves them at zero.
    Lookup({chromaticity, 1}, levels);
    float luminance = 0;
    for (int channel = 0; channel < channelCount; ++channel)
        luminance += levels[channel] * luminances[channel];
    // A share of the light with all the channels of the mask at full, not an absolute luminance.
    return luminance / fullLuminance;
}

}  // namespace Model::RealTime
