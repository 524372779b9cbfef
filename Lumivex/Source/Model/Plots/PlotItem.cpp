/*
 * Gives sheet items their shared behaviour: placing, notifying, moving, hit testing and the common
 * part of their record. A changed property passes through NotifyPropertyChanged, which follows it
 * with itemChanged when the look is affected, so a listener can wait for that one id. Reading and
 * writing run through the same VisitWholeRecord, where the order of the calls is the order in the
 * file and the values of the concrete class come last.
 */
#include "Model/Plots/PlotItem.h"

#include <algorithm>

#include "Model/Base/Document/Document.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Plots/Plot.h"
#include "Model/Plots/PlotRecord.h"

namespace Model::Plots {

using namespace Base;

namespace {

constexpr uint32_t firstVersionWithCornerRadius = 2021000005;
constexpr uint32_t firstVersionWithBorderColor = 2021000028;

}  // namespace

PlotItem::PlotItem(Plot& owner, NodeType type, Kinds kind, const Placement& placement)
    : ProjectItem(owner.GetDocument(), type), Owner(owner), Kind(kind) {
    Position.Edit() = placement.Position;
    Size.Edit() = placement.Size;
    // The optional is tested, not its number, so a given 0 stays 0. Without one, a plot whose
    // highest is 7 gives 8.
    ZOrder.Edit() = placement.ZOrder ? *placement.ZOrder : owner.GetHighestZOrder() + 1;
}

void PlotItem::Detach(bool replayed) {
    if (Selected)
        Selected.SetWithoutUndo(false);
    ProjectItem::Detach(replayed);
}

// The upper 16 bits of a property id are the type of its class, so 0x190003 counts for a picture
// without being listed. Selected is not in the list, so selecting an item sends no itemChanged.
bool PlotItem::ChangesLooks(PropertyChange change) const {
    return change.IsOneOf(Position, Size, ZOrder, BorderSize, CornerRadius, BackgroundColor,
                          BorderColor, TextColor) ||
           NodeType(change.id & 0xFFFF0000) == GetType();
}

void PlotItem::NotifyPropertyChanged(PropertyChange change) {
    ProjectItem::NotifyPropertyChanged(change);
    // The call below enters this method again with itemChanged. That id is not in the list of
    // ChangesLooks and has 0x17 in its upper half, unlike the 0x19 of a picture, so the second
    // round ends here.
    if (change.id == attachmentChanged || (IsAttached() && ChangesLooks(change)))
        NotifyPropertyChanged(change.WithId(itemChanged));
}

void PlotItem::Accept(ProjectVisitor& visitor) {
    visitor.VisitPlotItem(*this);
}

void PlotItem::CopyAppearance(const PlotItem& source) {
    BorderSize.SetWithoutUndo(source.BorderSize);
    CornerRadius.SetWithoutUndo(source.CornerRadius);
    BackgroundColor.SetWithoutUndo(source.BackgroundColor);
    BorderColor.SetWithoutUndo(source.BorderColor);
    TextColor.SetWithoutUndo(source.TextColor);
}

float PlotItem::GetMaximumCornerRadius() const {
    return 0.499f * std::min(Size->x, Size->y);  // so that two arcs never meet
}

// A pure move by (2, 3) takes the corner (1, 1) to (3, 4) and leaves the size exactly equal, so
// only Position is set and Size gets no undo step.
void PlotItem::Transform(const Core::Types::Composite::Matrix4f& matrix, bool recordUndo) {
    const auto corner = matrix.TransformPoint({Position->x, Position->y, 1});
    // Not the difference of two corners, whose rounding would resize what is only moved.
    const auto diagonal = matrix.GetRow(0) * Size->x + matrix.GetRow(1) * Size->y;
    const Vector2f position{corner.x, corner.y}, size{diagonal.x, diagonal.y};
    const DocumentWriteTransactionLock lock(GetDocument());
    if (position != Position.Get())
        Position.Set(position, recordUndo);
    if (size != Size.Get())
        Size.Set(size, recordUndo);
}

PlotItem::Rectangle PlotItem::Rectangle::Widen(float margin) const {
    return {minimum - Vector2f{margin, margin}, maximum + Vector2f{margin, margin}};
}

bool PlotItem::Rectangle::Overlaps(const Rectangle& other) const {
    return other.minimum.x < maximum.x && minimum.x < other.maximum.x &&
           other.minimum.y < maximum.y && minimum.y < other.maximum.y;
}

// The bands share their corners, which does not matter to an or. A rectangle that lies wholly in
// the hole between them meets none.
bool PlotItem::Rectangle::OverlapsRim(float width, const Rectangle& other) const {
    const Rectangle top{minimum, {maximum.x, minimum.y + width}};
    const Rectangle left{minimum, {minimum.x + width, maximum.y}};
    const Rectangle right{{maximum.x - width, minimum.y}, maximum};
    const Rectangle bottom{{minimum.x, maximum.y - width}, maximum};
    return top.Overlaps(other) || left.Overlaps(other) || right.Overlaps(other) ||
           bottom.Overlaps(other);
}

// A border of 2 points reaches 1 point beyond the edges, and that much counts as the item. To be
// contained, the border too must lie strictly inside; a shared edge is not enough.
bool PlotItem::HitTest(Vector2f minimum, Vector2f maximum, bool contained) const {
    const Rectangle extent = GetRectangle().Widen(GetBorderWidth() / 2);
    if (!contained)
        return extent.Overlaps({minimum, maximum});
    return minimum.x < extent.minimum.x && minimum.y < extent.minimum.y &&
           extent.maximum.x < maximum.x && extent.maximum.y < maximum.y;
}

void PlotItem::VisitWholeRecord(PlotRecord& record) {
    record.VisitNumbers(Position.Edit(), U"Position");
    record.VisitNumbers(Size.Edit(), U"Size");
    record.Visit(ZOrder, U"ZOrder");
    if (record.Has(PlotRecord::firstVersionWithBorderSize)) {
        record.Visit(BorderSize);
    } else {
        // Older files know only whether there is a border: 2.5 points are written as true and come
        // back as 1.
        bool hasBorder = BorderSize > 0;
        record.Visit(hasBorder, U"Border");
        if (record.SetsValues())
            BorderSize.Edit() = hasBorder ? 1.0f : 0.0f;
    }
    if (record.Has(firstVersionWithCornerRadius))
        record.Visit(CornerRadius);
    record.Visit(TextColor, U"ForegroundColor");
    record.Visit(BackgroundColor, U"BackgroundColor");
    // TextColor has to be visited before this, as it stands in for the border's colour in older
    // files.
    if (record.Has(firstVersionWithBorderColor))
        record.Visit(BorderColor);
    else if (record.SetsValues())
        BorderColor.Edit() = TextColor;
    VisitRecord(record);
}

}  // namespace Model::Plots
