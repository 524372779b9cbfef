#pragma once

#include <vector>

#include "DemoShow/Rig.h"
#include "Model/Base/Dmx/DmxUniverseFeedbackBuffer.h"
#include "Model/Base/Dmx/Snapshot.h"

namespace DemoShow {

// A console of the simplest kind. It collects the levels of one moment, all 0 at first.
class Desk {
public:
    explicit Desk(Project& project);

    // A channel by its name; a bar has one "Red" for each cell. Values are from 0 to 1.
    void Set(const Fixture& fixture, const String& channel, float value, size_t cell = 0);
    void SetLevel(const Fixture& fixture, const String& channel, uint8_t level, size_t cell = 0);
    // As a lamp mixes it: with its LEDs, or with its flags.
    void SetColor(const Fixture& lamp, const Vector3f& rgb, size_t cell = 0);
    void SetPixel(const TextureGenerator& screen, int column, int row, const Vector3f& rgb);
    void Aim(LightingFixture& lamp, const Vector3f& target);

    // Sends the levels, lets the rig arrive, and gives what a snapshot keeps of that.
    std::vector<Snapshot::DmxLevelsRecord> Go();

private:
    void SetByte(const UniversePatchProperty& patch, size_t offset, uint8_t level);

    Project& project;
    DmxUniverseFeedbackBuffer buffer;
};

// Puts all fixtures where their levels want them, without a clock.
void Arrive(Project& project);

}  // namespace DemoShow
