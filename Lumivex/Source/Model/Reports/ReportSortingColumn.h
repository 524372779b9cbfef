#pragma once

#include <cstdint>

#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectItem.h"
#include "Model/Base/Records/FieldVisitor.h"

namespace Model::Reports {

// A field that a table is sorted by.
class ReportSortingColumn final : public Base::ProjectItem {
public:
    static constexpr uint32_t directionChanged = 0x530002;

    ReportSortingColumn(Base::Project* project, uint32_t key)
        : ProjectItem(project, Base::NodeType::ReportSortingColumn), Key(this, 0x530001, key) {}

    void VisitFields(Base::FieldVisitor&& fields) {
        fields.Visit(Key);
        fields.Visit(Direction);
    }

    Base::DocumentProperty<uint32_t> Key;
    Base::DocumentProperty<uint32_t> Direction{this, directionChanged};
};

}  // namespace Model::Reports
