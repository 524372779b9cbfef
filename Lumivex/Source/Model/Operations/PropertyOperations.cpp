/*
 * Changes one thing on many objects at once: a layer, a motion fixture, an aim, a plot symbol, or
 * the frames in slots and wheels of lamps. Each Execute holds a write lock on the document for its
 * whole walk, and ForEach hands the objects that pass the filter to a callback that edits them in
 * place. Filters, gobos, symbols and frame lists are cloned for each receiver, while layers and
 * motion fixtures are only referred to. The two Add operations share one template.
 */
#include "Model/Operations/PropertyOperations.h"

#include <memory>

#include "Model/Base/Drafting/PlotSymbol.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Optics/FrameList.h"
#include "Model/Base/Optics/LightingFixtureWheel.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/Walk.h"

namespace Model::Operations {

using namespace Base;

namespace {

// The member pointers choose the case: the flag says whether a lamp has such a slot at all, and
// the content is the part of the new frame that gets the item.
template <typename Item>
void AddSlotFrame(Project& project, bool LightingFixture::*hasSlot,
                  DocumentNodeProperty<Item> FrameList::Frame::*content, const Item& item) {
    const DocumentWriteTransactionLock lock(&project);
    ForEach<LightingFixture>(project, VisitorFilter::Highlighted, [&](LightingFixture& lamp) {
        if (!(lamp.*hasSlot))
            return;
        auto frame = std::make_unique<FrameList::Frame>(&project);
        ((*frame).*content).Set(item.Clone(&project), false);
        lamp.SlotFrames->Frames.Add(std::move(frame));
    });
}

}  // namespace

void SetLayerOperation::Execute(Project& project, VisitorFilter filter, Layer* layer,
                                bool recordUndo) {
    const DocumentWriteTransactionLock lock(&project);
    ForEach(project, filter, [&](Object& object) {
        // Objects already on the layer are passed over, so that they record no needless undo.
        if (object.Layer.Get() != layer)
            object.Layer.Set(layer, recordUndo);
    });
}

void SetLayerOperation::ExecuteOn(Object& root, Layer* layer) {
    const DocumentWriteTransactionLock lock(root.GetDocument());
    ForEach(root, VisitorFilter::All, [&](Object& object) { object.Layer.Set(layer, false); });
}

void SetMotionFixtureOperation::Execute(std::span<Object* const> objects, MotionFixture& fixture) {
    const DocumentWriteTransactionLock lock(fixture.GetDocument());
    for (Object* root : objects) {
        // With a group that holds the fixture and a lamp, the group and the fixture are skipped
        // and the lamp is set.
        ForEach(*root, VisitorFilter::All, [&](Object& object) {
            // It would inherit itself from a group around it.
            if (&object != &fixture && !fixture.IsDescendantOf(&object) && !IsLabelOrHandle(object))
                object.MotionFixture.Set(&fixture, true);
        });
    }
}

void FocusOperation::Execute(Project& project, const Core::Types::Composite::Vector3f& target,
                             DmxUniverseFeedbackBuffer* buffer, bool recordUndo) {
    const DocumentWriteTransactionLock lock(&project);
    ForEach<LightingFixture>(project, VisitorFilter::Selected, [&](LightingFixture& lamp) {
        lamp.AimAt(target, buffer, recordUndo);
    });
}

void RemoveSlotFramesOperation::Execute(Project& project, Frames which) {
    const DocumentWriteTransactionLock lock(&project);
    ForEach<LightingFixture>(project, VisitorFilter::Selected, [&](LightingFixture& lamp) {
        DocumentNodeList<FrameList::Frame>& frames = lamp.SlotFrames->Frames;
        // Runs from the back, as a removal shifts what follows. With 3 frames the index goes 2, 1,
        // 0; an empty list never enters the loop.
        for (uint32_t index = frames.GetCount(); index-- > 0;) {
            // The frame goes as a whole, even if it also holds the other kind.
            if (which == Frames::Gobos ? bool(frames[index]->Gobo) : bool(frames[index]->Filter))
                frames.RemoveAt(index);
        }
    });
}

void SetPlotSymbolOperation::Execute(Project& project, const PlotSymbol& symbol) {
    const DocumentWriteTransactionLock lock(&project);
    ForEach<Fixture>(project, VisitorFilter::Highlighted, [&](Fixture& fixture) {
        fixture.PlotSymbol.Set(symbol.Clone(&project), true);
    });
}

void AddFilterOperation::Execute(Project& project, const Filter& filter) {
    AddSlotFrame(project, &LightingFixture::HasFilterSlot, &FrameList::Frame::Filter, filter);
}

void AddGoboOperation::Execute(Project& project, const Gobo& gobo) {
    AddSlotFrame(project, &LightingFixture::HasGoboSlot, &FrameList::Frame::Gobo, gobo);
}

bool ReplaceFrameListOperation::Fits(const LightingFixtureWheel& wheel, const FrameList& list) {
    return wheel.Slots && wheel.Slots->OriginalIdentifier == list.OriginalIdentifier;
}

void ReplaceFrameListOperation::Execute(Project& project, const FrameList& list) {
    const DocumentWriteTransactionLock lock(&project);
    ForEach<LightingFixture>(project, VisitorFilter::Highlighted, [&](LightingFixture& lamp) {
        // Several wheels of one lamp may fit, and each gets its own clone.
        for (LightingFixtureWheel* wheel : lamp.Wheels) {
            if (Fits(*wheel, list))
                wheel->Slots.Set(list.Clone(&project), true);
        }
    });
}

}  // namespace Model::Operations
