/*
 * Holds the outline of a plot symbol with its settings, reads and writes them, and computes boxes
 * and anchors for placing it. The shapes are replaced through SetShapes, which renews the bounds
 * and the content hash with them. Edits to the shared values are passed on to the symbol's other
 * copies. The stored shapes and bounds are unscaled; Scale, VerticalOffset and the flip of the y
 * axis are applied when a box is asked for.
 */
#include "Model/Base/Drafting/PlotSymbol.h"

#include <algorithm>
#include <cmath>

#include "Core/IO/BlockTree.h"
#include "Library/LibraryManager.h"
#include "Model/Base/Document/SynchronizeCopies.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Core::Types::BoundingBox;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr uint32_t firstVersionWithRiggingPointType = 240000005;

// Symbols that the library has given up, and those that took their place.
constexpr std::pair<uint32_t, uint32_t> successors[] = {
    {21003, 4500}, {22003, 4500}, {22001, 8003}, {22002, 10004}, {23000, 23002}, {25001, 25000}};

// Calls the function with a pointer to each member that copies have in common, but the shapes.
template <typename Function>
void ForEachValue(Function function) {
    using S = PlotSymbol;
    // The member pointers differ in type, so they are passed as a pack and not kept in an array. A
    // new shared value has to be listed here, or edits to it will not reach the copies.
    [&](auto... members) { (function(members), ...); }(
        &S::Name, &S::Scale, &S::VerticalOffset, &S::FixtureApertureWidth, &S::FixtureShowOptics,
        &S::FixtureShowInstrumentNumber, &S::FixtureInstrumentNumberY, &S::FixtureShowWattage,
        &S::FixtureWattageY, &S::AnnotationPosition);
}

}  // namespace

PlotSymbol::PlotSymbol(Project* project, uint32_t type)
    : RecordedItem(project, NodeType::PlotSymbol), Type(type) {}

const PlotSymbol* PlotSymbol::CreateFromLegacyType(uint32_t type) {
    Library::LibraryManager* const library = Library::LibraryManager::GetInstance();
    if (!library)
        return nullptr;
    // Number 22001 becomes 8003, for instance. No successor is a former number further down the
    // table, so a number changes at most once; new pairs should keep to that.
    for (const auto& [former, successor] : successors)
        type = type == former ? successor : type;
    Library::TableEntry* const entry =
        library->FindTableEntryIf([&](const Library::TableEntry& entry) {
            return entry.Kind == Library::TableEntry::Kinds::PlotSymbol &&
                   entry.SymbolNumber == type;
        });
    return entry ? library->LoadPlotSymbol(*entry) : nullptr;
}

void PlotSymbol::NotifyPropertyChanged(PropertyChange change) {
    bool isOwn = false;
    ForEachValue([&](auto member) { isOwn |= change.IsOneOf(this->*member); });
    if (isOwn) {
        const auto followEdit = [&](PlotSymbol& copy) {
            ForEachValue([&](auto member) {
                // Just the edited member is carried over, so the other values of the copy are left
                // alone.
                if (change.IsOneOf(this->*member))
                    (copy.*member).Set(this->*member, change.recorded);
            });
        };
        SynchronizeCopies(*this, change, followEdit, UndoOfIdentifier::Restores);
    }
    ProjectItem::NotifyPropertyChanged(change);
    // A new name does not alter the drawing. The nested call ends there, since appearanceChanged
    // is not the id of a shared value.
    if (isOwn && IsAttached() && change.id != Name.GetId())
        NotifyPropertyChanged(change.WithId(appearanceChanged));
}

void PlotSymbol::VisitRecord(RecordVisitor& record) {
    record.Visit(Type, U"Type");
    if (record.Has(firstVersionWithPlotSymbols))
        record.Visit(Identifier);
    record.Visit(Name, U"Name");
    record.Visit(LibraryIdentifier, U"LibraryIdentifier");
    // This has to follow Type and Name, because it decides by both.
    if (record.IsReadingBefore(firstVersionWithRiggingPointType))
        RecogniseRiggingPoint();
    // These files have no Identifier of their own. Taking the library's gives symbols with the
    // same LibraryIdentifier the same Identifier, and a nil one leaves the Identifier as it was.
    if (record.IsReadingBefore(firstVersionWithPlotSymbols) && !LibraryIdentifier.IsNil())
        Identifier = LibraryIdentifier;
    VisitShapes(record);
    if (record.Has(firstVersionWithPlotSymbols)) {
        record.Visit(Scale);
        record.Visit(VerticalOffset);
    }
    record.Visit(FixtureApertureWidth, U"FixtureApertureWidth");
    record.Visit(FixtureShowOptics, U"FixtureShowOptics");
    record.Visit(FixtureShowInstrumentNumber, U"FixtureShowInstrumentNumber_v2");
    record.Visit(FixtureInstrumentNumberY, U"FixtureInstrumentNumberY");
    record.Visit(FixtureShowWattage, U"FixtureShowWattage_v2");
    record.Visit(FixtureWattageY, U"FixtureWattageY");
    record.Visit(AnnotationPosition, U"FixtureTailPosition");
}

