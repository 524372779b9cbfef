/*
 * Holds the key and direction of one sorting step. ReportTable makes it from a bare key for older
 * files, which leaves the direction at its default.
 */
#pragma once

#include <cstdint>

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/RecordedItem.h"

namespace Model::Reports {

// A field that a table is sorted by.
class ReportSortingColumn final : public Base::RecordedItem<ReportSortingColumn> {
public:
    // Report compares ids with this one to pass on a changed direction.
    static constexpr uint32_t directionChanged = 0x530002;

    explicit ReportSortingColumn(Base::Project* project, uint32_t key = 0)
        : RecordedItem(project, Base::NodeType::ReportSortingColumn), Key(this, 0x530001, key) {}

    void VisitRecord(Base::RecordVisitor& record) {
        record.VisitItem(*this);
        record.Visit(Key);
        record.Visit(Direction);
    }

    Base::DocumentProperty<uint32_t> Key;
    Base::DocumentProperty<uint32_t> Direction{this, directionChanged};
};

}  // namespace Model::Reports
