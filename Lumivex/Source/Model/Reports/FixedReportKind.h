#pragma once

#include <cstdint>

#include "Core/Types/String.h"

namespace Model::Base {
class RecordVisitor;
}

namespace Model::Reports {

class Report;

// Before reports had free tables, each was of one of four kinds, with a few switches.
struct FixedReportKind {
    // Null when there is none with that number in streams, or with that name in tagged files.
    static const FixedReportKind* Find(uint32_t number);
    static const FixedReportKind* Find(const Core::Types::String& tag);

    Core::Types::String Tag;
    // Reads the switches and gives the report the tables that they stand for.
    void (*ReadTables)(Base::RecordVisitor& fields, Report& report);
};

}  // namespace Model::Reports
