#pragma once

#include <cstdint>

#include "Core/Types/String.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectItem.h"
#include "Model/Base/Records/FieldVisitor.h"

namespace Model::Reports {

// A field that a table shows.
class ReportColumn final : public Base::ProjectItem {
public:
    static constexpr uint32_t titleChanged = 0x520002;

    ReportColumn(Base::Project* project, uint32_t key)
        : ProjectItem(project, Base::NodeType::ReportColumn), Key(this, 0x520001, key) {}

    void VisitFields(Base::FieldVisitor&& fields) {
        fields.Visit(Key);
        fields.Visit(Title);
    }

    Base::DocumentProperty<uint32_t> Key;
    Base::DocumentProperty<Core::Types::String> Title{this, titleChanged};
};

}  // namespace Model::Reports
