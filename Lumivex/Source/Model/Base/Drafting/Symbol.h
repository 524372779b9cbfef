#pragma once

#include <cstdint>
#include <memory>

#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Drafting/Length.h"
#include "Model/Base/Drafting/PlotSymbol.h"
#include "Model/Base/Drafting/SymbolAnnotation.h"
#include "Model/Base/Records/RecordedObject.h"

namespace Model::Base {

// A plot symbol that stands in the scene on its own, such as a rigging point. It faces every plan:
// of its placement only the position counts.
class Symbol final : public RecordedObject<Symbol> {
public:
    enum class CoordinateStyles : uint32_t {
        XYZ,
        XZ,
        StageDirections,  // left and right as the actors see them, upstage and downstage
        HouseDirections,  // left and right as the audience does
        XY,
        YZ,
        X,
        Y,
        Z
    };

    explicit Symbol(Project* project);

    void NotifyPropertyChanged(PropertyChange change) override;
    void NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) override;
    static constexpr Core::Types::String elementName = U"Symbol";
    void VisitRecord(RecordVisitor& record);
    void Accept(ProjectVisitor& visitor) override;
    void AcceptParts(ProjectVisitor& visitor, bool matches) override;
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override;
    void CollectTriangles(TriangleCollector& collector) const override;  // its lines alone

    // From (u, v, 0) of the plot symbol to the scene. In a view that is no plan it lies flat, at
    // its own size. No scene means the current one.
    Core::Types::Composite::Matrix4f GetSymbolMatrix(ViewClass view, ModelSpace space,
                                                     const Plots::PlotStyle* style,
                                                     const Scene* scene = nullptr,
                                                     bool adjusted = true) const;
    Core::Types::String GetCoordinateText() const;

    DocumentNodeProperty<Base::PlotSymbol> PlotSymbol{this, 0x0C0001};  // old files may have none
    DocumentProperty<float> Scale{this, 0x0C0002, 1.0f};
    DocumentNodeProperty<SymbolAnnotation> Label{this, 0x0C0003};  // there always is one
    // These three are only stored.
    DocumentProperty<Core::Types::String> Text{this, 0x0C0004, U""};
    DocumentProperty<float> FirstNumber{this, 0x0C0005};
    DocumentProperty<float> SecondNumber{this, 0x0C0006};
    DocumentProperty<Core::Types::String> Annotation{this, 0x0C0007};
    DocumentProperty<bool> ShowCoordinate{this, 0x0C0008};
    DocumentProperty<LengthRounding> CoordinatePrecision{this, 0x0C0009, LengthRounding::Fine};
    DocumentProperty<LengthUnit> CoordinateUnits{this, 0x0C000A};
    DocumentProperty<CoordinateStyles> CoordinateStyle{this, 0x0C000B, CoordinateStyles::XZ};

private:
    void ForEachLabel(const LabelFunction& function) const override;
    void VisitPlotSymbol(RecordVisitor& record);
    void ReadTaggedPlotSymbol(ProjectDeserializationContext& context,
                              const Core::IO::BlockTree& element);
};

}  // namespace Model::Base
