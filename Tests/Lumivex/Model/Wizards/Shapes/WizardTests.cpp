/*
 * Builds parametric shapes, most of them from a table of examples, and checks the triangle models
 * they give. One group measures geometry: triangle counts, volumes, extents, and normals and
 * tangents that agree with the corners. Another writes shapes to bytes for a range of file
 * versions, reads them back and expects the same bytes and, but for the oldest version, the very
 * same shared model. The rest covers edits with undo, material mapping, tagged input and the pixel
 * masks of panels. Many shapes are made without a project; those that need undo, the model store
 * or the texture cache get one of their own.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "Lumivex/Model/Base/Optics/Records.h"
#include "Lumivex/Model/Wizards/Shapes/Examples.h"
#include "Model/Base/Bodies/BodyModelStore.h"
#include "Model/Base/Project/Project.h"
#include "Model/Wizards/PanelMaskTextureCache.h"
#include "Support/PrintString.h"

namespace Model::Wizards {
namespace {

using namespace Base;
using namespace Base::Records;
using Core::Types::Color;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

// The part must have a model, as nothing is checked here; CountTriangles asks first.
const BodyModel& GetModel(const WizardPart& part) {
    return *part.Body->Model.Get()->Model;
}

// A part without a model counts as 0, so a shape that has shrunk to nothing can be counted too.
uint32_t CountTriangles(const Wizard& wizard) {
    uint32_t count = 0;
    for (const WizardPart* part : wizard.GetParts())
        count += part->Body->Model.Get() ? GetModel(*part).GetTriangleCount() : 0;
    return count;
}

// Its normals look where its corners do, and its tangents where its texture runs.
bool IsSound(const BodyModel& model, uint32_t index) {
    const auto& [p, normals, uv, edges] = model.GetTriangle(index);
    // The cross product follows the order of the corners, so it points out of the front, and its
    // length is twice the area of the triangle.
    const Vector3f first = p[1] - p[0], second = p[2] - p[0], front = first.Cross(second);
    // A triangle without area faces nowhere, so there is nothing to compare its normals with.
    if (front.GetLength() < 1e-7f)
        return true;
    const Vector2f a = uv[1] - uv[0], b = uv[2] - uv[0];
    // The cross product is twice the signed area in the texture. At 0 both directions below become
    // zero vectors, and the tests with >= 0 pass.
    const float area = std::abs(a.Cross(b)) < 1e-6f ? 0 : a.Cross(b);  // rims have no texture
    // Solves first = a.x * U + a.y * V and second = b.x * U + b.y * V for U and V. The exact
    // solution divides by the area; multiplying keeps the same sign, which is all that counts
    // here, and cannot divide by zero. With a = (1, 0) and b = (0, 1), U is first and V is second.
    const Vector3f alongU = (first * b.y - second * a.y) * area;
    const Vector3f alongV = (second * a.x - first * b.x) * area;
    // The tangents are stored three to a triangle, and only that of the first corner is examined.
    const auto tangent = model.Tangents[3 * index];
    // Normals must lean strictly to the front. The second texture direction is rebuilt as normal
    // cross tangent, turned round where w is negative, as on mirrored textures.
    return std::ranges::all_of(normals, [&](Vector3f normal) { return normal.Dot(front) > 0; }) &&
           tangent.GetXyz().Dot(alongU) >= 0 &&
           normals[0].Cross(tangent.GetXyz()).Dot(alongV) * tangent.w >= 0;
}

// Gives an object only if reading used up all the bytes. Data left over counts as a failure just
// as an object that could not be read, and both give null.
std::unique_ptr<Object> ReadObject(const std::string& bytes, uint32_t version, Project* project) {
    Core::IO::MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
    ProjectDeserializationContext context;
    context.Version = version;
    auto object = context.DeserializeObject(reader, project);
    return reader.GetRemaining() == 0 ? std::move(object) : nullptr;
}

TEST(WizardTest, ShapesHaveTheirVolumesAndNoFaceInsideOut) {
    for (const Example& example : GetExamples()) {
        SCOPED_TRACE(example.name);
        const auto wizard = example.make(nullptr);
        EXPECT_EQ(CountTriangles(*wizard), example.triangles);
        double volume = 0;
        uint32_t unsound = 0;
        for (const WizardPart* part : wizard->GetParts()) {
            const BodyModel& model = GetModel(*part);
            for (uint32_t index = 0; index < model.GetTriangleCount(); ++index) {
                const Vector3f* p = &model.Positions[3 * index];
                // Signed volume of the tetrahedron between the origin and the triangle: corners at
                // 1 on the three axes give 1/6. Over a closed surface the parts outside the body
                // cancel, wherever the origin lies, while a face turned inside out is subtracted
                // and spoils the sum.
                volume += p[0].Dot(p[1].Cross(p[2])) / 6;
                unsound += !IsSound(model, index);
            }
        }
        EXPECT_EQ(unsound, 0u);
        // Examples without a volume are checked for their triangles alone.
        if (example.volume) {
            // The fixed part of the tolerance serves volumes near 0, the relative part large ones:
            // a volume of 10 may be off by 0.000102.
            EXPECT_NEAR(volume, *example.volume, 2e-6 + std::abs(volume) * 1e-5);
        }
    }
}

TEST(WizardTest, CopiesAndFilesOfEveryVersionGiveTheSameObject) {
    Project project;
    Material red(&project);
    red.BaseColor.Edit() = MaterialColor::FromRgb({255, 0, 0});
    for (const Example& example : GetExamples()) {
        SCOPED_TRACE(example.name);
        const auto wizard = example.make(&project);
        // Each shape gets a clone of its own in its first part, so that the colour read back below
        // can only come from the file.
        wizard->GetParts()[0]->MaterialSlot.Material.Set(red.Clone(&project, false), false);
        const auto copy = wizard->Clone(&project);
        // With the same identifier on both, a difference in the bytes must come from something
        // that Clone did not carry over.
        copy->Identifier = wizard->Identifier;
        EXPECT_TRUE(Write(*copy) == Write(static_cast<Object&>(*wizard)));
        // The first pair lies on either side of the limit for shared models below, and 2021000010
        // and 2021000011 on either side of the first version that can hold a polygon.
        for (const uint32_t version :
             {220000001u, 220000002u, 220000008u, 220000009u, 230000002u, 230000003u, 240000017u,
              240000018u, 2021000010u, 2021000011u, 2023000005u, 2024000015u, newest}) {
            const std::string bytes = Write(*copy, version);
            // Tested both ways: a polygon must give no bytes before 2021000011, and any other
            // shape must give some in every version listed.
            ASSERT_EQ(bytes.empty(),
                      wizard->GetType() == NodeType::Polygon && version < 2021000011);
            if (bytes.empty())
                continue;
            const auto read = ReadObject(bytes, version, &project);
            ASSERT_TRUE(read) << version;
            const WizardPart& part = *static_cast<Wizard&>(*read).GetParts()[0];
            EXPECT_EQ(part.MaterialSlot.Material->BaseColor.Get(), red.BaseColor.Get());
            // What was read must write the same bytes again, so nothing that this version stores
            // is lost or altered on the way.
            EXPECT_TRUE(Write(*read, version) == bytes) << version;
            // Compares addresses, not contents: the shape read must find the model of the
            // original, which it shares through the project. Version 220000001 is exempt.
            if (version > 220000001) {
                EXPECT_EQ(&GetModel(part), &GetModel(*wizard->GetParts()[0])) << version;
            }
            // A file that lacks its last byte must be refused, not read as a shape with a default
            // at its end.
            EXPECT_FALSE(ReadObject(bytes.substr(0, bytes.size() - 1), version, &project));
        }
    }
}

TEST(WizardTest, WildValuesGiveBoundedShapes) {
    using Sphere = SphereHull;
    // The number after the name is the expected count of triangles. Counts and angles far out of
    // range must end at a limit: 2'000'000'000 sections give 40'000 triangles. The flat triangle
    // cannot close, as 0.5 + 1.9 is less than 2.5, yet it still gives its 8 triangles.
    const Example cases[] = {
        {"no sections", 0, {}, With<Cylinder>(&Cylinder::Sections, -1)},
        {"many sections", 40'000, {}, With<Cylinder>(&Cylinder::Sections, 2'000'000'000)},
        {"no folds", 0, {}, With<Curtain>(&Curtain::WaveLength, 0)},
        {"backwards", 0, {}, With<Curtain>(&Curtain::WaveLength, -1, &Curtain::Width, -1)},
        {"many turns", 60'012, {}, With<Arch>(&Arch::ArchAngle, 1e10f)},
        {"only a rim",
         720,
         {},
         With<Sphere>(&Sphere::RotationSections, 2'000'000'000, &Sphere::HeightRotationSections,
                      -1)},
        {"flat",
         8,
         {},
         With<Triangle>(&Triangle::LeftSide, 0.5f, &Triangle::RightSide, 1.9f,
                        &Triangle::BottomSide, 2.5f)},
        {"only a top",
         4,
         {},
         With<Polygon>(&Polygon::Outline, MakeAngle(false), &Polygon::Extrusion, 0)},
    };
    for (const Example& example : cases)
        EXPECT_EQ(CountTriangles(*example.make(nullptr)), example.triangles) << example.name;
    // An angle within the range must still give its proper height.
    EXPECT_EQ(With<Arch>(&Arch::ArchAngle, 180)(nullptr)->GetExtent({}).maximum.y, 5.5f);
}

TEST(WizardTest, RoundPlatformOfVeryManyPointsStaysRound) {
    Polygon::Points circle;
    // A full turn, as 20'000 * pi / 10'000 is 2 pi. The second coordinate reaches 1 at index 5'000
    // and -1 at 15'000. If the points were cut off after some number instead of thinned out
    // evenly, one side would be missing and the box too small.
    for (int index = 0; index < 20'000; ++index) {
        const double angle = index * std::numbers::pi / 10'000;
        circle.Append({float(std::cos(angle)), float(std::sin(angle))});
    }
    const auto box = With<Polygon>(&Polygon::Outline, circle)(nullptr)->GetExtent({});
    EXPECT_NEAR(box.minimum.z, -1, 1e-3f);
    EXPECT_NEAR(box.maximum.z, 1, 1e-3f);
}

TEST(WizardTest, FloorWithoutAnApronKeepsItsWholeOutline) {
    const auto stage =
        With<Proscenium>(&Proscenium::ApronDepth, 0, &Proscenium::ApronWidth, 16)(nullptr);
    const BodyModel& floor = GetModel(*stage->Floor.Get());
    float length = 0;
    // The indices come in pairs, one for each line, so the sum is the length of the drawn outline.
    // A gap left for an apron of width 16 but no depth would make it shorter.
    for (uint32_t index = 0; index < floor.EdgeIndices.GetCount(); index += 2)
        length += (floor.Positions[floor.EdgeIndices[index]] -
                   floor.Positions[floor.EdgeIndices[index + 1]])
                      .GetLength();
    EXPECT_FLOAT_EQ(length, 84);
}

TEST(WizardTest, BodyFollowsEditsAndUndoAndIsShared) {
    Project project;
    auto& deck = *project.Objects.AddWithoutUndo(std::make_unique<StageDeck>(&project));
    auto& twin = *project.Objects.AddWithoutUndo(std::make_unique<StageDeck>(&project));
    // Each deck has at least two parts, so 2 models in all mean that equal parts of both decks
    // share theirs.
    EXPECT_EQ(project.GetBodyModelStore()->GetCount(), 2u);
    // The second argument records the step for the undo below. The twin must keep its height of 1,
    // so an edit has to switch to another model and not change the shared one.
    deck.TotalHeight.Set(3, true);
    EXPECT_FLOAT_EQ(deck.GetExtent({}).maximum.y, 3);
    EXPECT_FLOAT_EQ(twin.GetExtent({}).maximum.y, 1);
    project.GetUndo().Undo();
    // After the undo the deck is back at the model of its twin, and the one for a height of 3 has
    // left the store.
    EXPECT_EQ(&GetModel(*deck.Support.Get()), &GetModel(*twin.Support.Get()));
    EXPECT_EQ(project.GetBodyModelStore()->GetCount(), 2u);
    // Motion counts only in live space: the height of 1 raised by 5 gives 6.
    deck.MotionTransformation.Edit() = Matrix4f::FromTranslation({0, 5, 0});
    EXPECT_FLOAT_EQ(deck.GetExtent({.Space = ModelSpace::Live}).maximum.y, 6);
}

TEST(WizardTest, OnlyMappablePartsAreMapped) {
    Speaker speaker(nullptr);
    // Each part gets a material, so a part left out of the mapping is left out for its kind and
    // not for want of one.
    for (WizardPart* part : speaker.GetParts())
        part->MaterialSlot.Material.Set(std::make_unique<Material>(nullptr), false);
    speaker.TransformMaterialMapping(Matrix4f::FromTranslation({1, 0, 0}), false);
    EXPECT_EQ(speaker.Cabinet->MaterialSlot.MappingTransformation.Get(), Matrix4f());
    EXPECT_EQ(speaker.GetMaterialMappingExtent(nullptr).minimum, (Vector3f{1, 0, 0}));
    Panel panel(nullptr);
    // Assigns from another type of shape: the frame of the panel must stay without a material,
    // though every part of the speaker had one.
    panel.Assign(speaker, Object::AssignForClone);
    EXPECT_FALSE(panel.Frame->MaterialSlot.Material);
    panel.ResetMaterialMappingTransformation(false);
    EXPECT_EQ(panel.GetMaterialMappingExtent(nullptr).minimum, (Vector3f{-0.2f, -0.2f, 0}));
}

TEST(WizardTest, ReadsTheTaggedForms) {
    // The colour holds alpha, red, green and blue from the top byte down: 0A, 14 and 1E are the
    // 10, 20 and 30 expected of the support. The top has no colour tag and must show its default
    // of 127.
    const auto deck = ReadTagged<Wizard>(Element(
        "StageDeck",
        {Tag("TotalHeight", 2.0f), Tag("SupportColor", 0xFF0A141E), Tag("Transparency", 0.5f)}));
    EXPECT_FLOAT_EQ(deck->GetExtent({}).maximum.y, 2);
    const Material& top = *deck->GetParts()[0]->MaterialSlot.Material.Get();
    EXPECT_EQ(top.BaseColor->ToRgba8(), (Color{127, 127, 127}));
    EXPECT_EQ(top.Transparency, 0.5f);
    EXPECT_EQ(deck->GetParts()[1]->MaterialSlot.Material->BaseColor->ToRgba8(),
              (Color{10, 20, 30}));

    const auto read =
        ReadTagged<Wizard>(Element("Panel", {Tag("Editable", true), Tag("PixelPitch", 0.1f)}));
    const auto& panel = static_cast<const Panel&>(*read);
    EXPECT_TRUE(panel.Editable);
    EXPECT_EQ(panel.GetPixelGrid().Rows, 4u);
    // A staircase with 0 for its sides is still a valid one.
    EXPECT_EQ(CountTriangles(*ReadTagged<Wizard>(Element("Staircase", {Tag("Sides", 0)}))), 30u);
    // A value of the wrong type, or a polygon without an outline, makes the whole element fail
    // instead of falling back to defaults.
    EXPECT_FALSE(ReadTagged<Wizard>(Element("Box", {Tag("Width", true)})));
    EXPECT_FALSE(ReadTagged<Wizard>(Element("Polygon")));
}

TEST(PanelTest, MasksFollowItsPixels) {
    Project project;
    Panel& panel = *project.Objects.AddWithoutUndo(std::make_unique<Panel>(&project));
    // Masks are 128 by 128 pixels, and only those with all four channels full are counted, so a
    // half-lit edge would lower the number.
    const auto countWhite = [](const auto& mask) {
        return std::count(mask->GetBgraPixels(), mask->GetBgraPixels() + 128 * 128, 0xFFFFFFFF);
    };
    EXPECT_EQ(countWhite(panel.GetMasks().Pixel), 60 * 30);
    EXPECT_FALSE(panel.GetMasks().Strip);
    panel.Width.Set(0.64f, true);
    panel.HorizontalPixelPitch.Set(0.064f, true);
    EXPECT_EQ(panel.GetPixelGrid().Columns, 10u);
    // The gap takes 0.0078 / 0.064 of a pitch, which is 15.6 of 128 mask pixels, rounded down to
    // 15.
    panel.PixelStripGapWidth.Set(0.0078f, true);
    EXPECT_EQ(countWhite(panel.GetMasks().Strip), (128 - 15) * 128);

    // Zero sizes must not lead to a division by zero or an endless grid: the columns stop at 1,
    // the rows at 65'536.
    panel.Width.Set(0, true);
    panel.VerticalPixelPitch.Set(0, true);
    EXPECT_EQ(panel.GetPixelGrid().Columns, 1u);
    EXPECT_EQ(panel.GetPixelGrid().Rows, 65'536u);
    EXPECT_EQ(panel.GetMasks().LitFraction, 1);

    const auto getMask = [&] {
        return project.GetPanelMaskTextureCache().GetTexture(PanelMaskTextureCache::Kinds::Pixel,
                                                             0.25f, 0.5f);
    };
    // Two requests with the same values must give one texture from the cache. Its identifier is
    // fixed, so it may not be random or change from run to run.
    EXPECT_EQ(getMask(), getMask());
    EXPECT_EQ(getMask()->identifier,
              Core::Types::Uuid::FromString(U"c41696f9-f1e0-5a5f-ad63-8c58c8526082"));
}

TEST(PanelTest, LabelHasUnitAndCircuit) {
    Panel panel(nullptr);
    panel.Circuit.Edit() = U"B2";
    EXPECT_EQ(panel.Annotation->GetLabelText(), U"B2");
    EXPECT_TRUE(
        panel.Annotation->GetExtent({.View = ViewClass::Top, .Space = ModelSpace::Plot}).valid);
    // The comma appears only once there is a unit to stand before the circuit.
    panel.Unit.Edit() = U"7";
    EXPECT_EQ(panel.Annotation->GetLabelText(), U"7, B2");
}

}  // namespace
}  // namespace Model::Wizards
