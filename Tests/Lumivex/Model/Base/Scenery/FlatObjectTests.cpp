/*
 * Checks the size that flat scenery objects report, the meshes that planes share, and what copies
 * and undo make of both. A plane has a mesh that follows its width, while the image gets its size
 * from Width and Height times the unit of its drawing.
 */
#include "Lumivex/Model/Base/Drafting/Drafting.h"
#include "Model/Base/Bodies/BodyModel.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/RasterImage.h"
#include "Model/Base/Scenery/ReflectionPlane.h"

namespace Model::Base {
namespace {

TEST(HorizontalPlaneTest, PlanesOfOneClassAndSizeShareAMesh) {
    Project project;
    auto* focus = project.Objects.Add(std::make_unique<FocusPlane>(&project));
    EXPECT_EQ(focus->Body->Model.Get()->Hash, 0x5CA9E212);
    EXPECT_EQ(ReflectionPlane(&project).Body->Model.Get()->Hash, 0x97050291);
    // The width goes from 12 to 2, and the clone made afterwards has the same model as the
    // original.
    focus->Width.Set(2, true);
    const auto copy = focus->Clone(&project);
    EXPECT_EQ(static_cast<FocusPlane&>(*copy).Body->Model.Get()->Model,
              focus->Body->Model.Get()->Model);
    ExpectBox(copy->GetExtent({}), {-1, 0, -4}, {1, 0, 4});
    project.GetUndo().Undo();
    ExpectBox(focus->GetExtent({}), {-6, 0, -4}, {6, 0, 4});
}

TEST(RasterImageTest, IsAsLargeAsItsDrawingSays) {
    Project project;
    auto* plan = project.Objects.Add(std::make_unique<RasterImage>(&project));
    NewsCounter news(*plan, Object::drawingChanged);
    plan->Width.Set(2000, true);
    plan->Height.Set(1000, true);
    EXPECT_TRUE(news.Take());
    plan->DrawingName.Set(U"Site", true);
    plan->DrawingUnit.Set(0.001f, true);
    EXPECT_TRUE(news.Take());
    // 2000 and 1000 times the unit 0.001 give 2 by 1, reaching from -1 to 0 in z.
    ExpectBox(plan->GetExtent({}), {0, 0, -1}, {2, 0, 0});
    ExpectBox(plan->Clone(nullptr)->GetExtent({}), {0, 0, -1}, {2, 0, 0});
    ExpectBox(ReadObject(Records::Write(*plan), nullptr)->GetExtent({}), {0, 0, -1}, {2, 0, 0});
    ExpectLosslessCopy(*plan);
    EXPECT_EQ(Records::Write(*plan, 2024000000), "");
    // Takes back the unit, so that 2000 and 1000 count as they stand.
    project.GetUndo().Undo();
    ExpectBox(plan->GetExtent({}), {0, 0, -1000}, {2000, 0, 0});
}

}  // namespace
}  // namespace Model::Base
