#pragma once

#include <vector>

// The picture of the pointer that the test's display shows now. Programs that use it add
// PointerShape.cpp to their sources and link X11::Xfixes.
std::vector<unsigned long> GetPointerShape();
