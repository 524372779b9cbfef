/*
 * Times three basic document operations against bare counterparts: a read lock, an edit with undo,
 * and the undoing of 100,000 edits. Each comparison works on a TestDocument of its own and returns
 * what PrintRatio says. main calls all three before it joins their results, so a failed one does
 * not keep the others from running.
 */
#include <memory>
#include <shared_mutex>
#include <thread>
#include <vector>

#include "Model/Base/Document/Document.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Ratio.h"

using namespace Model::Base;

namespace {

class Item : public DocumentNode {
public:
    explicit Item(Document* document) : DocumentNode(document, NodeType::Static) {}

    DocumentProperty<int32_t> Number{this, 0x080001};
};

class TestDocument : public Document {
public:
    TestDocument() { Attach(nullptr, false, false); }
    // This body runs before Items is destroyed, so the history is emptied while the list still
    // exists.
    ~TestDocument() override { GetUndo().Clear(); }

    DocumentNodeList<Item> Items{this, 0x060001};
};

bool CompareReadHold() {
    constexpr int repeats = 100000;
    TestDocument document;
    std::shared_mutex reference;
    return PrintRatio(
        "Read hold / std::shared_mutex", 3,
        [&] {
            // The lock is the whole body of the loop, so it is taken and released in each round.
            for (int i = 0; i < repeats; ++i)
                const DocumentReadTransactionLock lock(&document);
        },
        [&] {
            for (int i = 0; i < repeats; ++i)
                const std::shared_lock lock(reference);
        });
}

// As large as the undo step of a number.
struct Record {
    void* content[4];
    int32_t value;
};

bool CompareSet() {
    constexpr int repeats = 1000;
    TestDocument document;
    Item* item = document.Items.AddWithoutUndo(std::make_unique<Item>(&document));
    std::vector<std::unique_ptr<Record>> records;
    // clear() keeps the capacity, so no run pays for growing the vector.
    records.reserve(repeats);
    return PrintRatio(
        "Setting a value with undo / a record on the heap", 5,
        [&] {
            for (int i = 0; i < repeats; ++i)
                item->Number.Set(i, true);
            // Clearing is timed on both sides: each frees what its 1,000 rounds have made.
            document.GetUndo().Clear();
        },
        [&] {
            for (int i = 0; i < repeats; ++i)
                records.push_back(std::make_unique<Record>());
            records.clear();
        });
}

// The target is 1 for each.
bool CompareUndo() {
    constexpr int count = 100000;
    TestDocument document;
    const auto compare = [&](const char* name, auto edit) {
        const auto make = [&] {
            // Released when make returns, so Undo is called without it.
            const DocumentWriteTransactionLock lock(&document);
            edit();
        };
        // Gives the first Undo something to reverse.
        make();
        const bool good = PrintRatio(
            name, 1.3, [&] { document.GetUndo().Undo(); }, make, 30,
            [&] { document.GetUndo().Clear(); });
        // Empties the history but leaves the edit in place: changing and removing need the nodes
        // that adding has put into the list.
        document.GetUndo().Clear();
        return good;
    };
    const bool add = compare("Undo / adding 100,000 nodes", [&] {
        for (int i = 0; i < count; ++i)
            document.Items.Add(std::make_unique<Item>(&document));
    });
    const bool change = compare("Undo / changing them", [&] {
        for (Item* item : document.Items)
            item->Number.Set(item->Number + 1, true);
    });
    const bool remove = compare("Undo / removing them", [&] {
        // Removes from the end, so the remaining nodes keep their indices: three nodes go as 2, 1,
        // 0.
        while (!document.Items.IsEmpty())
            document.Items.RemoveAt(document.Items.GetCount() - 1);
    });
    return add && change && remove;
}

}  // namespace

int main() {
    std::thread([] {}).join();  // from now on the C library locks in earnest
    const bool read = CompareReadHold();
    const bool set = CompareSet();
    const bool undo = CompareUndo();
    return read && set && undo ? 0 : 1;
}
