/*
 * Renders small scenes and checks that pictures, uploads, picks and shadow hashes follow the
 * document, and change no more than they must. Tests edit nodes of the project and render again;
 * the renderer has to find out by itself what has changed. Much is compared with an earlier
 * picture or hash of the same scene, so the order of the steps within a test is part of what it
 * checks.
 */
#include "BodyTest.h"
#include "Core/Types/Hash.h"
#include "Model/Base/Media/TextureGenerator.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Views/SimulatorView.h"

namespace UI::Gx {

using Model::Base::ModelSpace;
using Model::Base::Object;

// Adds to the scene of BodyTest three ways to look into the renderer other than by a picture: its
// shadow hash, its upload commands and its picks.
class BodyRendererTest : public BodyTest {
protected:
    // Of all shadows near the origin, as a pick or a still finds them between two frames
    uint32_t GetShadowHash() {
        // The scene is prepared first, as no frame is rendered here that would bring edits to the
        // renderer. The hash covers a radius of 10 about the origin.
        GetScene().Prepare(true);
        return GetScene().GetBodyRenderer().GetShadowCasters().ComputeOmniShadowCasterHash({{}, 10},
                                                                                           nullptr);
    }

    // What an update of the bodies records beside empty lists
    size_t CountUploads() {
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        RenderCommandEncoder encoder(commands, {});
        // Counted after the encoder was made, so that commands of its own opening are left out.
        const size_t before = commands.commands.size();
        EXPECT_FALSE(GetScene().GetBodyRenderer().Update(encoder));
        GetScene().GetBodyRenderer().Animate(encoder, 0);
        const size_t count = commands.commands.size() - before;
        commands.Submit();
        return count;
    }

