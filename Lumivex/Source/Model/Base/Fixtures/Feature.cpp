/*
 * Turns a feature and its index into the request for the function that drives it, a request that
 * Fixture uses to read and write values. Motion and effect features are answered by a switch; the
 * others are looked up in a constant table that also tells how the index becomes a cell number. A
 * feature found in neither gives an empty request rather than an error. Nothing here keeps state,
 * so the calls need no order.
 */
#include "Model/Base/Fixtures/Feature.h"

#include <algorithm>
#include <iterator>

namespace Model::Base {

using Attribute = RealTime::FunctionAttribute;
using Code = RealTime::FunctionCode;

namespace {

// Whole ignores the index and asks for cell 0. The other two count cells from 1, and ByEmitter
// also marks what IsFeatureOfEmitter reports.
enum Reach { Whole, ByIndex, ByEmitter };

struct Row {
    Feature feature;
    Code code;
    Reach reach = Whole;
    Attribute attribute = Attribute::None;
};

// A feature may have only one row that counts, since FindRow stops at the first match. The order
// of the rows is otherwise free. ZoomAngle and GoboRotation have no row, so their requests come
// out empty.
constexpr Row rows[] = {
    {Feature::Blinder, Code::Darkening},
    {Feature::Shutter, Code::Shutter, ByIndex, Attribute::Strobe},
    {Feature::Intensity, Code::Intensity, ByIndex},
    {Feature::Lamp, Code::Lamp, ByEmitter},
    {Feature::Dimmer, Code::White, ByEmitter, Attribute::Additive},
    {Feature::Red, Code::Red, ByEmitter, Attribute::Additive},
    {Feature::Green, Code::Green, ByEmitter, Attribute::Additive},
    {Feature::Blue, Code::Blue, ByEmitter, Attribute::Additive},
    {Feature::Extra1, Code::Extra1, ByEmitter, Attribute::Additive},
    {Feature::Extra2, Code::Extra2, ByEmitter, Attribute::Additive},
    {Feature::Extra3, Code::Extra3, ByEmitter, Attribute::Additive},
    {Feature::Extra4, Code::Extra4, ByEmitter, Attribute::Additive},
    {Feature::Extra5, Code::Extra5, ByEmitter, Attribute::Additive},
    {Feature::ColorTemperature, Code::ColorTemperature, ByIndex, Attribute::Temperature},
    {Feature::Mix1, Code::Mix1, ByEmitter, Attribute::Mix},
    {Feature::Mix2, Code::Mix2, ByEmitter, Attribute::Mix},
    {Feature::Mix3, Code::Mix3, ByEmitter, Attribute::Mix},
    {Feature::Hue, Code::Hue, ByIndex, Attribute::Hsi},
    {Feature::Saturation, Code::Saturation, ByIndex, Attribute::Hsi},
    {Feature::HsiIntensity, Code::HsiIntensity, ByIndex, Attribute::Hsi},
    {Feature::CieX, Code::CieX, ByIndex, Attribute::CieXy},
    {Feature::CieY, Code::CieY, ByIndex, Attribute::CieXy},
    {Feature::CieBrightness, Code::CieBrightness, ByIndex, Attribute::CieXy},
    {Feature::Pan, Code::Pan, ByIndex, Attribute::Position},
    {Feature::Tilt, Code::Tilt, ByIndex, Attribute::Position},
    {Feature::Pitch, Code::Pitch, ByIndex, Attribute::Position},
    {Feature::Zoom, Code::Zoom, ByIndex},
    {Feature::MediaSegment1, Code::MediaSegment1},
    {Feature::MediaSegment2, Code::MediaSegment2},
    {Feature::XScale, Code::XScale},
    {Feature::YScale, Code::YScale},
    {Feature::XKeystone, Code::XKeystone},
    {Feature::YKeystone, Code::YKeystone},
    {Feature::XShift, Code::XShift},
    {Feature::YShift, Code::YShift},
    {Feature::Iris, Code::Iris},
    {Feature::FilamentAngle, Code::FilamentAngle},
    {Feature::BladeInsertion, Code::BladeInsertion, ByIndex},
    {Feature::BladeAngle, Code::BladeAngle, ByIndex},
    {Feature::BladeFirstEdge, Code::BladeFirstEdge, ByIndex},
    {Feature::BladeSecondEdge, Code::BladeSecondEdge, ByIndex},
    {Feature::ShutterRotation, Code::ShutterRotation},
    {Feature::Focus, Code::Focus},
    {Feature::Frost, Code::Frost, ByIndex},
    {Feature::CyanFlag, Code::CyanFlag},
    {Feature::MagentaFlag, Code::MagentaFlag},
    {Feature::YellowFlag, Code::YellowFlag},
    {Feature::WarmFlag, Code::WarmFlag},
    {Feature::ColdFlag, Code::ColdFlag},
    {Feature::WheelValue, Code::WheelInsertion, ByIndex},
    {Feature::WheelSlot, Code::WheelSlot, ByIndex, Attribute::Position},
};

// The pointer leads into the constant table, so callers may keep it. Null means that the feature
// has no row.
const Row* FindRow(Feature feature) {
    const auto found = std::ranges::find(rows, feature, &Row::feature);
    return found != std::end(rows) ? found : nullptr;
}

// First and last cell are the same, so a request names one cell and not a range.
RealTime::ChannelFunction MakeRequest(Code code, Attribute attribute, uint16_t cell) {
    return {.Function = code, .Attribute = attribute, .FirstCell = cell, .LastCell = cell};
}

}  // namespace

RealTime::ChannelFunction GetChannelFunction(Feature feature, uint32_t index) {
    // These features share the free values and have no row. They ignore the index: MotionY is free
    // value 2 whatever index comes in.
    switch (feature) {
        case Feature::MotionX:
        case Feature::EffectLevel:
            return MakeRequest(Code::FreeValue, Attribute::None, 1);
        case Feature::MotionY:
            return MakeRequest(Code::FreeValue, Attribute::None, 2);
        case Feature::MotionZ:
            return MakeRequest(Code::FreeValue, Attribute::None, 3);
        case Feature::MotionRotation:
            // The default index 0 makes this the first pan, cell 1.
            return GetChannelFunction(Feature::Pan);
        default:
            break;
    }
    const Row* row = FindRow(feature);
    // The index grows by one and must still fit 16 bits. 65534 becomes cell 65535, while 65535
    // would wrap round to 0 and pass for the whole fixture.
    if (!row || index >= UINT16_MAX)
        return {};
    // Index 2 of a ByIndex feature gives cell 3. Fixture::GetCurrentValue takes the one off again.
    return MakeRequest(row->code, row->attribute, uint16_t(row->reach == Whole ? 0 : index + 1));
}

bool IsFeatureOfEmitter(Feature feature) {
    const Row* row = FindRow(feature);
    return row && row->reach == ByEmitter;
}

}  // namespace Model::Base
