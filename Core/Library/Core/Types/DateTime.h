#pragma once

#include <cstdint>

#include "Core/Types/String.h"

namespace Core::Types {

// A point in time as calendars and clocks show it, in a time zone that the user of it knows.
struct DateTime {
    uint16_t year = 0;
    uint16_t month = 0;      // 1 to 12
    uint16_t dayOfWeek = 0;  // from 0, Sunday
    uint16_t day = 0;
    uint16_t hour = 0;
    uint16_t minute = 0;
    uint16_t second = 0;
    uint16_t milliseconds = 0;

    static DateTime GetLocal();  // now, in the time zone of the machine

    // -1, 0 or 1; the day of the week does not count.
    int Compare(const DateTime& other) const;
    String ToDateString() const;  // 2024-03-07
    String ToString() const;      // 2024-03-07 14:05:09
};

}  // namespace Core::Types
