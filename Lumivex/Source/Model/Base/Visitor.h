#pragma once

#include <cstdint>

#include "Model/Base/Selectable.h"

namespace Model::Base {

// Walks over objects and the objects within them. A visit may remove the node that it is at.
class Visitor {
public:
    explicit Visitor(VisitorFilter filter = VisitorFilter::All) : WalkFilter(filter) {}
    virtual ~Visitor() = default;

    virtual bool Accepts(Selectable& node) { return node.Matches(WalkFilter); }
    virtual void Visit(Selectable& node) = 0;

    // Visits the node if it is accepted, and goes on to its parts in any case.
    void WalkNode(Selectable& node) {
        if (Accepts(node))
            Visit(node);
        ++Depth;
        node.WalkParts(*this);
        --Depth;
    }

    const VisitorFilter WalkFilter;
    int32_t Depth = 0;  // 0 at the node with which the walk began
    int32_t GroupDepth = 0;
    int32_t SelectedGroupDepth = 0;
};

}  // namespace Model::Base
