#pragma once

#include <cstdint>
#include <functional>
#include <utility>

#include "Model/Base/Objects/Object.h"

namespace Model::Base {

// Walks over objects and the objects within them. A visit may remove the object that it is at.
class Visitor {
public:
    explicit Visitor(VisitorFilter filter = VisitorFilter::All) : WalkFilter(filter) {}
    virtual ~Visitor() = default;

    virtual bool Accepts(Object& object) { return object.Matches(WalkFilter); }
    virtual void Visit(Object& object) = 0;

    void Walk(Project& project);  // its objects and the cameras of its views

    // Visits the object if it is accepted, and goes on to its parts in any case.
    void WalkNode(Object& object) {
        if (Accepts(object))
            Visit(object);
        ++Depth;
        object.WalkParts(*this);
        --Depth;
    }

    const VisitorFilter WalkFilter;
    int32_t Depth = 0;  // 0 at the object with which the walk began
    int32_t GroupDepth = 0;
    int32_t SelectedGroupDepth = 0;
};

// Calls a function with each object.
class ObjectVisitor final : public Visitor {
public:
    explicit ObjectVisitor(std::function<void(Object&)> function) : function(std::move(function)) {}

    void Visit(Object& object) override { function(object); }

private:
    const std::function<void(Object&)> function;
};

}  // namespace Model::Base
