#pragma once

#include "Core/Types/Uuid.h"

namespace Model::Base {

class DocumentNode;

// For a node that an edit has made another one. Call it from the notification of that edit, but not
// in a replay: there the step that this records brings the identifier back.
void ChangeIdentifier(DocumentNode& node, const Core::Types::Uuid& identifier, bool recordUndo);

}  // namespace Model::Base