    std::vector<Object*> Pick(RenderView view, ViewportRenderer::Pixel from,
                              ViewportRenderer::Pixel to) {
        PickList list;
        // A click and a rectangle go different ways. For a rectangle the order of the corners
        // counts, so they are passed on as they are.
        if (from == to)
            viewport.PickAtPoint(view, camera, from, list);
        else
            viewport.PickInRectangle(view, camera, from, to, list);
        std::vector<Object*> objects;
        for (const auto& slot : list.picked)
            objects.push_back(slot.object);
        return objects;
    }
};

TEST_F(BodyRendererTest, EveryEditAndItsUndoShowInTheNextFrame) {
    // The second animation moves the upper half by 1 m, so that choosing it is visible.
    Static& object = AddModel(Rig(MakeSheet(2, 2), {{}, {1, 0, 0}}));
    // Looks the material up at each call, as an edit may have taken the node out of its slot.
    const auto material = [&]() -> MaterialNode& { return GetMaterial(object); };
    // Four colours make a shift or a new size of the texture visible, which one even colour would
    // hide.
    material().BaseColorTexture.Set(MakeQuarters(), false);
    const std::function<void()> edits[] = {
        [&] {
            object.SetSceneTransformation(Matrix4f::FromTranslation({1, 0, 0}), true);
        },
        [&] {
            object.MotionTransformation.Set(Matrix4f::FromTranslation({0, 1, 0}), true);
        },
        [&] { object.SetSceneHidden(true, true); },
        [&] { object.DrawingUnit.Set(0.5f, true); },
        [&] { object.Animation.Set(1, true); },
        [&] { object.Body->Model.Set(Store(MakeSphere(1, 4)), true); },
        [&] { object.Body.Set(std::make_unique<Model::Base::Body>(project.get()), true); },
        [&] { object.MaterialSlot.Material.Clear(true); },
        [&] {
            object.TransformMaterialMapping(Matrix4f::FromTranslation({0.5f, 0, 0}), true);
        },
        [&] {
            material().BaseColor.Set(MaterialColor::FromRgb({255, 0, 0}), true);
        },
        [&] { material().BaseColorTexture.Set(nullptr, true); },
        [&] { material().Width.Set(2, true); },
        [&] { material().Luminance.Set(100, true); },
        [&] { material().Transparency.Set(0.5f, true); },
        [&] { project->Objects.RemoveAt(0); },
        [&] {
            std::unique_ptr<Object> copy = object.Clone(project.get());
            copy->SetSceneTransformation(Matrix4f::FromTranslation({1, 1, 1}), false);
            project->Objects.Add(std::move(copy));
        },
    };
    const Picture original = RenderLight(32, 32);
    for (const auto& edit : edits) {
        // Names the index of the edit when a check fails.
        SCOPED_TRACE(&edit - edits);
        {
            // The block ends the transaction before the frame is rendered. Afterwards one Undo
            // must take back the whole edit.
            const Model::Base::DocumentWriteTransactionLock lock(project.get());
            edit();
        }
        EXPECT_FALSE(RenderLight(32, 32).pixels == original.pixels);
        project->GetUndo().Undo();
        EXPECT_TRUE(RenderLight(32, 32).pixels == original.pixels);
    }
}

TEST_F(BodyRendererTest, AnUnchangedSceneUploadsNothingAndALivePictureOnce) {
    auto generator = std::make_unique<Model::Base::TextureGenerator>(
        project.get(), Model::Base::TextureGenerator::Types::Matrix);
    Model::Base::TextureGenerator& source = *generator;
    project->TextureGenerators.AddWithoutUndo(std::move(generator));
    MaterialNode& screen = GetMaterial(AddModel(Rig(MakeSheet(2, 2), {{}})));
    screen.TextureGenerator.Set(&source, false);
    screen.Luminance.Set(100, false);
    // A second body with a copy of the material shows the same generator, so the count below also
    // tells that a shared picture is uploaded once, not once for each body.
    AddModel(MakeSheet(1, 1), {3, 0, 0})
        .MaterialSlot.Material.Set(screen.Clone(project.get(), false), false);
    // Without ambient light only the luminance of the screens is seen, and they are dark until the
    // generator has a picture.
    camera.ambientLevel = 0;
    EXPECT_EQ(GetHues(RenderLight(32, 32), 2), "    ");
    // The frame before has uploaded the scene, so nothing is left to record.
    EXPECT_EQ(CountUploads(), 0u);

    Core::Imaging::Image& picture = *source.GetImage();
    std::fill_n(picture.GetBgraPixels(), picture.width * picture.height, 0xFF00FF00);
    // Writing the pixels does not touch the revision, so it is raised by hand to mark the picture
    // as new.
    ++picture.revision;
    EXPECT_EQ(CountUploads(), 4u);  // the pixels and their mipmaps, each with a new list
    EXPECT_EQ(GetHues(RenderLight(32, 32), 2), "gggg");
}

// So that a show looks the same in every run, wherever its bodies lie in memory.
TEST_F(BodyRendererTest, OfTwoBodiesInOnePlaceTheFirstIsSeen) {
    for (uint8_t i = 0; i < 64; ++i) {
        // A grid of 8 by 8 places, 0.5 m apart from -1.75 to 1.75, filled without gaps by sheets
        // of 0.5 m. In each place the red sheet is added before the green one.
        const Vector3f place{(i % 8 - 3.5f) / 2, (i / 8 - 3.5f) / 2, 0};
        for (const auto& color : {Core::Types::Color{255, i, 0}, {i, 255, 0}})
            GetMaterial(AddModel(MakeSheet(0.5f, 0.5f), place))
                .BaseColor.SetWithoutUndo(MaterialColor::FromRgb(color));
    }
    const Picture picture = RenderLight(64, 64);
    picture.Photograph("two-in-one-place", 100, 8);
    for (int i = 0; i < 64; ++i)
        EXPECT_EQ(GetHue(picture.At(i % 8 * 7 + 7, i / 8 * 7 + 7)), 'r') << i;
}

TEST_F(BodyRendererTest, SkinnedBodiesRestWithoutAnAnimationOrARig) {
    Static& object = AddModel(MakeSheet(2, 2));
    const Picture atRest = RenderLight(32, 32);
    // Keeps the skin weights but loses the joints they refer to.
    const Ref<BodyModel> withoutRig = Rig(MakeSheet(2, 2), {});
    withoutRig->Rig.reset();
    // Picks the second animation, while the models below have none, one, and none. The one that
    // exists would shift the upper half, so using it in place of the missing one would show.
    object.Animation.Set(1, false);
    for (const auto& model :
         {Rig(MakeSheet(2, 2), {}), Rig(MakeSheet(2, 2), {{1, 0, 0}}), withoutRig}) {
        object.Body->Model.Set(Store(model), false);
        EXPECT_TRUE(RenderLight(32, 32).pixels == atRest.pixels);
    }
}

TEST_F(BodyRendererTest, ShadowsFollowWhatCastsThem) {
    Static& object = AddModel(Rig(MakeSheet(2, 2), {{}, {1, 0, 0}}));
    Static& distant = AddBox({1, 1, 1}, {50, 0, 0});
    object.AffectsLight.Set(true, false);
    distant.AffectsLight.Set(true, false);
    uint32_t hash = GetShadowHash();
    const auto hasChanged = [&] {
        // Replaces the stored hash at each call, so a check compares with the one before it and
        // not with the start.
        const uint32_t old = std::exchange(hash, GetShadowHash());
        return hash != old;
    };
    // Three edits that must not matter: the box moves from 50 to 60, both beyond the radius of 10,
    // and neither selection nor partial transparency changes the shadow.
    distant.SetSceneTransformation(Matrix4f::FromTranslation({60, 0, 0}), false);
    object.Selected.Set(true, false);
    GetMaterial(object).Transparency.Set(0.5f, false);
    EXPECT_FALSE(hasChanged());
    object.SetSceneTransformation(Matrix4f::FromTranslation({1, 0, 0}), false);
    EXPECT_TRUE(hasChanged());
    object.Animation.Set(1, false);
    EXPECT_TRUE(hasChanged());

    project->CreateDefaultSimulatorViews();
    Model::Base::SimulatorView& view = **project->SimulatorViews.begin();
    project->LayerSets.AddWithoutUndo(std::make_unique<Model::Base::FilterSet>(project.get()));
    project->Layers.AddWithoutUndo(std::make_unique<Model::Base::Layer>(project.get()));
    view.Type.Set(Model::Base::SimulatorView::Types::Live, false);
    view.LayerSet.Set(*project->LayerSets.begin(), false);
    EXPECT_FALSE(hasChanged());
    object.Layer.Set(*project->Layers.begin(), false);
    // The layer is not in the set of the view, so the object casts nothing, and the hash is the
    // bare seed of an empty list. The direct call leaves the stored hash alone.
    EXPECT_EQ(GetShadowHash(), Core::Types::Hash::contentSeed);
    view.LayerSet->AddItem(*object.Layer.Get(), false);
    // Compares with the hash from before the object got its layer: once the set contains the
    // layer, the same shadow must be back.
    EXPECT_FALSE(hasChanged());
    object.AffectsLight.Set(false, false);
    EXPECT_EQ(GetShadowHash(), Core::Types::Hash::contentSeed);
}

TEST_F(BodyRendererTest, APlanKeepsABodyThatStopsBeingTransparent) {
    MaterialNode& material = GetMaterial(AddModel(MakeSheet(2, 2)));
    material.Transparency.Set(0.25f, false);
    const RenderView plan = MakePlan(32, 32, ModelSpace::Screen, true);
    // A quarter of the light of 1 is lost to the transparency, which leaves 0.75. Opaque again,
    // the body must be drawn in full and not drop out between the two kinds.
    EXPECT_NEAR(Render(plan).GetCentre()[1], 0.75f, 0.02f);
    material.Transparency.Set(0, false);
    EXPECT_NEAR(Render(plan).GetCentre()[1], 1, 0.02f);
}

TEST_F(BodyRendererTest, ModelsOfLinesAloneCanBePicked) {
    const Ref<BodyModel> model = new BodyModel;
    // Has no triangles at all, so a pick that tests faces alone would miss it.
    model->Lines.Append({{-1, 0, 0}, {1, 0, 0}});
    Object* line = &AddModel(model);
    for (const bool solid : {false, true}) {
        const RenderView plan = MakePlan(64, 64, ModelSpace::Screen, solid);
        EXPECT_THAT(Pick(plan, {32, 32}, {32, 32}), testing::ElementsAre(line));
        // Dragged from right to left, a rectangle picks what it touches. The line is about 31 of
        // the 64 pixels long, from 16.5 to 47.5, and crosses the columns from 28 to 36.
        EXPECT_THAT(Pick(plan, {36, 40}, {28, 24}), testing::ElementsAre(line));
        // The same rectangle from left to right picks only what lies wholly inside, so the line is
        // left out. The one from 4 to 60 encloses it.
        EXPECT_THAT(Pick(plan, {28, 24}, {36, 40}), testing::IsEmpty());
        EXPECT_THAT(Pick(plan, {4, 24}, {60, 40}), testing::ElementsAre(line));
    }
}

TEST_F(BodyRendererTest, GlassMirrorsOnAPlaneFarFromTheOrigin) {
    camera.ambientLevel = 0;
    // The camera is 1 m above the glass and 5 m before its middle, so it looks at atan(5 / 1) =
    // 79° from the upright. The mirrored ray meets the bright sheet at a height of 1 m, between
    // its edges at 0.5 and 2.5.
    LookAt({20, 1, 5}, {20, 0, 0});
    GetMaterial(AddModel(MakeSheet(8, 2), {20, 1.5f, -5})).Luminance.Set(1000, false);
    // Half the thickness below zero, so that the upper face lies exactly on the reflection plane
    // at y = 0.
    MaterialNode& glass = GetMaterial(AddBox({4, 0.01f, 4}, {20, -0.005f, 0}));
    glass.Transparency.Set(1, false);
    glass.Roughness.Set(0, false);
    glass.DoubleSided.Set(false, false);
    auto& plane = Add(std::make_unique<Model::Base::ReflectionPlane>(project.get()), {20, 0, 0});
    // The glass reflects about 0.375 of the luminance of 1000. Without the plane the reflection is
    // gone, and the clear glass shows the dark behind it.
    EXPECT_NEAR(RenderLight(64, 64).GetCentre()[1], 375, 40);  // Fresnel at 79°

    project->Objects.DeleteAt(project->Objects.IndexOf(&plane));
    EXPECT_EQ(RenderLight(64, 64).GetCentre()[1], 0);
}

TEST_F(BodyRendererTest, TheGridLeavesOutLinesThatCannotBeToldApart) {
    const auto countLit = [&](float spacing) {
        RenderView plan = MakePlan(64, 64, ModelSpace::Screen, false);
        plan.gridShown = true;
        // No lines across the width, so the lit pixels of a single column count the horizontal
        // ones.
        plan.gridWidth = 0;
        plan.gridHeight = spacing;
        const Picture picture = Render(plan);
        int rows = 0;
        for (int y = 0; y < 64; ++y)
            rows += picture.At(10, y)[1] > 0;
        return rows;
    };
    LookAt({0, 0.1f, 5}, {0, 0.1f, 0});  // sees 4.14 m
    // From -1.97 to 2.17 m there are lines at -1, 0, 1 and 2. Each may light one or two rows,
    // hence 4 to 8.
    EXPECT_THAT(countLit(1), testing::AllOf(testing::Ge(4), testing::Le(8)));
    // At 0.0001 m some 41,000 lines would share 64 rows. Zero, infinity and NaN give no usable
    // spacing, and must end without lines as well.
    for (const float spacing : {0.0f, 0.0001f, INFINITY, NAN})
        EXPECT_EQ(countLit(spacing), 0) << spacing;
}

}  // namespace UI::Gx
