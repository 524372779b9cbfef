#pragma once

#include <cstdint>

// What the user sees at this place of the screen, as 0xRRGGBB.
uint32_t GetScreenColor(int x, int y);
