#include "Model/Wizards/WizardRecord.h"

#include "Core/IO/BlockTree.h"
#include "Core/IO/ReadBuffer.h"
#include "Core/IO/WriteBuffer.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"

namespace Model::Wizards {

using namespace Base;

constexpr uint32_t firstVersionWithMaterialsForAllParts = 240000018;

void WizardRecord::VisitByteFlag(bool& flag, const String& tag) {
    if (element)
        TaggedFieldReader(*reading, *element, 1).Visit(flag, tag);
    else
        Fields.Visit(flag);
}

void WizardRecord::VisitUnusedWord(uint32_t written) {
    if (writer || reader)
        Fields.Visit(written);
}

void WizardRecord::VisitPoints(
    Core::Types::Collections::ValBuffer<Core::Types::Composite::Vector2f>& points) {
    if (writer)
        Core::IO::WriteBuffer(*writer, points);
    else if (reader)
        Core::IO::ReadBuffer(*reading, *reader, points);
}

void WizardRecord::VisitMaterial(Wizard::Part& part, const String& tag) {
    if (writer) {
        part->MaterialSlot.Write(*writing, *writer);
    } else if (reader) {
        part->MaterialSlot.Read(*reading, *reader);
    } else if (element) {
        part->MaterialSlot.ReadChildren(*reading, *element, tag);
    }
}

void WizardRecord::VisitOldestColor(Wizard::Part& part, const String& tag, Color color) {
    if (!element || reading->Version >= firstVersionWithTransparentMaterials)
        return;
    float transparency = 0;
    Fields.Visit(color, tag);
    Fields.Visit(transparency, U"Transparency");
    SetConverted(part, color, transparency);
}

void WizardRecord::VisitMaterialOrColor(Wizard::Part& part, const String& colorTag, Color color,
                                        ColorOrder order) {
    if (!element && GetVersion() >= firstVersionWithMaterialsForAllParts)
        return VisitMaterial(part);
    if (writer) {
        const auto& material = part->MaterialSlot.Material;
        color = material ? material->BaseColor->ToRgba8() : grey;
    }
    const auto arrange = [&] {
        if (order == ColorOrder::RedFirst)
            std::swap(color.red, color.blue);
    };
    arrange();
    Fields.Visit(color, colorTag);
    arrange();
    if (reading)
        SetConverted(part, color, 0);
}

void WizardRecord::SetConverted(Wizard::Part& part, Color color, float transparency) {
    auto& material = part->MaterialSlot.Material;
    material.Set(
        reading->Materials.ConvertMaterial(part->GetProject(), material.Get(), color, transparency),
        false);
}

}  // namespace Model::Wizards
