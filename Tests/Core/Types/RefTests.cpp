/*
 * Checks that a counted reference destroys its object exactly when the last holder lets go, by
 * having nodes count themselves in and out.
 */
#include "Core/Types/Ref.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

using namespace Core;
using Types::Ref;

namespace {

struct Node : ReferenceCounted {
    explicit Node(int& alive) : alive(alive) { ++alive; }
    ~Node() override { --alive; }
    int& alive;
    Ref<Node> next;
};

TEST(Ref, MovesAlongAChainThatItAloneHolds) {
    int alive = 0;
    Ref<Node> node = new Node(alive);
    node->next = new Node(alive);
    node->next->next = new Node(alive);
    // The new reference lives inside the node being released, so the next node must be taken hold
    // of before the old one goes.
    node = node->next;
    EXPECT_EQ(2, alive);
    node.Assign(node->next.Get());
    EXPECT_EQ(1, alive);
    node = *&node;
    node.Assign(node.Get());
    EXPECT_EQ(1, alive);
    Ref<ReferenceCounted> base = node;
    // The base reference still holds the node, and releasing it must run the destructor of Node.
    node = nullptr;
    EXPECT_EQ(1, alive);
    base = nullptr;
    EXPECT_EQ(0, alive);
}

TEST(Ref, ThreadsShareAnObject) {
    int alive = 0;
    Ref<Node> node = new Node(alive);
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([copy = node] {
            for (int round = 0; round < 10'000; ++round)
                Ref<Node> another = copy;
        });
    }
    node = nullptr;
    for (std::thread& thread : threads)
        thread.join();
    // The threads are joined, so the plain int can be read without a race.
    threads.clear();
    EXPECT_EQ(0, alive);
}

}  // namespace
