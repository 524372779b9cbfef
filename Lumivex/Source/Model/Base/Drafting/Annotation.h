#pragma once

#include <cstdint>
#include <vector>

#include "Core/Types/Composite/Vector2f.h"
#include "Model/Base/Drafting/LabelShape.h"
#include "Model/Base/Objects/Object.h"

namespace Model::Base {

// The label of an object in plots. It belongs to the object and follows it; its plot adjustments
// say where the user has put it beside the object. In a plot, what is at (0, 0) in the label is
// moved by
//
//   anchor offset * turn into the view * adjustment * label orientation * position of the object
//
// so that it keeps its place when the object moves or turns.
class Annotation : public Object {
public:
    enum class Styles : int32_t { Transparent, Opaque };

    struct Layout {
        uint8_t LabelVariant = 1;         // which of its object's labels it is
        float PlotElevation = 0;          // towards the viewer
        bool AlternatePlacement = false;  // for those who draw it
        Core::Types::Composite::Vector2f Margins{0.23f, 0.11f};  // beside and above the text, in
                                                                 // units of its height
    };

    Annotation(NodeType type, Object& owner, const Layout& layout);

    void Attach(DocumentNode* newParent, bool replayed, bool silent) override;
    void NotifyPropertyChanged(PropertyChange change) override;
    void NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) override;
    void SerializeRecord(ProjectSerializationContext& context,
                         Core::IO::StreamWriter& writer) override;
    void Accept(ProjectVisitor& visitor) override;
    void Assign(const Object& source, uint32_t flags) override;
    // In plots only. `World` turns the label about its own position.
    void Transform(TransformationTarget target, const Core::Types::Composite::Matrix4f& matrix,
                   TransformationMode mode, bool recordUndo) override;
    void ResetPlotTransformation(TransformationTarget target, bool recordUndo) override;
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override;

    // From the plane of x and y, in which labels and symbols are laid out, into that of a plan.
    // Their y runs down the sheet.
    static Core::Types::Composite::Matrix4f GetTurnIntoView(ViewClass view);
    // From the label to the scene, as above. No scene means the current one.
    Core::Types::Composite::Matrix4f GetLabelMatrix(ViewClass view, const Plots::PlotStyle* style,
                                                    const Scene* scene, bool adjusted = true) const;

    // Where the label is, in the coordinates of the object.
    virtual Core::Types::Composite::Vector3f GetAnchorOffset(const Plots::PlotStyle* style) const;
    virtual Core::Types::Composite::Matrix4f GetLabelOrientation(ViewClass view,
                                                                 const Scene* scene) const;
    virtual Core::Types::Composite::Matrix4f GetSecondaryOrientation(ViewClass view,
                                                                     const Scene* scene) const;
    // What it shows in the view and the style of the query, from the top down; a stem joins each
    // shape to the next. Unless a class has other texts, it is the unit of the object in a box.
    virtual std::vector<LabelShape> GetShapes(const ExtentQuery& query) const;
    // Of those shapes. The matrix takes the label to the box.
    Core::Types::BoundingBox GetLabelBoundingBox(
        const ExtentQuery& query, const Core::Types::Composite::Matrix4f& labelMatrix) const;

    void Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader);
    // From the element of the object, where the tags begin with the prefix.
    void DeserializeBlockTree(ProjectDeserializationContext& context,
                              const Core::IO::BlockTree& element,
                              const Core::Types::String& prefix);

    Object& Owner;
    const Layout LabelLayout;

    DocumentNodeReferenceProperty<Object> AnnotatedObject{this, 0x3B0001};  // the owner
    DocumentProperty<Styles> Style{this, 0x3B0003};
    DocumentProperty<bool> Visible{this, 0x3B0002, true};

protected:
    // Of one line with its margins, centred on the origin of the label; none without text.
    std::vector<LabelShape> GetTextBox(const ExtentQuery& query, const Core::Types::String& text,
                                       float textSize) const;

private:
    void VisitFields(RecordVisitor&& fields);
    void FollowLayer();
    void FollowPlacement();
};

}  // namespace Model::Base
