#pragma once

#include <cstdint>

#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

// Goes through what a kind of stage object keeps, as a FieldVisitor does, and through its materials
// in all the forms that files have had for them.
class WizardRecord {
public:
    using Color = Core::Types::Color;
    using String = Core::Types::String;
    static constexpr Color grey{200, 200, 200};

    enum class ColorOrder { BlueFirst, RedFirst };  // of the bytes in files

    // For a copy, which takes the fields alone.
    explicit WizardRecord(Base::FieldCopier& fields) : Fields(fields) {}
    WizardRecord(Base::FieldWriter& fields, Base::ProjectSerializationContext& context,
                 Core::IO::StreamWriter& writer)
        : Fields(fields), writing(&context), writer(&writer) {}
    WizardRecord(Base::FieldReader& fields, Base::ProjectDeserializationContext& context,
                 Core::IO::StreamReader& reader)
        : Fields(fields), reading(&context), reader(&reader) {}
    WizardRecord(Base::TaggedFieldReader& fields, Base::ProjectDeserializationContext& context,
                 const Core::IO::BlockTree& element)
        : Fields(fields), reading(&context), element(&element) {}

    template <typename T>
    void Visit(T& value, const String& tag = {}) {
        Fields.Visit(value, tag);
    }
    void VisitByteFlag(bool& flag, const String& tag);  // in tagged files too
    void VisitUnusedWord(uint32_t written);
    void VisitPoints(Core::Types::Collections::ValBuffer<Core::Types::Composite::Vector2f>& points);

    void VisitMaterial(Wizard::Part& part, const String& tag = U"Material");
    // The oldest tagged files have this colour and a transparency in place of that material.
    void VisitOldestColor(Wizard::Part& part, const String& tag = U"Color", Color color = grey);
    // For a part that had only a colour in tagged files and older streams.
    void VisitMaterialOrColor(Wizard::Part& part, const String& colorTag, Color color = grey,
                              ColorOrder order = ColorOrder::BlueFirst);

    bool IsTagged() const { return element != nullptr; }
    uint32_t GetVersion() const { return Fields.GetVersion(); }  // the newest but in streams

    Base::FieldVisitor& Fields;

private:
    void SetConverted(Wizard::Part& part, Color color, float transparency);

    Base::ProjectSerializationContext* const writing = nullptr;
    Base::ProjectDeserializationContext* const reading = nullptr;
    Core::IO::StreamWriter* const writer = nullptr;
    Core::IO::StreamReader* const reader = nullptr;
    const Core::IO::BlockTree* const element = nullptr;
};

}  // namespace Model::Wizards
