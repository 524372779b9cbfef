/*
 * Holds the key and title of one shown field. ReportTable makes it from a bare key for older
 * files, or has it visit its own record.
 */
#pragma once

#include <cstdint>

#include "Core/Types/String.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/RecordedItem.h"

namespace Model::Reports {

// A field that a table shows.
class ReportColumn final : public Base::RecordedItem<ReportColumn> {
public:
    static constexpr uint32_t titleChanged = 0x520002;

    explicit ReportColumn(Base::Project* project, uint32_t key = 0)
        : RecordedItem(project, Base::NodeType::ReportColumn), Key(this, 0x520001, key) {}

    void VisitRecord(Base::RecordVisitor& record) {
        // The order of these calls is the layout of the record, for reading and writing alike.
        record.VisitItem(*this);
        record.Visit(Key);
        record.Visit(Title);
    }

    Base::DocumentProperty<uint32_t> Key;
    Base::DocumentProperty<Core::Types::String> Title{this, titleChanged};
};

}  // namespace Model::Reports
