/*
 * Owns child nodes in order and makes each change to them undoable, except where the caller asks
 * otherwise. A change takes the write lock, alters the array, hands a step to the history,
 * attaches or detaches the node and then notifies. At any moment a node belongs either to a list
 * or to the step that took it out. Steps remember positions as a Place, which GetIndex and Take
 * translate back, so that they still work when the list has changed in between.
 */
#include "Model/Base/Document/DocumentNodeList.h"

#include <algorithm>

#include "Model/Base/Document/Document.h"

namespace Model::Base {

// One added or removed node. The step owns the node while it is out of the list: from the start
// for a removal, after an undo for an addition.
class DocumentNodeListBase::UndoData final : public DocumentUndo::Step {
public:
    enum class Kind { Add, Remove };

    UndoData(DocumentNodeListBase& list, DocumentNode* node, Place place, Kind kind)
        : list(list), node(node), place(place), kind(kind), ownsNode(kind == Kind::Remove) {
        Keep(&list.GetOwner());
        Keep(node);
    }
    ~UndoData() override {
        Release(node);
        if (ownsNode)
            list.GetOwner().GetDocument()->GetUndo().Delete(std::unique_ptr<DocumentNode>(node));
        // Released last, because the lines above still reach the document through the list's
        // owner.
        Release(&list.GetOwner());
    }
    void Undo() override { kind == Kind::Add ? TakeOut() : PutBack(); }
    void Redo() override { kind == Kind::Add ? PutBack() : TakeOut(); }
    // Does the change anew on the present state, through the recording RemoveAt and Insert.
    // `attached` is tested before the exchange, so that the step keeps its node when the list
    // cannot take it.
    void Repeat() override {
        const uint32_t index = list.IndexOf(node);
        if (kind == Kind::Remove && index != none)
            list.RemoveAt(index);
        else if (kind == Kind::Add && list.attached && std::exchange(ownsNode, false))
            list.Insert(std::unique_ptr<DocumentNode>(node), list.GetIndex(place), true);
    }

private:
    void TakeOut() {
        if (!list.Take(node, place))
            return;
        ownsNode = true;
        if (list.attached)
            node->Detach(true);
        list.Notify(false, true);
    }
    void PutBack() {
        // Without ownership the node is elsewhere, and putting it in again would list it twice.
        if (!std::exchange(ownsNode, false))
            return;
        list.Put(node, list.GetIndex(place));
        if (list.attached)
            node->Attach(&list.GetOwner(), true, false);
        list.Notify(false, true);
    }

    DocumentNodeListBase& list;
    DocumentNode* const node;
    const Place place;
    const Kind kind;
    bool ownsNode;
};

// Owns nothing, as the node goes straight from one list to the other.
class DocumentNodeListBase::MoveStep final : public DocumentUndo::Step {
public:
    MoveStep(DocumentNode* node, DocumentNodeListBase& from, Place fromPlace,
             DocumentNodeListBase& to, Place toPlace)
        : node(node), from(from), to(to), fromPlace(fromPlace), toPlace(toPlace) {
        Keep(node);
        Keep(&from.GetOwner());
        Keep(&to.GetOwner());
    }
    ~MoveStep() override {
        Release(node);
        Release(&from.GetOwner());
        Release(&to.GetOwner());
    }
    void Undo() override { Replay(to, toPlace, from, fromPlace); }
    void Redo() override { Replay(from, fromPlace, to, toPlace); }
    void Repeat() override {
        const uint32_t index = from.IndexOf(node);
        // A node must not land in a list beneath itself, which would cut the two off as a ring.
        if (index != none && to.attached && !to.IsWithin(node))
            from.Move(index, to, to.GetIndex(toPlace));
    }

private:
    void Replay(DocumentNodeListBase& source, const Place& sourcePlace,
                DocumentNodeListBase& target, const Place& targetPlace) {
        if (!source.Take(node, sourcePlace))
            return;
        source.Notify(false, true);
        // The index is worked out after the node was taken, since both lists may be the same.
        target.Put(node, target.GetIndex(targetPlace));
        target.Adopt(*node, true);
        target.Notify(false, true);
    }

