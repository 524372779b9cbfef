/*
 * Holds what catalogue entries share: property identifiers counted up from the node type, a label
 * with fallbacks, and the record fields. Derived classes call VisitCatalogFields from their own
 * record visit and add their fields to it.
 */
#include "Model/Base/Optics/CatalogItem.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

CatalogItem::CatalogItem(Project* project, NodeType type, uint32_t originId)
    : ProjectItem(project, type),
      Make(this, static_cast<uint32_t>(type) + 1, U""),
      Code(this, static_cast<uint32_t>(type) + 2, U""),
      Name(this, static_cast<uint32_t>(type) + 3, U""),
      PartNo(this, static_cast<uint32_t>(type) + 4, U""),
      Origin(this, originId, U"") {}

Core::Types::String CatalogItem::GetDisplayName() const {
    // Make is not considered. PartNo is returned without a check, so the label is empty when all
    // four texts are.
    for (const auto* text : {&Code, &Name, &Origin}) {
        if (!text->Get().IsEmpty())
            return *text;
    }
    return PartNo;
}

void CatalogItem::VisitCatalogFields(RecordVisitor& fields, int32_t recognizedScheme) {
    fields.Visit(Identifier, U"Identifier");
    fields.VisitLibraryLink(LibraryIdentifier, LibraryRevision, LibrarySchemeRevision,
                            LibrarySchemeRevisionRecognizedAtSave, recognizedScheme);
    fields.Visit(Make, U"Make");
    fields.Visit(Code, U"Code");
    fields.Visit(Name, U"Name");
    fields.Visit(PartNo, U"PartNo");
    fields.Visit(Origin, U"Origin");
}

}  // namespace Model::Base
