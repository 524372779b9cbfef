#pragma once

#include <cstdint>
#include <memory>

#include "Model/Base/Bodies/Body.h"
#include "Model/Base/Bodies/MaterialProperty.h"
#include "Model/Base/Drafting/Length.h"
#include "Model/Base/Records/RecordedObject.h"
#include "Model/Base/Scenery/TrussAnnotation.h"
#include "Model/Base/Scenery/TrussShape.h"

namespace Model::Base {

// One piece of truss, from the library or with dimensions of the user's. Files hold only its
// numbers, which TrussShape explains; its body follows them from the moment it is attached.
//
//   auto truss = std::make_unique<Truss>(project, TrussType::Square);
//   truss->SectionLength.SetWithoutUndo(3);
class Truss final : public RecordedObject<Truss> {
public:
    using ModelTypes = TrussType;

    explicit Truss(Project* project, ModelTypes type = {});

    void Attach(DocumentNode* newParent, bool replayed, bool silent) override;
    void NotifyPropertyChanged(PropertyChange change) override;
    void NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) override;
    static constexpr Core::Types::String elementName = U"Truss";
    void VisitRecord(RecordVisitor& record);
    void Accept(ProjectVisitor& visitor) override;
    void AcceptParts(ProjectVisitor& visitor, bool matches) override;
    // Material and label, but not what kind of truss it is.
    void Assign(const Object& source, uint32_t flags) override;
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override;
    void CollectTriangles(TriangleCollector& collector) const override;

    TrussShape GetShape() const;
    bool ChangesShape(PropertyChange change) const;
    void BuildBody();
    // "2m", "90° / 6m" for an arc, "45°" for an angled corner; empty for a junction.
    Core::Types::String GetLengthText() const;

    bool Editable = false;  // whether the user may change its shape
    Core::Types::Uuid LibraryIdentifier;
    uint32_t LibraryRevision = 0;
    uint32_t LibrarySchemeRevision = 0;
    uint32_t LibrarySchemeRevisionRecognizedAtSave = 0;

    static constexpr uint32_t colorId = 0x0A000B, materialSlotId = 0x0A001D;
    DocumentProperty<Core::Types::String> Make{this, 0x0A0001, U""};
    DocumentProperty<Core::Types::String> Name{this, 0x0A0002, U""};
    DocumentProperty<Core::Types::String> Part{this, 0x0A0003, U""};
    DocumentProperty<Core::Types::String> ShortName{this, 0x0A0004, U""};
    DocumentProperty<ModelTypes> Type{this, 0x0A0005};
    DocumentProperty<TrussEndings> Endings{this, 0x0A0006};
    DocumentProperty<TrussBracing> VerticalBracings{this, 0x0A0007};
    DocumentProperty<TrussBracing> TopBracings{this, 0x0A0008};
    DocumentProperty<TrussBracing> BottomBracings{this, 0x0A0009};
    DocumentProperty<float> Weight{this, 0x0A000A};  // kilograms
    DocumentProperty<Core::Types::Color> Color{this, colorId, {0xDC, 0xC8, 0xC8, 0}};
    DocumentProperty<float> TubeDiameter{this, 0x0A000C, 0.05f};
    DocumentProperty<float> BraceDiameter{this, 0x0A000D, 0.02f};
    DocumentProperty<float> SectionWidth{this, 0x0A000E, 0.34f};
    DocumentProperty<float> SectionHeight{this, 0x0A000F, 0.34f};
    DocumentProperty<float> SectionLength{this, 0x0A0010, 2.0f};
    DocumentProperty<float> CircleAngle{this, 0x0A0011};
    DocumentProperty<float> CircleDiameter{this, 0x0A0012, 6.0f};
    DocumentProperty<float> LegLengths[6]{{this, 0x0A0013}, {this, 0x0A0014}, {this, 0x0A0015},
                                          {this, 0x0A0016}, {this, 0x0A0017}, {this, 0x0A0018}};
    DocumentProperty<int32_t> VerticalBracingCount{this, 0x0A0019};
    DocumentProperty<int32_t> TopBracingCount{this, 0x0A001A};
    DocumentProperty<int32_t> BottomBracingCount{this, 0x0A001B};
    DocumentNodeProperty<Base::Body> Body{this, 0x0A001C};  // there always is one
    MaterialProperty MaterialSlot{this, materialSlotId};
    DocumentNodeProperty<TrussAnnotation> Label{this, 0x0A001E};  // there always is one
    DocumentProperty<Core::Types::String> Annotation{this, 0x0A001F, U""};
    DocumentProperty<bool> ShowPart{this, 0x0A0020};
    DocumentProperty<bool> ShowDimensions{this, 0x0A0021};
    DocumentProperty<bool> ShowHeight{this, 0x0A0022};  // of its lowest point
    DocumentProperty<LengthRounding> Precision{this, 0x0A0023, LengthRounding::Fine};
    DocumentProperty<LengthUnit> Units{this, 0x0A0024};

private:
    void ForEachLabel(const LabelFunction& function) const override;
    bool IsGeneric() const { return Make.Get() == U"Generic"; }
    void VisitLibraryEntry(RecordVisitor& record);
    void VisitShape(RecordVisitor& record);
    void VisitSettings(RecordVisitor& record);
};

}  // namespace Model::Base
