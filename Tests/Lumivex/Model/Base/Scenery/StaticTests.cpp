/*
 * Takes mesh objects through files of several versions and checks that meshes, materials, scales
 * and scene states come back. Add puts a mesh into the project of the fixture; Reopen writes that
 * project and reads it into a new one, so that both can be compared. The tests cover the sharing
 * of equal meshes, the splitting of a mesh by colour into a group, the move of scale from the
 * transformation into DrawingUnit, and the placing of textures. The last test builds an old block
 * tree by hand.
 */
#include "Model/Base/Scenery/Static.h"

#include <gtest/gtest.h>

#include <cmath>

#include "Lumivex/Model/Base/Files/SampleProject.h"
#include "Lumivex/Model/Base/Optics/Records.h"
#include "Model/Base/Bodies/BodyModelStore.h"
#include "Model/Base/Media/MappingRegion.h"
#include "Support/PrintString.h"

namespace Model::Base {
namespace {

using namespace Records;
using Core::Types::Color;
using Core::Types::Ref;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

// A strip of 2 by 1 metres, with a line. Its halves are red and the other colour.
Ref<BodyModel> MakeStrip(Color other) {
    BodyModelBuilder builder;
    for (const float x : {0.0f, 1.0f})
        builder.AddFlatQuad({{{x, 0, 0}, {x + 1, 0, 0}, {x + 1, 1, 0}, {x, 1, 0}}}, 15);
    // The builder's own blocks give way to one block for each half, with 2 triangles each because
    // a quad has two.
    builder.Model->PolygonBlocks = {};
    for (const Color color : {Color{255, 0, 0}, other})
        builder.Model->PolygonBlocks.Append({2, color, nullptr});
    // The line lies on the first half, so the first part must get it when the strip is split.
    builder.Model->Lines.Append({{0, 0, 0}, {1, 0, 0}});
    return builder.Finish();
}

Matrix4f Place(float scale, const Vector3f& position) {
    Matrix4f matrix = Matrix4f::FromTranslation(position);
    // Scales x alone and leaves the position as given: Place(2, {0, 5, 0}) takes (1, 1, 0) to (2,
    // 6, 0).
    matrix.m[0][0] = scale;
    return matrix;
}

void ExpectBox(const Core::Types::BoundingBox& box, const Vector3f& low, const Vector3f& high) {
    EXPECT_LT((box.minimum - low).GetLength(), 1e-5f);
    EXPECT_LT((box.maximum - high).GetLength(), 1e-5f);
}

class StaticTest : public testing::Test {
protected:
    Static& Add(const Ref<BodyModel>& model) {
        Static* piece = project.Objects.AddWithoutUndo(std::make_unique<Static>(&project));
        piece->Body->Model.SetWithoutUndo(StoredBodyModel::FindOrCreate(model, &project));
        return *piece;
    }
    std::unique_ptr<Project> Reopen(uint32_t version) {
        const std::string bytes = Write(project, version);
        Core::IO::MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
        ProjectDeserializationContext context;
        Project::LoadResult result;
        return Project::Deserialize(context, reader, result);
    }

