/*
 * Collects the texts that a plot prints for a lighting fixture, and computes the rotation and the
 * points at which they are placed. The texts come from the base fixture, the frames in its slots
 * and the active optics, less what the host already says. The anchors depend on IsDrawnAsSymbol:
 * where the plot symbol stands in for the fixture they are taken from that symbol, otherwise from
 * the extent of the parts, measured in the axes of the label. Both annotation anchors measure
 * along the snapped orientation, the plot block does not.
 */
#include <algorithm>
#include <cmath>

#include "Core/Types/Units.h"
#include "Model/Base/Drafting/Annotation.h"
#include "Model/Base/Drafting/PlotSymbol.h"
#include "Model/Base/Fixtures/Rotations.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Optics/LightingFixtureOptics.h"

// What plots write about a lighting fixture, and where.
namespace Model::Base {

using Core::Types::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr float accessoryGap = 0.01f;  // metres
constexpr float sideLabelGap = 0.2f;

// An accessory that is not in the table gives 0.
uint32_t GetSymbolType(LightingFixture::AccessoryTypes accessory) {
    using enum LightingFixture::AccessoryTypes;
    constexpr std::pair<LightingFixture::AccessoryTypes, uint32_t> symbols[] = {
        {Barndoors, 26000},     {TopHat, 26010},  {HalfHat, 26011},
        {ColorExtender, 26020}, {SoftBox, 26030}, {Gitter, 26040}};
    for (const auto& [each, type] : symbols) {
        if (each == accessory)
            return type;
    }
    return 0;
}

// Rounds to multiples of size, shifted by offset. With a size of 90 and an offset of 45, 50
// degrees becomes round(95 / 90) * 90 - 45 = 45, so the results lie on the diagonals.
float Snap(float degrees, LightingFixture::PlotSymbolSnaps snap) {
    struct Steps {
        float size, offset;
    };
    // Indexed by the value of the snap, so the rows have to stay in the order of PlotSymbolSnaps.
    // A value beyond the table falls back to the first row, steps of 0.1 degrees.
    constexpr Steps bySnap[] = {{0.1f, 0}, {30, 0},  {45, 0},  {90, 0},
                                {90, 45},  {180, 0}, {180, 90}};
    const auto [size, offset] = bySnap[size_t(snap) < std::size(bySnap) ? size_t(snap) : 0];
    return std::round((degrees + offset) / size) * size - offset;
}

// The room in front of a symbol is measured on the symbol itself: this is how much larger than that
// another one is drawn.
float GetScaleBeside(const Fixture& other, const Fixture& fixture) {
    // A scale of 0 cannot be divided by; both symbols then count as equally large.
    const float scale = fixture.PlotSymbolScale;
    return scale != 0 ? other.PlotSymbolScale / scale : 1;
}

// An accessory does not repeat what its host says.
void DropRepeatedTexts(AnnotationFields& fields, const AnnotationFields& host) {
    for (const auto text :
         {&AnnotationFields::Patch, &AnnotationFields::Channel, &AnnotationFields::Circuit}) {
        if (fields.*text == host.*text)
            fields.*text = {};
    }
}

}  // namespace

bool LightingFixture::IsDrawnAsSymbol(ViewClass view) const {
    // The anchors below dereference PlotSymbol as soon as this is true, so the null test must
    // stay. The comparison with Section relies on the order of the ViewClass values.
    return PlotSymbol &&
           ((PlotSymbolUse == PlotSymbolUses::AllViews && view <= ViewClass::Section) ||
            (PlotSymbolUse == PlotSymbolUses::TopView && view == ViewClass::Top));
}

bool LightingFixture::ChangesLabels(PropertyChange change) const {
    return Fixture::ChangesLabels(change) ||
           change.IsOneOf(FrontMount, Yoke, ExternalAccessory, PlotSymbolUse, PlotSymbolFocus) ||
           change.id == accessorySymbolChanged || change.id == hostSymbolChanged ||
           change.id == framesChanged;
}

