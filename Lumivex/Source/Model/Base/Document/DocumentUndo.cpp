/*
 * Keeps the history as two lists of steps, in which neighbours with the same stamp form one
 * transaction. Start opens or reopens a transaction, AddStep extends it, and Commit or RollBack
 * ends it. A hold that starts within an open transaction without reopening it is a guest, and its
 * steps join that transaction. number is the stamp for the next new transaction, so an open one
 * with another stamp has been counted before.
 */
#include "Model/Base/Document/DocumentUndo.h"

#include <utility>

#include "Core/Assert.h"
#include "Model/Base/Document/Document.h"

namespace Model::Base {
namespace {

// Takes the steps from `first` on out of the list. The last one comes first.
template <typename Steps>
Steps TakeFrom(Steps& steps, uint32_t first) {
    Steps taken;
    taken.Reserve(steps.GetCount() - first);
    for (uint32_t index = steps.GetCount(); index-- > first;)
        taken.Append(std::move(steps[index]));
    steps.SetCount(first);
    return taken;
}

}  // namespace

void DocumentUndo::Step::Keep(DocumentNode* node) {
    if (node)
        ++node->steps;
}

void DocumentUndo::Step::Release(DocumentNode* node) {
    if (node)
        --node->steps;
}

DocumentUndo::~DocumentUndo() {
    // Dying steps may hand nodes to Delete, so they must go while deletedNodes still exists.
    Clear();
}

void DocumentUndo::AddStep(std::unique_ptr<Step> step) {
    CORE_ASSERT("Lumivex/Source/Model/Base/Document/DocumentUndo", document.IsWriting());
    if (!open)  // the transaction has just ended, and somebody reacted to that
        stamp = number;
    step->stamp = stamp;
    undoSteps.Append(std::move(step));
    if (!open)
        Finish();
}

void DocumentUndo::Delete(std::unique_ptr<DocumentNode> node) {
    // A node outside the history dies with the parameter. The others wait in deletedNodes until
    // Forget finds them free.
    if (node && node->IsInHistory()) {
        node->MarkDeleted();
        deletedNodes.Append(std::move(node));
    }
}

void DocumentUndo::Clear() {
    Forget(redoSteps);
    Forget(undoSteps);
    redoCount = undoCount = 0;
    stamp = number;  // an open transaction begins anew
    firstStep = firstOfHold = 0;
    guestSteps.SetCount(0);
}

void DocumentUndo::Start(bool reopen) {
    isGuest = open && !reopen;
    firstOfHold = undoSteps.GetCount();
    if (open)
        return;
    open = true;
    firstStep = firstOfHold;
    guestSteps.SetCount(0);
    // A reopened transaction goes on with the stamp of the last one, so that old and new steps are
    // undone together.
    stamp = reopen && undoCount > 0 ? undoSteps.Last()->stamp : number;
}

void DocumentUndo::Commit() {
    if (isGuest) {
        // Remembered so that a RollBack of the surrounding transaction can repeat what the guest
        // did.
        for (uint32_t index = firstOfHold; index < undoSteps.GetCount(); ++index)
            guestSteps.Append(index);
        return;
    }
    open = false;
    if (undoSteps.GetCount() > firstStep)
        Finish();
}

void DocumentUndo::RollBack() {
    const bool reopened = stamp != number;
    const uint32_t first = isGuest ? firstOfHold : FindFirst(undoSteps, stamp);
    const uint32_t end = undoSteps.GetCount();
    Steps steps = TakeFrom(undoSteps, first);
    for (const auto& step : steps)
        step->Undo();
    if (!isGuest) {
        stamp = number;
        // The steps now run backwards: with first 4 and end 7, the step that had index 4 is
        // steps[2].
        for (const uint32_t index : guestSteps)
            steps[end - 1 - index]->Repeat();
        open = false;
        if (reopened) {
            --undoCount;
            Forget(redoSteps);  // they build on what is gone
            redoCount = 0;
        }
        if (undoSteps.GetCount() > first)
            Finish();
    }
    Forget(steps);
}

void DocumentUndo::Finish() {
    // A reopened transaction already has its number and its place in undoCount.
    if (stamp == number) {
        ++number;
        ++undoCount;
    }
    Forget(redoSteps);
    redoCount = 0;
    document.NotifyPropertyChanged({.id = Document::historyChanged});
}

void DocumentUndo::Replay(Steps& from, int32_t& fromCount, Steps& to, int32_t& toCount,
                          void (Step::*replay)()) {
    if (document.IsWriting())
        return;
    document.AcquireWriteLock(Document::AcquireMode::Open, true);
    if (!isGuest && fromCount > 0) {
        Steps steps = TakeFrom(from, FindFirst(from, from.Last()->stamp));
        for (const auto& step : steps)
            (step.get()->*replay)();
        // Steps 1 2 3 are undone and stored as 3 2 1. Redo again takes from the end, and so gets 1
        // 2 3.
        for (auto& step : steps)
            to.Append(std::move(step));
        // Commit must see no new steps here, or after a redo Finish would forget the remaining
        // redo steps.
        firstStep = undoSteps.GetCount();
        --fromCount;
        ++toCount;
        document.NotifyPropertyChanged({.id = Document::historyChanged, .replayed = true});
    }
    document.ReleaseWriteLock(Document::ReleaseMode::Commit);
}

uint32_t DocumentUndo::FindFirst(const Steps& steps, int32_t ofStamp) {
    uint32_t first = steps.GetCount();
    while (first > 0 && steps[first - 1]->stamp == ofStamp)
        --first;
    return first;
}

void DocumentUndo::Forget(Steps& steps) {
    if (steps.IsEmpty())
        return;
    // Destroying the steps releases nodes and may add to deletedNodes, so the search for free
    // nodes comes afterwards.
    steps = Steps();
    for (uint32_t index = 0; index < deletedNodes.GetCount();) {
        if (deletedNodes[index]->IsInHistory())
            ++index;
        else
            deletedNodes.RemoveAt(index);
    }
}

}  // namespace Model::Base
