#pragma once

#include <cstdint>

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Project/ProjectItem.h"

namespace Model::Base {

class RecordVisitor;

// What filters and gobos have in common: their entries in a maker's catalogue and in the library.
class CatalogItem : public ProjectItem {
public:
    // For labels and lists: the first of code, name, origin and part number that it has.
    Core::Types::String GetDisplayName() const;

    DocumentProperty<Core::Types::String> Make, Code, Name, PartNo, Origin;
    Core::Types::Uuid LibraryIdentifier;
    int32_t LibraryRevision = 0;
    int32_t LibrarySchemeRevision = 0;
    int32_t LibrarySchemeRevisionRecognizedAtSave = 0;

protected:
    // The first four texts are the first four properties of the class.
    CatalogItem(Project* project, NodeType type, uint32_t originId);

    // With the identifier. Files are told the newest scheme of the library that the class knows.
    void VisitCatalogFields(RecordVisitor& fields, int32_t recognizedScheme);
};

}  // namespace Model::Base