void PlotSymbol::VisitShapes(RecordVisitor& record) {
    if (record.IsCopying())
        return SetShapes(record.GetSource(shapes));
    // Shapes are read into a list of their own, so that they replace the present ones instead of
    // adding to them.
    std::vector<Shape> found;
    if (record.IsTagged()) {
        record.GetElement().ForEachChildNamed(U"Shape", [&](const Core::IO::BlockTree& child) {
            Shape& shape = found.emplace_back();
            RecordVisitor(record.GetReading(), child).Visit(shape.Type, U"Type");
            child.ReadArray(U"Vectors", shape.Points);
            return true;
        });
    } else {
        record.VisitAll(record.IsWriting() ? shapes : found, [&](Shape& shape) {
            record.Visit(shape.Type);
            record.VisitBuffer(shape.Points);
        });
    }
    // Reading ends in SetShapes to renew the bounds and the hash; writing leaves the members as
    // they are.
    if (record.SetsValues())
        SetShapes(std::move(found));
}

void PlotSymbol::RecogniseRiggingPoint() {
    // A symbol of type 0 called "Rigging Point 2" is given the type, while one that already has
    // another number keeps it.
    if (Type == 0 && Name->StartsWith(U"Rigging Point"))
        Type = riggingPointType;
}

std::unique_ptr<PlotSymbol> PlotSymbol::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                             const Core::IO::BlockTree& element,
                                                             Project* project,
                                                             const Core::Types::String& name) {
    if (element.GetName() != name)
        return nullptr;
    auto symbol = std::make_unique<PlotSymbol>(project);
    // The oldest files keep these two flags in one byte under tags without "_v2". They are read
    // first, so that the newer tags, visited by VisitRecord, have the last word.
    RecordVisitor oldestFlags(context, element, {.flagSize = sizeof(uint8_t)});
    oldestFlags.Visit(symbol->FixtureShowInstrumentNumber, U"FixtureShowInstrumentNumber");
    oldestFlags.Visit(symbol->FixtureShowWattage, U"FixtureShowWattage");
    RecordVisitor record(context, element);
    symbol->VisitRecord(record);
    // A symbol that was read in part is discarded. The move is needed because the conditional
    // makes a new pointer, and a unique_ptr cannot be copied.
    return record.HasFailed() ? nullptr : std::move(symbol);
}

void PlotSymbol::SetShapes(std::vector<Shape> newShapes) {
    namespace Hash = Core::Types::Hash;
    shapes = std::move(newShapes);
    // One point that is infinite or NaN removes its whole shape. This comes before the loop below,
    // so such values reach neither the bounds nor the hash.
    std::erase_if(shapes, [](const Shape& shape) {
        return std::ranges::any_of(shape.Points, [](const Vector2f& point) {
            return !std::isfinite(point.x) || !std::isfinite(point.y);
        });
    });
    bounds = {};
    contentHash = Hash::contentSeed;
    for (const Shape& shape : shapes) {
        for (const Vector2f& point : shape.Points)
            bounds.IncludePoint({point.x, point.y, 0});
        // The type goes in ahead of the points, so equal points under another type change the
        // hash, as does another order of shapes. Scale and the other settings have no part in it.
        Hash::AddWord(contentHash, uint32_t(shape.Type));
        Hash::AddBytes(contentHash, shape.Points.GetData(),
                       shape.Points.GetCount() * sizeof(Vector2f));
    }
}

BoundingBox PlotSymbol::GetScaledBounds() const {
    BoundingBox scaled;
    if (bounds.valid) {
        // The flip swaps the upper and lower corner, which IncludePoint sorts out. With Scale 0.5
        // and VerticalOffset 0.1, a symbol from y = 0 to 2 comes out from -1.1 to -0.1.
        for (const Vector3f& corner : {bounds.minimum, bounds.maximum})
            scaled.IncludePoint({Scale * corner.x, -Scale * corner.y - VerticalOffset, 0});
    }
    return scaled;
}

float PlotSymbol::GetExtent(float aperture) const {
    constexpr float gap = 0.02f;
    const BoundingBox box = GetScaledBounds();
    const float height = box.maximum.y - box.minimum.y;
    // A zero on either side means no scaling, which also avoids dividing by zero. A height of 1
    // drawn for an aperture of 0.2 gives 1.5 at 0.3, and 1.52 with the gap.
    const bool isScaled = aperture != 0 && FixtureApertureWidth != 0;
    return (isScaled ? height * aperture / FixtureApertureWidth : height) + gap;
}

Vector3f PlotSymbol::GetAnnotationAnchor() const {
    const BoundingBox box = GetScaledBounds();
    switch (AnnotationPosition) {
        case AnnotationPositions::Below:
            // Y grows downwards after the flip, so the maximum is the lower edge.
            return {0, box.maximum.y + 0.09f, 0};
        case AnnotationPositions::Right:
            return {box.maximum.x + 0.2f, 0, 0};
        case AnnotationPositions::Left:
            return {box.minimum.x - 0.2f, 0, 0};
    }
    return {};
}

BoundingBox PlotSymbol::GetTransformedBounds(float drop,
                                             const Core::Types::Composite::Matrix4f& matrix) const {
    // Without a drop the points land as in GetScaledBounds. Otherwise the symbol is shifted by its
    // upper edge and the drop together: an edge at -1.1 and a drop of 0.3 move each point by -1.4.
    const float base = drop == 0 ? 0 : GetScaledBounds().minimum.y - drop;
    BoundingBox box;
    for (const Shape& shape : shapes) {
        // Each point is transformed, not just the corners of the bounds, so the box stays tight
        // when the matrix rotates.
        for (const Vector2f& point : shape.Points)
            box.IncludePoint(matrix.TransformPoint(
                {Scale * point.x, base - (Scale * point.y + VerticalOffset), 0}));
    }
    return box;
}

}  // namespace Model::Base
