/*
 * Checks that an object seen through a base pointer or reference is given as its own type or one
 * of its bases, and otherwise as null. The cases mix pointers and references, const and not.
 */
#include "Model/Base/Objects/As.h"

#include <gtest/gtest.h>

#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Scenery/Truss.h"
#include "Model/Base/Views/Camera.h"

namespace Model::Base {
namespace {

TEST(AsTest, GivesTheObjectOnlyAsWhatItIs) {
    EffectFixture jet(nullptr, EffectFixture::EffectKinds::Water);
    const Truss truss(nullptr);
    Camera camera(nullptr);
    Object* const object = &jet;

    EXPECT_EQ(As<EffectFixture>(object), &jet);
    EXPECT_EQ(As<Fixture>(object), &jet);
    EXPECT_EQ(As<MotionFixture>(object), nullptr);
    EXPECT_EQ(As<Fixture>(static_cast<const Object&>(truss)), nullptr);
    EXPECT_EQ(As<Annotation>(*truss.Label.Get()), truss.Label.Get());
    EXPECT_EQ(As<UniversePatchable>(object), nullptr);
    EXPECT_EQ(As<UniversePatchable>(static_cast<DocumentNode&>(camera)), &camera);
    // Starts from a base further up than Object and still reaches the fixture.
    EXPECT_EQ(As<Fixture>(static_cast<DocumentNode*>(object)), &jet);
    // A null pointer is passed through as null.
    EXPECT_EQ(As<Truss>(static_cast<Object*>(nullptr)), nullptr);
}

}  // namespace
}  // namespace Model::Base
