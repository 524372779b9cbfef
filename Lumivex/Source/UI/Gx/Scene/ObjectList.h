#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "Model/Base/Document/DocumentNodeExtension.h"

namespace UI::Gx {

// The objects of one class that are in a project, in the order in which they came. Each leaves the
// list when it leaves the project, so read it with the document held.
template <typename T>
class ObjectList {
public:
    explicit ObjectList(int32_t extensionKind) : kind(extensionKind) {}
    ~ObjectList() {
        for (size_t i = 0; i < objects.size(); ++i)
            objects[i]->RemoveExtension(*instances[i]);
    }
    ObjectList(const ObjectList&) = delete;
    ObjectList& operator=(const ObjectList&) = delete;

    // Unless it is there.
    void Add(T& object) {
        if (object.FindExtension(kind))
            return;
        objects.push_back(&object);
        object.AddExtension(*instances.emplace_back(std::make_unique<Instance>(*this)));
    }

    std::span<T* const> Get() const { return objects; }

private:
    struct Instance final : Model::Base::DocumentNodeExtension {
        explicit Instance(ObjectList& list) : DocumentNodeExtension(list.kind), list(list) {}
        void OnNodeRemoved(Model::Base::DocumentNode&) override { list.Remove(*this); }

        ObjectList& list;
    };

    void Remove(const Instance& instance) {
        const auto found = std::ranges::find(instances, &instance, &std::unique_ptr<Instance>::get);
        objects.erase(objects.begin() + (found - instances.begin()));
        instances.erase(found);
    }

    const int32_t kind;
    std::vector<T*> objects;
    std::vector<std::unique_ptr<Instance>> instances;  // one for each
};

}  // namespace UI::Gx