    DocumentNode* const node;
    DocumentNodeListBase& from;
    DocumentNodeListBase& to;
    const Place fromPlace;
    const Place toPlace;
};

DocumentNodeListBase::~DocumentNodeListBase() {
    for (DocumentNode* node : std::exchange(nodes, {}))
        Destroy(node);
}

uint32_t DocumentNodeListBase::IndexOf(const DocumentNode* node) const {
    const auto found = std::find(nodes.begin(), nodes.end(), node);
    return found == nodes.end() ? none : static_cast<uint32_t>(found - nodes.begin());
}

void DocumentNodeListBase::Insert(std::unique_ptr<DocumentNode> node, uint32_t index,
                                  bool recordUndo) {
    Document* document = GetOwner().GetDocument();
    const DocumentWriteTransactionLock lock(document);
    const bool recorded = recordUndo && document;
    DocumentNode* const added = node.release();
    const Place place = GetPlace(index);
    Put(added, index);
    if (recorded) {
        // Recorded before Attach, whose listeners may react with steps of their own that have to
        // follow this one.
        document->GetUndo().AddStep(
            std::make_unique<UndoData>(*this, added, place, UndoData::Kind::Add));
    }
    if (attached)
        added->Attach(&GetOwner(), false, false);
    Notify(recorded, false);
}

void DocumentNodeListBase::RemoveAt(uint32_t index) {
    Document* document = GetOwner().GetDocument();
    if (!document) {
        DeleteAt(index);
        return;
    }
    const DocumentWriteTransactionLock lock(document);
    DocumentNode* const node = nodes[index];
    const Place place = GetPlace(index);
    nodes.RemoveAt(index);
    // From here on the step owns the node, which therefore outlives its removal.
    document->GetUndo().AddStep(
        std::make_unique<UndoData>(*this, node, place, UndoData::Kind::Remove));
    if (attached)
        node->Detach(false);
    Notify(true, false);
}

void DocumentNodeListBase::DeleteAt(uint32_t index) {
    Document* document = GetOwner().GetDocument();
    const DocumentWriteTransactionLock lock(document);
    std::unique_ptr<DocumentNode> node(nodes[index]);
    nodes.RemoveAt(index);
    // Passed as replayed, so that listeners make no changes of their own to a deletion that has no
    // undo.
    if (attached)
        node->Detach(true);
    if (document)
        document->GetUndo().Delete(std::move(node));
    Notify(false, false);
}

void DocumentNodeListBase::Clear() {
    Document* document = GetOwner().GetDocument();
    const DocumentWriteTransactionLock lock(document);
    // Flag and count are read anew in each round, as a listener may change both.
    for (uint32_t index = 0; attached && index < nodes.GetCount(); ++index)
        nodes[index]->Detach(true);
    for (DocumentNode* node : std::exchange(nodes, {})) {
        std::unique_ptr<DocumentNode> owned(node);
        if (document)
            document->GetUndo().Delete(std::move(owned));
    }
    Notify(false, false);
}

// The target index counts without the node, also within one list. Moving A in A B C D from 0 to 2
// leaves B C D, records the place behind C and gives B C A D; undo takes A from 2 and puts it back
// at the front. Larger indices, `none` among them, mean the end. The source's listeners are told
// while the node is in neither list.
void DocumentNodeListBase::Move(uint32_t index, DocumentNodeListBase& target,
                                uint32_t targetIndex) {
    Document* document = GetOwner().GetDocument();
    const DocumentWriteTransactionLock lock(document);
    DocumentNode* const node = nodes[index];
    const Place place = GetPlace(index);
    nodes.RemoveAt(index);
    targetIndex = std::min(targetIndex, target.GetCount());
    if (document) {
        document->GetUndo().AddStep(
            std::make_unique<MoveStep>(node, *this, place, target, target.GetPlace(targetIndex)));
    }
    Notify(document != nullptr, false);
    target.Put(node, targetIndex);
    target.Adopt(*node, false);
    target.Notify(document != nullptr, false);
}

void DocumentNodeListBase::OnAttach(bool replayed) {
    if (attached)
        return;
    attached = true;
    for (uint32_t index = 0; index < nodes.GetCount(); ++index)
        nodes[index]->Attach(&GetOwner(), replayed, false);
}

void DocumentNodeListBase::OnDetach(bool replayed) {
    if (!attached)
        return;
    // Cleared first, so that a node inserted by a listener during the loop is not attached.
    attached = false;
    for (uint32_t index = 0; index < nodes.GetCount(); ++index)
        nodes[index]->Detach(replayed);
}

DocumentNode* DocumentNodeListBase::FindNode(const DocumentNode::Predicate& predicate) const {
    for (DocumentNode* node : nodes) {
        if (DocumentNode* found = node->FindNode(predicate))
            return found;
    }
    return nullptr;
}

// Grows the array by one and shifts the tail. X put at 1 into A B C: append gives A B C X, the
// shift A B B C, the last line A X B C. An index equal to the old count shifts nothing; a larger
// one is not allowed.
void DocumentNodeListBase::Put(DocumentNode* node, uint32_t index) {
    nodes.Append(node);
    std::move_backward(nodes.begin() + index, nodes.end() - 1, nodes.end());
    nodes[index] = node;
}

// For a place behind B with index 2 in A B C: once A is gone, slot 1 holds C, so B is searched,
// found at 0, and the answer is 1. The neighbour is merely compared, never dereferenced. If it has
// left the list, the node goes to the front.
uint32_t DocumentNodeListBase::GetIndex(const Place& place) const {
    if (!place.neighbour)
        return 0;
    // Almost always nothing has moved since.
    if (place.index <= nodes.GetCount() && nodes[place.index - 1] == place.neighbour)
        return place.index;
    return IndexOf(place.neighbour) + 1;  // none + 1 is 0
}

// Tries the remembered index first and searches when another node stands there. False means that
// the node is no longer in this list, and the callers then leave everything as it is.
bool DocumentNodeListBase::Take(const DocumentNode* node, const Place& place) {
    const bool inPlace = place.index < nodes.GetCount() && nodes[place.index] == node;
    const uint32_t index = inPlace ? place.index : IndexOf(node);
    if (index == none)
        return false;
    nodes.RemoveAt(index);
    return true;
}

}  // namespace Model::Base
