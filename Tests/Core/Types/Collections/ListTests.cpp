/*
 * Checks the collections where they are easiest to break: changes during a loop, destructors that
 * call back into the list, ownership, stable sorting, and the reuse of indices. Items carry a
 * one-letter name, so the content and order of a list can be compared as a short string.
 * WalkAndChange runs a change in the middle of a loop, and Names uses the same walk without a
 * change. Lists that are given a unique_ptr own the item, and those given a plain pointer merely
 * refer to it.
 */
#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Core/Types/Collections/PtrArrayList.h"
#include "Core/Types/Collections/PtrList.h"
#include "Core/Types/Collections/RefList.h"
#include "Core/Types/Collections/SlotList.h"
#include "Core/Types/Collections/SortedPtrArray.h"
#include "Core/Types/Collections/ValPtrMap.h"
#include "Core/Types/String.h"

using namespace Core;
using namespace Core::Types::Collections;

namespace {

// The count of references is there for RefList. The callback lets a test watch the moment of
// deletion or act in it.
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
        // The name is copied first, because the change may delete the very item that the loop
        // stands on.
        const char name = item->name;
        met += name;
        if (name == at)
            change();
    }
    return met;
}

template <typename List>
std::string Names(const List& list) {
    // No item is named 0, so the empty function is not called.
    return WalkAndChange(list, 0, nullptr);
}

