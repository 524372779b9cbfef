/*
 * Poses and dresses an actor and measures the meshes that result, then reads one from an old file.
 * Setting a parameter rebuilds the body, so extents and vertices can be checked right after Set.
 * Positions are found by looking for the ring of vertices that ends a tube.
 */
#include "Model/Wizards/Actor.h"

#include "Core/Resource.h"
#include "Lumivex/Model/Base/Drafting/Drafting.h"
#include "Model/Base/Project/ModelResources.h"

namespace Model::Wizards {
namespace {

using namespace Base;
using namespace Base::Records;
using Core::Types::Color;
using Core::Types::Composite::Vector3f;

class ActorTest : public DraftingTest {
protected:
    // These run once around all tests of the class. Initialize therefore comes before any fixture
    // is constructed and its member loads the model resources.
    static void SetUpTestSuite() { ASSERT_TRUE(Core::Resource::Initialize()); }
    static void TearDownTestSuite() { Core::Resource::Release(); }

    static const BodyModel& GetModel(const Wizard::Part& part) {
        return *part->Body->Model.Get()->Model;
    }
    // Each of the 20 corners at the end of a tube belongs to three triangles or more.
    static bool HasRingAt(const BodyModel& model, const Vector3f& centre, float radius) {
        // Positions are stored per triangle, so a corner counts once for each triangle it belongs
        // to, and 20 corners make at least 60. Only the distance from the centre is compared,
        // which finds the ring whichever way the tube points.
        const auto count = std::ranges::count_if(model.Positions, [&](const Vector3f& position) {
            return std::abs((position - centre).GetLength() - radius) < 0.0012f;
        });
        return count >= 60;
    }

    const std::unique_ptr<ModelResources> resources = ModelResources::Load();
    // The project owns the actor. The resources are declared first so that they are loaded before
    // it is created.
    Actor* actor = project.Objects.AddWithoutUndo(std::make_unique<Actor>(&project));
};

TEST_F(ActorTest, StandsOnTheFloorAndIsAsTallAsItSays) {
    actor->LegsPose.Set(Actor::LegPoses::Straight, true);
    actor->HairStyle.Set(Actor::HairStyles::Bald, true);
    EXPECT_EQ(GetModel(actor->Hair).GetTriangleCount(), 0u);
    EXPECT_NEAR(actor->GetExtent({}).minimum.y, 0, 0.001f);
    EXPECT_NEAR(actor->GetExtent({}).maximum.y, 1.75f, 0.002f);
    actor->ShoeType.Set(Actor::ShoeStyles::HighHeel, true);
    EXPECT_NEAR(actor->GetExtent({}).minimum.y, 0, 0.001f);
    // The heels add 0.042 m to the height of 1.75 m, and the soles stay on the floor.
    EXPECT_NEAR(actor->GetExtent({}).maximum.y, 1.792f, 0.002f);
    for (const Vector3f& normal : GetModel(actor->Shirt).Normals)
        ASSERT_NEAR(normal.GetLength(), 1, 1e-4f);
}

TEST_F(ActorTest, JointsMoveWhatHangsFromThem) {
    // At a height of 1 m the coordinates below are also shares of the body height.
    actor->Height.Set(1, true);
    EXPECT_TRUE(HasRingAt(GetModel(actor->Shirt), {-0.0877f, 0.5516f, 0.1138f}, 0.0085f));
    actor->ArmsPose.Set(Actor::ArmPoses(9), true);
    EXPECT_FALSE(HasRingAt(GetModel(actor->Shirt), {-0.0877f, 0.5516f, 0.1138f}, 0.0085f));
    // In this pose the arms mirror each other, so the ring appears at the same height on both
    // sides.
    for (const float x : {-0.144f, 0.144f})
        EXPECT_TRUE(HasRingAt(GetModel(actor->Shirt), {x, 0.46f, 0}, 0.0085f));
    actor->Height.Set(1.75f, true);
    actor->LegsPose.Set(Actor::LegPoses::Sitting, true);
    // Sitting leaves the feet 0.34 m above the floor and moves the shoes forward.
    EXPECT_NEAR(actor->GetExtent({}).minimum.y, 0.34f, 0.01f);
    EXPECT_GT(actor->Shoes->Body->GetBoundingBox({}).minimum.z, 0.25f);
}

TEST_F(ActorTest, OldFilesHoldItsColorsRedFirst) {
    const auto tagged = ReadTagged<Wizard>(
        Element("Actor", {Tag("Beard", true), Tag("ShirtColor", Color{255, 0, 0})}));
    ASSERT_TRUE(tagged);
    const auto& old = static_cast<const Actor&>(*tagged);
    EXPECT_TRUE(old.Beard);
    // Pure red shows a swap of the channels at once, as it would come out blue.
    EXPECT_EQ(old.Shirt->MaterialSlot.Material->BaseColor->ToRgba8(), (Color{255, 0, 0}));
    EXPECT_EQ(old.Skin->MaterialSlot.Material->BaseColor->ToRgba8(), (Color{255, 233, 202}));
    // The last two colours were not in the tags, so they are defaults.
    EXPECT_TRUE(Write(*tagged, 240000017)
                    .ends_with(Bytes(Color{255, 0, 0}, Color{32, 32, 32}, Color{40, 40, 40})));
    ExpectLosslessCopy(*tagged);
}

}  // namespace
}  // namespace Model::Wizards
