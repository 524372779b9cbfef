/*
 * Checks what the overlay renderer draws for one object at a time, by the counts, positions and
 * colours of the vertices, and which object a pixel picks. A test adds an object, sets the view's
 * class, space and switches, and then calls BuildBillboard, which replaces what the buffers held,
 * or Pick. After a fixture's feature is set, its mechanical state is advanced with snapToTarget
 * before drawing, so that the value is reached at once. Expected pixels build on a scale of 100 to
 * a metre around (100, 100).
 */
#include "Model/Base/Drafting/Measure.h"
#include "Model/Base/Drafting/MeasureHandle.h"
#include "Model/Base/Drafting/Snapper.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Views/Camera.h"
#include "OverlayTest.h"

namespace UI::Gx {

using namespace Model::Base;

namespace {

class Billboards : public OverlayTest {
protected:
    // The handles are placed before the measure joins the project, and Add takes over its
    // ownership.
    Measure& AddMeasure(Measure::Types type, const Vector3f& from, const Vector3f& to) {
        auto measure = std::make_unique<Measure>(project.get(), type);
        measure->Handles[0]->Transformation.Edit().SetTranslation(from);
        measure->Handles[1]->Transformation.Edit().SetTranslation(to);
        return Add(std::move(measure));
    }
    // Lines are stored as separate pairs of vertices.
    size_t CountLines() const { return screen.GetLines().vertices.size() / 2; }
};

}  // namespace

TEST_F(Billboards, IconsKeepTheirSizeAndArePickedOnlyWhileShown) {
    Smoke& smoke = Add(std::make_unique<Smoke>(project.get()), {0, 0, -20});
    view.viewClass = ViewClass::Perspective;
    // At 21 m a metre is under 5 pixels, yet the icon is hit 14 pixels off its middle and missed
    // at 20, so its size is in pixels and not in metres.
    EXPECT_EQ(Pick({114, 86}), &smoke);
    EXPECT_EQ(Pick({120, 100}), nullptr);
    view.widgetsShown = false;
    EXPECT_EQ(Pick({100, 100}), nullptr);
    // Selection shows the icon even with widgets switched off, while hiding the object, below,
    // overrides the selection.
    smoke.SetSelected(true, false);
    EXPECT_EQ(Pick({114, 86}), &smoke);
    smoke.SetSceneHidden(true, false);
    EXPECT_EQ(Pick({114, 86}), nullptr);
}

TEST_F(Billboards, ASelectedCameraShowsWhatItSeesUnlessTheViewLooksThroughIt) {
    Camera& other = Add(std::make_unique<Camera>(project.get()));
    other.AspectRatio.SetWithoutUndo(Camera::AspectRatios::Ratio16To9);
    other.SetSelected(true, false);
    BuildBillboard(other);
    // The corner has the camera's own shape, 14.728 / 8.284 = 16 / 9, and not that of the square
    // view.
    EXPECT_LT((GetBox(outlines.GetLines()).minimum - Vector3f{-14.728f, -8.284f, 0}).GetLength(),
              1e-3);
    view.camera = &other;
    BuildBillboard(other);
    EXPECT_TRUE(outlines.GetLines().vertices.empty() && screen.GetTriangles().vertices.empty());
}

TEST_F(Billboards, GridsOfFocusPlanesAreBounded) {
    FocusPlane& plane = Add(std::make_unique<FocusPlane>(project.get()));
    plane.Width.SetWithoutUndo(10);
    plane.Depth.SetWithoutUndo(1);
    view.allFocusPlanesShown = true;
    // Two vertices a line and everything doubled: a spacing of 1 gives 2 * 2 * (6 + 8) = 56
    // vertices. Zero, negative and NaN spacings must add no inner lines, and neither may 1e-6,
    // which would ask for ten million over a width of 10.
    for (const auto& [spacing, inner] :
         {std::pair{1.0f, 8u}, {0, 0}, {-1, 0}, {1e-6f, 0}, {NAN, 0}}) {
        plane.WidthSpacing.SetWithoutUndo(spacing);
        BuildBillboard(plane);
        EXPECT_EQ(outlines.GetLines().vertices.size(), 2 * 2 * (6 + inner)) << spacing;
    }
}

TEST_F(Billboards, RulersAreDividedInTheWorld) {
    // From 2 m to 12 m before the eye, the middle is seen 12 / 14 of the way along.
    view.viewClass = ViewClass::Perspective;
    Measure& ruler = AddMeasure(Measure::Types::Ruler, {-1, 0, -1}, {-1, 0, -11});
    ruler.SegmentLength.SetWithoutUndo(5);
    ruler.Alignment.SetWithoutUndo(Measure::Alignments(2));  // as files have "from the middle"
    BuildBillboard(ruler);
    // The ends lie 1 m left of the eye's axis, 2 m and 12 m away, so they are seen at 100 - 100 /
    // 2 and 100 - 100 / 12 pixels.
    const float start = 50, end = 100 - 100.0f / 12;
    const auto& filled = screen.GetTriangles().vertices;  // the division before the middle
    EXPECT_NEAR(filled.at(0).position.x, start, 0.01);
    // The middle is 7 m away, at 100 - 100 / 7 = 85.7 pixels, which is 35.7 / 41.7 = 12 / 14 of
    // the way. Dividing on the screen would give a half.
    EXPECT_NEAR((filled.at(2).position.x - start) / (end - start), 12.0 / 14, 1e-3);

    // Lengths that cannot divide the ruler leave its four plain lines and no filled division.
    for (const float length : {0.0f, -1.0f, 1e-6f, NAN}) {
        ruler.SegmentLength.SetWithoutUndo(length);
        BuildBillboard(ruler);
        EXPECT_EQ(CountLines(), 4u);
        EXPECT_TRUE(screen.GetTriangles().vertices.empty());
    }
}

TEST_F(Billboards, OnlyTheDashesInSightAreMade) {
    Measure& line = AddMeasure(Measure::Types::Line, {-100000, 0, 0}, {100000, 0, 0});
    BuildBillboard(line);
    // The line is 200 km long and the view 2 m wide, so a handful of dashes shows that the rest is
    // never made. From 1000 m the dashes would be too fine to see, and one line replaces them.
    EXPECT_THAT(CountLines(), testing::AllOf(testing::Ge(4u), testing::Le(6u)));
    LookAt({0, 0, 1000}, {});
    BuildBillboard(line);
    EXPECT_EQ(CountLines(), 1u);
}

TEST_F(Billboards, HandlesArePickedByThemselvesButNotInLitViews) {
    Measure& line = AddMeasure(Measure::Types::Line, {-0.5f, 0, 0.5f}, {0.5f, 0, 0.5f});
    // The line runs from pixel 50 to 150 in x, at 150 in y. The first point is on it, 15 pixels
    // from a handle, and the second is 4 pixels from the other handle, which then wins over its
    // line.
    EXPECT_EQ(Pick({65, 150}), &line);
    EXPECT_EQ(Pick({150, 154}), line.Handles[1]);
    view.modelSpace = ModelSpace::Live;
    view.viewClass = ViewClass::Perspective;
    view.solidFaces = true;
    EXPECT_EQ(Pick({65, 150}), nullptr);
}

TEST_F(Billboards, WaterFliesOnItsParabola) {
    EffectFixture& jet = Add(Samples::MakeJet(project.get(), EffectFixture::EffectKinds::Water));
    Matrix4f leaning;
    // 30 degrees from the vertical, towards +x.
    leaning.SetEulerRotation({0, 0, -0.5235988f});
    jet.SetSceneTransformation(leaning, false);
    jet.FloorOffset.SetWithoutUndo(1);
    view.viewClass = ViewClass::Front;
    view.modelSpace = ModelSpace::Screen;
    BuildBillboard(jet);
    const auto box = GetBox(screen.GetLines());
    // 3.75 m is the height of a jet that would rise 5 m straight up: 5 * cos²(30°). Pixels count
    // downwards, and the buffer also keeps what lies off the screen.
    EXPECT_NEAR(box.minimum.y, 100 - 375, 1.5);  // 20 points miss the very top
    // 4.33 m to the top, and 4.33 * sqrt(4.75 / 3.75) = 4.87 m while falling to the floor 1 m
    // below the origin, make 9.20 m.
    EXPECT_NEAR(box.maximum.x, 100 + 920.4, 0.1);
    EXPECT_NEAR(box.maximum.y, 100 + 100, 0.1);
}

TEST_F(Billboards, IntensityIsWhiteWhileTheShutterIsOpen) {
    LightingFixture& spot = Add(Samples::MakeSpot(project.get()));
    view.modelSpace = ModelSpace::Screen;
    view.fixtureInformationShown = true;
    for (const auto& [shutter, color] :
         {std::pair{shutterOpen, 0xFFFFFFFF}, {shutterClosed, 0xFFFF0000}}) {
        spot.SetFeatureValue(Feature::Shutter, 0, shutter);
        spot.GetMechanicalState().Advance(0, Model::RealTime::snapToTarget);
        BuildBillboard(spot);
        EXPECT_EQ(screen.GetTriangles().batches.at(0).color.ToArgb(), color);
    }
}

TEST_F(Billboards, IntensityIsThatOfTheChannelThatDimsTheLamp) {
    auto made = Samples::MakeProfile(project.get());
    FixtureController& input = *made->Controllers[0];
    input.AddMode(Samples::MakeSingleChannelMode(Feature::Intensity));
    LightingFixture& lamp = Add(std::move(made));
    view.modelSpace = ModelSpace::Screen;
    view.fixtureInformationShown = true;
    // Each mode dims by another feature. Half intensity is written as 50, at six vertices a digit,
    // while reading the channel of the other mode could give a single 0.
    for (const auto& [mode, feature] : {std::pair{0, Feature::Dimmer}, {1, Feature::Intensity}}) {
        input.ActiveMode.Set(mode, false);
        lamp.SetFeatureValue(feature, 0, 0.5f);
        lamp.GetMechanicalState().Advance(0, Model::RealTime::snapToTarget);
        BuildBillboard(lamp);
        EXPECT_EQ(screen.GetTriangles().vertices.size(), 12u) << mode;  // two digits
    }
}

TEST_F(Billboards, AnAccessoryClosesItsLampButKeepsItsOwnStatusRow) {
    LightingFixture& lamp = Add(Samples::MakeProfile(project.get()));
    LightingFixture& scroller = *lamp.FrontMount.Set(Samples::MakeScroller(project.get()), false);
    view.modelSpace = ModelSpace::Screen;
    view.fixtureInformationShown = true;
    scroller.SetFeatureValue(Feature::Frost, 0, 1);
    scroller.SetFeatureValue(Feature::Shutter, 0, shutterClosed);
    // Both have their own mechanical state, so both are advanced.
    for (LightingFixture* fixture : {&scroller, &lamp})
        fixture->GetMechanicalState().Advance(0, Model::RealTime::snapToTarget);
    BuildBillboard(lamp);
    EXPECT_EQ(screen.GetTriangles().batches.at(0).color.ToArgb(), 0xFFFF0000);
    // Six vertices are one digit, so the accessory's frost adds no icon to the lamp's row.
    EXPECT_EQ(screen.GetTriangles().vertices.size(), 6u);  // the intensity
    BuildBillboard(scroller);
    EXPECT_EQ(screen.GetTriangles().vertices.size(), 12u);
}

TEST_F(Billboards, StatusRowShowsWhatIsInUse) {
    constexpr int none = -1, shutters = 0, iris = 1, colours = 2, frost = 3;  // by their icons
    view.modelSpace = ModelSpace::Screen;
    view.fixtureInformationShown = true;
    for (const auto& [feature, index, icon] : {std::tuple{Feature::BladeInsertion, 3, shutters},
                                               {Feature::BladeAngle, 0, none},
                                               {Feature::BladeFirstEdge, 0, shutters},
                                               {Feature::BladeSecondEdge, 3, shutters},
                                               {Feature::Iris, 0, iris},
                                               {Feature::CyanFlag, 0, colours},
                                               {Feature::ColdFlag, 0, colours},
                                               {Feature::Frost, 0, frost},
                                               {Feature::Frost, 1, none}}) {
        // A new fixture for each case, so that no earlier feature is still in use. The buffers
        // hold just the one drawn last.
        LightingFixture& spot = Add(Samples::MakeSpot(project.get()));
        spot.SetFeatureValue(feature, index, 0.5f);
        spot.GetMechanicalState().Advance(0, Model::RealTime::snapToTarget);
        BuildBillboard(spot);
        const auto& vertices = screen.GetTriangles().vertices;  // the intensity comes first
        // Six vertices for the intensity and six more for one icon. An angle alone, without a
        // blade inserted, shows none.
        ASSERT_EQ(vertices.size(), icon == none ? 6 : 12) << int(feature);
        if (icon != none) {
            // The icons stand 16 in a row in their texture, so the iris, number 1, starts at
            // 0.0625.
            EXPECT_EQ(vertices[6].texCoord.x, icon / 16.0f) << int(feature);
        }
    }
}

}  // namespace UI::Gx
