#pragma once

#include <cstdint>
#include <memory>

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Project/ProjectItem.h"
#include "Model/Reports/ReportColumn.h"
#include "Model/Reports/ReportKeys.h"
#include "Model/Reports/ReportSortingColumn.h"

namespace Model::Reports {

// What one table of a report lists, and how.
class ReportTable final : public Base::RecordedItem<ReportTable> {
public:
    explicit ReportTable(Base::Project* project);

    // Without undo.
    void AddColumns(const Keys& keys);
    void AddSorting(const Keys& keys);

    // Whether files of that version know the column for a table with these sources.
    static bool IsColumnKeyWritable(uint32_t key, const Keys& sources, uint32_t version);

    void VisitRecord(Base::RecordVisitor& record);

    Base::DocumentProperty<Keys> Sources{this, 0x4B0001};
    Base::DocumentNodeList<ReportColumn> Columns{this, 0x4B0003};
    Base::DocumentProperty<Keys> Grouping{this, 0x4B0002};
    Base::DocumentNodeList<ReportSortingColumn> Sorting{this, 0x4B0004};
    Base::DocumentProperty<Keys> Filtering{this, 0x4B0005};
    Base::DocumentProperty<Core::Types::String> SecondText{this, 0x4B0006};
    Base::DocumentProperty<Core::Types::String> Title{this, 0x4B0007};
};

}  // namespace Model::Reports
