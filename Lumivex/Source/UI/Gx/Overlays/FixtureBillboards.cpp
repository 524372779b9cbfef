/*
 * Draws the marks of fixtures: numbers and status icons for lamps, axes, ranges and positions for
 * moving fixtures, and jets or heights for effects. DrawFixture sorts them by type and decides
 * whether the view wants them. The helpers work out world points from the placement in the
 * Billboard, which projects them and drops those behind the eye. Texts are placed by PlaceAt,
 * whose empty result means that there is nothing to write.
 */
#include "UI/Gx/Overlays/FixtureBillboards.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>

#include "Core/Types/Units.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Lighting/LampStatus.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Project/Layer.h"
#include "UI/Gx/Overlays/Outlines.h"

namespace UI::Gx {

using Core::Types::Color;
using Core::Types::String;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Model::Base::EffectFixture;
using Model::Base::Feature;
using Model::Base::Fixture;
using Model::Base::LampStatus;
using Model::Base::LightingFixture;
using Model::Base::MotionFixture;
namespace Units = Core::Types::Units;

namespace {

constexpr Color white{255, 255, 255}, red{255, 0, 0};
constexpr float gravity = 9.80665f;
constexpr Vector2f rightOfPoint{4, -5}, leftOfPoint{-4, -5};  // where texts stand

// Without a format, since thousands are written in every frame.
String FormatNumber(int32_t number) {
    char digits[11];  // as many as -2147483648 has
    // The digits have no terminator, so their count is passed along. The conversion cannot fail,
    // as the buffer fits the longest value.
    return String::FromUcs1(digits, std::to_chars(digits, std::end(digits), number).ptr - digits);
}

String FormatIntensity(float level) {
    // Written as a negation, the test also catches a level that is not a number.
    if (!(level > 0))
        return U"-";
    if (level >= 1)
        return U"F";
    // The cast cuts off the fraction, so the addition rounds to the nearest percent: 0.256 becomes
    // 26.099 and then 26. A faint 0.004 gives 0, which differs from the dash of a dark lamp.
    return FormatNumber(int32_t(level * 100 + 0.499f));
}

// Shutters, iris, colour mixing and frost, as the first four icons of the picture
void DrawStatusRow(const Billboard& billboard, const LampStatus& status,
                   Billboard::DrawState& state) {
    // The order must match the icons in the picture, as the index selects both.
    const bool inUse[] = {status.usesBlades, status.iris != 0, status.mixesColors,
                          status.usesFrost};
    state.texture = billboard.pass.resources.GetImage(UiImage::LiveInformationIcons);
    for (int32_t i = 0; i < 4; ++i) {
        state.color = i == 1 && status.iris > 0.95f ? red : white;
        // The row is 32 pixels wide and centred on the point: icon 2 is drawn at x = 0 and taken
        // from x = 16 of the picture. An unused feature leaves its gap, so the others keep their
        // places.
        if (inUse[i])
            billboard.screen.AddImage(state, {8 * i - 16, 14, 8, 8}, {8 * i, 0, 8, 8});
    }
}

void DrawFixtureInformation(const Billboard& billboard, const LightingFixture& fixture) {
    const RenderView& view = billboard.pass.view;
    Vector3f point = billboard.origin;
    if (view.viewClass == Model::Base::ViewClass::Perspective)  // out of its own housing
        point += (view.viewPlane.position - point).Normalized() * 0.5f;
    auto state = billboard.PlaceAt(point);
    if (!state)
        return;
    state->depthWrite = false;
    const auto write = [&](const String& text, float y, Color color) {
        state->color = color;
        billboard.pass.font.DrawTextCentred(billboard.screen, *state, text, {0, y},
                                            Billboard::textScale);
    };
    // Channel 0 stands for no channel and writes nothing.
    if (fixture.Channel)
        write(FormatNumber(fixture.Channel), -6, billboard.pass.GetLabelColor());
    const LampStatus& status = fixture.GetStatus();
    // Red marks a closed shutter, so a level can be read although no light comes out.
    write(FormatIntensity(status.dimmer), 3, status.isShutterOpen ? white : red);
    // The icons go one layer above the texts. They come last because DrawStatusRow changes the
    // texture and colour of the state it is given.
    ++state->layer;
    DrawStatusRow(billboard, status, *state);
}

void DrawLightingFixture(const Billboard& billboard, const LightingFixture& fixture) {
    const RenderView& view = billboard.pass.view;
    if (view.modelSpace == Model::Base::ModelSpace::Screen && billboard.shown.selected &&
        !fixture.Host)
        DrawFixtureOrientation(billboard);
    // A fixture without a layer follows the switch of the view alone, while a layer can turn the
    // information off for its own fixtures.
    if (view.fixtureInformationShown && (!fixture.Layer || fixture.Layer->FixtureInformation))
        DrawFixtureInformation(billboard, fixture);
}

void DrawRotator(const Billboard& billboard, const MotionFixture& fixture) {
    // Angles start at the object's negative z axis and turn towards positive x: 0 degrees gives
    // (0, 0, -1) and 90 degrees gives (1, 0, 0), before the placement is applied.
    const auto getPoint = [&](float degrees, float radius) {
        const float angle = degrees * std::numbers::pi_v<float> / 180;
        return billboard.placement.TransformPoint(Vector3f{std::sin(angle), 0, -std::cos(angle)} *
                                                  radius);
    };
    billboard.DrawLine(billboard.origin, getPoint(fixture.AlphaOrigin, 1));
    billboard.DrawLine(billboard.origin, billboard.placement.TransformPoint({0, 0.5f, 0}));
    // With steps of 10 degrees, 37 points run from 0 to 360 and so close the circle.
    std::array<Vector3f, 37> circle;
    for (size_t i = 0; i < circle.size(); ++i)
        circle[i] = getPoint(10.0f * i, 1);
    billboard.DrawLine(circle);
    if (!billboard.pass.view.fixtureInformationShown)
        return;

    Support::PrimitiveFont& font = billboard.pass.font;
    const float rotation = fixture.GetFeatureValue(Feature::MotionRotation, 0).value_or(0);
    if (const auto state = billboard.PlaceAt(billboard.origin))
        font.DrawText(billboard.screen, *state, fixture.Unit, rightOfPoint, Billboard::textScale);
    // The rotation counts from the origin angle, so 30 degrees with an origin of 90 stands at 120.
    // The radius of 1.15 keeps the text just outside the circle.
    if (const auto state = billboard.PlaceAt(getPoint(rotation + fixture.AlphaOrigin, 1.15f)))
        font.DrawTextCentred(billboard.screen, *state, Units::Format(rotation, Units::Kind::Angle),
                             rightOfPoint, Billboard::textScale);
}

void DrawLinearMotion(const Billboard& billboard, const MotionFixture& fixture, float markerSize) {
    const float ranges[] = {fixture.XRange, fixture.YRange, fixture.ZRange};
    constexpr Feature features[] = {Feature::MotionX, Feature::MotionY, Feature::MotionZ};
    Vector3f carriage = billboard.origin;
    String positions;
    for (int axis = 0; axis < 3; ++axis) {
        const Vector3f direction = billboard.placement.GetRow(axis);
        const Vector3f end = billboard.origin + direction * ranges[axis];
        billboard.outlines.AddLine(billboard.state, billboard.origin, end);
        billboard.DrawMarker(end, 0.7f * markerSize);
        // An axis without a range adds no number and does not move the carriage.
        if (ranges[axis] == 0 || !billboard.pass.view.fixtureInformationShown)
            continue;
        const float position = fixture.GetFeatureValue(features[axis], 0).value_or(0);
        // The carriage follows the sign of the position, whereas the text shows its size alone.
        // Positions of 1.5 and -2 on x and z move it both ways but are written as two positive
        // lengths.
        carriage += direction * position;
        if (!positions.IsEmpty())
            positions.Append(U", ");
        positions.Append(Units::Format(std::abs(position), Units::Kind::Length));
    }
    if (!billboard.pass.view.fixtureInformationShown)
        return;
    Support::PrimitiveFont& font = billboard.pass.font;
    // The unit stands left of the origin and the positions right of the carriage, so the two stay
    // apart even when the carriage is at its origin.
    if (const auto state = billboard.PlaceAt(billboard.origin))
        font.DrawTextRightAligned(billboard.screen, *state, fixture.Unit, leftOfPoint,
                                  Billboard::textScale);
    if (const auto state = billboard.PlaceAt(carriage))
        font.DrawText(billboard.screen, *state, positions, rightOfPoint, Billboard::textScale);
}

void DrawMotionFixture(const Billboard& billboard, const MotionFixture& fixture) {
    // The marker has a size in the world, taken from the style and converted to pixels at this
    // distance. Without a result the whole fixture is skipped.
    const auto markerSize =
        billboard.pass.GetPixels(billboard.origin, billboard.pass.style.MeasurementSize);
    if (!markerSize)
        return;
    billboard.DrawMarker(billboard.origin, *markerSize);
    if (fixture.Type == MotionFixture::Types::Linear) {
        DrawLinearMotion(billboard, fixture, *markerSize);
    } else if (fixture.Type == MotionFixture::Types::Rotator) {
        DrawRotator(billboard, fixture);
    } else {
        // Other types get a cross of their three axes, reaching half an axis to either side of the
        // origin.
        for (int axis = 0; axis < 3; ++axis) {
            const Vector3f arm = billboard.placement.GetRow(axis) / 2;
            billboard.DrawLine(billboard.origin - arm, billboard.origin + arm);
        }
    }
}

// Until the water has fallen to the floor beneath the nozzle
void DrawWaterPath(const Billboard& billboard, const EffectFixture& fixture) {
    // This is the speed that carries water to the given height when it is aimed straight up: a
    // height of 5 m needs about 9.9 m/s. A tilted nozzle keeps the speed and so rises less.
    const Vector3f velocity =
        billboard.placement.GetRow(1) * std::sqrt(2 * gravity * fixture.Height);
    const float rise = velocity.y / gravity;  // seconds
    // The flight is the time up to the peak and then down to the floor. With that 5 m jet and a
    // floor 1 m below, the rise takes 1.01 s and the flight 2.12 s.
    const float flight = rise + std::sqrt(rise * rise + 2 * fixture.FloorOffset / gravity);
    // A nozzle aimed level or downwards draws no path. A negative root gives a value that is not a
    // number, which fails this test as well, for instance when the floor lies above the peak.
    if (!(rise > 0 && flight > 0))
        return;
    std::array<Vector3f, 20> path;
    for (size_t i = 0; i < path.size(); ++i) {
        // Twenty points make 19 steps, so the last falls exactly on the end of the flight.
        // Multiplying first keeps the division in floating point.
        const float time = flight * i / (path.size() - 1);
        path[i] = billboard.origin + velocity * time - Vector3f{0, gravity / 2 * time * time, 0};
    }
    billboard.DrawLine(path);
}

void DrawEffectFixture(const Billboard& billboard, const EffectFixture& fixture) {
    const auto markerSize =
        billboard.pass.GetPixels(billboard.origin, billboard.pass.style.MeasurementTextSize);
    if (!markerSize)
        return;
    billboard.DrawMarker(billboard.origin, *markerSize);
    billboard.DrawLine(billboard.origin, billboard.placement.TransformPoint({0.5f, 0, 0}));
    if (fixture.EffectKind == EffectFixture::EffectKinds::Water)
        DrawWaterPath(billboard, fixture);
    else
        billboard.DrawLine(billboard.origin,
                           billboard.placement.TransformPoint({0, fixture.Height, 0}));
}

}  // namespace

void DrawFixture(const Billboard& billboard) {
    const auto& fixture = static_cast<const Fixture&>(billboard.shown.object);
    if (const auto* lamp = As<LightingFixture>(fixture))
        return DrawLightingFixture(billboard, *lamp);
    // The others have no bodies, and show themselves wherever no symbol or picture stands for them.
    const RenderView& view = billboard.pass.view;
    const auto* mover = As<MotionFixture>(fixture);
    // Being selected is enough for any of them, but the information switch brings out moving
    // fixtures only.
    const bool isWanted = billboard.shown.selected || (mover && view.fixtureInformationShown);
    if ((billboard.pass.IsPlan() && fixture.PlotSymbol) || (view.IsLit() && !isWanted))
        return;
    // The colour is changed on a copy, because the Billboard passed in is constant. The copy still
    // draws into the same buffers.
    Billboard marks = billboard;
    if (view.IsLit())
        marks.state.color = billboard.pass.GetLabelColor();
    // A fixture that is neither of these two types draws nothing.
    if (mover)
        DrawMotionFixture(marks, *mover);
    else if (const auto* jet = As<EffectFixture>(fixture))
        DrawEffectFixture(marks, *jet);
}

}  // namespace UI::Gx
