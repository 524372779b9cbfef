/*
 * Applies what a console knows of a fixture, either to a clone of a library fixture or to an
 * existing one. Both ways end in Patch, which works on the first controller; CreateFixture
 * bypasses undo, while AssignTo records every change. GetPlacement only computes a matrix, which
 * the caller has to apply.
 */
#include "UI/Support/Editing/PatchEntry.h"

#include <algorithm>

#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Fixtures/Rotations.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/PropertyOperations.h"

namespace UI::Support {

using namespace Model::Base;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;

namespace {

// A universe, an address or a mode that does not exist leaves the fixture's own.
void Patch(Fixture& fixture, const PatchEntry& entry, bool recordUndo) {
    if (fixture.Controllers.IsEmpty())
        return;
    FixtureController& controller = *fixture.Controllers[0];
    // A nil universe removes the patch and leaves the mode alone.
    if (entry.Universe.IsNil())
        return controller.Patch.Set(nullptr, 0, recordUndo);
    DmxUniverse* const universe =
        fixture.GetProject()->DmxUniverses.FindByIdentifier(entry.Universe);
    // Addresses count from 0, so channelCount itself is already out of range. Returning here keeps
    // the mode as well as the patch.
    if (!universe || entry.Address >= DmxUniverse::channelCount)
        return;
    controller.Patch.Set(universe, entry.Address, recordUndo);

    if (entry.Mode.IsNil()) {
        controller.SetModeByChannelCount(entry.ChannelCount, recordUndo);
        return;
    }
    const auto mode =
        std::ranges::find(controller.Modes, entry.Mode, &FixtureControllerMode::LibraryIdentifier);
    // The active mode is stored as an index into the controller's modes.
    if (mode != controller.Modes.end())
        controller.ActiveMode.Set(int32_t(mode - controller.Modes.begin()), recordUndo);
}

void FillIfEmpty(DocumentProperty<String>& property, const String& text) {
    // An empty text from the console erases nothing and adds no undo step.
    if (property.Get().IsEmpty() && !text.IsEmpty())
        property.Set(text, true);
}

}  // namespace

std::unique_ptr<Fixture> PatchEntry::CreateFixture(Project& project) const {
    // The clone of a fixture is a fixture, which makes the cast valid; release hands its ownership
    // to the new pointer.
    std::unique_ptr<Fixture> fixture(Type ? static_cast<Fixture*>(Type->Clone(&project).release())
                                          : nullptr);
    if (!fixture)
        return nullptr;
    fixture->ConsoleIdentifier.SetWithoutUndo(ConsoleIdentifier);
    fixture->Unit.SetWithoutUndo(Unit);
    fixture->Channel.SetWithoutUndo(Channel);
    fixture->Circuit.SetWithoutUndo(Circuit);
    fixture->Note.SetWithoutUndo(Note);
    Patch(*fixture, *this, false);
    Model::Operations::SetLayerOperation::ExecuteOn(*fixture, project.CurrentDrawingLayer.Get());
    return fixture;
}

Matrix4f PatchEntry::GetPlacement(const Fixture& fixture) const {
    const auto* lamp = As<LightingFixture>(fixture);
    Matrix4f placement;
    // A lamp prefers its own angles when both are given, other fixtures prefer the pan reference.
    // With neither, no rotation is set.
    if (Angles && (lamp || !PanReferenceAngles)) {
        placement.SetEulerRotation(*Angles);
    } else if (PanReferenceAngles) {
        placement.SetEulerRotation(*PanReferenceAngles);
        if (lamp) {
            // The angles describe where the pan rests, so the lamp's own pan reference is turned
            // back first: 0.5 becomes -0.5 about the y axis, or stays 0.5 when mirrored.
            const auto pan = lamp->GetPanReference();
            placement.PreMultiply(MakeRotation(yAxis, pan.Mirrored ? pan.Angle : -pan.Angle));
        }
    }
    placement.SetTranslation(Position);
    placement.ResetIfInvalid();
    return placement;
}

void PatchEntry::AssignTo(Fixture& fixture) const {
    fixture.ConsoleIdentifier.Set(ConsoleIdentifier, true);
    FillIfEmpty(fixture.Unit, Unit);
    FillIfEmpty(fixture.Circuit, Circuit);
    FillIfEmpty(fixture.Note, Note);
    // Channel 0 counts as none on both sides.
    if (fixture.Channel == 0 && Channel != 0)
        fixture.Channel.Set(Channel, true);
    // Unlike the texts, an existing patch is replaced.
    Patch(fixture, *this, true);
}

}  // namespace UI::Support
