#pragma once

#include <vector>

#include "Interoperability/WaveFront/ImportConveyor.h"
#include "Model/Base/Drafting/PlotSymbol.h"

namespace Interoperability::WaveFront {

// Makes the shapes of a plot symbol from the lines and faces of a model, as they look from above.
class PlotSymbolImportConveyor final : public ImportConveyor {
public:
    using Shape = Model::Base::PlotSymbol::Shape;

    void AddLine(const Importer::Material*, const Vector3f& start, const Vector3f& end) override {
        Shapes.push_back({Shape::Types::Polyline});
        AddPoint(start);
        AddPoint(end);
    }
    void AddFace(const Importer::Material*, std::span<const Corner> corners) override {
        Shapes.push_back({Shape::Types::Area});
        for (const Corner& corner : corners)
            AddPoint(corner.Position);
    }

    std::vector<Shape> Shapes;

private:
    void AddPoint(const Vector3f& point) { Shapes.back().Points.Append({point.x, point.z}); }
};

}  // namespace Interoperability::WaveFront
