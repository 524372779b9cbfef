#pragma once

#include <cstdint>

#include "Core/Types/String.h"

namespace Core::Types {

// Addresses are in host order: 127.0.0.1 is 0x7F000001.
String FormatIPv4Address(uint32_t address);
// Four numbers below 256 with dots between them. False leaves the address as it was.
bool ParseIPv4Address(const String& text, uint32_t& address);

}  // namespace Core::Types
