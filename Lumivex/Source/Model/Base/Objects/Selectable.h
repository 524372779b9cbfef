#pragma once

#include <cstdint>

#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Project/ProjectItem.h"

namespace Model::Base {

class Visitor;

// Which nodes a walk is about.
enum class VisitorFilter : int32_t { All, Selected, NotSelected, Highlighted, Marked, NotMarked };

// Base of what the user can select. The flags change without undo.
class Selectable : public ProjectItem {
public:
    using ProjectItem::ProjectItem;

    bool Matches(VisitorFilter filter) const;
    // Calls Visitor::WalkNode for each object that this one owns.
    virtual void WalkParts(Visitor& /*visitor*/) {}

    static constexpr uint32_t selectedId = 0x2F0001, highlightedId = 0x2F0002, markedId = 0x2F0003;
    DocumentProperty<bool> Selected{this, selectedId};
    uint32_t SelectionStamp = 0;  // larger for what was selected later
    DocumentProperty<bool> Highlighted{this, highlightedId};
    DocumentProperty<bool> Marked{this, markedId};
};

}  // namespace Model::Base
