#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

#include "Model/Base/Drafting/PlotSymbol.h"
#include "Model/Base/Fixtures/AnnotationFields.h"
#include "UI/Gx/Overlays/OverlayPass.h"

namespace Model::Base {
class Fixture;
class Symbol;
}  // namespace Model::Base

namespace UI::Gx {

// Draws the symbols that stand for fixtures in plans, with their texts and the marks of their power
// connectors, and those that stand in the scene by themselves.
class PlotSymbolRenderer {
public:
    // Takes those of these objects that have symbols. They must stay until the next call.
    void Reset(std::span<Model::Base::Object* const> objects);
    void Draw(const OverlayPass& pass, Support::PrimitiveBuffer& buffer);

    // In the world, just beneath the symbol of an object
    static Core::Types::Composite::Vector3f GetLeaderStart(const OverlayPass& pass,
                                                           const Model::Base::Object& object);

private:
    // Of all symbols with the same shapes, in the coordinates of those
    struct Geometry {
        std::vector<Model::Base::PlotSymbol::Shape> shapes;
        std::vector<Core::Types::Composite::Vector3f> triangles, lines;
        float radius = 0;
    };
    struct Entry {
        Model::Base::Fixture* fixture;
        std::optional<Model::Base::AnnotationFields> fields;  // once needed
        const Model::Base::PlotSymbol* accessory = nullptr;   // of the library, with the fields
    };

    const Geometry& GetGeometry(const Model::Base::PlotSymbol& symbol);
    // The matrix takes (u, v) to the world.
    void DrawShapes(const OverlayPass& pass, Support::PrimitiveBuffer& buffer,
                    const ShownObject& shown, const Model::Base::PlotSymbol& symbol,
                    const Core::Types::Composite::Matrix4f& toWorld);
    void DrawSymbolObject(const OverlayPass& pass, Support::PrimitiveBuffer& buffer,
                          Model::Base::Symbol& object);
    void DrawFixture(const OverlayPass& pass, Support::PrimitiveBuffer& buffer,
                     const ShownObject& shown, const Entry& entry);
    void DrawPowerMarker(const OverlayPass& pass, Support::PrimitiveBuffer& buffer,
                         const ShownObject& shown, const Entry& entry);

    std::vector<Entry> entries;
    std::vector<Model::Base::Symbol*> symbolObjects;
    std::unordered_multimap<uint32_t, Geometry> geometries;  // by the hash of their shapes
    std::unordered_map<const Model::Base::PlotSymbol*, const Geometry*> knownSymbols;
};

}  // namespace UI::Gx
