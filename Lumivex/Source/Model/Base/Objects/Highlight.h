#pragma once

#include <cstdint>

#include "Model/Base/Objects/Visitor.h"

// What the pointer or another program points out, beside the selection.
namespace Model::Base::Highlight {

class SetVisitor final : public Visitor {
public:
    explicit SetVisitor(bool highlight, VisitorFilter filter = VisitorFilter::All)
        : Visitor(filter), highlight(highlight) {}

    void Visit(Object& object) override;

private:
    const bool highlight;
};

// Counts the highlighted objects.
class GetVisitor final : public Visitor {
public:
    void Visit(Object& object) override;

    uint32_t Objects = 0;
    uint32_t TopLevel = 0;
    uint32_t WithoutLabelsAndHandles = 0;
    uint32_t MotionFixtures = 0;
};

}  // namespace Model::Base::Highlight
