/*
 * Stores an optics, describes it in words and builds its two beam profiles, one for each end of
 * the zoom. All three work from MinField and MaxField: VisitRecord fills or writes them, Describe
 * prints them, and BuildBeamProfiles turns them into angles and images. There the photometry of
 * the two fields decides first whether the profiles come from measured data or from assumptions
 * about the aperture type.
 */
#include "Model/Base/Optics/LightingFixtureOptics.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Core/IO/BlockTree.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Types/Units.h"
#include "Model/Base/Optics/ApertureTraits.h"
#include "Model/Base/Optics/BeamProfile.h"
#include "Model/Base/Optics/LuminosityImageCache.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Core::Types::String;
using Field = LightingFixtureOptics::Field;
namespace Units = Core::Types::Units;

namespace {

constexpr uint32_t firstVersionWithOvalFields = 230000021;
constexpr uint32_t firstVersionWithEffectBeamFactor = 2021000007;
constexpr uint32_t firstVersionWithShiftRanges = 2022000007;
constexpr uint32_t firstVersionWithEmissionAngle = 2023000010;
constexpr uint32_t firstVersionWithZoomCurve = 2024000013;

constexpr float widestAngle = 179;  // that a cone can have

void VisitField(RecordVisitor& record, Field& field) {
    if (record.Has(firstVersionWithOvalFields)) {
        record.Visit(field.HorizontalAngle);
        record.Visit(field.VerticalAngle);
    } else {
        // The older form has one angle: an oval field goes out as its mean, and comes back with
        // both angles equal.
        float angle = field.GetMeanAngle();
        record.Visit(angle);
        if (record.SetsValues())
            field.HorizontalAngle = field.VerticalAngle = angle;
    }
    record.Visit(field.Lumen);
    // Says whether data follows. Writing takes it from the field; reading replaces it by the
    // stored flag, on which the branch below then depends.
    bool isMeasured = bool(field.IesData);
    record.Visit(isMeasured);
    if (record.IsWriting() && isMeasured)
        field.IesData->Serialize(record.GetWriter());
    else if (isMeasured)
        field.IesData = IesData::Deserialize(record.GetReading(), record.GetReader());
}

Field ReadTaggedField(ProjectDeserializationContext& context, const Core::IO::BlockTree& element,
                      const String& end) {
    const auto tag = [&](const String& format) {
        return String::FormatWithString(format, end).ToString();
    };
    Field field;
    RecordVisitor fields(context, element);
    // With Min as the end this is MinFieldAngle. It serves both directions, so it must come before
    // the two that set them apart.
    fields.Visit(field.HorizontalAngle, tag(U"{0}FieldAngle"));
    field.VerticalAngle = field.HorizontalAngle;
    fields.Visit(field.HorizontalAngle, tag(U"{0}FieldHorizontalAngle"));
    fields.Visit(field.VerticalAngle, tag(U"{0}FieldVerticalAngle"));
    fields.Visit(field.Lumen, tag(U"{0}FieldLumen"));
    if (const Core::IO::BlockTree* child = element.FindChild(tag(U"{0}FieldIesData")))
        field.IesData = IesData::DeserializeBlockTree(context, *child);
    return field;
}

// One of the two where they are the same.
String JoinIfDifferent(const String& format, const String& first, const String& second) {
    // Compares the formatted texts, so two values that differ by less than the format shows also
    // merge into one.
    if (first == second)
        return first;
    return String::FormatWithString(format, first).AddArgument(second).ToString();
}

String DescribeField(const Field& field, bool asThrowRatio) {
    if (asThrowRatio) {
        // Distance over width is 1 / (2 tan(half the angle)); the factor pi / 360 halves the angle
        // and turns degrees into radians at once. At 53.13 degrees the tangent is 0.5 and the
        // ratio 1. An angle of 0 gives 0 instead of a division by zero.
        const float tangent = std::tan(field.GetMeanAngle() * std::numbers::pi_v<float> / 360);
        return Units::Format(tangent > 0 ? 0.5f / tangent : 0, Units::Kind::Ratio);
    }
    return JoinIfDifferent(U"{0} x {1}", Units::Format(field.HorizontalAngle, Units::Kind::Angle),
                           Units::Format(field.VerticalAngle, Units::Kind::Angle));
}

bool ShinesAllRound(const Field& field) {
    return field.HorizontalAngle == 360 && field.VerticalAngle == 360;
}

// Null both for no data and for data that is not usable, so callers need one test. The pointer is
// only borrowed from the field.
const IesData* GetPhotometry(const Field& field) {
    return field.IesData && field.IesData->IsUsable() ? field.IesData.Get() : nullptr;
}

BeamProfile BuildMeasuredProfile(LuminosityImageCache& cache, ApertureType type,
                                 const IesData& data, float lumen) {
    const auto& [edge, cutoffFraction, tailFraction] = ApertureTraits::Get(type).measured;
    BeamProfile profile;
    profile.Lumen = lumen;
    profile.FieldAngle = std::min(data.GetFieldAngle(0.1f), widestAngle);
    // Keeps the cutoff between the field angle and 179. The field angle is capped beforehand
    // because std::clamp needs a lower bound that is not above the upper.
    const float cutoff =
        std::clamp(data.GetFieldAngle(cutoffFraction), profile.FieldAngle, widestAngle);
    profile.CutoffAngle = cutoff;
    profile.CutoffFraction = cutoffFraction;
    profile.CoreImage = cache.GetPhotometricImage(data, cutoff, cutoff, edge);

    // The tail goes to at most twice the cutoff. At a cutoff of 30 and a measured tail of 80 it
    // ends at 60, and TailFraction is then sampled at 30, half of that, because the configured
    // fraction belongs to the 80.
    const float limit = std::min(2 * cutoff, widestAngle);
    const float tail = data.GetFieldAngle(tailFraction);
    profile.TailAngle = std::clamp(tail, cutoff, limit);
    profile.TailFraction = tail > limit
                               ? std::max(data.Sample(0, limit / 2), 0.0f) / data.GetMaxSample()
                               : tailFraction;
    profile.TailImage = cache.GetPhotometricImage(data, cutoff, profile.TailAngle, EdgeMode::Tail);
    return profile;
}

BeamProfile BuildAssumedProfile(LuminosityImageCache& cache, ApertureType type, float angle,
                                float aspect, float lumen) {
    const ApertureTraits::Assumed& assumed = ApertureTraits::Get(type).assumed;
    const float cutoff = std::min(angle * assumed.cutoffFactor, widestAngle);
    const float tail = cutoff * assumed.tailFactor;
    return {.FieldAngle = angle,
            .CutoffAngle = cutoff,
            .Lumen = lumen,
            .CutoffFraction = assumed.cutoffFraction,
            .CoreImage = cache.GetFaceImage(type, aspect, false),
            .TailAngle = assumed.isTailCapped ? std::min(tail, widestAngle) : tail,
            .TailFraction = assumed.tailFraction,
            .TailImage = cache.GetFaceImage(type, aspect, true)};
}

// Lumen must agree as well, since one profile with one flux then serves both ends.
bool IsOvalWithoutZoom(const Field& narrow, const Field& wide) {
    return narrow.HorizontalAngle != narrow.VerticalAngle &&
           narrow.HorizontalAngle == wide.HorizontalAngle &&
           narrow.VerticalAngle == wide.VerticalAngle && narrow.Lumen == wide.Lumen;
}

}  // namespace

