/*
 * Finds a named resource, parses it as a block tree and reads the body model inside it; each step
 * that yields nothing ends in null.
 */
#include "Model/Wizards/BodyResource.h"

#include "Core/IO/BlockTree.h"
#include "Core/Resource.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"

namespace Model::Wizards::BodyResource {

Core::Types::Ref<const Base::BodyModel> Load(const char* name) {
    const Core::Resource::Entry* entry = Core::Resource::Find(name);
    const auto tree =
        entry ? Core::IO::BlockTree::ReadFromMemory(entry->data, entry->size) : nullptr;
    // The tree is also null when no entry was found, so it has to be tested before its name.
    if (!tree || tree->GetName() != U"BodyResource")
        return nullptr;
    const Core::IO::BlockTree* model = tree->FindChild(U"BodyModel");
    Base::ProjectDeserializationContext context;
    return model ? Base::BodyModel::ReadBlockTree(context, *model, nullptr) : nullptr;
}

}  // namespace Model::Wizards::BodyResource