    Project project;
    const Ref<BodyModel> red = MakeStrip({255, 0, 0});
};

TEST_F(StaticTest, CopiesShareOneMeshInMemoryAndInTheFile) {
    const Static& piece = Add(red);
    for (int copy = 1; copy < 10'000; ++copy)
        project.Objects.AddWithoutUndo(piece.Clone(&project));
    constexpr uint32_t uncompressed = 2019000002;
    const std::string bytes = Write(project, uncompressed);
    // 144 bytes are the 12 corners of four triangles, with three floats of 4 bytes each.
    const std::string positions(reinterpret_cast<const char*>(red->Positions.GetData()), 144);
    ASSERT_NE(bytes.find(positions), bytes.npos);
    // The first and the last place found are the same, so the file holds the positions once for
    // 10,000 pieces.
    EXPECT_EQ(bytes.find(positions), bytes.rfind(positions));
    const auto read = Reopen(uncompressed);
    ASSERT_EQ(read->Objects.GetCount(), 10'000u);
    EXPECT_EQ(read->GetBodyModelStore()->GetCount(), 1u);
    EXPECT_EQ(read->Materials.GetCount(), 1u);
}

TEST_F(StaticTest, OlderFilesGiveAMaterialAndLackWhatTheyCannotHold) {
    Add(red);
    Add(MakeRiggedModel());
    Add(nullptr);
    EXPECT_TRUE(Reopen(newest)->Materials.IsEmpty());
    // Of the three pieces, one with a plain mesh, one rigged and one without a mesh, this version
    // gives back two. The version before gives back the plain one alone, with its red as a
    // material.
    EXPECT_EQ(Reopen(2024000012)->Objects.GetCount(), 2u);
    const auto read = Reopen(2024000011);
    ASSERT_EQ(read->Objects.GetCount(), 1u);
    const Material* material = static_cast<Static*>(read->Objects[0])->MaterialSlot.Material.Get();
    EXPECT_EQ(material->BaseColor->ToRgba8(), (Color{255, 0, 0}));
    EXPECT_EQ(material->Identifier, read->Materials[0]->Identifier);
}

TEST_F(StaticTest, MeshOfTwoColorsBecomesAGroupThatLosesNothing) {
    for (int scene = 0; scene < 2; ++scene)
        project.Scenes.AddWithoutUndo(std::make_unique<Scene>(&project));
    project.CurrentScene.Set(project.Scenes[0], false);
    Static& piece = Add(MakeStrip({0, 0, 255}));
    piece.Unit.SetWithoutUndo(U"Portal");
    piece.Annotation->Visible.SetWithoutUndo(false);
    piece.SetSceneTransformation(Place(2, {}), false);
    piece.IncludeInScenes.SetWithoutUndo(true);
    piece.SetSceneStateHidden(*project.Scenes[1], true, Place(2, {0, 5, 0}), false);

    // In the first the scenes hold the states.
    for (const uint32_t version : {2024000003u, newest}) {
        SCOPED_TRACE(version);
        const auto read = Reopen(version);
        ASSERT_EQ(read->Objects[0]->Kind, ObjectKind::Group);
        const auto& group = static_cast<const Group&>(*read->Objects[0]);
        const Scene* flownOut = read->Scenes[1];
        EXPECT_EQ(group.Unit.Get(), U"Portal");
        EXPECT_FALSE(group.Annotation->Visible);
        // The scale of 2 has moved into DrawingUnit, and the group's place has none. Its members
        // reach from 0 to (4, 2, 0), so its origin is their centre (2, 1, 0), and (2, 6, 0) in the
        // second scene, which is 5 higher.
        EXPECT_EQ(group.GetSceneTransformation(), Place(1, {2, 1, 0}));
        EXPECT_EQ(group.GetSceneTransformation(flownOut), Place(1, {2, 6, 0}));
        ExpectBox(group.GetMembersExtent(), {}, {4, 2, 0});
        ASSERT_EQ(group.Members.GetCount(), 2u);
        EXPECT_EQ(read->Materials.GetCount(), 2u);
        for (const Object* member : group.Members) {
            const auto& part = static_cast<const Static&>(*member);
            EXPECT_EQ(part.DrawingUnit, 2);
            // Members keep their places in the scene, not relative to the group.
            EXPECT_EQ(part.GetSceneTransformation(flownOut), Place(1, {0, 5, 0}));
            EXPECT_TRUE(part.IsHidden(flownOut));
            EXPECT_EQ(part.GetModel()->Lines.GetCount(), member == group.Members[0] ? 1u : 0u);
        }
    }
}

TEST_F(StaticTest, KeepsItsSizeInEveryScene) {
    const float sizes[] = {2, 2, 6, 1};
    for (size_t scene = 0; scene < std::size(sizes); ++scene)
        project.Scenes.AddWithoutUndo(std::make_unique<Scene>(&project));
    project.CurrentScene.Set(project.Scenes[0], false);
    Static& piece = Add(red);
    const auto place = [](float size) {
        // Scaling comes first, so the shift is not scaled: size 6 moves the strip up by 6, not by
        // 36.
        return Matrix4f::FromScale(size, size, size) * Matrix4f::FromTranslation({0, size, 0});
    };
    piece.SetSceneTransformation(place(sizes[0]), false);
    piece.IncludeInScenes.SetWithoutUndo(true);
    for (uint32_t scene = 0; scene < std::size(sizes); ++scene)
        piece.SetSceneStateTransformation(*project.Scenes[scene], place(sizes[scene]), false);

    for (const uint32_t version : {2024000003u, newest}) {
        const auto read = Reopen(version);
        const auto& copy = static_cast<const Static&>(*read->Objects[0]);
        EXPECT_EQ(copy.DrawingUnit, 2);
        for (uint32_t scene = 0; scene < std::size(sizes); ++scene) {
            SCOPED_TRACE(testing::Message() << version << ", scene " << scene);
            read->CurrentScene.Set(read->Scenes[scene], false);
            const float size = sizes[scene];
            // The strip is 2 by 1, so size 6 gives 0 to 12 in x and 6 to 12 in y. As DrawingUnit
            // is 2, the transformation has to supply a factor of 3 there, and none where the size
            // is 2.
            ExpectBox(copy.GetExtent({}), {0, size, 0}, {2 * size, 2 * size, 0});
            EXPECT_EQ(copy.GetSceneTransformation().HasScale(), size != 2);
        }
    }
}

TEST_F(StaticTest, AnimatedMeshIsSplitUnlessItHasTooManyColors) {
    const Ref<BodyModel> rigged = MakeRiggedModel();
    for (const int colors : {2, 200}) {
        BodyModelBuilder builder(rigged->CreateCopy(nullptr));
        BodyModel& model = *builder.Model;
        for (int color = 1; color < colors; ++color) {
            // The new triangle is counted into the last block; it is taken out again there and
            // gets a block of its own, so that the counts of the blocks still add up to the number
            // of triangles.
            model.AddTriangle(rigged->GetTriangle(0), nullptr, rigged->SkinWeights.GetData());
            --model.PolygonBlocks.Last().TriangleCount;
            model.PolygonBlocks.Append({1, Color{uint8_t(color), 0, 0}, nullptr});
        }
        Add(builder.Finish()).AnimationSpeed.SetWithoutUndo(2);
    }
    const auto read = Reopen(newest);
    ASSERT_EQ(read->Objects[0]->Kind, ObjectKind::Group);
    const auto& part = static_cast<Static&>(*static_cast<Group*>(read->Objects[0])->Members[1]);
    EXPECT_EQ(part.AnimationSpeed, 2);
    EXPECT_TRUE(part.GetModel()->Rig == rigged->Rig);
    EXPECT_TRUE(part.GetModel()->Animations == rigged->Animations);
    ASSERT_EQ(read->Objects[1]->Kind, ObjectKind::Static);
    EXPECT_EQ(static_cast<Static*>(read->Objects[1])->GetModel()->PolygonBlocks.GetCount(), 200u);
}

TEST_F(StaticTest, UnitScalesTheBodyAndItsLabel) {
    Static& piece = Add(red);
    piece.DrawingUnit.Set(3, true);
    ExpectBox(piece.Clone(nullptr)->GetExtent({}), {}, {6, 3, 0});
    EXPECT_EQ(piece.Annotation->GetLabelOrientation(ViewClass::Top, nullptr).GetTranslation(),
              red->BoundingSphereCenter * 3);
    project.GetUndo().Undo();
    ExpectBox(piece.GetExtent({}), {}, {2, 1, 0});
}

TEST_F(StaticTest, TextureIsPlacedInTheScene) {
    Static& piece = Add(red);
    EXPECT_FALSE(piece.GetMaterialMappingExtent(nullptr).valid);
    Material* material =
        piece.MaterialSlot.Material.Set(std::make_unique<Material>(&project), false);
    material->Width.SetWithoutUndo(2);
    material->Height.SetWithoutUndo(3);
    MappingRegion region(nullptr);
    region.XOffset.Edit() = 192;
    region.Width.Edit() = 576;
    region.YOffset.Edit() = 216;
    region.Height.Edit() = 432;
    // The numbers fit a region measured on 1920 by 1080 from the top left. In x, 192 / 1920 * 2 =
    // 0.2 and 768 / 1920 * 2 = 0.8; in y, 3 - 648 / 1080 * 3 = 1.2 and 3 - 216 / 1080 * 3 = 2.4.
    ExpectBox(piece.GetMaterialMappingExtent(&region), {0.2f, 1.2f, 0}, {0.8f, 2.4f, 0});

    piece.SetSceneTransformation(Place(1, {10, 0, 0}), false);
    // A mapping set by hand stretches a unit square and takes up neither the material's size nor
    // the piece's place at x = 10: it is 4 by 1 here, and 8 by 1 after a further factor of 2.
    piece.SetMaterialMappingTransformation(Place(4, {0, 0, 1}), true, true);
    ExpectBox(piece.GetMaterialMappingExtent(nullptr), {0, 0, 1}, {4, 1, 1});
    piece.TransformMaterialMapping(Place(2, {}), true);
    ExpectBox(piece.GetMaterialMappingExtent(nullptr), {0, 0, 1}, {8, 1, 1});
    const auto read = Reopen(newest);
    const auto& slot = static_cast<Static*>(read->Objects[0])->MaterialSlot;
    EXPECT_EQ(slot.MappingStyle, MaterialProperty::MappingStyles::Manual);
    EXPECT_EQ(slot.MappingTransformation.Get(), piece.MaterialSlot.MappingTransformation.Get());
    // After the reset the material's 2 by 3 lies at the piece's place again.
    piece.ResetMaterialMappingTransformation(true);
    ExpectBox(piece.GetMaterialMappingExtent(nullptr), {10, 0, 0}, {12, 3, 0});
}

TEST(StaticTreeTest, OldProjectGetsItsMaterialsAndHaze) {
    const auto polygon = [](float x) {
        return Element("Polygon", {Tag("V", Vector3f(), Vector3f{x, 0, 0}, Vector3f{0, 1, 0})});
    };
    // Gives a static with one material and three polygons, of which the first alone can be used:
    // the second has a NaN and the third no corners. The mapping style 9 comes back as Automatic.
    const auto makeStatic = [&](char material, float transparency) {
        const std::string identifier = MakeBlockTree("Identifier", std::string(16, material));
        const std::string slot = Element(
            "Material",
            {Element("Material", {identifier, TextTag("Name", "Gauze")}), Tag("MappingStyle", 9)});
        return Element("Selectable",
                       {Element("Static", {slot, Tag("Transparency", transparency), polygon(1),
                                           polygon(NAN), Element("Polygon")})});
    };
    // Both calls of open share this context, since the message of the failed one is read from it
    // at the end.
    ProjectDeserializationContext context;
    const auto open = [&](const std::vector<std::string>& content) {
        const std::string bytes = Element("Project", content);
        Project::LoadCode code;
        return Project::DeserializeBlockTree(
            context, *Core::IO::BlockTree::ReadFromMemory(bytes.data(), uint32_t(bytes.size())),
            false, code);
    };
    const auto project = open(
        {makeStatic('a', 0), makeStatic('a', 0), makeStatic('b', 0.5f), makeStatic('b', 0.5f)});
    ASSERT_TRUE(project);
    // Four statics with two identifiers give two materials. Both are called Gauze in the tree, so
    // the second gets an addition to its name.
    ASSERT_EQ(project->Materials.GetCount(), 2u);
    EXPECT_TRUE(project->Materials[1]->Name->View().starts_with(U"Gauze ("));
    const auto& piece = static_cast<const Static&>(*project->Objects[3]);
    EXPECT_EQ(piece.MaterialSlot.Material->Identifier, project->Materials[1]->Identifier);
    EXPECT_EQ(piece.MaterialSlot.Material->Transparency, 0.5f);
    EXPECT_EQ(piece.MaterialSlot.MappingStyle, MaterialProperty::MappingStyles::Automatic);
    EXPECT_EQ(piece.GetModel()->GetTriangleCount(), 1u);
    // The tree holds four statics; the smoke at index 4 is added on loading.
    EXPECT_EQ(project->Objects[4]->Kind, ObjectKind::Smoke);
    EXPECT_EQ(project->GetUndo().GetUndoCount(), 0);

    // One static without polygons makes the whole project fail, though the one before it can be
    // read.
    EXPECT_FALSE(open({makeStatic('b', 0.5f), Element("Selectable", {Element("Static")})}));
    EXPECT_EQ(context.GetMessage(), U"Model missing.");
}

}  // namespace
}  // namespace Model::Base
