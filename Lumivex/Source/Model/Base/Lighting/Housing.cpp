/*
 * Turns the few measures of a housing into boxes and cylinders, and tells where its light sits.
 * AddTo hands the housing to a short-lived HousingBuilder, which picks a shape by BodyModel and
 * gives the body builder a transform ahead of the solids it adds. GetAperturePoint and
 * GetSecondPoint work out places on that same shape from the measures alone, without building it.
 * So when the proportions of a shape change in the builder, the matching case in those two has to
 * change with them.
 */
#include "Model/Base/Lighting/Housing.h"

#include <algorithm>
#include <bit>
#include <initializer_list>

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Bodies/BodyModelKey.h"

namespace Model::Base {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr uint32_t roundSegments = 10;

// Puts a housing together of boxes and tubes, which are placed from its origin.
class HousingBuilder {
public:
    HousingBuilder(const Housing& housing, BodyModelBuilder& builder)
        : housing(housing), builder(builder) {}

    void Add();

private:
    // A cross-section of a barrel, and whether a plate closes the barrel there.
    struct Ring {
        float y, diameter;
        bool isClosed = false;
    };

    // The body builder keeps its transform until the next one is set. That is why rods and barrels
    // call this with {}: their ends are measured from the origin already, and the offset of an
    // earlier box would shift them.
    void MoveTo(const Vector3f& place) {
        builder.SetTransform(Matrix4f::FromTranslation(housing.Origin + place));
    }
    void AddBox(const Vector3f& centre, const Vector3f& size);
    void AddRod(const Vector3f& from, const Vector3f& to, float diameter);
    // Along Y, and as much flattened as the housing is.
    void AddBarrel(std::initializer_list<Ring> rings, float z = 0);

    void AddParCan();
    void AddBoxProfile();
    void AddEllipsoidal();
    void AddBarrelHead();
    // These are diameters, from the front to the back. The widest one, at the pivot, is not
    // passed, as it is the girth.
    void AddTaperedHead(float front, float shoulder, float waist, float back);
    void AddBase();
    void AddConnector();
    void AddYoke();
    void AddFrame();
    void AddScanner();

