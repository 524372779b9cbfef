/*
 * Gathers DMX levels by channel name in one buffer, then sends them and reads them back as
 * snapshot records. The setters turn a fixture and a channel name into an offset from its patch
 * address, and end in `SetByte`. `Aim` lets the lamp write to the same buffer. `Go` comes last: it
 * applies the buffer, moves the rig with `Arrive` and copies the resulting levels.
 */
#include "DemoShow/Desk.h"

#include <algorithm>
#include <cmath>

#include "Core/Assert.h"
#include "Model/Base/Fixtures/FixtureController.h"

namespace DemoShow {

namespace {

// Clamping comes first, so that no value can wrap in the cast; 0.5 gives 127.5 and rounds to 128.
uint8_t ToLevel(float value) {
    return uint8_t(std::lround(std::clamp(value, 0.f, 1.f) * 255));
}

std::optional<size_t> FindChannel(const Fixture& fixture, const String& name, size_t cell) {
    const auto& channels = fixture.Controllers[0]->GetActiveMode()->Parameters;
    for (size_t i = 0; i < channels.size(); ++i) {
        // `cell` counts down on matching names only: with `cell` 1, the first match makes it 0 and
        // the second returns.
        if (channels[i].Name == name && cell-- == 0)
            return i;
    }
    return {};
}

Snapshot::DmxLevelsRecord Record(UniversePatchable& device) {
    Snapshot::DmxLevelsRecord record{device.GetFixtureIdentifier(), device.GetModeIdentifier(), {}};
    const UniversePatchProperty& patch = device.GetPatchProperty();
    for (uint16_t i = 0; i < device.GetChannelCount(); ++i)
        record.Levels.Append(patch->GetEffectiveLevels()[patch.Channel + i]);
    return record;
}

}  // namespace

Desk::Desk(Project& project) : project(project) {
    // Every channel is marked in the mask, so one that nobody sets goes out as 0 and keeps nothing
    // from an earlier desk.
    for (DmxUniverse* universe : project.DmxUniverses)
        buffer.Universes.push_back({universe, {}, ~std::bitset<DmxUniverse::channelCount>()});
}

void Desk::SetByte(const UniversePatchProperty& patch, size_t offset, uint8_t level) {
    buffer.SetLevel(*patch.Get(), uint16_t(patch.Channel + offset), level);
}

void Desk::SetLevel(const Fixture& fixture, const String& channel, uint8_t level, size_t cell) {
    const std::optional<size_t> index = FindChannel(fixture, channel, cell);
    CORE_ASSERT("Tools/DemoShow/Desk", index.has_value());
    SetByte(fixture.Controllers[0]->Patch, *index, level);
}

void Desk::Set(const Fixture& fixture, const String& channel, float value, size_t cell) {
    SetLevel(fixture, channel, ToLevel(value), cell);
}

void Desk::SetColor(const Fixture& lamp, const Vector3f& rgb, size_t cell) {
    // Flags take light away, so each gets the complement: red 1, green 0.45, blue 0.03 become cyan
    // 0, magenta 0.55, yellow 0.97.
    if (FindChannel(lamp, U"Cyan", cell)) {
        Set(lamp, U"Cyan", 1 - rgb.x, cell);
        Set(lamp, U"Magenta", 1 - rgb.y, cell);
        Set(lamp, U"Yellow", 1 - rgb.z, cell);
    } else {
        Set(lamp, U"Red", rgb.x, cell);
        Set(lamp, U"Green", rgb.y, cell);
        Set(lamp, U"Blue", rgb.z, cell);
    }
}

void Desk::SetPixel(const TextureGenerator& screen, int column, int row, const Vector3f& rgb) {
    // Pixels lie row by row with three bytes each; on 10 columns, row 2, column 3 starts at 3 * 23
    // = 69.
    size_t offset = 3 * size_t(row * screen.Columns + column);
    for (const float value : {rgb.x, rgb.y, rgb.z})
        SetByte(screen.Patch, offset++, ToLevel(value));
}

void Desk::Aim(LightingFixture& lamp, const Vector3f& target) {
    lamp.AimAt(target, &buffer, false);
}

std::vector<Snapshot::DmxLevelsRecord> Desk::Go() {
    buffer.ApplyToUniverses();
    Arrive(project);
    std::vector<Snapshot::DmxLevelsRecord> records;
    for (Object* object : project.Objects) {
        if (object->Kind == ObjectKind::Fixture)
            records.push_back(Record(*static_cast<Fixture*>(object)->Controllers[0]));
    }
    for (TextureGenerator* generator : project.TextureGenerators)
        records.push_back(Record(*generator));
    return records;
}

// The hoist comes before the lamps that it carries.
void Arrive(Project& project) {
    for (Object* object : project.Objects) {
        if (object->Kind == ObjectKind::Fixture)
            static_cast<Fixture*>(object)->GetMechanicalState().Advance(
                0, Model::RealTime::snapToTarget);
        if (object->GetType() == NodeType::MotionFixture)
            static_cast<MotionFixture*>(object)->UpdateMotionTransformation();
    }
}

}  // namespace DemoShow
