#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>

#include "Model/Base/Document/DocumentPropertyBase.h"

namespace Model::Base {

class DocumentValuePropertyBase : public DocumentPropertyBase {
protected:
    // What the history needs to know of a value. Types of one size that are plain bytes share it.
    struct ValueType {
        size_t size;
        size_t offset;  // in the property
        void (*exchange)(void* a, void* b);
        void (*copy)(void* to, const void* from);  // into raw memory
        void (*destroy)(void* value);
    };

    using DocumentPropertyBase::DocumentPropertyBase;

    // The new value comes and the old one leaves in `other`.
    void Exchange(const ValueType& type, void* other, bool recordUndo);

private:
    class UndoStep;
    void* GetValue(const ValueType& type) { return reinterpret_cast<char*>(this) + type.offset; }
};

// A value of a node. Declare each in a line: type, name, id and, unless it is the type's own,
// default.
//
//   DocumentProperty<float> PaperWeight{this, 0x130003, 0.75f};
//   layer.PaperWeight.Set(0.5f, true);
//   const float width = layer.PaperWeight;
template <typename T>
class DocumentProperty : public DocumentValuePropertyBase {
public:
    DocumentProperty(DocumentNode* owner, uint32_t id, T value = {})
        : DocumentValuePropertyBase(owner, id), value(std::move(value)) {}

    const T& Get() const { return value; }
    operator const T&() const { return value; }
    const T* operator->() const { return &value; }

    // Records and tells a value that is the same, too.
    void Set(T newValue, bool recordUndo) { Exchange(GetValueType(), &newValue, recordUndo); }
    void SetWithoutUndo(T newValue) { Set(std::move(newValue), false); }

    // Neither records nor tells: for whoever fills a node that nobody knows yet.
    T& Edit() { return value; }

private:
    template <size_t size, size_t alignment>
    struct Bytes {
        alignas(alignment) std::byte bytes[size];
    };
    template <typename V>
    static constexpr ValueType valueType{
        sizeof(V), std::max(sizeof(DocumentValuePropertyBase), alignof(V)),
        [](void* a, void* b) { std::swap(*static_cast<V*>(a), *static_cast<V*>(b)); },
        [](void* to, const void* from) { new (to) V(*static_cast<const V*>(from)); },
        [](void* value) { std::destroy_at(static_cast<V*>(value)); }};

    static const ValueType& GetValueType() {
        static_assert(alignof(T) <= alignof(std::max_align_t));
        if constexpr (std::is_trivially_copyable_v<T>)
            return valueType<Bytes<sizeof(T), alignof(T)>>;
        else
            return valueType<T>;
    }

    T value;
};

}  // namespace Model::Base
