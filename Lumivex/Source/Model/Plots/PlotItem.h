#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "Core/Types/BoundingBox.h"
#include "Core/Types/Color.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Project/ProjectItem.h"

namespace Model::Base {
class RecordVisitor;
class ProjectDeserializationContext;
class ProjectSerializationContext;
class ProjectVisitor;
}  // namespace Model::Base

namespace Model::Plots {

class Plot;
class PlotRecord;

// Base of everything on a sheet: a rectangle with a border and a background. Places are metres from
// the top left corner of the sheet; the sizes of borders, margins and texts are points.
//
// A class names its values once, in VisitRecord, and has a line in the table of PlotItemKinds.cpp.
// Both forms of files and Clone follow from that.
class PlotItem : public Base::ProjectItem {
public:
    template <typename T>
    using Property = Base::DocumentProperty<T>;
    using Vector2f = Core::Types::Composite::Vector2f;

    // The numbers that name the classes in files.
    enum class Kinds : uint32_t {
        View,
        Header,  // of older files, which becomes texts
        Image,
        Text,
        LayerKey,
        SymbolKey,
        Frame,
        Report,
        ReferenceGrid,
    };
    struct Placement {
        Vector2f Position, Size;
        std::optional<uint32_t> ZOrder;  // else above all that the plot has
    };

    static constexpr uint32_t itemChanged = 0x17F001;  // how it looks
    static constexpr float metresOfPoint = 0.0254f / 72;

    void Detach(bool replayed) override;
    void NotifyPropertyChanged(Base::PropertyChange change) override;
    virtual void Accept(Base::ProjectVisitor& visitor);

    // For the caller to add to that plot, on top of its items. In another project the copy refers
    // to the nodes with the same identifiers.
    std::unique_ptr<PlotItem> Clone(Plot& target) const;
    void CopyAppearance(const PlotItem& source);  // border, corners and colours, without undo

    // What the item leaves free for others; not valid unless it surrounds them.
    virtual Core::Types::BoundingBox GetContentRectangle() const { return {}; }
    virtual float GetMaximumCornerRadius() const;
    // The corners count as points with z = 1.
    void Transform(const Core::Types::Composite::Matrix4f& matrix, bool recordUndo);
    // Whether the rectangle between these corners touches the item or, with `contained`, holds it.
    virtual bool HitTest(Vector2f minimum, Vector2f maximum, bool contained) const;

    // Whether files of that version know such an item.
    bool CanSerialize(const Base::ProjectSerializationContext& context) const;
    // Kind and record, or nothing when the file cannot hold the item.
    void Serialize(Base::ProjectSerializationContext& context, Core::IO::StreamWriter& writer);
    // The record behind the kind. Null, and a failed context, when the data is damaged.
    static std::unique_ptr<PlotItem> Deserialize(Base::ProjectDeserializationContext& context,
                                                 Core::IO::StreamReader& reader, Kinds kind,
                                                 Plot& plot);
    // Null also for an element that is no item.
    static std::unique_ptr<PlotItem> DeserializeBlockTree(
        Base::ProjectDeserializationContext& context, const Core::IO::BlockTree& element,
        Plot& plot);
    // Finds what the file holds only behind the plots. False when it is missing.
    virtual bool ResolveReferences() { return true; }

    Plot& Owner;
    const Kinds Kind;

    Property<bool> Selected{this, 0x170001};  // not stored
    Property<Vector2f> Position{this, 0x170002};
    Property<Vector2f> Size{this, 0x170003};
    Property<uint32_t> ZOrder{this, 0x170004};
    Property<float> BorderSize{this, 0x170005, 1.0f};  // centred on the edges
    Property<float> CornerRadius{this, 0x170006};      // metres
    Property<Core::Types::Color> BackgroundColor{this, 0x170007, {255, 255, 255, 0}};
    Property<Core::Types::Color> BorderColor{this, 0x170008, {0, 0, 0, 0}};
    Property<Core::Types::Color> TextColor{this, 0x170009, {0, 0, 0, 0}};

protected:
    struct Rectangle {
        Vector2f minimum, maximum;

        Rectangle Widen(float margin) const;
        bool Overlaps(const Rectangle& other) const;
        // Whether the other one overlaps a band that runs along the inside of the edges.
        bool OverlapsRim(float width, const Rectangle& other) const;
    };

    PlotItem(Plot& owner, Base::NodeType type, Kinds kind, const Placement& placement);

    Rectangle GetRectangle() const { return {Position, Position.Get() + Size.Get()}; }
    float GetBorderWidth() const { return BorderSize * metresOfPoint; }

    // Whether a change with that id is news of how the item looks: those of all its properties.
    virtual bool ChangesLooks(Base::PropertyChange change) const;

    // What the class adds to the record.
    virtual void VisitRecord(PlotRecord&) {}

private:
    void VisitWholeRecord(PlotRecord& record);
};

}  // namespace Model::Plots
