/*
 * Shares edits of a gobo with its copies and reads, writes and copies its record, including the
 * facets of a prism. Newer files store the facets as a table, which VisitSegments handles; for
 * older ones CreateBuiltInSegments derives the table from the type. Changes of Segments and Tags
 * are not passed on to copies by NotifyPropertyChanged.
 */
#include "Model/Base/Optics/Gobo.h"

#include <initializer_list>
#include <numbers>

#include "Model/Base/Document/SynchronizeCopies.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Core::Types::Ref;
using Table = GoboSegments::Table;

namespace {

constexpr uint32_t firstVersionWithSegments = 2022000005;
constexpr uint32_t firstVersionWithImageFactor = 2022000006;

constexpr int32_t newestScheme = 1;

// Spreads the facets evenly, starting at angle 0: a count of 4 gives 0, a quarter, a half and
// three quarters of a turn. Scale is not given and stays 1. The optional centre facet comes first
// and is not part of the count.
Table MakeRing(int count, float offset, bool withCentre) {
    Table table;
    if (withCentre)
        table.Append({});
    for (int index = 0; index < count; ++index)
        table.Append({offset, static_cast<float>(2 * std::numbers::pi * index / count)});
    return table;
}

// Facets on one side of the axis, then those on the other.
Table MakeLine(std::initializer_list<float> forwards, std::initializer_list<float> backwards) {
    Table table;
    for (float offset : forwards)
        table.Append({offset, 0});
    // Offsets stay positive and the half turn puts them on the other side. SixFacetsInLine thus
    // runs from 1.75 to -1.75 in steps of 0.7.
    for (float offset : backwards)
        table.Append({offset, std::numbers::pi_v<float>});
    return table;
}

Table MakeBuiltInTable(Gobo::Types type) {
    using enum Gobo::Types;
    // clang-format off
    switch (type) {
        case TwoFacets:            return MakeRing(2, 0.35f, false);
        case ThreeFacets:          return MakeRing(3, 0.25f, false);
        case FourFacets:           return MakeRing(4, 0.32f, false);
        case FourFacetsAndCentre:  return MakeRing(4, 0.33f, true);
        case FiveFacetsAndCentre:  return MakeRing(5, 0.3f, true);
        case SixFacets:            return MakeRing(6, 0.45f, false);
        case SixFacetsAndCentre:   return MakeRing(6, 0.3f, true);
        case EightFacets:          return MakeRing(8, 0.55f, false);
        case EightFacetsAndCentre: return MakeRing(8, 0.3f, true);
        case FiveFacetTrail:       return MakeLine({}, {0, 0.5f, 1, 1.5f, 2});
        case FiveFacetsInLine:     return MakeLine({1.4f, 0.7f, 0}, {0.7f, 1.4f});
        case SixFacetsInLine:      return MakeLine({1.75f, 1.05f, 0.35f}, {0.35f, 1.05f, 1.75f});
        // Reached by Prism and by codes without a name, which get a single facet off the axis.
        default:                   return MakeLine({0.35f}, {});
    }
    // clang-format on
}

}  // namespace

Ref<const GoboSegments> Gobo::CreateBuiltInSegments(Types type) {
    return IsPrism(type) ? new GoboSegments(MakeBuiltInTable(type)) : nullptr;
}

Gobo::Gobo(Project* project) : RecordedItem(project, NodeType::Gobo, 0x110005) {}

void Gobo::NotifyPropertyChanged(PropertyChange change) {
    const auto share = [&](auto property) {
        // Lets through the one property that changed; for the others the call does nothing.
        if (change.id != (this->*property).GetId())
            return;
        SynchronizeCopies(*this, change, [&](Gobo& copy) {
            (copy.*property).Set(this->*property, change.recorded);
        });
    };
    share(&Gobo::Make);
    share(&Gobo::Name);
    share(&Gobo::Type);
    share(&Gobo::Image);
    share(&Gobo::ImageFactor);
    CatalogItem::NotifyPropertyChanged(change);
}

void Gobo::VisitSegments(RecordVisitor& record) {
    Table table;
    // A gobo without segments is written as an empty table, which reading turns back into null.
    if (record.IsWriting() && Segments.Get())
        table = Segments.Get()->Entries;
    record.VisitBuffer(table);
    // Writing must not go on to replace Segments.
    if (record.IsWriting())
        return;
    for (GoboSegment& segment : table) {
        // A facet with a NaN or an infinity becomes a plain one on the axis with scale 1. It is
        // not dropped, so the number of facets stays as stored.
        if (!Core::Types::Composite::Vector3f{segment.Offset, segment.Angle, segment.Scale}
                 .IsFinite())
            segment = {};
    }
    Segments.Edit() = table.IsEmpty() ? nullptr : new GoboSegments(std::move(table));
}

void Gobo::VisitRecord(RecordVisitor& record) {
    VisitCatalogFields(record, newestScheme);
    record.Visit(Type, U"Type");
    // The table never changes, so a copy can refer to the same one. The built-in case needs Type,
    // which therefore has to be visited before.
    if (record.IsCopying())
        Segments.Edit() = record.GetSource(Segments);
    else if (record.IsReadingBefore(firstVersionWithSegments))
        Segments.Edit() = CreateBuiltInSegments(Type);
    else if (record.Has(firstVersionWithSegments))
        VisitSegments(record);
    record.VisitImage(Image, U"Image");
    // A record from before this version leaves ImageFactor at the value it has.
    if (record.Has(firstVersionWithImageFactor))
        record.Visit(ImageFactor);
    record.Visit(Tags, U"Tags");
}

}  // namespace Model::Base
