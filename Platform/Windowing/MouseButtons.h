#pragma once

namespace Platform::Windowing {

// At this moment, whatever messages still wait to be handled.
bool IsMouseButtonDown();

}  // namespace Platform::Windowing
