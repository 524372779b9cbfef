#pragma once

#include "Model/Base/Bodies/BodyModel.h"

// A ready-made piece of an actor: a tree "BodyResource" around the element "BodyModel".
namespace Model::Wizards::BodyResource {

// From the resource pack. Null when it is missing or damaged.
Core::Types::Ref<const Base::BodyModel> Load(const char* name);

}  // namespace Model::Wizards::BodyResource