AnnotationFields LightingFixture::GetAnnotationFields() const {
    AnnotationFields fields = Fixture::GetAnnotationFields();
    fields.SymbolUse = PlotSymbolUse;
    // The qualified call gets the host's base fields alone, without running this override for the
    // host.
    if (Host)
        DropRepeatedTexts(fields, Host->Fixture::GetAnnotationFields());
    // A symbol that reaches to a negative y gives a positive lift. With a minimum of -0.3, a host
    // scale of 2 and an own scale of 1, it is 0.01 + 0.6 = 0.61.
    if (Type == Types::FrontMountAccessory && Host && Host->PlotSymbol)
        fields.Lift = accessoryGap - Host->PlotSymbol->GetScaledBounds().minimum.y *
                                         GetScaleBeside(*Host.Get(), *this);
    if (FrontMount && FrontMount->PlotSymbol)
        fields.FrontOffset =
            FrontMount->PlotSymbol->GetExtent(0) * GetScaleBeside(*FrontMount.Get(), *this);
    fields.AccessorySymbolType = GetSymbolType(ExternalAccessory);

    fields.Focus = PlotSymbolFocus;
    // A frame that holds both a filter and a gobo is listed under its filter.
    for (const FrameList::Frame* frame : SlotFrames->Frames) {
        if (frame->Filter)
            fields.Filters.push_back(frame->Filter->GetDisplayName());
        else if (frame->Gobo)
            fields.Gobos.push_back(frame->Gobo->GetDisplayName());
    }

    const LightingFixtureOptics* optics = GetActiveOptics();
    if (PlotSymbolShowOptics && optics)
        fields.Optics = optics->Describe(false, false, false, {});
    if (PlotSymbolShowWattage) {
        namespace Units = Core::Types::Units;
        fields.Wattage = Units::Format(Rating + (optics ? optics->Rating : 0), Units::Kind::Power);
    }
    return fields;
}

Matrix4f LightingFixture::GetAnnotationOrientation(ViewClass view, const Scene* scene) const {
    // The view angle is in radians, but the snap steps are in degrees, hence the conversion here
    // and back again below.
    const float degrees = GetAngleInView(view, GetSceneTransformation(scene)) / radiansPerDegree;
    return MakeRotationInView(view, Snap(degrees, PlotSymbolSnap) * radiansPerDegree);
}

// Around its origin, on the plane of a label that has the given orientation.
BoundingBox LightingFixture::GetExtentUnderLabel(ViewClass view, const Scene* scene,
                                                 const Matrix4f& orientation) const {
    Matrix4f placement = GetSceneTransformation(scene);
    placement.SetTranslation({});
    // The inverse of the label's own turn takes the placed parts into the label's axes, so that
    // the y of the extent is the y along which the anchors are moved.
    Matrix4f toLabel = Annotation::GetTurnIntoView(view) * orientation;
    toLabel.Invert();
    return GetPartsExtent(placement * toLabel);
}

Vector3f LightingFixture::GetFirstAnnotationAnchor(ViewClass view, const Scene* scene) const {
    if (IsDrawnAsSymbol(view))
        return {0, PlotSymbol->GetScaledBounds().minimum.y - frontLabelGap, 0};
    const BoundingBox box = GetExtentUnderLabel(view, scene, GetAnnotationOrientation(view, scene));
    // Uses the farther of the two reaches, so the distance holds for either side. With a minimum
    // of -0.2 and a maximum of 0.5, the anchor is at -0.5 less the gap.
    return {0, std::min(box.minimum.y, -box.maximum.y) - frontLabelGap, 0};
}

Vector3f LightingFixture::GetSecondAnnotationAnchor(ViewClass view, const Scene* scene) const {
    if (IsDrawnAsSymbol(view))
        return {};
    return {0, GetExtentUnderLabel(view, scene, GetAnnotationOrientation(view, scene)).maximum.y,
            0};
}

Vector3f LightingFixture::GetPlotBlockAnchor(ViewClass view, const Scene* scene) const {
    using enum PlotSymbol::AnnotationPositions;
    if (IsDrawnAsSymbol(view))
        return PlotSymbol->GetAnnotationAnchor();
    const BoundingBox box = GetExtentUnderLabel(view, scene, {});
    // A symbol that is not drawn in this view still chooses the side. With Right and a maximum x
    // of 0.3, the anchor is at 0.3 + 0.2 = 0.5; positions other than Right and Left share the
    // default.
    switch (PlotSymbol ? PlotSymbol->AnnotationPosition.Get() : Below) {
        case Right:
            return {std::abs(box.maximum.x) + sideLabelGap, 0, 0};
        case Left:
            return {-std::abs(box.minimum.x) - sideLabelGap, 0, 0};
        default:
            return {0, std::abs(box.maximum.y) + tailLabelGap, 0};
    }
}

}  // namespace Model::Base
