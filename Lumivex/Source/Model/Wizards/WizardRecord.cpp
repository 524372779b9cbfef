/*
 * Visits the materials of stage objects in the forms that different file versions use, along with
 * flags and filler words that tagged files and streams treat differently. Newer forms go straight
 * to the part's material slot; older ones pass through a plain colour, which SetConverted turns
 * into a material.
 */
#include "Model/Wizards/WizardRecord.h"

#include "Core/IO/BlockTree.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"

namespace Model::Wizards {

using namespace Base;

constexpr uint32_t firstVersionWithMaterialsForAllParts = 240000018;

void WizardRecord::VisitByteFlag(bool& flag, const String& tag) {
    if (IsTagged())
        RecordVisitor(GetReading(), GetElement(), {.flagSize = sizeof(uint8_t)}).Visit(flag, tag);
    else
        Visit(flag);
}

// The word is taken by value, so whatever a read puts there is dropped when the call ends.
void WizardRecord::VisitUnusedWord(uint32_t written) {
    if (!IsCopying())
        Visit(written);
}

void WizardRecord::VisitMaterial(Wizard::Part& part, const String& tag) {
    if (!IsCopying())
        RecordVisitor::VisitMaterial(part->MaterialSlot, tag);
}

void WizardRecord::VisitOldestColor(Wizard::Part& part, const String& tag, Color color) {
    if (!IsTagged() || GetReading().Version >= firstVersionWithTransparentMaterials)
        return;
    float transparency = 0;
    Visit(color, tag);
    Visit(transparency, U"Transparency");
    SetConverted(part, color, transparency);
}

void WizardRecord::VisitMaterialOrColor(Wizard::Part& part, const String& colorTag, Color color,
                                        ColorOrder order) {
    if (!IsTagged() && Has(firstVersionWithMaterialsForAllParts))
        return VisitMaterial(part);
    if (IsWriting()) {
        // A part with no material is written as grey, whatever default the caller gave.
        const auto& material = part->MaterialSlot.Material;
        color = material ? material->BaseColor->ToRgba8() : grey;
    }
    const auto arrange = [&] {
        if (order == ColorOrder::RedFirst)
            std::swap(color.red, color.blue);
    };
    // When writing, red 10 and blue 30 are visited as 30 and 10, and the second swap puts them
    // back. A colour just read gets its right order from the second swap.
    arrange();
    Visit(color, colorTag);
    arrange();
    if (SetsValues())
        SetConverted(part, color, 0);
}

void WizardRecord::SetConverted(Wizard::Part& part, Color color, float transparency) {
    auto& material = part->MaterialSlot.Material;
    material.Set(GetReading().Materials.ConvertMaterial(part->GetProject(), material.Get(), color,
                                                        transparency),
                 false);
}

}  // namespace Model::Wizards
