#pragma once

#include <algorithm>
#include <vector>

#include "Model/Base/Objects/As.h"
#include "Model/Base/Objects/Visitor.h"

// What the operations share. Each of them is a function in a namespace of its name.
//
// One that changes the project holds it for writing, and is one step of undo; called under the
// caller's own hold it becomes part of that step. One that only asks holds the project for reading;
// the pointers that it gives last until the project changes. Objects that an operation cannot work
// on are passed over in silence.
namespace Model::Operations {

inline bool IsLabelOrHandle(const Base::Object& object) {
    return object.Kind == Base::ObjectKind::Annotation || object.IsHandle();
}

inline bool IsInGroup(const Base::DocumentNode& node) {
    return node.GetParent() && node.GetParent()->GetType() == Base::NodeType::Group;
}

// Calls a function with each object of a class that passes the filter.
template <typename T, typename Function>
class ClassVisitor final : public Base::Visitor {
public:
    ClassVisitor(Base::VisitorFilter filter, Function& function)
        : Visitor(filter), function(function) {}

    void Visit(Base::Object& object) override {
        if (T* const typed = As<T>(object))
            function(*typed);
    }

private:
    Function& function;
};

// Through the objects of a project, all that they hold, and the cameras of its views.
template <typename T = Base::Object, typename Function>
void ForEach(Base::Project& project, Base::VisitorFilter filter, Function function) {
    ClassVisitor<T, Function>(filter, function).Walk(project);
}

// Through an object and all that it holds.
template <typename T = Base::Object, typename Function>
void ForEach(Base::Object& object, Base::VisitorFilter filter, Function function) {
    ClassVisitor<T, Function>(filter, function).WalkNode(object);
}

template <typename T = Base::Object, typename Root>
std::vector<T*> Collect(Root& root, Base::VisitorFilter filter) {
    std::vector<T*> objects;
    ForEach<T>(root, filter, [&](T& object) { objects.push_back(&object); });
    return objects;
}

// Those that were selected at once, as by loading, keep the order of the project.
template <typename T = Base::Object>
std::vector<T*> CollectInSelectionOrder(Base::Project& project) {
    std::vector<T*> objects = Collect<T>(project, Base::VisitorFilter::Selected);
    std::ranges::stable_sort(objects, {}, &T::SelectionStamp);
    return objects;
}

}  // namespace Model::Operations
