#pragma once

#include <cstdint>

#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Model/Base/Records/RecordVisitor.h"
#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

// Adds to a record what the kinds of stage objects share: their materials, in all the forms that
// files have had for them. Copies have theirs from Wizard::Assign.
class WizardRecord final : public Base::RecordVisitor {
public:
    using Color = Core::Types::Color;
    using String = Core::Types::String;
    static constexpr Color grey{200, 200, 200};

    enum class ColorOrder { BlueFirst, RedFirst };  // of the bytes in files

    using RecordVisitor::RecordVisitor;

    void VisitByteFlag(bool& flag, const String& tag);  // in tagged files too
    void VisitUnusedWord(uint32_t written);             // in streams only

    void VisitMaterial(Wizard::Part& part, const String& tag = U"Material");
    // The oldest tagged files have this colour and a transparency in place of that material.
    void VisitOldestColor(Wizard::Part& part, const String& tag = U"Color", Color color = grey);
    // For a part that had only a colour in tagged files and older streams.
    void VisitMaterialOrColor(Wizard::Part& part, const String& colorTag, Color color = grey,
                              ColorOrder order = ColorOrder::BlueFirst);

private:
    void SetConverted(Wizard::Part& part, Color color, float transparency);
};

}  // namespace Model::Wizards