LightingFixtureOptics::LightingFixtureOptics(Project* project)
    : RecordedItem(project, NodeType::LightingFixtureOptics) {}

void LightingFixtureOptics::VisitRecord(RecordVisitor& record) {
    record.Visit(LibraryIdentifier, U"LibraryIdentifier");
    record.Visit(Name, U"Name");
    record.Visit(Rating, U"Rating");
    // The calls follow the layout, not the age of the fields: the shift ranges precede the effect
    // beam factor, though its version is older. Another order would misread untagged records.
    if (record.Has(firstVersionWithShiftRanges)) {
        record.Visit(HorizontalShiftRange);
        record.Visit(VerticalShiftRange);
    }
    if (record.Has(firstVersionWithEffectBeamFactor))
        record.Visit(EffectBeamFactor);
    if (record.Has(firstVersionWithEmissionAngle))
        record.Visit(EmissionAngle);
    if (record.IsCopying()) {
        // The light source works the name flags out only when it is not copying, so the flag has
        // to come along here.
        HasDistinctName = record.GetSource(HasDistinctName);
        MinField = record.GetSource(MinField);
        MaxField = record.GetSource(MaxField);
        ZoomCurve = record.GetSource(ZoomCurve);
    } else if (record.IsTagged()) {
        MinField = ReadTaggedField(record.GetReading(), record.GetElement(), U"Min");
        MaxField = ReadTaggedField(record.GetReading(), record.GetElement(), U"Max");
    } else {
        VisitField(record, MinField);
        VisitField(record, MaxField);
        VisitZoomCurve(record);
    }
}

