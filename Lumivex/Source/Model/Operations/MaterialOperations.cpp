/*
 * Sets the material of highlighted objects, and measures and changes the material mapping of
 * selected ones. Each operation locks the project for its whole walk, to read or to write. When a
 * material is set, a static or a truss offers one slot and a wizard one for each part, and
 * CollectParts gives the part ids by which a caller can choose among the latter.
 */
#include "Model/Operations/MaterialOperations.h"

#include <algorithm>

#include "Model/Base/Objects/As.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Scenery/Truss.h"
#include "Model/Operations/Walk.h"
#include "Model/Wizards/Wizard.h"

namespace Model::Operations {

using namespace Base;
using Core::Types::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Wizards::Wizard;
using Wizards::WizardPart;

namespace {

// Shared by CollectParts and Execute, so that no part is offered which would then be passed over.
bool TakesMaterial(const WizardPart& part) {
    return part.Defined.Material != WizardPart::Materials::Fixed;
}

}  // namespace

std::vector<uint32_t> SetMaterialOperation::CollectParts(Project& project) {
    const DocumentReadTransactionLock lock(&project);
    std::vector<uint32_t> ids;
    ForEach<Wizard>(project, VisitorFilter::Highlighted, [&](const Wizard& wizard) {
        for (const WizardPart* part : wizard.GetParts()) {
            // Several wizards may have parts of the same id. Each id is listed once, in the order
            // in which it is first met.
            if (TakesMaterial(*part) && std::ranges::find(ids, part->Id) == ids.end())
                ids.push_back(part->Id);
        }
    });
    return ids;
}

// A null material empties the slots. The part id narrows down wizards only: highlighted statics
// and trusses take the material whatever it is.
void SetMaterialOperation::Execute(Project& project, const Material* material, uint32_t partId) {
    const DocumentWriteTransactionLock lock(&project);
    bool isUsed = false;
    const auto apply = [&](MaterialProperty& slot) {
        // Each slot gets a clone of its own, so no two slots share one and the caller keeps the
        // original.
        slot.Material.Set(material ? material->Clone(&project, false) : nullptr, true);
        isUsed = true;
    };
    const auto applyToParts = [&](const Wizard& wizard) {
        for (WizardPart* part : wizard.GetParts()) {
            if (!TakesMaterial(*part) || (partId != everyPart && partId != part->Id))
                continue;
            apply(part->MaterialSlot);
            // The mapping returns to the wizard's default along with a new material. Emptying the
            // slot leaves the mapping as it was.
            if (material) {
                part->MaterialSlot.MappingTransformation.Set(
                    wizard.GetDefaultMaterialMappingTransformation(), true);
            }
        }
    };
    ForEach(project, VisitorFilter::Highlighted, [&](Object& object) {
        if (auto* drawn = As<Static>(object))
            apply(drawn->MaterialSlot);
        else if (auto* truss = As<Truss>(object))
            apply(truss->MaterialSlot);
        else if (const auto* wizard = As<Wizard>(object))
            applyToParts(*wizard);
    });
    // Comes last, as it depends on whether a slot took the material. A call that meets no slot
    // leaves the list of the project unchanged, and one that is listed under the same identifier
    // is not added twice.
    if (isUsed && material && !project.Materials.FindByIdentifier(material->Identifier))
        project.Materials.Add(material->Clone(&project, false));
}

void SetMaterialMappingStyleOperation::Execute(Project& project,
                                               MaterialProperty::MappingStyles style) {
    const DocumentWriteTransactionLock lock(&project);
    const auto apply = [&](MaterialProperty& slot) {
        // Slots that have the style already are skipped, which spares an undo record.
        if (slot.MappingStyle != style)
            slot.MappingStyle.Set(style, true);
    };
    ForEach<Static>(project, VisitorFilter::Selected,
                    [&](Static& object) { apply(object.MaterialSlot); });
    ForEach<Wizard>(project, VisitorFilter::Selected, [&](const Wizard& wizard) {
        for (WizardPart* part : wizard.GetParts()) {
            // Narrower than TakesMaterial: it is not enough that the material of the part is not
            // fixed.
            if (part->Defined.Material == WizardPart::Materials::Mappable)
                apply(part->MaterialSlot);
        }
    });
}

// Joins what the selected objects report for the region. With nothing selected the box stays as it
// was constructed.
BoundingBox GetMaterialMappingExtentOperation::Execute(Project& project,
                                                       const MappingRegion* region) {
    const DocumentReadTransactionLock lock(&project);
    BoundingBox box;
    ForEach(project, VisitorFilter::Selected,
            [&](const Object& object) { box.Include(object.GetMaterialMappingExtent(region)); });
    return box;
}

// Leaves it to the caller whether undo is recorded, and hands that choice on to each object.
void TransformMaterialMappingOperation::Execute(Project& project, const Matrix4f& matrix,
                                                bool recordUndo) {
    const DocumentWriteTransactionLock lock(&project);
    ForEach(project, VisitorFilter::Selected,
            [&](Object& object) { object.TransformMaterialMapping(matrix, recordUndo); });
}

void SetMaterialMappingTransformationOperation::Execute(Project& project, const Matrix4f& matrix) {
    const DocumentWriteTransactionLock lock(&project);
    ForEach(project, VisitorFilter::Selected,
            [&](Object& object) { object.SetMaterialMappingTransformation(matrix, true, true); });
}

// Takes no matrix, as each object finds its own way back.
void ResetMaterialMappingTransformationOperation::Execute(Project& project) {
    const DocumentWriteTransactionLock lock(&project);
    ForEach(project, VisitorFilter::Selected,
            [](Object& object) { object.ResetMaterialMappingTransformation(true); });
}

}  // namespace Model::Operations
