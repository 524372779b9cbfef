/*
 * Carries either the identifiers of a project's selected objects or library objects that it owns.
 * The identifiers are a snapshot taken at the start of the drag; GetSelectables matches them
 * against the project as it is then, so deleted objects drop out and later selections do not join.
 */
#include "UI/Support/Editing/SelectablesDragAndDrop.h"

#include <algorithm>

#include "Model/Base/Objects/Object.h"
#include "Model/Base/Project/Project.h"

namespace UI::Support {

using Model::Base::Object;

std::shared_ptr<SelectablesDragAndDrop> SelectablesDragAndDrop::Create(
    Model::Base::Project& project, Origins origin, bool acceptedByView) {
    // The constructor is private, out of reach for std::make_shared.
    return std::shared_ptr<SelectablesDragAndDrop>(
        new SelectablesDragAndDrop(project, origin, acceptedByView));
}

SelectablesDragAndDrop::SelectablesDragAndDrop(Model::Base::Project& project, Origins origin,
                                               bool acceptedByView)
    : DragAndDrop(kind), Project(&project), Origin(origin), AcceptedByView(acceptedByView) {
    const Model::Base::DocumentReadTransactionLock lock(&project);
    for (const Object* object : project.Objects) {
        if (object->Selected)
            identifiers.push_back(object->Identifier);
    }
    // GetSelectables searches by halving, which needs the same order by bytes.
    std::ranges::sort(identifiers, {}, &Core::Types::Uuid::bytes);
}

SelectablesDragAndDrop::SelectablesDragAndDrop(std::vector<std::unique_ptr<Object>> items)
    : DragAndDrop(kind), libraryItems(std::move(items)) {}

SelectablesDragAndDrop::~SelectablesDragAndDrop() = default;

std::vector<Object*> SelectablesDragAndDrop::GetSelectables() const {
    std::vector<Object*> selectables;
    // The drag keeps ownership of these, so the pointers end with it.
    for (const auto& item : libraryItems)
        selectables.push_back(item.get());
    if (!Project)
        return selectables;
    // Walking the project rather than the identifiers keeps its order and touches no deleted
    // object.
    for (Object* object : Project->Objects) {
        if (std::ranges::binary_search(identifiers, object->Identifier.bytes, {},
                                       &Core::Types::Uuid::bytes))
            selectables.push_back(object);
    }
    return selectables;
}

}  // namespace UI::Support
