/*
 * Checks the mesh, brace layout, snap lines, label and file formats of trusses. The first tests
 * turn a TrussShape into a mesh through Build, without a project, and measure triangle counts,
 * volume, extents and snap lines. Brace positions come from TrussBraceLayout alone, which hands
 * them out one after the other. The tests on TrussTest use a Truss that belongs to a project, so
 * that undo, change news and serialization take part. Many expected lengths rest on default
 * values, such as a section 0.34 m high and a length of 2 m.
 */
#include "Model/Base/Scenery/Truss.h"

#include <cmath>

#include "Lumivex/Model/Base/Drafting/Drafting.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Scenery/TrussBraceLayout.h"

namespace Model::Base {
namespace {

using namespace Records;
using Core::Types::BoundingBox;
using Core::Types::Ref;
using Core::Types::Composite::Vector3f;

Ref<BodyModel> Build(const TrussShape& shape) {
    BodyModelBuilder builder;
    shape.Build(builder);
    return builder.Finish();
}

// Adds up the signed volumes of the tetrahedra between the origin and each triangle. In a closed
// mesh the parts outside the body cancel out, wherever the origin lies. This needs one winding
// throughout, with the corners anticlockwise as seen from outside; a mesh wound the other way
// gives a negative result.
double GetVolume(const BodyModel& model) {
    double volume = 0;
    for (uint32_t index = 0; index < model.GetTriangleCount(); ++index) {
        const auto triangle = model.GetTriangle(index);
        const auto& [a, b, c] = triangle.corners;
        volume += a.Dot((b - a).Cross(c - a)) / 6.0;
    }
    return volume;
}

// Treats the point as a box without size, so that it is compared with the tolerance of ExpectBox.
void ExpectNear(const Vector3f& actual, const Vector3f& expected) {
    ExpectBox({actual, actual, true}, expected, expected);
}

TEST(TrussShapeTest, AMitredTubeHoldsItsSectionTimesItsCentreLine) {
    const auto model = Build({.Type = TrussType::Tube, .CircleAngle = 90});
    // The figures agree with 19 straight pieces of a twelve-sided tube: 19 × 12 × 2 = 456
    // triangles for the sides and 12 for each of two caps. A section of radius 0.025 has an area
    // of 0.001875, and the centre line is 4.6718 long, which gives the volume below.
    EXPECT_EQ(model->GetTriangleCount(), 480u);
    EXPECT_NEAR(GetVolume(*model), 0.0087596, 1e-6);
    // Both directions point out of the tube. The arc leaves the x axis towards +z, so the
    // direction at its start is -z.
    const auto& [start, backwards] = model->SnapLines[0];
    const auto& [end, forwards] = model->SnapLines[1];
    ExpectNear(start, {2.975f, 0, 0});
    ExpectNear(backwards, {0, 0, -1});
    ExpectNear(end, {0, 0, 2.975f});
    ExpectNear(forwards, {-1, 0, 0});
}

TEST(TrussShapeTest, EndsStayWithinTheSection) {
    // The position in this list is the numeric value of the TrussEndings that is built, from 0 to
    // 8, so the order must follow the enum.
    const uint32_t triangles[] = {704, 640, 960, 672, 768, 720, 720, 768, 704};
    for (int32_t endings = 0; const uint32_t count : triangles) {
        const auto model = Build({.Type = TrussType::Square, .Endings = TrussEndings(endings++)});
        EXPECT_EQ(model->GetTriangleCount(), count) << endings;
        BoundingBox box;
        for (const Vector3f& position : model->Positions)
            box.IncludePoint(position);
        ExpectBox(box, {-1, -0.17f, -0.17f}, {1, 0.17f, 0.17f});
    }
}

// Their texture has its streaks along y, and no member is as thick as long.
TEST(TrussShapeTest, TheStreaksOfTheMetalRunAlongTubesAndBars) {
    for (const TrussEndings endings :
         {TrussEndings::TubeRing, TrussEndings::FlatBars, TrussEndings::AllPlates}) {
        const auto model = Build({.Type = TrussType::Square, .Endings = endings});
        // A texture turned the wrong way would put lengths along the member into x, and these soon
        // exceed the limit. A tube 0.05 thick measures 0.157 around.
        float across = 0;
        for (const auto& place : model->TexCoords)
            across = std::max(across, std::abs(place.x));
        EXPECT_LT(across, 0.16f) << int(endings);  // once around a tube
    }
}

TEST(TrussShapeTest, BracesAreSpreadOverTheirFace) {
    using enum TrussBracing;
    // A count of zero or less lets the layout choose, which is why -3 gives the same six diagonals
    // as no count. Grouped and Alternating may place fewer braces than asked for: 5 become 4, and
    // 4 become 3. In all rows but the first Grouped one, first and last add up to the length of
    // 1.86, so the braces sit symmetrically.
    const struct {
        TrussShape::Face face;
        int32_t count;
        float first, last;
    } cases[] = {
        {{Diagonals}, 6, 0.0358f, 1.8242f},      {{Diagonals, -3}, 6, 0.0358f, 1.8242f},
        {{Diagonals, 10}, 10, 0.0182f, 1.8418f}, {{Rungs}, 6, 0.2586f, 1.6014f},
        {{Grouped}, 9, 0.0084f, 1.8116f},        {{Grouped, 5}, 4, 0.1294f, 1.7306f},
        {{Alternating}, 11, 0.0068f, 1.8532f},   {{Alternating, 4}, 3, 0.2172f, 1.6428f},
    };
    for (const auto& [face, count, first, last] : cases) {
        TrussBraceLayout layout({}, face, 1.86f);
        ASSERT_EQ(layout.GetCount(), count) << int(face.Pattern);
        // GetNext moves on with every call, so the first brace has to be checked before the loop
        // walks to the last. The assertion on the count above keeps the walk within the braces
        // that exist.
        auto brace = layout.GetNext();
        EXPECT_NEAR(brace.from, first, 1e-4f);
        for (int32_t index = 1; index < count; ++index)
            brace = layout.GetNext();
        // A brace may run backwards, so its far end is the larger of the two.
        EXPECT_NEAR(std::max(brace.from, brace.to), last, 1e-4f);
    }
    // A pattern of None or one outside the enum yields no braces, even with a count of 3.
    for (const TrussShape::Face face : {TrussShape::Face{None, 3}, {TrussBracing(9), 3}})
        EXPECT_EQ(TrussBraceLayout({}, face, 1.86f).GetCount(), 0);
    // A negative length, as when the ends take up more than the whole truss, overrides the
    // requested count as well.
    EXPECT_EQ(TrussBraceLayout({}, {Diagonals, 3}, -0.04f).GetCount(), 0);
}

TEST(TrussShapeTest, NumbersOfADamagedFileBuildSomethingBoundedAndFinite) {
    for (const auto pattern : {TrussBracing::Diagonals, TrussBracing::Rungs, TrussBracing::Grouped,
                               TrussBracing::Alternating}) {
        // Three ways to make the number of braces explode: a huge length, a huge count and a
        // narrow section. The layout has to cap each of them at 1000 or below.
        EXPECT_LE(TrussBraceLayout({}, {pattern}, 1e9f).GetCount(), 1000);
        EXPECT_LE(TrussBraceLayout({}, {pattern, INT32_MAX}, 2).GetCount(), 1000);
        EXPECT_LE(TrussBraceLayout({.SectionWidth = 0.07172f}, {pattern}, 2).GetCount(), 1000);
    }
    // Values near 3e38 are close to the largest float, so doubling one already gives infinity, as
    // does dividing by 1e-44. Such results would show up as positions that are not finite.
    const TrussShape shapes[] = {
        {.Type = TrussType::Tube, .CircleAngle = 1e9f, .CircleDiameter = 3e38f},
        {.Type = TrussType::Square, .Endings = TrussEndings::AllPlates, .SectionWidth = 0.05f},
        {.Type = TrussType::Triangle, .CircleAngle = 1e-44f},
        {.Type = TrussType::SquareAngled, .TubeDiameter = -3e38f},
        {.Type = TrussType::SquareSixWay}};
    for (const TrussShape& shape : shapes) {
        const auto model = Build(shape);
        EXPECT_LT(model->GetTriangleCount(), 2000u);
        EXPECT_TRUE(std::ranges::all_of(model->Positions, &Vector3f::IsFinite));
    }
    EXPECT_LT(Build({.Type = TrussType::TriangleAngled})->SnapLines[0].Point.x, 2);
    // An unknown type still returns a model, but one without triangles.
    EXPECT_EQ(Build({.Type = TrussType(600)})->GetTriangleCount(), 0u);
}

// Then pieces that are joined there meet chord on chord.
TEST(TrussShapeTest, EverySnapLineLiesAmidTheChordsThatEndThere) {
    int lineCount = 0;
    // Runs through the numeric values without regard to gaps in the enum. A value that builds no
    // snap lines adds nothing to lineCount.
    for (uint32_t type = 100; type < 514; ++type) {
        // The six leg lengths all differ, so that a mix-up of two legs moves a snap line away from
        // its chords.
        const TrussShape shape{.Type = TrussType(type),
                               .SectionWidth = 0.29f,
                               .SectionHeight = 0.258f,
                               .CircleAngle = 90,
                               .LegLengths = {0.5f, 0.6f, 0.7f, 0.8f, 0.9f, 1}};
        if (shape.Type == TrussType::BoxCorner)
            continue;
        const auto model = Build(shape);
        for (const auto& [point, direction] : model->SnapLines) {
            // Gathers the chord ends that lie in the plane through the snap point, at right angles
            // to its direction. The middle of their box must be the snap point itself.
            BoundingBox ends;
            for (const auto& [from, to] : model->SnapEdges) {
                for (const Vector3f& end : {from, to}) {
                    if (std::abs((end - point).Dot(direction)) < 1e-4f)
                        ends.IncludePoint(end);
                }
            }
            SCOPED_TRACE(type);
            ASSERT_TRUE(ends.valid);
            ExpectNear((ends.minimum + ends.maximum) / 2, point);
            ++lineCount;
        }
    }
    // Without this the test would also pass if no type had any snap lines.
    EXPECT_GT(lineCount, 100);
    ExpectNear(Build({.Type = TrussType::BoxCorner})->SnapLines[1].Point, {0.17f, 0, 0});
}

class TrussTest : public DraftingTest {
protected:
    // Added without an undo step, so that Undo in a test takes back a change made by that test and
    // not the truss.
    Truss* truss =
        project.Objects.AddWithoutUndo(std::make_unique<Truss>(&project, TrussType::Square));
};

TEST_F(TrussTest, EqualTrussesShareAMeshAndFollowOneMaterial) {
    truss->MaterialSlot.Material.Set(std::make_unique<Material>(&project), true);
    auto* copy = static_cast<Truss*>(project.Objects.Add(truss->Clone(&project)));
    EXPECT_EQ(copy->MaterialSlot.Material->Identifier, truss->MaterialSlot.Material->Identifier);
    // Counts from here on, after the copy was added. Weight does not affect the mesh and must stay
    // silent, while a new length must be announced.
    NewsCounter light(*copy, Object::lightChanged);
    copy->Weight.Set(12, true);
    EXPECT_FALSE(light.Take());
    copy->SectionLength.Set(3, true);
    EXPECT_TRUE(light.Take());
    ExpectBox(copy->GetExtent({}), {-1.5f, -0.17f, -0.17f}, {1.5f, 0.17f, 0.17f});
    // Takes back the length but not the weight. The two trusses then have the same shape again and
    // must point to the very same mesh, although their weights differ.
    project.GetUndo().Undo();
    EXPECT_EQ(copy->Body->Model.Get()->Model, truss->Body->Model.Get()->Model);
}

TEST_F(TrussTest, TheLabelSaysWhatItIsAskedTo) {
    const TrussAnnotation& label = *truss->Label.Get();
    truss->SetSceneTransformation(At(0, 6), true);
    truss->ShowPart.Set(true, true);
    truss->ShowHeight.Set(true, true);
    // The height is that of the underside: 6 - 0.34 / 2 = 5.83. The part is switched on too, but
    // leaves no trace while it is empty. With a section of 0.52 the height becomes 6 - 0.26 =
    // 5.74.
    EXPECT_EQ(label.GetLabelText(), U"@5.83m");
    NewsCounter news(*truss->Label.Get(), TrussAnnotation::textChanged);
    truss->SectionHeight.Set(0.52f, true);
    EXPECT_TRUE(news.Take());
    truss->Unit.Set(U"12", true);
    truss->InheritedText.Set(U"12", true);
    truss->Part.Set(U"P100", true);
    // Unit and inherited text are equal here and are written once; when they differ, as below,
    // both appear.
    EXPECT_EQ(label.GetLabelText(), U"12, P100 @5.74m");
    truss->InheritedText.Set(U"Downstage", true);
    truss->ShortName.Set(U"S", true);
    truss->ShowDimensions.Set(true, true);
    EXPECT_EQ(label.GetLabelText(), U"12, Downstage, S P100, 2m @5.74m");

    truss->CircleAngle.Set(180, true);
    EXPECT_EQ(truss->GetLengthText(), U"180° / 6m");
    const BoundingBox box = label.GetExtent({.View = ViewClass::Top, .Space = ModelSpace::Plot});
    // The label follows the arc, whose radius is 3, instead of staying at the centre of the
    // circle.
    EXPECT_NEAR(box.minimum.z, 2.8f, 0.05f);
    // This type has no use for the angle, so the text returns to the straight length although
    // CircleAngle is still 180.
    truss->Type.Set(TrussType::DoubleTop, true);
    EXPECT_EQ(truss->GetLengthText(), U"2m");
}

TEST_F(TrussTest, FilesAndCopiesKeepAllOfIt) {
    truss->Editable = true;
    truss->Make.Set(U"Generic", true);
    truss->CircleAngle.Set(90, true);
    truss->BottomBracingCount.Set(3, true);
    truss->LegLengths[5].Set(1, true);
    truss->ShowHeight.Set(true, true);
    for (const uint32_t version : {220000000u, 240000011u, 2019000010u, 2022000010u, newest}) {
        ExpectLosslessCopy(*truss, version);
        const auto read = ReadObject(Write(*truss, version), &project, version);
        // The diameter was not set above, so this is its default, which has to survive in each
        // version too.
        EXPECT_FLOAT_EQ(static_cast<Truss&>(*read).CircleDiameter, 6);
        EXPECT_TRUE(static_cast<Truss&>(*read).Editable);
    }
}

TEST_F(TrussTest, OldJunctionsHaveASpanForTheirLegs) {
    // The record holds no leg lengths, so reading has to supply them. The second copy takes the
    // way through the older binary format and must end up with the same legs and a SectionLength
    // of 0.
    const auto old = ReadTagged<Truss>(
        Element("Truss", {Tag("Type", 302), Tag("Asymmetric", 1), Tag("Editable", true),
                          Tag("ShowDimensions", 1), TextTag("Unit", "7")}));
    ASSERT_TRUE(old);
    EXPECT_TRUE(old->Editable && old->ShowDimensions);
    EXPECT_EQ(old->InheritedText.Get(), U"7");
    const auto again = ReadObject(Write(*old, 2019000009), nullptr, 2019000009);
    for (const Truss* read : {old.get(), static_cast<Truss*>(again.get())}) {
        EXPECT_EQ(read->GetShape().LegLengths, (std::array{1.17f, 1.f, 0.f, 1.f, 0.f, 0.f}));
        EXPECT_EQ(read->SectionLength, 0);
    }
}

}  // namespace
}  // namespace Model::Base
