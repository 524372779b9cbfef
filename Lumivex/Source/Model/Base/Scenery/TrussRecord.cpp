// What files hold of a truss.

#include <algorithm>
#include <string_view>

#include "Core/IO/BlockTree.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"
#include "Model/Base/Scenery/Truss.h"

namespace Model::Base {

namespace {

// These decide which fields a record holds, for reading and writing alike. Fields without a tag
// are found by position alone, so a wrong limit would shift whatever follows.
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
    // The number of a TrussType. Legs are digits counted from 1, so '1' is LegLengths[0], towards
    // -z, and '5' is the leg down.
    uint32_t type;
    // Must be one of the legs and never one of the longer ones, or twice its length would not be
    // the span.
    char spanLeg;  // which gives the span back
    std::string_view legs;
    std::string_view longerLegs = "";
};
// The row for 302 says that the type has legs 1, 2 and 4, that the flag lengthens leg 1, and that
// leg 2 gives the span. Types without a row, such as BoxCorner, pass through the conversions
// unchanged.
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

// Points into the table above, or is null for a type without a row.
const OldJunction* FindOldJunction(TrussType type) {
    const auto found = std::ranges::find(oldJunctions, uint32_t(type), &OldJunction::type);
    return found != std::end(oldJunctions) ? found : nullptr;
}

bool IsAsymmetric(const Truss& truss, const OldJunction& junction) {
    // The leg to compare with must be one that the flag leaves alone: leg 4 where leg 1 is among
    // the longer ones, otherwise leg 1. With no longer legs nothing is compared and the result is
    // false.
    const float plain = truss.LegLengths[junction.longerLegs.starts_with('1') ? 3 : 0];
    return std::ranges::any_of(junction.longerLegs,
                               [&](char leg) { return truss.LegLengths[leg - '1'] > plain; });
}

void ConvertSpanToLegs(Truss& truss, bool isAsymmetric) {
    const OldJunction* const junction = FindOldJunction(truss.Type);
    if (!junction)
        return;
    // A type 302 with a span of 1, a width of 0.34 and the flag gets 0.5 for legs 2 and 4, and 0.5
    // + 0.17 = 0.67 for leg 1. The leg down takes its extra from the height instead.
    for (const char leg : junction->legs) {
        const bool isLonger = isAsymmetric && junction->longerLegs.find(leg) != std::string::npos;
        const float section = leg == legDown ? truss.SectionHeight : truss.SectionWidth;
        truss.LegLengths[leg - '1'].Edit() = truss.SectionLength / 2 + (isLonger ? section / 2 : 0);
    }
    // Cleared only after the loop, which still needs the span.
    truss.SectionLength.Edit() = 0;
}

// What the diameter of an arc was less before firstVersionWithOuterDiameter.
float GetDiameterCorrection(const Truss& truss) {
    // Subtracted on writing and added on reading, so both ways must agree. A square arc 0.34 wide
    // with a diameter of 6 is written to such files as 5.66.
    return truss.CircleAngle != 0 ? truss.GetShape().GetArcAllowance() : 0;
}

}  // namespace

void Truss::VisitLibraryEntry(RecordVisitor& record) {
    const bool hasFlag = record.Has(firstVersionWithEndings);
    if (hasFlag)
        record.Visit(Editable);
    record.VisitLibraryLink(LibraryIdentifier, LibraryRevision, LibrarySchemeRevision,
                            LibrarySchemeRevisionRecognizedAtSave, recognizedLibraryScheme);
    record.Visit(Make, U"Make");
    record.Visit(Name, U"Name");
    record.Visit(Part, U"Part");
    record.Visit(ShortName, U"ShortName");
    record.Visit(Type, U"Type");
    // Versions without the flag derive it, once the fields above have been read.
    if (record.IsReadingBefore(firstVersionWithEndings))
        Editable = IsGeneric();
    if (record.IsTagged())
        RecordVisitor(record.GetReading(), record.GetElement(), {.flagSize = sizeof(uint8_t)})
            .Visit(Editable, U"Editable");
}

