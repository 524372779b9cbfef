/*
 * Draws small scenes as plots and checks the pictures by their ink, meaning how dark the green
 * channel is, and by the object that a pick at a pixel returns. A test adds objects to the
 * project, changes the view or the camera and renders again, so settings carry over from one step
 * to the next. As long as a test leaves the camera alone, its expected numbers put the origin at
 * pixel 100 with 100 pixels to a metre, and in the top view z runs down the picture.
 */
#include "Model/Base/Drafting/Symbol.h"
#include "Model/Base/Fixtures/FixtureAnnotation.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Scene.h"
#include "OverlayTest.h"
#include "UI/Gx/Scene/LabelTextMetrics.h"

namespace UI::Gx {

using namespace Model::Base;

namespace {

class Plots : public OverlayTest {
protected:
    // In pixels, of all that is darker than the paper
    static Core::Types::BoundingBox GetInk(const Picture& picture) {
        // Stays invalid if no pixel is dark enough, which is how a test finds that nothing was
        // drawn. Points are pixel centres, so the box ends half a pixel inside the outer edge of
        // the ink; the tolerances of 1.1 leave room for that.
        Core::Types::BoundingBox box;
        for (int i = 0; i < picture.width * picture.height; ++i) {
            // Only green is read: yellow has it in full and therefore counts as paper.
            if (picture.pixels[i][1] < 0.8f)
                box.IncludePoint({i % picture.width + 0.5f, i / picture.width + 0.5f});
        }
        return box;
    }
    static float SumInk(const Picture& picture) {
        float sum = 0;
        for (const Picture::Pixel& pixel : picture.pixels)
            sum += 1 - pixel[1];
        return sum;
    }
    // Dots of ink that lie within a yellow body, away from lines
    static int CountSpecks(const Picture& picture) {
        int count = 0;
        // Stricter than GetInk, so that fainter dots count too.
        const auto isInk = [&](int x, int y) { return picture.At(x, y)[1] < 0.9f; };
        // The margin of 4 keeps the ring around a pixel inside the picture, where At() would
        // otherwise throw.
        for (int y = 4; y < picture.height - 4; ++y) {
            for (int x = 4; x < picture.width - 4; ++x) {
                int ink = 0;
                // Walks the border of a square of 9 x 9 pixels. A line through the middle has to
                // cross that border and so is no speck, while a lone dot leaves it empty. Corners
                // are visited twice, which does no harm as only zero matters.
                for (int i = -4; i <= 4; ++i) {
                    for (const auto& [right, down] : {std::pair{i, -4}, {i, 4}, {-4, i}, {4, i}})
                        ink += isInk(x + right, y + down);
                }
                count += isInk(x, y) && ink == 0;
            }
        }
        return count;
    }
    size_t CountDraws() {
        view.SetCamera(camera);
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        RenderOutputDescriptor output;
        output.colors[0].texture = CreateTarget(8, 8);
        RenderCommandEncoder encoder(commands, output);
        ProjectRenderer& scene = ProjectRenderer::Get(*project, *renderer, *resources);
        scene.Prepare(false);
        scene.DrawViewGeometry(encoder, view);
        size_t count = 0;
        // One draw list can hold many draws, so the draws are added up and not the lists.
        for (const auto& command : commands.commands) {
            if (const auto* list = std::get_if<std::unique_ptr<DrawListCommand>>(&command))
                count += (*list)->draws.size();
        }
        commands.Submit();
        return count;
    }
};

}  // namespace

TEST_F(Plots, LabelsReadUprightFromEverySideAndHoweverTheyAreTurned) {
    // A box of a millimetre, so that practically all the ink is that of the label.
    Static& object = AddBox({0.001f, 0.001f, 0.001f}, {});
    object.Unit.SetWithoutUndo(U"FOH 12");
    LookAt({0, 0, 0.25f}, {});
    const Picture upright = Render(view);
    upright.Photograph("label");
    const auto ink = GetInk(upright);
    // Without a label of some size the comparisons below would pass on nearly empty pictures.
    ASSERT_GT(ink.maximum.x - ink.minimum.x, 100);
    const auto expectSame = [&](const char* name) {
        const Picture picture = Render(view);
        picture.Photograph(name);
        float difference = 0;
        for (size_t i = 0; i < picture.pixels.size(); ++i)
            difference += std::abs(picture.pixels[i][1] - upright.pixels[i][1]);
        EXPECT_LT(difference, 30) << name;
    };
    // Half a turn about the vertical axis would put the label upside down in the top view if it
    // simply followed its object.
    Matrix4f turned;
    turned.SetRotationY(3.14159265f);
    object.Annotation->PlotTopTransformation.SetWithoutUndo(turned);
    expectSame("label-turned");
    view.viewClass = ViewClass::Front;
    expectSame("label-front");
    view.viewClass = ViewClass::Section;
    expectSame("label-section");
    view.viewClass = ViewClass::Orthographic;
    // This view shows no label: what ink there is ends within 3 pixels of the middle, where the
    // tiny box stands.
    EXPECT_LT(GetInk(Render(view)).maximum.x, 103);
}

TEST_F(Plots, SymbolsAndLabelsFillTheExtentsThatTheModelGives) {
    LightingFixture& lamp = AddLamp({0.1f, 3, -0.2f});
    // Offset and scale differ from plain values so that an extent which leaves either out misses
    // the ink.
    lamp.PlotSymbol->VerticalOffset.SetWithoutUndo(0.05f);
    lamp.PlotSymbolScale.SetWithoutUndo(1.5f);
    const LabelTextMetrics metrics(*resources);
    // The metrics let the extent take in the size of label text, which depends on the font.
    const ExtentQuery top{ViewClass::Top, {}, ModelSpace::Plot, false, nullptr, &metrics};
    for (const bool isLabelled : {false, true}) {
        lamp.Channel.SetWithoutUndo(isLabelled ? 101 : 0);
        lamp.Circuit.SetWithoutUndo(isLabelled ? Core::Types::String(U"A 7") : U"");
        auto extent = lamp.GetExtent(top);
        // The block with the labels has an extent of its own, which that of the lamp is joined
        // with here.
        extent.Include(lamp.PlotBlock->GetExtent(top));
        const auto ink = GetInk(Render(view));
        EXPECT_NEAR(ink.minimum.x, 100 + 100 * extent.minimum.x, 1.1);
        EXPECT_NEAR(ink.minimum.y, 100 + 100 * extent.minimum.z, 1.1);
        EXPECT_NEAR(ink.maximum.y, 100 + 100 * extent.maximum.z, 1.1);
    }
    // Pixel (130, 80) is x = 0.3 and z = -0.2, thus 0.2 m to the right of the lamp's position.
    EXPECT_EQ(Pick({130, 80}), &lamp);
    const Vector3f block = lamp.PlotBlock->GetExtent(top).maximum;
    // At the lamp's x, 5 pixels above the lower end of the block: here the block itself is picked
    // and not its lamp.
    EXPECT_EQ(Pick({110, 95 + int(100 * block.z)}), lamp.PlotBlock.Get());

    project->Objects.RemoveAt(0);
    EXPECT_FALSE(GetInk(Render(view)).valid);
}

TEST_F(Plots, BodiesStandWhereTheSceneOfTheViewHasThem) {
    Scene* first = project->Scenes.AddWithoutUndo(std::make_unique<Scene>(project.get()));
    Scene* second = project->Scenes.AddWithoutUndo(std::make_unique<Scene>(project.get()));
    // The second scene has to be current while the box is moved, for the transformation is to
    // belong to that scene alone.
    project->CurrentScene.Set(second, false);
    Static& box = AddBox({0.2f, 0.2f, 0.2f}, {});
    box.IncludeInScenes.Set(true, false);
    box.SetSceneTransformation(Matrix4f::FromTranslation({0.5f, 0, 0}), false);
    project->CurrentScene.Set(first, false);
    // Half of 0.2 m to the left of the origin gives 100 - 10 = 90. In the second scene the box is
    // 0.5 m further right, hence 100 + 50 - 10 = 140, though the first one is still current.
    EXPECT_NEAR(GetInk(Render(view)).minimum.x, 90, 1.1);
    view.scene = second;
    EXPECT_NEAR(GetInk(Render(view)).minimum.x, 140, 1.1);
}

// Wherever it stands, and on every layer: its edges lie in its faces, and the eye is thousands of
// metres away.
TEST_F(Plots, ABodyIsFilledWithoutSpecks) {
    Layer* layer = project->Layers.AddWithoutUndo(std::make_unique<Layer>(project.get()));
    // Full green makes the fill invisible to SumInk and CountSpecks, which leaves them the lines
    // and whatever shows through by mistake.
    layer->PaperSolidColor.SetWithoutUndo({255, 255, 0});
    LightingFixture& lamp = Add(Samples::MakeSpot(project.get()));
    lamp.Layer.Set(layer, false);
    for (const ViewClass side : {ViewClass::Top, ViewClass::Front, ViewClass::Section}) {
        view.viewClass = side;
        for (const Vector3f& place : {Vector3f{0.3f, 9.13f, -4.7f}, {-21.7f, 1.9f, 33.1f}}) {
            lamp.SetSceneTransformation(Matrix4f::FromTranslation(place), false);
            const Vector3f middle = place - Vector3f{0, 0.3f, 0};
            LookAt(middle + Vector3f{0, 0, 0.5f}, middle);
            const Picture picture = Render(view);
            picture.Photograph("body-" + std::to_string(int(side)) + (place.x > 0 ? "a" : "b"));
            EXPECT_EQ(CountSpecks(picture), 0) << int(side) << " at " << place.x;
            // The priority of the layer may shift the body in depth, but must neither swallow its
            // lines nor let hidden ones through. The total ink tells both, as it would fall or
            // rise.
            for (const int32_t priority : {10, 1000, 100}) {
                layer->PaperPriority.SetWithoutUndo(priority);
                EXPECT_NEAR(SumInk(Render(view)), SumInk(picture), 5)
                    << int(side) << " at " << place.x << " on " << priority;
            }
        }
    }
}

TEST_F(Plots, AFrontMountStandsBeforeTheSymbolOfItsHostHoweverLargeThatIs) {
    LightingFixture& lamp = AddLamp();
    LightingFixture& scroller = *lamp.FrontMount.Set(Samples::MakeScroller(project.get()), false);
    scroller.PlotSymbol.Set(MakeSymbol(), false);
    const ExtentQuery top{ViewClass::Top, {}, ModelSpace::Plot};
    // Equal sizes, then a larger host, then a larger mount; the pictures are numbered 11, 21 and
    // 12.
    for (const auto& [size, frontSize] : {std::pair{1.0f, 1.0f}, {2.0f, 1.0f}, {1.0f, 2.0f}}) {
        lamp.PlotSymbolScale.SetWithoutUndo(size);
        scroller.PlotSymbolScale.SetWithoutUndo(frontSize);
        Render(view).Photograph("front-mount-" + std::to_string(int(10 * size + frontSize)));
        // The mount lies towards negative z, so the gap runs from its largest z to the smallest z
        // of the host. It must be open, yet below 0.3 m, so that the two still read as a pair.
        const float gap = lamp.GetExtent(top).minimum.z - scroller.GetExtent(top).maximum.z;
        EXPECT_GT(gap, 0) << size << " " << frontSize;
        EXPECT_LT(gap, 0.3f) << size << " " << frontSize;
    }
}

TEST_F(Plots, ThePowerMarkerStaysClearOfAScaledSymbol) {
    LightingFixture& lamp = AddLamp();
    lamp.PowerConnectorLocation = ConnectorLocation::PlusX;
    lamp.PlotSymbolScale.SetWithoutUndo(2);
    // Ink must go beyond pixel 145, which is 0.45 m to the right of the lamp.
    EXPECT_GT(GetInk(Render(view)).maximum.x, 100 + 40 + 5);
}

TEST_F(Plots, SymbolObjectsArePickedOnlyWhereTheyAreDrawn) {
    Symbol& point = Add(std::make_unique<Symbol>(project.get()));
    // With no plot symbol set there is nothing to hit.
    EXPECT_EQ(Pick({110, 110}), nullptr);
    point.PlotSymbol.Set(MakeSymbol(), false);
    EXPECT_EQ(Pick({110, 110}), &point);
    view.modelSpace = ModelSpace::Screen;
    EXPECT_EQ(Pick({110, 110}), nullptr);
    // In screen space the symbol no longer covers (110, 110), but is still hit 10 pixels further
    // right. The same pixel misses in the live space with solid faces.
    EXPECT_EQ(Pick({120, 110}), &point);
    view.modelSpace = ModelSpace::Live;
    view.solidFaces = true;
    EXPECT_EQ(Pick({120, 110}), nullptr);
}

TEST_F(Plots, TheNumberOfDrawsDoesNotGrowWithTheFixtures) {
    std::vector<size_t> counts;
    for (int i = 1; i <= 20; ++i) {
        LightingFixture& lamp = AddLamp({i * 0.01f, 0, 0});
        lamp.Channel.SetWithoutUndo(i);
        lamp.Unit.SetWithoutUndo(U"12");
        counts.push_back(CountDraws());
    }
    // Each lamp brings another channel number, so neither symbols nor texts may cost a draw per
    // fixture.
    EXPECT_THAT(counts, testing::Each(counts[0]));
    // Keeps the test from passing with counts that are equal because hardly anything was drawn.
    EXPECT_GT(counts[0], 3u);
}

}  // namespace UI::Gx
