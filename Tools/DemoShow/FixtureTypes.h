#pragma once

#include <memory>

#include "DemoShow/Building.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Lighting/LightingFixture.h"

// The makes of the show, all invented. Each call gives one more, with one mode and no patch.
// docs/demo.md lists their channels.
namespace DemoShow {

// A wheel's channel has so many levels for each slot.
constexpr uint8_t levelsPerSlot = 10;
// Below it a channel of rotation indexes; from it on it spins.
constexpr uint8_t firstSpinLevel = 128;

std::unique_ptr<LightingFixture> MakeSpot(Project& project);
std::unique_ptr<LightingFixture> MakeWash(Project& project);
std::unique_ptr<LightingFixture> MakeProfile(Project& project, const String& gel, Color gelColor);
std::unique_ptr<LightingFixture> MakeBar(Project& project);
std::unique_ptr<LightingFixture> MakeBlinder(Project& project);
std::unique_ptr<LightingFixture> MakeStrobe(Project& project);
std::unique_ptr<LightingFixture> MakeLaser(Project& project);
std::unique_ptr<EffectFixture> MakeFlame(Project& project);
std::unique_ptr<EffectFixture> MakeFountain(Project& project);
std::unique_ptr<MotionFixture> MakeHoist(Project& project);

}  // namespace DemoShow