// Older files hold other values for the length and the diameter than the truss does.
void Truss::VisitShape(RecordVisitor& record) {
    // Set only when an older version is written. On reading, the old values go straight into the
    // properties and are converted at the end.
    const OldJunction* const junction =
        record.IsWriting() && !record.Has(firstVersionWithLegs) ? FindOldJunction(Type) : nullptr;
    bool isAsymmetric = junction && IsAsymmetric(*this, *junction);
    // Reverses ConvertSpanToLegs: legs of 0.67, 0.5 and 0.5 of a type 302 give a span of 1 and the
    // flag. These are local copies, so that saving for an older version leaves the truss itself
    // alone.
    float oldLength = junction ? 2 * LegLengths[junction->spanLeg - '1'] : SectionLength;
    float oldDiameter = CircleDiameter;
    if (record.IsWriting() && !record.Has(firstVersionWithOuterDiameter))
        oldDiameter -= GetDiameterCorrection(*this);

    if (record.IsTagged() || !record.Has(firstVersionWithLegs))
        record.Visit(isAsymmetric, U"Asymmetric");
    if (record.Has(firstVersionWithEndings)) {
        record.Visit(Endings, U"Endings");
        record.Visit(VerticalBracings, U"VerticalBracings");
        record.Visit(TopBracings, U"TopBracings");
        record.Visit(BottomBracings, U"BottomBracings");
    }
    record.Visit(Weight, U"Weight");
    record.Visit(Color, U"Color");
    record.Visit(TubeDiameter, U"TubeDiameter");
    record.Visit(BraceDiameter, U"BraceDiameter");
    record.Visit(SectionWidth, U"SectionWidth");
    record.Visit(SectionHeight, U"SectionHeight");
    // Edit is reached only when the record is not being written, so saving does not touch the
    // property.
    record.Visit(record.IsWriting() ? oldLength : SectionLength.Edit(), U"SectionLength");
    record.Visit(CircleAngle, U"CircleAngle");
    record.Visit(record.IsWriting() ? oldDiameter : CircleDiameter.Edit(), U"CircleDiameter");
    if (record.Has(firstVersionWithLegs)) {
        for (DocumentProperty<float>& leg : LegLengths)
            record.Visit(leg);
    }
    if (record.Has(firstVersionWithBracingCounts)) {
        record.Visit(VerticalBracingCount);
        record.Visit(TopBracingCount);
        record.Visit(BottomBracingCount);
    }

    // Both corrections depend on the section's width, height or tube diameter, so they must wait
    // until the whole shape has been read.
    if (record.IsReadingBefore(firstVersionWithLegs))
        ConvertSpanToLegs(*this, isAsymmetric);
    // Entries of the library have the version 0, and the newer diameter.
    if (record.IsReadingBefore(firstVersionWithOuterDiameter) && record.GetReading().Version != 0)
        CircleDiameter.Edit() += GetDiameterCorrection(*this);
}

// The order of the visits is the layout of the file. A new field needs its own version limit, and
// one behind which older versions find nothing unexpected.
void Truss::VisitSettings(RecordVisitor& record) {
    if (record.Has(firstVersionWithTrussMaterials))
        record.VisitMaterial(MaterialSlot);
    record.Visit(Annotation, U"Annotation");
    if (record.Has(firstVersionWithShowPart))
        record.Visit(ShowPart);
    record.Visit(ShowDimensions, U"ShowDimensions");
    if (record.Has(firstVersionWithShowHeight))
        record.Visit(ShowHeight);
    if (record.Has(firstVersionWithHeightPrecision))
        record.Visit(Precision);
    if (record.Has(firstVersionWithLengthUnits))
        record.Visit(Units);
}

// The type is read with the library entry and must come before the shape, whose conversions look
// it up.
void Truss::VisitRecord(RecordVisitor& record) {
    record.VisitObject(*this);
    if (record.IsReadingBefore(firstVersionWithTrussNames))
        InheritedText.Edit() = Unit;
    VisitLibraryEntry(record);
    VisitShape(record);
    // The stored model is brought over into the project of this truss, and the settings and the
    // label are left out of the visit.
    if (record.IsCopying()) {  // Assign has taken the rest
        Body->Model.SetWithoutUndo(
            StoredBodyModel::CopyToProject(record.GetSource(Body)->Model, GetProject()));
        return;
    }
    VisitSettings(record);
    record.VisitPart(Label, U"UnitAnnotation");
}

}  // namespace Model::Base
