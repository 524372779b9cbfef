/*
 * Lines up or spaces out top-level objects and cameras along one axis. Both operations take the
 * write lock, have CollectItems measure everything before anything moves, and then shift items by
 * the difference between a wanted coordinate and their own. The boxes are not measured again in
 * between, so each distance rests on the positions at the start.
 */
#include "Model/Operations/AlignOperations.h"

#include <algorithm>
#include <vector>

#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/TransformOperation.h"

namespace Model::Operations {

using namespace Base;
using Core::Types::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Edge = AlignOperation::Edge;

namespace {

// A top-level object, and the extent of what is selected of it.
struct Item {
    Object* object;
    BoundingBox box;
};

std::vector<Item> CollectItems(Project& project, ExtentOptions options) {
    // The boxes have to lie along the axes of the scene, as GetEdge and Move work with those.
    options.Query.ViewMatrix = {};
    std::vector<Item> items;
    const auto add = [&](Object& object) {
        if (const BoundingBox box = GetExtentOperation::ExecuteOn(object, options); box.valid)
            items.push_back({&object, box});
    };
    for (Object* object : project.Objects)
        add(*object);
    for (SimulatorView* view : project.SimulatorViews)
        add(*view->Camera.Get());
    return items;
}

// The dot product with a unit axis picks out the coordinate along it.
float GetEdge(const BoundingBox& box, Axis axis, Edge edge) {
    const float minimum = box.minimum.Dot(GetDirection(axis));
    const float maximum = box.maximum.Dot(GetDirection(axis));
    if (edge == Edge::Centre)
        return (minimum + maximum) / 2;
    return edge == Edge::Minimum ? minimum : maximum;
}

void Move(const Item& item, Axis axis, float distance, TransformationTarget target) {
    if (distance != 0) {
        TransformOperation::ExecuteOn(*item.object,
                                      Matrix4f::FromTranslation(GetDirection(axis) * distance),
                                      {.Target = target});
    }
}

}  // namespace

void AlignOperation::Execute(Project& project, const ExtentOptions& options, Axis axis, Edge edge,
                             TransformationTarget target) {
    const DocumentWriteTransactionLock lock(&project);
    const std::vector<Item> items = CollectItems(project, options);
    // Also takes in items that stay put, such as an unselected object with a selected part.
    BoundingBox whole;
    for (const Item& item : items)
        whole.Include(item.box);
    for (const Item& item : items) {
        // The selected members of a group move even when the group is not selected.
        if (item.object->Selected || item.object->Kind == ObjectKind::Group)
            Move(item, axis, GetEdge(whole, axis, edge) - GetEdge(item.box, axis, edge), target);
    }
}

void SpreadEvenOperation::Execute(Project& project, const ExtentOptions& options, Axis axis,
                                  TransformationTarget target) {
    const DocumentWriteTransactionLock lock(&project);
    std::vector<Item> items = CollectItems(project, options);
    // Stricter than the alignment: a group that is not selected itself drops out, even if members
    // are.
    std::erase_if(items, [](const Item& item) { return !item.object->Selected; });
    // Two items are already the outermost ones, and a single one would make the step a division by
    // zero.
    if (items.size() < 3)
        return;
    const auto getCentre = [&](const Item& item) { return GetEdge(item.box, axis, Edge::Centre); };
    std::ranges::stable_sort(items, {}, getCentre);
    const float first = getCentre(items.front());
    const float step = (getCentre(items.back()) - first) / static_cast<float>(items.size() - 1);
    // The first and the last keep their places. With centres at 0, 1 and 10 the step is 5, and the
    // middle one moves by 0 + 5 - 1 = 4.
    for (size_t i = 1; i + 1 < items.size(); ++i)
        Move(items[i], axis, first + step * static_cast<float>(i) - getCentre(items[i]), target);
}

}  // namespace Model::Operations