    const Housing& housing;
    BodyModelBuilder& builder;
    // These initializers run in the order of declaration: `housing` has to stay above them,
    // `width` and `height` above `girth`, and `girth` above `bezel`.
    const float width = housing.BodyWidth, height = housing.BodyHeight;
    const float length = housing.BodyLength, aperture = housing.BodyApertureWidth;
    // Of a barrel, along X. Flattening makes the height of it, also when that is the larger.
    const float girth = width > 0 ? width : std::max(width, height);
    // The rim around the lens, which never gets wider than the barrel: an aperture of 0.25 asks
    // for 0.35, but a girth of 0.3 limits it to 0.3.
    const float bezel = std::min(1.4f * aperture, girth);
};

void HousingBuilder::Add() {
    switch (housing.BodyModel) {
        case HousingType::Cylinder:
            return AddBarrel({{-length / 2, girth, true}, {length / 2, girth, true}});
        case HousingType::ParCan:
            return AddParCan();
        case HousingType::BoxProfile:
            return AddBoxProfile();
        case HousingType::Ellipsoidal:
            return AddEllipsoidal();
        case HousingType::BarrelHead:
            return AddBarrelHead();
        // The shoulder lies 40% of the way from the girth to the bezel: with 0.3 and 0.2 it is
        // 0.26.
        case HousingType::SpotHead:
            return AddTaperedHead(bezel, girth - 0.4f * (girth - bezel), 0.73f * girth,
                                  0.4f * girth);
        case HousingType::WashHead:
            // Here the front follows from the girth alone, and the aperture has no say in it.
            return AddTaperedHead(0.85f * girth, 0.97f * girth, 0.8f * girth, 0.55f * girth);
        case HousingType::Base:
            return AddBase();
        case HousingType::Yoke:
            return AddYoke();
        case HousingType::AccessoryBox:
            // Hangs down from the origin. What the height exceeds the width by goes to +Z: with a
            // width of 0.2 and a height of 0.3 the box reaches from -0.1 to 0.2, so its -Z side
            // stays half a width from the axis.
            return AddBox({0, -length / 2, std::max((height - width) / 2, 0.0f)},
                          {width, length, height});
        case HousingType::AccessoryDrum:
            return AddBarrel({{-length, girth, true}, {0, girth, true}}, (height - width) / 2);
        case HousingType::AccessoryFrame:
            return AddFrame();
        case HousingType::Scanner:
            return AddScanner();
        case HousingType::Tube:
            // Lies along X, unlike the barrels, and is as thick as the larger of length and
            // height.
            return AddRod({-width / 2, 0, 0}, {width / 2, 0, 0}, std::max(length, height));
        default:
            // Also takes battens, panels and codes that the enum does not know. Sizes go in as X,
            // Y, Z, hence the length in the middle.
            return AddBox({}, {width, length, height});
    }
}

void HousingBuilder::AddBox(const Vector3f& centre, const Vector3f& size) {
    MoveTo(centre);
    builder.AddBox(size);
}

void HousingBuilder::AddRod(const Vector3f& from, const Vector3f& to, float diameter) {
    MoveTo({});
    builder.AddCylinder({.from = from,
                         .to = to,
                         .fromDiameter = diameter,
                         .toDiameter = diameter,
                         .segments = roundSegments});
}

// Joins neighbouring rings by one cylinder or cone, so n rings give n - 1 pieces. At least one
// ring is needed, or the loop would start beyond its end. A closed inner ring gets its plate from
// the piece that ends there; the piece that begins there leaves it out, so that no two plates
// coincide.
void HousingBuilder::AddBarrel(std::initializer_list<Ring> rings, float z) {
    MoveTo({});
    for (const Ring* ring = rings.begin(); ring + 1 != rings.end(); ++ring) {
        const Ring &from = ring[0], &to = ring[1];
        builder.AddCylinder({.from = {0, from.y, z},
                             .to = {0, to.y, z},
                             .fromDiameter = from.diameter,
                             .toDiameter = to.diameter,
                             .flattening = width != 0 ? 1 - height / width : 0,
                             .noFromCap = ring != rings.begin() || !from.isClosed,
                             .noToCap = !to.isClosed,
                             .segments = roundSegments});
    }
}

void HousingBuilder::AddParCan() {
    // Serves both as the depth of the dome and as the diameter of its flat back: with a width and
    // height of 0.2 it is 0.08, so the can widens from 0.08 to 0.2 over the last 0.08 of its
    // length.
    const float dome = 0.2f * (width + height);
    AddBarrel({{length / 2, dome, true}, {length / 2 - dome, girth}, {-length / 2, girth, true}});
}

void HousingBuilder::AddBoxProfile() {
    MoveTo({});
    // The tube takes what the lamp house leaves of the length: with a width of 0.3 and a length of
    // 0.8 it runs from -0.5 to 0, and the house from 0 to 0.3. Its rear end needs no cap, as the
    // house covers it.
    builder.AddCylinder({.from = {0, width - length, 0},
                         .to = {},
                         .fromDiameter = width,
                         .toDiameter = width,
                         .noToCap = true,
                         .segments = roundSegments});
    // Shifted along Z so that the -Z side is level with the tube, and extra height sticks out
    // towards +Z only.
    AddBox({0, width / 2, (height - width) / 2}, {width, width, height});
}

void HousingBuilder::AddEllipsoidal() {
    // The tube is 2 cm wider than the lens opening. It fills the last quarter of the length, so
    // the front is at -0.75 of it and not at the half.
    const float lensTube = aperture + 0.02f;
    AddBarrel({{length / 4, girth, true},
               {-length / 4, girth},
               {-length / 2, lensTube, true},
               {-0.75f * length, lensTube, true}});
}

void HousingBuilder::AddBarrelHead() {
    const float shoulder = girth - 0.4f * (girth - bezel);
    AddBarrel({{-length / 2, bezel, true},
               {-0.3f * length, shoulder},
               {0, girth},
               {0.3f * length, shoulder},
               {length / 2, bezel, true}});
}

// Widest at the pivot, which has two thirds of the length in front of it.
void HousingBuilder::AddTaperedHead(float front, float shoulder, float waist, float back) {
    // With a length of 0.6 the rings are at -0.4, -0.24, 0, 0.14 and 0.2.
    AddBarrel({{-2 * length / 3, front, true},
               {-0.4f * length, shoulder},
               {0, girth},
               {0.7f * length / 3, waist},
               {length / 3, back, true}});
}

void HousingBuilder::AddBase() {
    // The top is at the origin and the rest below it, as with the yoke and the accessories.
    AddBox({0, -length / 2, 0}, {width, length, height});
    AddBox({0, -length / 2, height / 2 + 0.005f}, {width / 2, length / 2, 0.01f});  // the display
    AddConnector();
}

void HousingBuilder::AddConnector() {
    // `x` and `z` are shares of width and height: 0.5 lies on a side, and 0.375 is near a corner
    // along it. The plug sticks out by 1 cm.
    const auto add = [&](float x, float z, const Vector3f& outwards) {
        const Vector3f place{x * width, -length / 2, z * height};
        AddRod(place, place + 0.01f * outwards, 0.04f);
    };
    // From one case to the next the place makes a quarter turn, so the plug keeps to the same end
    // of its side. Unknown codes draw nothing.
    switch (housing.PowerConnectorLocation) {
        case ConnectorLocation::MinusZ:
            return add(-0.375f, -0.5f, {0, 0, -1});
        case ConnectorLocation::PlusX:
            return add(0.5f, -0.375f, {1, 0, 0});
        case ConnectorLocation::PlusZ:
            return add(0.375f, 0.5f, {0, 0, 1});
        case ConnectorLocation::MinusX:
            return add(-0.5f, 0.375f, {-1, 0, 0});
        case ConnectorLocation::None:
            return;
    }
}

// Its width is that of an arm, and its aperture the room between the two.
void HousingBuilder::AddYoke() {
    // With a width of 0.05 and an aperture of 0.3 the crossbar is 0.4 wide, and the arms stand at
    // -0.175 and 0.175, which leaves 0.3 between them.
    AddBox({0, -width / 2, 0}, {2 * width + aperture, width, height});
    for (const float side : {-1.0f, 1.0f})
        AddBox({side * (aperture + width) / 2, -length / 2, 0}, {width, length, height});
}

void HousingBuilder::AddFrame() {
    constexpr float sheet = 0.004f;
    AddBox({0, -sheet / 2, 0}, {width, sheet, height});
    // Fits between the two sheets and fills the quarter of the height next to the -Z edge, so the
    // frame is open on the other side.
    AddBox({0, -length / 2, -0.375f * height}, {width, length - 2 * sheet, height / 4});
    AddBox({0, sheet / 2 - length, 0}, {width, sheet, height});
}

// Lies along Z, with a square bay for the mirror at one end and a shield behind that.
void HousingBuilder::AddScanner() {
    constexpr float sheet = 0.004f;
    // The origin is the middle of the body without the bay. With a length of 0.9 and a width of
    // 0.3 the body ends at -0.3 and the bay at -0.6.
    const float bay = -(length - width) / 2;  // where it begins
    AddBox({0, -height / 2, 0}, {width, height, length - width});
    // Only the upper half of the bay is filled; the lower half stays free for the mirror.
    AddBox({0, -height / 4, bay - width / 2}, {width, height / 2, width});
    AddBox({0, -height / 2, bay - width - sheet / 2}, {width, height, sheet});
}

// Bases, yokes and accessories carry no light.
bool HasAperture(HousingType type) {
    using enum HousingType;
    return type != Base && type != Yoke && type != AccessoryBox && type != AccessoryDrum &&
           type != AccessoryFrame;
}

}  // namespace

