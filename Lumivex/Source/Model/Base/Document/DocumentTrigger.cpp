/*
 * Finds the triggers that match a change of a node and calls their handlers. During a write hold,
 * Raise puts most matches on the document's list, which FireRaised empties later; otherwise it
 * calls them at once. One mutex guards the lists of all documents but is released around each
 * handler, so a handler may attach, detach or destroy triggers. Calls in progress are therefore
 * listed too, and Detach and the destructor wait for those on other threads.
 */
#include "Model/Base/Document/DocumentTrigger.h"

#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <utility>

#include "Model/Base/Document/Document.h"

namespace Model::Base {
namespace {

using Core::Types::Collections::ValBuffer;

// Guards the connections between triggers and nodes, the raised triggers of all documents and the
// calls in progress. Nothing is called while it is held.
std::mutex mutex;

// A call of a handler, on the stack of its thread.
struct Call {
    // Only compared, never followed, as the trigger may be gone before the call ends.
    const DocumentTrigger* trigger;
    std::thread::id thread;
    Call* next;
};
Call* calls = nullptr;
// The number of threads inside WaitForCalls. While it is 0, the end of a call need not wake
// anybody.
uint32_t waitingForCalls = 0;
std::condition_variable callEnded;

void Remove(auto& list, const auto* element) {
    const auto found = std::find(list.begin(), list.end(), element);
    if (found != list.end())
        list.RemoveAt(static_cast<uint32_t>(found - list.begin()));
}

bool Contains(const auto& list, const auto* element) {
    return std::find(list.begin(), list.end(), element) != list.end();
}

// The handler may destroy its trigger, so this touches it no more once it has called.
void CallHandler(std::unique_lock<std::mutex>& lock, DocumentTriggerHandler& handler,
                 DocumentTrigger& trigger, bool replayed) {
    Call call{&trigger, std::this_thread::get_id(), calls};
    calls = &call;
    lock.unlock();
    handler.Fire(trigger, replayed);
    lock.lock();
    // Other threads may have put their calls in front of this one meanwhile, so it need not be the
    // head of the list.
    Call** link = &calls;
    while (*link != &call)
        link = &(*link)->next;
    *link = call.next;
    if (waitingForCalls > 0)
        callEnded.notify_all();
}

void WaitForCalls(std::unique_lock<std::mutex>& lock, const DocumentTrigger* trigger) {
    const auto isCalled = [&] {
        for (const Call* call = calls; call; call = call->next) {
            // Calls on this thread do not count: a handler that detaches its own trigger would
            // otherwise wait for itself to return.
            if (call->trigger == trigger && call->thread != std::this_thread::get_id())
                return true;
        }
        return false;
    };
    ++waitingForCalls;
    // Waiting gives up the mutex, which CallHandler needs in order to take its call off the list.
    while (isCalled())
        callEnded.wait(lock);
    --waitingForCalls;
}

}  // namespace

DocumentTrigger::~DocumentTrigger() {
    std::unique_lock lock(mutex);
    for (DocumentNode* node : nodes) {
        Remove(node->triggers, this);
        if (node->document)
            Remove(node->document->raisedTriggers, this);
    }
    WaitForCalls(lock, this);
}

// A second Attach to the same node makes a second entry, which takes a Detach of its own to
// remove.
void DocumentTrigger::Attach(DocumentNode& node) {
    const std::lock_guard lock(mutex);
    node.triggers.Append(this);
    node.hasTriggers = true;
    nodes.Append(&node);
}

void DocumentTrigger::Detach(DocumentNode& node) {
    std::unique_lock lock(mutex);
    if (Contains(nodes, &node)) {
        Remove(nodes, &node);
        Remove(node.triggers, this);
        // Must follow the removal from nodes, or this node would itself count as one that stays in
        // the document.
        LeaveDocument(node);
    }
    WaitForCalls(lock, this);
}

// After the last node of a document nothing from there may fire any more, as the handler could no
// longer detach itself. Until then the news may come from the others.
void DocumentTrigger::LeaveDocument(const DocumentNode& left) {
    const bool staysInDocument = std::any_of(nodes.begin(), nodes.end(), [&](DocumentNode* node) {
        return node->document == left.document;
    });
    if (left.document && !staysInDocument)
        Remove(left.document->raisedTriggers, this);
}

// Cuts the node off from its triggers, which stay attached to their other nodes. Unlike Detach, it
// does not wait for calls in progress.
void DocumentTrigger::Forget(DocumentNode& node) {
    const std::lock_guard lock(mutex);
    for (DocumentTrigger* trigger : node.triggers) {
        Remove(trigger->nodes, &node);
        trigger->LeaveDocument(node);
    }
    node.triggers.SetCount(0);
    node.hasTriggers = false;
}

void DocumentTrigger::Raise(DocumentNode& node, const DocumentNode& changed,
                            PropertyChange change) {
    const bool later =
        change.id != DocumentNode::attachmentChanged && node.document && node.document->IsWriting();
    // Handlers run without the mutex and may change node.triggers, so the matches are collected
    // before the first call.
    ValBuffer<DocumentTrigger*> now;
    std::unique_lock lock(mutex);
    for (DocumentTrigger* trigger : node.triggers) {
        if (!trigger->Matches(&node == &changed, changed.type, change.id))
            continue;
        if (!later) {
            now.Append(trigger);
        } else if (!Contains(node.document->raisedTriggers, trigger)) {
            // Three matching changes under one hold leave a single entry here, and so lead to a
            // single call.
            node.document->raisedTriggers.Append(trigger);
            node.document->hasRaisedTriggers = true;
        }
    }
    for (DocumentTrigger* trigger : now) {
        if (Contains(node.triggers, trigger))  // an earlier one may have detached it
            CallHandler(lock, trigger->handler, *trigger, change.replayed);
    }
}

void DocumentTrigger::FireRaised(Document& document, bool replayed) {
    std::unique_lock lock(mutex);
    auto& raised = document.raisedTriggers;
    while (!raised.IsEmpty()) {
        DocumentTrigger* trigger = raised[0];
        // Taken off before the call, so that a trigger raised again meanwhile is entered anew and
        // this loop still reaches it.
        raised.RemoveAt(0);
        CallHandler(lock, trigger->handler, *trigger, replayed);
    }
    // Reset under the same lock that showed the list to be empty, so no trigger raised in between
    // is overlooked.
    document.hasRaisedTriggers = false;
}

bool DocumentTrigger::Matches(bool ownChange, NodeType type, uint32_t id) const {
    // With ownChangesOnly, a change that reaches the node from another one is ignored, whatever
    // its id.
    return (ownChange || !ownChangesOnly) &&
           std::any_of(matches.begin(), matches.end(), [&](const Match& match) {
               return match.id == id && (match.type == NodeType::Any || match.type == type);
           });
}

DocumentNodePropertiesTrigger::DocumentNodePropertiesTrigger(
    DocumentTriggerHandler& handler, const std::vector<uint32_t>& propertyIds)
    : DocumentTrigger(handler, true, [&] {
          std::vector<Match> matches;
          // Any is enough here, since ownChangesOnly already limits the changes to those of the
          // attached nodes.
          for (const uint32_t id : propertyIds)
              matches.push_back({NodeType::Any, id});
          return matches;
      }()) {}

}  // namespace Model::Base
