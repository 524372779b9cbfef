/*
 * Checks the meshes and reference points of fixture bodies, lenses and accessories, and how parts
 * are stored. Most tests build a body from a few sizes and compare its bounding box with values
 * worked out by hand. Others compare the addresses of meshes, since equal bodies in one project
 * are meant to share one, or write a part and read it back. Bodies extend along y, with the front
 * towards negative y.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "Lumivex/Model/Base/Optics/Records.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Lighting/LightingFixtureAccessoryBody.h"
#include "Model/Base/Lighting/LightingFixturePart.h"
#include "Model/Base/Project/Project.h"
#include "Support/Near.h"

namespace Model::Base {
namespace {

using namespace Records;
using Core::Types::BoundingBox;
using Core::Types::Composite::Vector3f;
using Accessory = LightingFixtureAccessoryBody;
using Lens = LightingFixtureLensBody;

// The body must have its model already; nothing here builds one.
const BodyModel& GetMesh(const Body& body) {
    return *body.Model.Get()->Model;
}

// Right only for a mesh that is closed and faces outwards.
float GetVolume(const Body& body) {
    const auto& corners = GetMesh(body).Positions;
    float sum = 0;
    for (uint32_t index = 0; index < corners.GetCount(); index += 3)
        sum += corners[index].Dot(corners[index + 1].Cross(corners[index + 2]));
    return sum / 6;
}

Housing MakeHousing(int code, float width, float height, float length) {
    // The origin is not zero and differs along each axis, so a point that leaves it out or mixes
    // up the axes is noticed.
    return {.Origin = {1, 2, 3},
            .BodyModel = HousingType(code),
            .BodyWidth = width,
            .BodyHeight = height,
            .BodyLength = length,
            .BodyApertureWidth = 0.1f};
}

TEST(HousingTest, EveryShapeHasItsSizeAndItsPoints) {
    struct Case {
        int code;
        Vector3f minimum, maximum, aperture, second;  // from the origin
    };
    // The corners stand 36 degrees apart, beginning on the x axis, so the highest are at 72 and
    // 108 degrees. Their sine is 0.95106, which makes 0.1902 out of half the height of 0.4.
    constexpr float flat = 0.2f * 0.95106f;  // ten sides do not reach the height
    const Case cases[] = {
        {7, {-0.1f, -0.3f, -0.2f}, {0.1f, 0.3f, 0.2f}, {0, -0.3f, 0}, {0, 0.3f, 0}},
        {1, {-0.1f, -0.3f, -flat}, {0.1f, 0.3f, flat}, {0, -0.3f, 0}, {0, 0.3f, 0}},
        {2, {-0.1f, -0.3f, -flat}, {0.1f, 0.3f, flat}, {0, -0.3f, 0}, {}},
        {20, {-0.1f, -0.4f, -0.1f}, {0.1f, 0.2f, 0.3f}, {0, -0.4f, 0}, {}},
        {21, {-0.1f, -0.45f, -flat}, {0.1f, 0.15f, flat}, {0, -0.45f, 0}, {}},
        {100, {-0.1f, -0.3f, -flat}, {0.1f, 0.3f, flat}, {0, -0.3f, 0}, {}},
        {101, {-0.1f, -0.4f, -flat}, {0.1f, 0.2f, flat}, {0, -0.4f, 0}, {}},
        {102, {-0.1f, -0.4f, -flat}, {0.1f, 0.2f, flat}, {0, -0.4f, 0}, {}},
        {200, {-0.1f, -0.6f, -0.2f}, {0.1f, 0, 0.21f}, {}, {}},
        {220, {-0.25f, -0.6f, -0.2f}, {0.25f, 0, 0.2f}, {}, {}},
        {250, {-0.1f, -0.6f, -0.1f}, {0.1f, 0, 0.3f}, {}, {}},
        {251, {-0.1f, -0.6f, 0.1f - flat}, {0.1f, 0, 0.1f + flat}, {}, {}},
        {252, {-0.1f, -0.6f, -0.2f}, {0.1f, 0, 0.2f}, {}, {}},
        {300, {-0.1f, -0.4f, -0.404f}, {0.1f, 0, 0.2f}, {0, -0.3f, -0.3f}, {}},
        {320, {-0.1f, -1.5f * flat, -0.3f}, {0.1f, 1.5f * flat, 0.3f}, {}, {}}};
    // The sizes are 0.2 wide along x, 0.4 high along z and 0.6 long along y, so a plain box
    // reaches 0.1, 0.2 and 0.3. Empty braces in the table mean that the point lies on the origin.
    for (const Case& c : cases) {
        SCOPED_TRACE(c.code);
        const LightingFixtureBody body(nullptr, MakeHousing(c.code, 0.2f, 0.4f, 0.6f));
        const Vector3f& origin = body.Housing.Origin;
        const BoundingBox box = body.GetBoundingBox({});
        ExpectNear(box.minimum - origin, c.minimum);
        ExpectNear(box.maximum - origin, c.maximum);
        ExpectNear(body.GetAperturePoint() - origin, c.aperture);
        ExpectNear(body.GetSecondPoint() - origin, c.second);
    }
}

TEST(HousingTest, ACylinderIsADecagonalPrism) {
    // The area is 5 * sin(36 degrees) * 0.15 * 0.1 = 0.04408, and a length of 0.5 makes 0.02204 of
    // it; a true ellipse would give 0.02356. Swapping width and height must not change the result.
    EXPECT_NEAR(GetVolume(LightingFixtureBody(nullptr, MakeHousing(1, 0.3f, 0.2f, 0.5f))),
                0.022042f, 1e-5f);
    EXPECT_NEAR(GetVolume(LightingFixtureBody(nullptr, MakeHousing(1, 0.2f, 0.3f, 0.5f))),
                0.022042f, 1e-5f);
}

TEST(HousingTest, SizesOfNothingLeaveTheMeshFinite) {
    for (const Housing& housing :
         {MakeHousing(20, 0.3f, 0.3f, 0.3f), MakeHousing(2, 0.5f, 0.5f, 0.2f),
          MakeHousing(101, 0.3f, 0.3f, 0), MakeHousing(1, 0, 0.3f, 0.3f),
          MakeHousing(320, 0, 0, 0)}) {
        const LightingFixtureBody body(nullptr, housing);
        // A triangle without area has no direction, and normalizing its normal would divide zero
        // by zero.
        for (const Vector3f& normal : GetMesh(body).Normals)
            ASSERT_TRUE(normal.IsFinite()) << int(housing.BodyModel);
    }
}

TEST(HousingTest, EqualOnesShareAMesh) {
    Project project;
    Housing housing = MakeHousing(200, 0.4f, 0.3f, 0.1f);
    const LightingFixtureBody plain(&project, housing);
    // The first body is still alive here, so its mesh is there for the clone to find.
    EXPECT_EQ(&GetMesh(*plain.Clone(&project)), &GetMesh(plain));
    housing.PowerConnectorLocation = ConnectorLocation::PlusX;
    // The connector has to be part of the comparison, or this body would get the mesh above, which
    // ends at 1 + 0.2 = 1.2. The connector sticks out by 0.01.
    EXPECT_NEAR(LightingFixtureBody(&project, housing).GetBoundingBox({}).maximum.x, 1.21f, 1e-5f);
}

TEST(FixturePartTest, ReadsAndWritesBothForms) {
    // The body follows the part and carries no origin of its own; it takes that of the axis.
    const std::string record = Bytes(0, 2, 1, 0.0f, -0.3f, 0.0f, 1.0f, 0.0f, 0.0f, 270.0f, 1.5f) +
                               Bytes(101, 0xFF102030u, 0.3f, 0.25f, 0.6f, 0.15f, false);
    const auto part = Read<LightingFixturePart>(record, newest, nullptr, ConnectorLocation::None);
    ASSERT_TRUE(part);
    EXPECT_EQ(part->HostAxis, LightingFixturePart::Axes::Tilt);
    EXPECT_EQ(part->Body->Housing.BodyColor.red, 0x10);
    // This shape has its aperture at two thirds of its length, 0.4 of 0.6, below the origin at
    // -0.3.
    ExpectNear(part->Body->GetAperturePoint(), {0, -0.7f, 0});
    // Writing a clone checks the copying of the fields along with the writing.
    EXPECT_EQ(Write(*part->Clone(nullptr)), record);
    // Cut short, the record gives no part at all instead of a partly filled one.
    EXPECT_FALSE(
        Read<LightingFixturePart>(record.substr(0, 60), newest, nullptr, ConnectorLocation::None));

    const auto tagged = ReadTagged<LightingFixturePart>(
        Element("FixturePart", {Tag("HostAxisOrigin", 0.0f, NAN, 0.0f),
                                Element("Body", {Tag("BodyLength", 1.0f)})}),
        ConnectorLocation::None);
    // Tags left out keep their defaults, here no host part and a width and height of 0.3. The
    // origin that is not a number counts as 0, so a length of 1 ends at 0.5.
    EXPECT_EQ(tagged->HostPartIndex, -1);
    ExpectNear(tagged->Body->GetBoundingBox({}).maximum, {0.15f, 0.5f, 0.15f});
    // A part without a body is refused.
    EXPECT_FALSE(ReadTagged<LightingFixturePart>(Element("FixturePart"), ConnectorLocation::None));
}

TEST(FixturePartTest, AStoredMeshGivesThePointsAndMovesIntoTheProjectOfACopy) {
    BodyModelBuilder builder;
    // The transform applies to what is added after it. The box of 0.3 thus runs from -0.2 to 0.1
    // along y, and these ends are the points expected below.
    builder.SetTransform(Body::Matrix4f::FromTranslation({0, -0.05f, 0}));
    builder.AddBox({1, 0.3f, 1});
    const LightingFixtureBody library(nullptr, MakeHousing(1, 1, 1, 1),
                                      StoredBodyModel::FindOrCreate(builder.Finish(), nullptr));
    Project project;
    LightingFixturePart first(&project, library.Clone(&project));
    // The clone comes from a body without a project, yet it must find the mesh that the first part
    // already brought into this one.
    EXPECT_EQ(&GetMesh(*library.Clone(&project)), &GetMesh(*first.Body.Get()));
    EXPECT_TRUE(first.Body->Model.Get()->Store);

    const auto read =
        Read<LightingFixturePart>(Write(first), newest, nullptr, ConnectorLocation::None);
    ASSERT_TRUE(read);
    ExpectNear(read->Body->GetAperturePoint(), {0, -0.2f, 0});
    ExpectNear(read->Body->GetSecondPoint(), {0, 0.1f, 0});
}

TEST(LensTest, SitsAtItsOffsetAndBulgesToTheFront) {
    struct Case {
        float offset, angle, front, back;
    };
    constexpr float bulge = 0.0951f;
    Project project;
    std::vector<std::unique_ptr<Lens>> lenses;  // they keep their meshes in the store
    // The first two differ in their offset alone. While the first is alive its mesh stays in the
    // store, so the second shows that lenses at other offsets do not end up in its place.
    for (const Case& c : {Case{-0.05f, 0, 0, 0},
                          {-0.25f, 0, 0, 0},
                          {-0.25f, 90, -bulge, 0},
                          {0, 360, -bulge, bulge}}) {
        Lens& lens = *lenses.emplace_back(std::make_unique<Lens>(&project));
        lens.Kind = Lens::Kinds::Generated;
        lens.Offset = c.offset;
        lens.Angle = c.angle;
        lens.BuildBodyModel();
        ExpectNear(lens.GetBoundingBox({}).minimum, {-0.5f, c.offset + c.front, -0.1f});
        ExpectNear(lens.GetBoundingBox({}).maximum, {0.5f, c.offset + c.back, 0.1f});
        if (c.angle == 0) {
            // A flat lens has no bulge to show its direction, so the normal has to tell that it
            // faces the front.
            EXPECT_LT(GetMesh(lens).Normals[0].y, 0);
        }
    }
}

TEST(AccessoryTest, EachKindHasItsSheets) {
    Accessory accessory(nullptr);
    accessory.Width = accessory.Height = 0.2f;
    // The counts stand in the order of the kinds, from 0 to 6. The same accessory is rebuilt
    // throughout, so a mesh left over from the kind before would give a wrong count.
    for (int kind = 0; const uint32_t triangles : {0, 20, 10, 20, 8, 16, 0}) {
        accessory.Kind = Accessory::Kinds(kind++);
        accessory.BuildBodyModel();
        // The kind was advanced above, so the message takes one off again.
        EXPECT_EQ(GetMesh(accessory).GetTriangleCount(), triangles) << kind - 1;
    }
}

TEST(AccessoryTest, BarnDoorsSwingAndTurnAboutTheirAperture) {
    Accessory doors(nullptr);
    doors.Kind = Accessory::Kinds::BarnDoors;
    doors.AperturePoint = {0, -1, 5};
    doors.Width = doors.Height = 1;
    doors.DoorBaseAngle = 35;
    // Doors 0.8 long swing out from an edge at 0.5: 0.5 + 0.8 * 0.5736 = 0.959.
    const float open = 0.5f + 0.8f * std::sin(35 * std::numbers::pi_v<float> / 180);
    const auto getBox = [&] {
        doors.BuildBodyModel();
        // Moves the aperture to zero, so the boxes can be compared without its offset.
        return doors.GetBoundingBox(Body::Matrix4f::FromTranslation(-doors.AperturePoint));
    };
    ExpectNear(getBox().maximum, {open, 0, open});
    doors.DoorInsertions = {1, 0, 0, 1};
    // The inserted door at negative z no longer goes beyond the edge at -0.5. Its tip lies at 0.8
    // * cos(8.75 degrees) = 0.7907, deeper than that of an open door at 0.655.
    ExpectNear(getBox().minimum, {-open, -0.7907f, -0.5f});  // 8.75 degrees inwards
    ExpectNear(getBox().maximum, {0.65f, 0, open});
    doors.Rotation = 90;
    // A quarter turn takes negative z to x and x to z, so 0.5 and 0.65 change places. Turning
    // about anything but the aperture would throw the box off by its distance of 5.
    ExpectNear(getBox().maximum, {0.5f, 0, 0.65f});
}

}  // namespace
}  // namespace Model::Base
