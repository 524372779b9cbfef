/*
 * A doubly linked list that owns its nodes and may change while loops run over it. An Iterator
 * holds the node to visit next in its Walk base, and RemoveNode reports each node to Walk before
 * deleting it, so that no loop goes on to a deleted one.
 */
#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <utility>

#include "Core/ReferenceCounted.h"
#include "Core/Types/Collections/Walk.h"

namespace Core::Types::Collections {

// What PtrList and RefList have in common. Content has a member `value`, a pointer of some kind;
// a loop holds a copy of the current one.
template <typename Content>
class LinkedList : public ReferenceCounted {
public:
    struct Node : Content {
        Node* previous;
        Node* next;
    };

    LinkedList() = default;
    LinkedList(const LinkedList&) = delete;
    LinkedList& operator=(const LinkedList&) = delete;
    ~LinkedList() override { Clear(); }

    void RemoveNode(Node* node) {
        (node->previous ? node->previous->next : head) = node->next;
        (node->next ? node->next->previous : tail) = node->previous;
        --count;
        // Must come before the delete, while node->next can still be read. By now the links and
        // the count no longer include the node, so a destructor run by the delete finds the list
        // consistent.
        Walk<Node*>::Skip(this, node, node->next);
        delete node;
    }
    // Removes the first node that holds the value; false when there is none.
    template <typename T>
    bool Remove(const T* value) {
        for (Node* node = head; node; node = node->next) {
            if (node->value == value) {
                RemoveNode(node);
                return true;
            }
        }
        return false;
    }
    void Clear() {
        // Reads head afresh each time, as deleting a node's content may remove further nodes.
        while (head)
            RemoveNode(head);
    }

    uint32_t GetCount() const { return count; }
    bool IsEmpty() const { return count == 0; }
    Node* GetHead() const { return head; }
    Node* GetTail() const { return tail; }

    class Iterator : private Walk<Node*> {
    public:
        using value_type = decltype(Content::value);
        using difference_type = std::ptrdiff_t;

        explicit Iterator(const LinkedList& list) : Walk<Node*>(&list, list.head) { ++*this; }
        const value_type& operator*() const { return value; }
        Iterator& operator++() {
            // The successor is fetched before the loop's body runs, so the body may delete the
            // current node. A node appended during the last pass is not visited, for next is
            // already null; one appended earlier is.
            current = this->next;
            this->next = current ? current->next : nullptr;
            value = current ? current->value : nullptr;
            return *this;
        }
        void operator++(int) { ++*this; }
        bool operator==(std::default_sentinel_t) const { return !current; }

    private:
        // May point to a deleted node during the loop's body, so it is only compared with null,
        // and the element is read from `value`.
        Node* current;
        value_type value = nullptr;
    };
    Iterator begin() const { return Iterator(*this); }
    std::default_sentinel_t end() const { return {}; }

protected:
    Node* Link(Content content) { return Link(new Node{std::move(content), nullptr, nullptr}); }
    Node* Link(Node* node) {
        node->previous = tail;
        node->next = nullptr;
        (tail ? tail->next : head) = node;
        tail = node;
        ++count;
        return node;
    }
    // Forgets the nodes without deleting them. The caller must hold pointers to them and link them
    // again, as PtrList::Sort does, or they leak.
    void Unlink() {
        head = tail = nullptr;
        count = 0;
    }

private:
    uint32_t count = 0;
    Node* head = nullptr;
    Node* tail = nullptr;
};

}  // namespace Core::Types::Collections