void Housing::AddTo(BodyModelBuilder& builder) const {
    HousingBuilder(*this, builder).Add();
}

BodyModelKey Housing::GetKey() const {
    // Takes in all fields of the housing. A new field belongs here too, or housings that differ in
    // it alone would get equal keys. The colour goes in as its four bytes.
    return BodyModelKey(fixtureMeshSeed)
        .Add(Origin, BodyModel, std::bit_cast<uint32_t>(BodyColor), Origin, BodyWidth, BodyHeight,
             BodyLength, BodyApertureWidth, PowerConnectorLocation);
}

// Must agree with the shapes above: the end of the lens tube for profiles, two thirds of the
// length for tapered heads, and for scanners the middle of the free lower half of the bay. Parts
// without light give their origin.
Vector3f Housing::GetAperturePoint() const {
    switch (BodyModel) {
        case HousingType::BoxProfile:
            return Origin + Vector3f{0, BodyWidth - BodyLength, 0};
        case HousingType::Ellipsoidal:
            return Origin + Vector3f{0, -0.75f * BodyLength, 0};
        case HousingType::SpotHead:
        case HousingType::WashHead:
            return Origin + Vector3f{0, -2 * BodyLength / 3, 0};
        case HousingType::Scanner:
            return Origin + Vector3f{0, -0.75f * BodyHeight, -BodyLength / 2};
        case HousingType::Tube:
            return Origin;
        default:
            return HasAperture(BodyModel) ? Origin + Vector3f{0, -BodyLength / 2, 0} : Origin;
    }
}

// Shapes that are listed give the origin; other shapes with light, such as boxes, battens and
// unknown codes, give the middle of their back.
Vector3f Housing::GetSecondPoint() const {
    switch (BodyModel) {
        case HousingType::ParCan:
        case HousingType::BoxProfile:
        case HousingType::Ellipsoidal:
        case HousingType::BarrelHead:
        case HousingType::SpotHead:
        case HousingType::WashHead:
        case HousingType::Scanner:
        case HousingType::Tube:
            return Origin;
        default:
            return HasAperture(BodyModel) ? Origin + Vector3f{0, BodyLength / 2, 0} : Origin;
    }
}

}  // namespace Model::Base
