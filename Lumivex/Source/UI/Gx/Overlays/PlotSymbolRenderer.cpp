/*
 * Draws flat symbols for fixtures and symbol objects into a primitive buffer. Reset sorts the
 * objects into two lists of raw pointers; Draw walks them, asks the pass what is shown, and has
 * DrawShapes draw each symbol through a matrix to the world, with triangles and lines that
 * GetGeometry shares between symbols of equal shapes. The fields of a fixture are gathered when
 * Draw first needs them and kept until the next Reset, so later changes to them show after another
 * Reset.
 */
#include "UI/Gx/Overlays/PlotSymbolRenderer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Core/Types/TriangulateOutline.h"
#include "Model/Base/Drafting/Annotation.h"
#include "Model/Base/Drafting/Symbol.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/ModelResources.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Scene/Displacement.h"

namespace UI::Gx {

using Core::Types::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Model::Base::AnnotationFields;
using Model::Base::ConnectorLocation;
using Model::Base::Fixture;
using Model::Base::LightingFixture;
using Model::Base::Object;
using Model::Base::PlotSymbol;
using Model::Base::PlotSymbolUses;
using Model::Base::Symbol;
using Model::Base::ViewClass;
using Support::PrimitiveBuffer;

namespace {

constexpr float fixtureLift = 1.5f;    // metres: from above, fixtures lie over their trusses
constexpr float leaderDrop = 0.002f;   // and leaders this far beneath their symbols
constexpr float accessoryGap = 0.01f;  // between a fixture and what hangs in front of it

// Vectors are rows here: the move stands in the last row, and in a product the left factor acts
// first. A scale of 2 with a move of (0, 3) takes (1, 1) to (2, 5); z stays as it is.
Matrix4f ScaleAndMove(float scale, Vector2f move) {
    return {{{scale, 0, 0, 0}, {0, scale, 0, 0}, {0, 0, 1, 0}, {move.x, move.y, 0, 1}}};
}

// A symbol is drawn for one aperture, and grows with another.
float GetScaleForAperture(const PlotSymbol& symbol, float aperture) {
    return aperture != 0 && symbol.FixtureApertureWidth != 0
               ? aperture / symbol.FixtureApertureWidth
               : 1;
}

// How far a lifted symbol moves along v: a lower edge at -0.2 and a lift of 0.5 give -0.7. A lift
// of 0 means no move at all, not one by the lower edge.
float GetDrop(const PlotSymbol* symbol, float lift) {
    return symbol && lift != 0 ? symbol->GetScaledBounds().minimum.y - lift : 0;
}

// As Fixture::GetExtent places the symbol
Matrix4f GetFixtureMatrix(const OverlayPass& pass, const Fixture& fixture, bool adjusted) {
    const ViewClass view = pass.view.viewClass;
    const Matrix4f* adjustment = adjusted ? fixture.GetPlotAdjustment(view) : nullptr;
    // Scaled first, then turned and adjusted, and moved to the fixture last, so that scale and
    // turns act about the symbol's origin. Of the scene transformation, just the translation is
    // used here.
    return ScaleAndMove(pass.style.SymbolScale * fixture.PlotSymbolScale, {}) *
           Model::Base::Annotation::GetTurnIntoView(view) *
           fixture.GetAnnotationOrientation(view, pass.view.scene) *
           (adjustment ? *adjustment : Matrix4f()) *
           Matrix4f::FromTranslation(
               fixture.GetSceneTransformation(pass.view.scene).GetTranslation());
}

// From (u, v) of the symbol of a fixture or a symbol object to the world
Matrix4f GetMatrix(const OverlayPass& pass, const Object& object) {
    const RenderView& view = pass.view;
    const bool adjusted = view.passKind != PassKind::PlotAdjustment;
    Matrix4f matrix;
    Vector3f shift = GetLayerShift(view, object.Layer.Get());
    if (const auto* symbol = As<Symbol>(object)) {
        matrix = symbol->GetSymbolMatrix(view.viewClass, view.modelSpace, &pass.style, view.scene,
                                         adjusted);
    } else {
        // The cast holds because callers pass either a Symbol or a Fixture; GetLeaderStart turns
        // other objects away before it comes here.
        matrix = GetFixtureMatrix(pass, static_cast<const Fixture&>(object), adjusted);
        shift.y += view.viewClass == ViewClass::Top ? fixtureLift : 0;
    }
    return matrix * GetPreviewTransform(view, object.Selected, object.Marked) *
           Matrix4f::FromTranslation(shift);
}

bool HaveSameShapes(const std::vector<PlotSymbol::Shape>& a,
                    const std::vector<PlotSymbol::Shape>& b) {
    // Kinds and points must agree in the same order. Equal hashes do not prove equal shapes, so
    // GetGeometry asks this before it shares.
    return std::ranges::equal(a, b, [](const PlotSymbol::Shape& x, const PlotSymbol::Shape& y) {
        return x.Type == y.Type && std::ranges::equal(x.Points, y.Points);
    });
}

// Centred on the symbol's axis
void DrawText(const OverlayPass& pass, PrimitiveBuffer& buffer, const ShownObject& shown,
              const Matrix4f& toWorld, const Core::Types::String& text, float top, float size) {
    if (text.IsEmpty() || !pass.IsInSight(toWorld, std::abs(top) + size * text.GetLength()))
        return;
    OverlayPass::DrawState state = shown.state;
    state.modelMatrix = toWorld;
    state.color = shown.colors.text;
    // Texts leave no depth behind, so they hide nothing drawn after them. They are raised by 2 to
    // lie over the lines of DrawShapes, which are raised by 1.
    state.depthWrite = false;
    pass.font.DrawTextCentred(buffer, pass.Raise(state, 2), text, {0, top},
                              size / RenderResources::labelFontSize,
                              Support::PrimitiveFont::anyWidth, pass.ReadsBackwards(toWorld));
}

}  // namespace

// The addresses in knownSymbols must go with the objects, as the address of a freed symbol may
// return with other shapes. The geometries can stay, since they are found by content and own a
// copy of their shapes.
void PlotSymbolRenderer::Reset(std::span<Object* const> objects) {
    entries.clear();
    symbolObjects.clear();
    knownSymbols.clear();
    for (Object* object : objects) {
        // The drawing methods dereference PlotSymbol without asking, so it has to stay set until
        // the next Reset.
        if (auto* fixture = As<Fixture>(object); fixture && fixture->PlotSymbol)
            entries.push_back({fixture});
        else if (auto* symbol = As<Symbol>(object); symbol && symbol->PlotSymbol)
            symbolObjects.push_back(symbol);
    }
}

void PlotSymbolRenderer::Draw(const OverlayPass& pass, PrimitiveBuffer& buffer) {
    if (pass.IsPlot() || !pass.view.solidFaces) {
        for (Symbol* object : symbolObjects)
            DrawSymbolObject(pass, buffer, *object);
    }
    if (!pass.IsPlan())
        return;
    for (Entry& entry : entries) {
        // This comes before the test of SymbolUse because that is itself one of the fields. A type
        // of 0 means no accessory.
        if (!entry.fields) {
            entry.fields = entry.fixture->GetAnnotationFields();
            if (const uint32_t type = entry.fields->AccessorySymbolType)
                entry.accessory = PlotSymbol::CreateFromLegacyType(type);
        }
        const PlotSymbolUses use = entry.fields->SymbolUse;
        if (use != PlotSymbolUses::AllViews &&
            (use != PlotSymbolUses::TopView || pass.view.viewClass != ViewClass::Top))
            continue;
        if (auto shown = pass.Show(*entry.fixture)) {
            shown->state.modelMatrix = GetMatrix(pass, *entry.fixture);
            DrawFixture(pass, buffer, *shown, entry);
            DrawPowerMarker(pass, buffer, *shown, entry);
        }
    }
}

Vector3f PlotSymbolRenderer::GetLeaderStart(const OverlayPass& pass, const Object& object) {
    const Vector3f beneath = pass.view.viewPlane.direction * leaderDrop;
    if (!As<Symbol>(object) && !As<Fixture>(object))
        return object.GetSceneTransformation(pass.view.scene).GetTranslation() + beneath;
    // Only an accessory is lifted, and the texts of a fixture take long to gather.
    const auto* lamp = As<LightingFixture>(object);
    // DrawFixture moves the symbol's origin to the same point (0, drop), so the leader starts at
    // the lifted symbol.
    const float drop =
        lamp && lamp->Host ? GetDrop(lamp->PlotSymbol.Get(), lamp->GetAnnotationFields().Lift) : 0;
    return GetMatrix(pass, object).TransformPoint({0, drop, 0}) + beneath;
}

const PlotSymbolRenderer::Geometry& PlotSymbolRenderer::GetGeometry(const PlotSymbol& symbol) {
    // A reference into the map, so that setting it below also records the answer for the next call
    // with this symbol.
    const Geometry*& known = knownSymbols[&symbol];
    for (auto [each, end] = geometries.equal_range(symbol.GetContentHash()); !known && each != end;
         ++each) {
        if (HaveSameShapes(each->second.shapes, symbol.GetShapes()))
            known = &each->second;
    }
    if (known)
        return *known;

    // References to elements of an unordered_multimap survive a rehash, so the pointers in
    // knownSymbols stay good while more geometries are added.
    Geometry& geometry =
        geometries.emplace(symbol.GetContentHash(), Geometry{symbol.GetShapes()})->second;
    for (const PlotSymbol::Shape& shape : geometry.shapes) {
        const std::span<const Vector2f> points(shape.Points.begin(), shape.Points.end());
        for (const Vector2f& point : points)
            geometry.radius = std::max(geometry.radius, point.GetLength());
        if (shape.Type == PlotSymbol::Shape::Types::Area) {
            Core::Types::TriangulateOutline(points, [&](const auto& corners, uint8_t) {
                for (const Vector2f& corner : corners)
                    geometry.triangles.push_back({corner.x, corner.y});
            });
        } else if (shape.Type == PlotSymbol::Shape::Types::Polyline) {
            // Two vertices for each segment: 4 points give 3 segments and 6 vertices. The line is
            // not closed by itself, and a single point gives nothing.
            for (size_t i = 1; i < points.size(); ++i)
                geometry.lines.insert(geometry.lines.end(), {{points[i - 1].x, points[i - 1].y},
                                                             {points[i].x, points[i].y}});
        }
    }
    return *(known = &geometry);
}

void PlotSymbolRenderer::DrawShapes(const OverlayPass& pass, PrimitiveBuffer& buffer,
                                    const ShownObject& shown, const PlotSymbol& symbol,
                                    const Matrix4f& toWorld) {
    const Geometry& geometry = GetGeometry(symbol);
    OverlayPass::DrawState state = shown.state;
    state.modelMatrix = ScaleAndMove(symbol.Scale, {0, -symbol.VerticalOffset});
    // Turns y over but not the offset, which stands in the last row: with a scale of 2 and an
    // offset of 0.1, a point at 0.3 comes to -0.7. This has to happen before toWorld is multiplied
    // in.
    state.modelMatrix.m[1][1] *= -1;
    state.modelMatrix.Multiply(toWorld);
    if (!pass.IsInSight(state.modelMatrix, geometry.radius))
        return;
    // The lines go in with the colour that came with the state; the one set next is for the fill,
    // which is added in plots and nowhere else.
    buffer.AddLineList(pass.Raise(state, 1), geometry.lines);
    state.color = shown.colors.fill;
    if (pass.IsPlot())
        buffer.AddTriangles(state, geometry.triangles);
}

void PlotSymbolRenderer::DrawSymbolObject(const OverlayPass& pass, PrimitiveBuffer& buffer,
                                          Symbol& object) {
    const auto shown = pass.Show(object);
    if (!shown)
        return;
    const PlotSymbol& symbol = *object.PlotSymbol.Get();
    const Matrix4f toWorld = GetMatrix(pass, object);
    DrawShapes(pass, buffer, *shown, symbol, toWorld);
    const float size = pass.style.SymbolTextSize;
    if (pass.IsPlan() && symbol.FixtureShowInstrumentNumber)
        DrawText(pass, buffer, *shown, toWorld, object.Unit,
                 -size / 2 - symbol.FixtureInstrumentNumberY, size);
}

void PlotSymbolRenderer::DrawFixture(const OverlayPass& pass, PrimitiveBuffer& buffer,
                                     const ShownObject& shown, const Entry& entry) {
    const PlotSymbol& symbol = *entry.fixture->PlotSymbol.Get();
    const AnnotationFields& fields = *entry.fields;
    if (const PlotSymbol* accessory = entry.accessory) {
        const float scale = GetScaleForAperture(*accessory, symbol.FixtureApertureWidth);
        // A lower edge at -0.3 and a FrontOffset of 0.05 give -0.36. The accessory's upper edge is
        // laid on this line: if that is at 0.1 and the scale is 2, the accessory moves by -0.56.
        const float front = symbol.GetScaledBounds().minimum.y - fields.FrontOffset - accessoryGap;
        DrawShapes(
            pass, buffer, shown, *accessory,
            ScaleAndMove(scale, {0, front - accessory->GetScaledBounds().maximum.y * scale}) *
                shown.state.modelMatrix);
    }
    // The scale acts before the drop, so the drop is not multiplied by it. The texts below use the
    // same matrix and so grow and move with the symbol.
    const Matrix4f toWorld = ScaleAndMove(GetScaleForAperture(symbol, fields.SymbolSize),
                                          {0, GetDrop(&symbol, fields.Lift)}) *
                             shown.state.modelMatrix;
    DrawShapes(pass, buffer, shown, symbol, toWorld);
    const float size = pass.style.SymbolSmallTextSize;
    if (pass.style.LightingFixtureOptics && symbol.FixtureShowOptics)
        DrawText(pass, buffer, shown, toWorld, fields.Optics, symbol.GetScaledBounds().minimum.y,
                 size);
    if (pass.style.LightingFixtureWattage && symbol.FixtureShowWattage)
        DrawText(pass, buffer, shown, toWorld, fields.Wattage, -size / 2 - symbol.FixtureWattageY,
                 size);
}

// Beside the symbol, a little off the middle of the side on which the connector sits
void PlotSymbolRenderer::DrawPowerMarker(const OverlayPass& pass, PrimitiveBuffer& buffer,
                                         const ShownObject& shown, const Entry& entry) {
    const auto* modelResources = Model::Base::ModelResources::Get();
    const auto* lamp = As<LightingFixture>(entry.fixture);
    if (!lamp || !pass.style.LightingFixturePowerLocation || !modelResources)
        return;
    // A location before MinusZ wraps round to a huge number, so the one test against the size of
    // edges turns away values at both ends.
    const size_t side = size_t(lamp->PowerConnectorLocation) - size_t(ConnectorLocation::MinusZ);
    const BoundingBox box = lamp->PlotSymbol->GetScaledBounds();
    // Distances outwards from the origin: down, right, up, left. The enumerators from MinusZ on
    // must keep this order, and so must the quarter turns of the angle.
    const float edges[] = {-box.minimum.y, box.maximum.x, box.maximum.y, -box.minimum.x};
    if (side >= std::size(edges))
        return;
    const PlotSymbol& bolt = *modelResources->PowerBoltSymbol;
    const Vector3f size = bolt.GetScaledBounds().maximum - bolt.GetScaledBounds().minimum;
    // Half of the marker's larger side would make it touch the edge; 0.65 leaves a gap. An edge at
    // 0.3 and a marker of 0.1 by 0.2 give 0.43.
    const float distance = edges[side] + 0.65f * std::max(size.x, size.y);
    // The 20 degrees take the marker off the middle. Side 0 gives 20 and a move of (-0.34, -0.94)
    // times the distance, mostly down; side 1 gives -70 and (0.94, -0.34), mostly to the right.
    const float angle = (20.0f - 90.0f * side) * std::numbers::pi_v<float> / 180;
    DrawShapes(pass, buffer, shown, bolt,
               ScaleAndMove(1, Vector2f{std::sin(angle), std::cos(angle)} * -distance) *
                   shown.state.modelMatrix);
}

}  // namespace UI::Gx