void LightingFixtureOptics::VisitZoomCurve(RecordVisitor& record) {
    if (!record.Has(firstVersionWithZoomCurve))
        return;
    if (record.IsWriting())
        ZoomCurve.Serialize(record.GetWriter());
    else if (!record.HasFailed())
        ZoomCurve = DeserializeCurve(record.GetReading(), record.GetReader());
}

String LightingFixtureOptics::DescribeFieldAngles(bool asThrowRatio) const {
    return JoinIfDifferent(U"{0} - {1}", DescribeField(MinField, asThrowRatio),
                           DescribeField(MaxField, asThrowRatio));
}

String LightingFixtureOptics::Describe(bool forceAngles, bool asThrowRatio, bool withLumen,
                                       const String& photometryText) const {
    String result;
    const auto add = [&](const String& part) {
        if (part.IsEmpty())
            return;
        // Null means that no part has come yet, so the first one goes in without a comma.
        result = result.IsNull()
                     ? part
                     : String::FormatWithString(U"{0}, {1}", result).AddArgument(part).ToString();
    };
    add(Name);
    // A name shared with another optics needs the angles to tell the two apart.
    const bool nameIsEnough = !Name.IsEmpty() && HasDistinctName && !forceAngles;
    // Angles of 360 all round at both ends are left out even when forced.
    if (!nameIsEnough && !(ShinesAllRound(MinField) && ShinesAllRound(MaxField)))
        add(DescribeFieldAngles(asThrowRatio));
    if (withLumen)
        add(Units::Format(std::max(MinField.Lumen, MaxField.Lumen), Units::Kind::LuminousFlux));
    if (GetPhotometry(MinField) || GetPhotometry(MaxField))
        add(photometryText);
    return result;
}

void LightingFixtureOptics::BuildBeamProfiles(ApertureType type, BeamProfile& narrow,
                                              BeamProfile& wide) const {
    // Serves an optics without a project, and lasts for this call alone.
    LuminosityImageCache withoutProject;
    LuminosityImageCache& cache =
        GetProject() ? GetProject()->GetLuminosityImageCache() : withoutProject;
    const IesData *const narrowData = GetPhotometry(MinField), *const wideData =
                                                                   GetPhotometry(MaxField);

    if (narrowData && wideData) {
        narrow = BuildMeasuredProfile(cache, type, *narrowData, MinField.Lumen);
        wide = BuildMeasuredProfile(cache, type, *wideData, MaxField.Lumen);
    } else if ((narrowData || wideData) && MinField.GetMeanAngle() == MaxField.GetMeanAngle()) {
        // Without a zoom one measurement serves both ends, and equal profiles stay equal under the
        // interpolation. Where the mean angles differ, a single measurement is passed over and
        // both ends are assumed.
        const IesData& data = narrowData ? *narrowData : *wideData;
        narrow = wide = BuildMeasuredProfile(cache, type, data, MinField.Lumen);
    } else if (ApertureTraits::Get(type).round.canBeOval && IsOvalWithoutZoom(MinField, MaxField)) {
        // The larger side gives the angle and the ratio gives the shape: 20 wide by 40 high
        // becomes an angle of 40 with an aspect of 0.5.
        const float width = MinField.HorizontalAngle, height = MinField.VerticalAngle;
        narrow = wide = BuildAssumedProfile(cache, type, std::max(width, height), width / height,
                                            MinField.Lumen);
    } else {
        // Here an oval field becomes round, with its mean angle and an aspect of 1.
        narrow = BuildAssumedProfile(cache, type, MinField.GetMeanAngle(), 1, MinField.Lumen);
        wide = BuildAssumedProfile(cache, type, MaxField.GetMeanAngle(), 1, MaxField.Lumen);
    }
}

}  // namespace Model::Base
