#pragma once

#include "UI/Gx/Overlays/Billboard.h"

// The lines in the world by which a selected object shows its reach. Each takes the billboard of an
// object of its class.
namespace UI::Gx {

void DrawCameraFrustum(const Billboard& camera);  // as far as its focus
void DrawFocusPlaneGrid(const Billboard& plane);  // stippled where something hides it
void DrawReflectionPlaneGrid(const Billboard& plane);
void DrawSmokeBox(const Billboard& smoke);
void DrawGroupCross(const Billboard& group);
void DrawFixtureOrientation(const Billboard& fixture);

// 1 when the eye is on the upper side of the object, else -1
float GetSideOfEye(const Billboard& billboard);

}  // namespace UI::Gx
