#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Core/Types/Collections/PtrArrayList.h"
#include "Core/Types/Collections/PtrList.h"
#include "Core/Types/Collections/RefList.h"
#include "Core/Types/Collections/SlotList.h"
#include "Core/Types/Collections/ValPtrMap.h"
#include "Core/Types/String.h"

using namespace Core;
using namespace Core::Types::Collections;

namespace {

struct Item : ReferenceCounted {
    explicit Item(char name) : name(name) {}
    ~Item() override {
        if (whenDeleted)
            whenDeleted();
    }
    char name;
    std::function<void()> whenDeleted;
};

// Walks the list and calls `change` at `at`; returns the names met.
template <typename List>
std::string WalkAndChange(const List& list, char at, const std::function<void()>& change) {
    std::string met;
    for (const auto& item : list) {
        const char name = item->name;
        met += name;
        if (name == at)
            change();
    }
    return met;
}

template <typename List>
std::string Names(const List& list) {
    return WalkAndChange(list, 0, nullptr);
}

TEST(Lists, ALoopSurvivesTheRemovalOfAnyElement) {
    for (const char removed : {'a', 'b', 'c', 'd'}) {
        SCOPED_TRACE(removed);
        std::string left = "abcd";
        left.erase(left.find(removed), 1);
        const std::string met = removed > 'b' ? left : "abcd";

        PtrList<Item> pointers;
        RefList<Item> references;
        SlotList<Item> slots;
        for (const char name : {'a', 'b', 'c', 'd'}) {
            pointers.Add(std::make_unique<Item>(name));
            references.Append(new Item(name));
            slots.Add(nullptr);
        }
        for (uint32_t index = 0; index < 4; ++index)
            slots.RemoveAt(index);
        for (const char name : {'a', 'b', 'c', 'd'})
            slots.AddWithOwner(std::make_unique<Item>(name));

        EXPECT_EQ(met, WalkAndChange(pointers, 'b', [&] {
                      for (auto* node = pointers.GetHead(); node; node = node->next) {
                          if (node->value->name == removed)
                              return pointers.RemoveNode(node);
                      }
                  }));
        EXPECT_EQ(left, Names(pointers));
        EXPECT_EQ(met, WalkAndChange(references, 'b', [&] {
                      for (auto* node = references.GetHead(); node; node = node->next) {
                          if (node->value->name == removed)
                              return references.RemoveNode(node);
                      }
                  }));
        EXPECT_EQ(left, Names(references));
        EXPECT_EQ(met, WalkAndChange(slots, 'b', [&] {
                      for (uint32_t index = 0; index <= slots.GetHighest(); ++index) {
                          if (slots[index] && slots[index]->name == removed)
                              return slots.RemoveAt(index);
                      }
                  }));
        EXPECT_EQ(left, Names(slots));
    }
}

}  // namespace
