// What files hold of a truss.

#include <algorithm>
#include <string_view>

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Scenery/Truss.h"

namespace Model::Base {

namespace {

constexpr uint32_t firstVersionWithOuterDiameter = 220000020;  // before, of the centre line
constexpr uint32_t firstVersionWithShowPart = 230000016;
constexpr uint32_t firstVersionWithEndings = 240000011;
constexpr uint32_t firstVersionWithTrussMaterials = 240000019;
constexpr uint32_t firstVersionWithShowHeight = 2019000007;
constexpr uint32_t firstVersionWithLegs = 2019000010;
constexpr uint32_t firstVersionWithHeightPrecision = 2019001001;
constexpr uint32_t firstVersionWithBracingCounts = 2022000009;
constexpr uint32_t firstVersionWithTrussNames = 2024000006;  // before, the unit served as one

constexpr uint32_t recognizedLibraryScheme = 4;

// Before there were legs, a junction had its span and a flag for being asymmetric. Each leg was
// half the span; with the flag, some were longer by half the section.
struct OldJunction {
    uint32_t type;
    char spanLeg;  // which gives the span back
    std::string_view legs;
    std::string_view longerLegs = "";
};
constexpr OldJunction oldJunctions[] = {
    {301, '1', "12"},         {302, '2', "124", "1"}, {303, '1', "1234"}, {304, '1', "15"},
    {305, '1', "135", "5"},   {306, '1', "125"},      {307, '1', "125"},  {308, '1', "1235", "25"},
    {351, '2', "12"},         {352, '2', "124", "1"}, {353, '2', "1234"}, {401, '2', "12"},
    {402, '2', "124", "1"},   {403, '2', "1234"},     {404, '2', "125"},  {405, '2', "1245", "15"},
    {406, '2', "12345", "5"}, {407, '2', "123456"},   {502, '1', "15"},   {503, '1', "135", "5"},
    {504, '1', "125"},        {505, '1', "125"},      {506, '2', "12"},   {507, '2', "12"},
    {508, '2', "124", "1"},   {509, '2', "124", "1"}, {510, '2', "1234"}, {511, '2', "1234"},
};
constexpr char legDown = '5';

const OldJunction* FindOldJunction(TrussType type) {
    const auto found = std::ranges::find(oldJunctions, uint32_t(type), &OldJunction::type);
    return found != std::end(oldJunctions) ? found : nullptr;
}

bool IsAsymmetric(const Truss& truss, const OldJunction& junction) {
    const float plain = truss.LegLengths[junction.longerLegs.starts_with('1') ? 3 : 0];
    return std::ranges::any_of(junction.longerLegs,
                               [&](char leg) { return truss.LegLengths[leg - '1'] > plain; });
}

void ConvertSpanToLegs(Truss& truss, bool isAsymmetric) {
    const OldJunction* const junction = FindOldJunction(truss.Type);
    if (!junction)
        return;
    for (const char leg : junction->legs) {
        const bool isLonger = isAsymmetric && junction->longerLegs.find(leg) != std::string::npos;
        const float section = leg == legDown ? truss.SectionHeight : truss.SectionWidth;
        truss.LegLengths[leg - '1'].Edit() = truss.SectionLength / 2 + (isLonger ? section / 2 : 0);
    }
    truss.SectionLength.Edit() = 0;
}

// What the diameter of an arc was less before firstVersionWithOuterDiameter.
float GetDiameterCorrection(const Truss& truss) {
    return truss.CircleAngle != 0 ? truss.GetShape().GetArcAllowance() : 0;
}

}  // namespace

void Truss::VisitLibraryEntry(FieldVisitor& fields) {
    const bool hasFlag = fields.GetVersion() >= firstVersionWithEndings;
    if (hasFlag)
        fields.Visit(Editable);
    fields.VisitLibraryLink(LibraryIdentifier, LibraryRevision, LibrarySchemeRevision,
                            LibrarySchemeRevisionRecognizedAtSave, recognizedLibraryScheme);
    fields.Visit(Make, U"Make");
    fields.Visit(Name, U"Name");
    fields.Visit(Part, U"Part");
    fields.Visit(ShortName, U"ShortName");
    fields.Visit(Type, U"Type");
    if (!hasFlag && fields.IsReading())
        Editable = IsGeneric();
}

void Truss::VisitShape(FieldVisitor& fields, float& length, float& diameter) {
    if (fields.GetVersion() >= firstVersionWithEndings) {
        fields.Visit(Endings, U"Endings");
        fields.Visit(VerticalBracings, U"VerticalBracings");
        fields.Visit(TopBracings, U"TopBracings");
        fields.Visit(BottomBracings, U"BottomBracings");
    }
    fields.Visit(Weight, U"Weight");
    fields.Visit(Color, U"Color");
    fields.Visit(TubeDiameter, U"TubeDiameter");
    fields.Visit(BraceDiameter, U"BraceDiameter");
    fields.Visit(SectionWidth, U"SectionWidth");
    fields.Visit(SectionHeight, U"SectionHeight");
    fields.Visit(length, U"SectionLength");
    fields.Visit(CircleAngle, U"CircleAngle");
    fields.Visit(diameter, U"CircleDiameter");
    if (fields.GetVersion() >= firstVersionWithLegs) {
        for (DocumentProperty<float>& leg : LegLengths)
            fields.Visit(leg);
    }
    if (fields.GetVersion() >= firstVersionWithBracingCounts) {
        fields.Visit(VerticalBracingCount);
        fields.Visit(TopBracingCount);
        fields.Visit(BottomBracingCount);
    }
}

void Truss::VisitLabelSettings(FieldVisitor& fields) {
    const uint32_t version = fields.GetVersion();
    fields.Visit(Annotation, U"Annotation");
    if (version >= firstVersionWithShowPart)
        fields.Visit(ShowPart);
    fields.Visit(ShowDimensions, U"ShowDimensions");
    if (version >= firstVersionWithShowHeight)
        fields.Visit(ShowHeight);
    if (version >= firstVersionWithHeightPrecision)
        fields.Visit(Precision);
    if (version >= firstVersionWithLengthUnits)
        fields.Visit(Units);
}

void Truss::SerializeRecord(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    Object::SerializeRecord(context, writer);
    FieldWriter fields(writer, context.Version);
    VisitLibraryEntry(fields);
    float length = SectionLength, diameter = CircleDiameter;
    if (context.Version < firstVersionWithLegs) {
        const OldJunction* const junction = FindOldJunction(Type);
        writer.WriteUInt8(junction && IsAsymmetric(*this, *junction));
        if (junction)
            length = 2 * LegLengths[junction->spanLeg - '1'];
    }
    if (context.Version < firstVersionWithOuterDiameter)
        diameter -= GetDiameterCorrection(*this);
    VisitShape(fields, length, diameter);
    if (context.Version >= firstVersionWithTrussMaterials)
        MaterialSlot.Write(context, writer);
    VisitLabelSettings(fields);
    Label->SerializeRecord(context, writer);
}

std::unique_ptr<Truss> Truss::Deserialize(ProjectDeserializationContext& context,
                                          Core::IO::StreamReader& reader, Project* project) {
    const uint32_t version = context.Version;
    auto truss = std::make_unique<Truss>(project);
    truss->Object::Deserialize(context, reader);
    if (version < firstVersionWithTrussNames)
        truss->InheritedText.Edit() = truss->Unit;
    FieldReader fields(reader, version);
    truss->VisitLibraryEntry(fields);
    bool isAsymmetric = false;
    if (version < firstVersionWithLegs)
        fields.Visit(isAsymmetric);
    truss->VisitShape(fields, truss->SectionLength.Edit(), truss->CircleDiameter.Edit());
    if (version < firstVersionWithLegs)
        ConvertSpanToLegs(*truss, isAsymmetric);
    if (version < firstVersionWithOuterDiameter)
        truss->CircleDiameter.Edit() += GetDiameterCorrection(*truss);
    if (version >= firstVersionWithTrussMaterials)
        truss->MaterialSlot.Read(context, reader);
    truss->VisitLabelSettings(fields);
    truss->Label->Deserialize(context, reader);
    return context.HasFailedWith(reader) ? nullptr : std::move(truss);
}

std::unique_ptr<Truss> Truss::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                   const Core::IO::BlockTree& element,
                                                   Project* project) {
    if (element.GetName() != U"Truss")
        return nullptr;
    auto truss = std::make_unique<Truss>(project);
    truss->Object::DeserializeBlockTree(context, element);
    truss->InheritedText.Edit() = truss->Unit;
    TaggedFieldReader fields(context, element);
    truss->VisitLibraryEntry(fields);
    truss->Editable = truss->IsGeneric();
    TaggedFieldReader(context, element, 1).Visit(truss->Editable, U"Editable");
    bool isAsymmetric = false;
    fields.Visit(isAsymmetric, U"Asymmetric");
    truss->VisitShape(fields, truss->SectionLength.Edit(), truss->CircleDiameter.Edit());
    ConvertSpanToLegs(*truss, isAsymmetric);
    if (context.Version != 0)
        truss->CircleDiameter.Edit() += GetDiameterCorrection(*truss);
    truss->VisitLabelSettings(fields);
    truss->Label->DeserializeBlockTree(context, element, U"UnitAnnotation");
    return context.HasFailed() ? nullptr : std::move(truss);
}

}  // namespace Model::Base
