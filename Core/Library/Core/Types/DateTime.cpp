/*
 * Reads the system clock into calendar fields, orders such values and writes them as text.
 */
#include "Core/Types/DateTime.h"

#include <ctime>
#include <tuple>

#include "Core/Types/StringFormatter.h"

namespace Core::Types {

DateTime DateTime::GetLocal() {
    timespec now;
    // Seconds and milliseconds come from this one reading, so they belong to the same instant.
    std::timespec_get(&now, TIME_UTC);
    tm local;
    localtime_r(&now.tv_sec, &local);
    const auto narrow = [](long value) { return static_cast<uint16_t>(value); };
    // tm counts years from 1900 and months from 0: 124 and 2 become 2024 and 3. The weekday
    // precedes the day, as in the struct.
    return {narrow(local.tm_year + 1900), narrow(local.tm_mon + 1),       narrow(local.tm_wday),
            narrow(local.tm_mday),        narrow(local.tm_hour),          narrow(local.tm_min),
            narrow(local.tm_sec),         narrow(now.tv_nsec / 1'000'000)};
}

int DateTime::Compare(const DateTime& other) const {
    const auto getOrder = [](const DateTime& at) {
        // Largest unit first, since the first difference decides.
        return std::tie(at.year, at.month, at.day, at.hour, at.minute, at.second, at.milliseconds);
    };
    const auto order = getOrder(*this) <=> getOrder(other);
    return order < 0 ? -1 : order > 0 ? 1 : 0;
}

String DateTime::ToDateString() const {
    return String::FormatWithUnsigned(U"{0}-{1}-{2}", year, 4)
        .AppendUnsigned(month, 2)
        .AppendUnsigned(day, 2)
        .ToString();
}

String DateTime::ToString() const {
    // The date fills the first place; milliseconds are left out, so times that Compare tells apart
    // can read the same.
    return String::FormatWithString(U"{0} {1}:{2}:{3}", ToDateString())
        .AppendUnsigned(hour, 2)
        .AppendUnsigned(minute, 2)
        .AppendUnsigned(second, 2)
        .ToString();
}

}  // namespace Core::Types