TEST(Lists, ALoopSurvivesTheRemovalOfAnyElement) {
    for (const char removed : {'a', 'b', 'c', 'd'}) {
        SCOPED_TRACE(removed);
        std::string left = "abcd";
        left.erase(left.find(removed), 1);
        // The removal happens while the loop stands on 'b'. Items 'a' and 'b' have been met by
        // then, so all four names appear. Of 'c' and 'd' the removed one must be skipped: without
        // 'c' the loop meets "abd".
        const std::string met = removed > 'b' ? left : "abcd";

        PtrList<Item> pointers;
        RefList<Item> references;
        SlotList<Item> slots;
        for (const char name : {'a', 'b', 'c', 'd'}) {
            pointers.Add(std::make_unique<Item>(name));
            references.Append(new Item(name));
            slots.Add(nullptr);
        }
        // Taking and freeing four slots beforehand leaves empty ones in front of the items, since
        // freed indices queue behind unused ones. The loop has to pass over them.
        for (uint32_t index = 0; index < 4; ++index)
            slots.RemoveAt(index);
        for (const char name : {'a', 'b', 'c', 'd'})
            slots.AddWithOwner(std::make_unique<Item>(name));

        EXPECT_EQ(met, WalkAndChange(pointers, 'b', [&] {
                      // The search returns right after the removal, because the node may be gone
                      // and its next pointer must not be read any more.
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

TEST(Lists, AnOwnersDestructorFindsTheListInOrder) {
    // Each deleted item adds another one to its list.
    int deleted = 0;
    const auto make = [&](char name, std::function<void()> add) {
        auto item = std::make_unique<Item>(name);
        // The function is captured by value, since the parameter ends with make while the item
        // lives on. The counter belongs to the test and is shared by reference.
        item->whenDeleted = [&deleted, add] {
            ++deleted;
            add();
        };
        return item;
    };
    PtrList<Item> list;
    PtrArrayList<Item> array;
    SlotList<Item> slots;
    list.Add(make('a', [&] { list.Add(std::make_unique<Item>('b')); }));
    array.Add(make('a', [&] { array.Add(std::make_unique<Item>('b')); }));
    slots.AddWithOwner(make('a', [&] {
        for (int i = 0; i < 16; ++i)  // the slots move
            slots.AddWithOwner(std::make_unique<Item>('b'));
    }));
    // Each removal deletes an item whose destructor adds to the same list. The list must have
    // taken the item out and be in order before it deletes it, or the new one would be lost or
    // linked to a dead neighbour.
    list.RemoveNode(list.GetHead());
    array.RemoveAt(0);
    slots.RemoveAt(0);
    EXPECT_EQ(3, deleted);
    EXPECT_EQ("b", Names(list));
    EXPECT_EQ("b", Names(array));
    EXPECT_EQ(std::string(16, 'b'), Names(slots));
}

TEST(Lists, ReferencesAreNotDeleted) {
    // The item lives on the stack, so a list that deleted it would be wrong in any case. The
    // callback turns that into a failed test.
    Item item('a');
    item.whenDeleted = [] { FAIL(); };
    {
        PtrList<Item> list;
        PtrArrayList<Item> array;
        SlotList<Item> slots;
        list.Append(&item);
        array.Append(&item);
        slots.Add(&item);
        EXPECT_TRUE(list.Remove(&item));
        EXPECT_FALSE(list.Remove(&item));
        // Puts the item back, so that the destructor of this list also meets an element that it
        // does not own.
        list.Append(&item);
    }
    // The item's own destructor runs at the end of the test and would otherwise report a failure.
    item.whenDeleted = nullptr;
}

TEST(Lists, SortKeepsEqualElementsInOrder) {
    // Upper and lower case compare as equal, so their order must be that of the input "bCAaBc":
    // 'A' before 'a', 'b' before 'B' and 'C' before 'c'.
    const FunctionComparer<Item> ignoringCase(
        [](const Item& a, const Item& b) { return tolower(a.name) - tolower(b.name); });
    PtrList<Item> list;
    PtrArrayList<Item> array;
    for (const char name : std::string("bCAaBc")) {
        list.Add(std::make_unique<Item>(name));
        array.Add(std::make_unique<Item>(name));
    }
    list.Sort(ignoringCase);
    array.Sort(ignoringCase);
    EXPECT_EQ("AabBCc", Names(list));
    EXPECT_EQ("AabBCc", Names(array));
    std::string backwards;
    // Walking from the tail checks the backward links, which the sort has to mend as well as the
    // forward ones.
    for (auto* node = list.GetTail(); node; node = node->previous)
        backwards += node->value->name;
    EXPECT_EQ("cCBbaA", backwards);
}

TEST(RefList, RefusesNull) {
    RefList<Item> list;
    EXPECT_EQ(nullptr, list.Append(nullptr));
    EXPECT_TRUE(list.IsEmpty());
}

TEST(SlotList, FreedIndicesRestWhileOlderOnesAreFree) {
    SlotList<Item> slots;
    Item item('a');
    for (uint32_t index = 0; index < 5; ++index)
        EXPECT_EQ(index, slots.Add(&item));
    slots.RemoveAt(1);
    slots.RemoveAt(4);
    // Index 4 was the highest and is free now, so the highest falls back to 3.
    EXPECT_EQ(3u, slots.GetHighest());
    for (uint32_t index = 5; index < 16; ++index)
        EXPECT_EQ(index, slots.Add(&item));
    // Freed indices come back in the order in which they were freed, after 5 to 15 have been used.
    // Index 16 is new and comes when no free one is left.
    for (const uint32_t index : {1, 4, 16})
        EXPECT_EQ(index, slots.Add(&item));
    for (uint32_t index = 0; index <= 16; ++index)
        slots.RemoveAt(index);
    EXPECT_EQ(SlotList<Item>::none, slots.GetHighest());
}

TEST(ValPtrMap, FindsTheFirstOfEqualKeysAndTellsNullFromEmpty) {
    ValPtrMap<Types::String, Item> map;
    Item empty('e'), null('n'), second('s');
    map.Add(U"", &empty);
    // A null key and an empty one are different keys, so the entry for the empty text must not be
    // found here.
    EXPECT_EQ(nullptr, map.Find(nullptr));
    map.Add(nullptr, &null);
    map.Add(nullptr, &second);
    EXPECT_EQ(&empty, map.Find(U""));
    EXPECT_EQ(&null, map.Find(nullptr));
    // Equal keys may be held side by side. Removing takes away the first, and the second is found
    // from then on.
    EXPECT_TRUE(map.Remove(nullptr));
    EXPECT_EQ(&second, map.Find(nullptr));
    EXPECT_FALSE(map.Remove(U"other"));
}

TEST(SortedPtrArray, HoldsEachObjectOnceUpToItsLimit) {
    // The objects lie in one vector, so their addresses rise with the index and the order by
    // address can be checked by number. There is one more than the array can hold.
    std::vector<int> objects(SortedPtrArray<int>::maxCount + 1);
    SortedPtrArray<int> hits;
    // The second 1 and the second 3 are dropped as already present, which leaves four. The depth
    // is 1 for odd numbers and 0 for even ones.
    for (const int at : {3, 1, 2, 1, 3, 0})
        hits.Insert(&objects[at], float(at % 2));
    ASSERT_EQ(4u, hits.GetCount());
    for (uint32_t index = 0; index < 4; ++index)
        EXPECT_EQ(&objects[index], hits[index].object);
    hits.RetainIf([&](const int* object) { return object != &objects[1]; });
    uint32_t index = 0;
    EXPECT_FALSE(hits.Find(&objects[1], &index));
    // A failed search still tells where the object would belong, here between objects 0 and 2.
    EXPECT_EQ(1u, index);
    // Of the remaining 0, 2 and 3, the last has the depth 1 and so moves to the end or stays
    // there.
    hits.Sort(SortedPtrArray<int>::CompareByDepth);
    EXPECT_EQ(&objects[3], hits[2].object);
    // Searching and inserting go by address, so that order is restored before more objects are
    // added.
    hits.Sort(SortedPtrArray<int>::CompareByAddress);
    for (int& object : objects)
        hits.Insert(&object);
    EXPECT_EQ(SortedPtrArray<int>::maxCount, hits.GetCount());
    // The objects come in rising order, so the array is full when the last one arrives, and it is
    // turned away.
    EXPECT_FALSE(hits.Find(&objects.back()));
}

}  // namespace
