#pragma once

#include <cstdint>
#include <memory>

#include "Core/Types/Collections/ValBuffer.h"

namespace Model::Base {

class Document;
class DocumentNode;

// What a document can take back.
//
//   undo   | 0 0 0 | 1 | 2 2 | 5 5 5 |      steps, stamped with the number of their transaction
//   redo   | 9 | 8 8 | 7 7 7 | 6 |          undone ones; the next to redo is the last
//
// Everything here but Undo and Redo runs while the document is held for writing.
class DocumentUndo {
public:
    // One change that can be replayed in both directions. The nodes that it names outlive it.
    class Step {
    public:
        virtual ~Step() = default;
        virtual void Undo() = 0;
        virtual void Redo() { Undo(); }  // for steps that exchange a value with the present one
        // After Undo: makes the same change anew, with steps of its own, where the document has
        // changed beneath it. Does nothing where it no longer can.
        virtual void Repeat() = 0;

    protected:
        static void Keep(DocumentNode* node);
        static void Release(DocumentNode* node);

    private:
        friend DocumentUndo;
        int32_t stamp = 0;
    };

    explicit DocumentUndo(Document& document) : document(document) {}
    ~DocumentUndo();
    DocumentUndo(const DocumentUndo&) = delete;
    DocumentUndo& operator=(const DocumentUndo&) = delete;

    void AddStep(std::unique_ptr<Step> step);

    // The newest whole transaction. Nothing happens while one is open, as during a drag.
    void Undo() { Replay(undoSteps, undoCount, redoSteps, redoCount, &Step::Undo); }
    void Redo() { Replay(redoSteps, redoCount, undoSteps, undoCount, &Step::Redo); }
    int32_t GetUndoCount() const { return undoCount; }
    int32_t GetRedoCount() const { return redoCount; }

    // Deletes a node that has left the tree for good, or has the steps that name it keep it so
    // long.
    void Delete(std::unique_ptr<DocumentNode> node);

    // Forgets all steps, which must go before the lists into which they reach.
    void Clear();

private:
    friend Document;
    using Steps = Core::Types::Collections::ValBuffer<std::unique_ptr<Step>>;

    // For the outermost hold. A transaction that an earlier hold left open is reopened by its owner
    // and joined by everybody else. What such guests commit is repeated when the owner rolls back.
    void Start(bool reopen);
    void Commit();
    void RollBack();

    void Replay(Steps& from, int32_t& fromCount, Steps& to, int32_t& toCount,
                void (Step::*replay)());
    void Finish();
    static uint32_t FindFirst(const Steps& steps, int32_t ofStamp);
    void Forget(Steps& steps);

    Document& document;
    Steps undoSteps;
    Steps redoSteps;
    Core::Types::Collections::ValBuffer<std::unique_ptr<DocumentNode>> deletedNodes;
    int32_t undoCount = 0;
    int32_t redoCount = 0;
    int32_t number = 0;        // of the next transaction
    int32_t stamp = 0;         // of the open one
    uint32_t firstStep = 0;    // that the open transaction has added
    uint32_t firstOfHold = 0;  // that the present hold has added
    Core::Types::Collections::ValBuffer<uint32_t> guestSteps;  // indices in the open transaction
    bool open = false;
    bool isGuest = false;
};

}  // namespace Model::Base
