/*
 * Checks how an annotation takes its place from the object that owns it, and how that place is
 * read from tagged files. The first test moves, turns and resets a group and its label in
 * sequence, so each expected extent builds on the steps before it. The second reads a small block
 * tree made in memory and looks at which transformations it replaced.
 */
#include "Model/Base/Drafting/Annotation.h"

#include <gtest/gtest.h>

#include "Core/IO/BlockTree.h"
#include "Lumivex/Model/Base/Objects/TestObject.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Support/BlockTreeBytes.h"
#include "Support/Near.h"

namespace Model::Base {
namespace {

using Core::Types::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

// A text that is a line from (0, 0) to (1, 0).
struct Label : Annotation {
    // The owner passed here is the object whose layer and placement the label takes on.
    explicit Label(Object& owner) : Annotation(NodeType::StaticAnnotation, owner, {}) {}
    std::vector<LabelShape> GetShapes(const ExtentQuery&) const override {
        return {{LabelShape::Forms::Bare, {0, 0}, {1, 0}}};
    }
};

TEST(AnnotationTest, KeepsItsPlaceBesideItsObject) {
    TestProject project;
    Group* group = project.Objects.AddWithoutUndo(std::make_unique<Group>(&project));
    auto* label =
        static_cast<Label*>(group->Annotation.Set(std::make_unique<Label>(*group), false));
    Layer* layer = project.Layers.AddWithoutUndo(std::make_unique<Layer>(&project));
    group->Layer.Set(layer, true);
    // Only the group was given the layer; the label has to follow.
    EXPECT_EQ(label->Layer.Get(), layer);

    const ExtentQuery top{.View = ViewClass::Top, .Space = ModelSpace::Plot};
    group->Transform(TransformationTarget::Scene, At(5, 0, 5), TransformationMode::World, true);
    ExpectNear(label->GetExtent(top).minimum, {5, 0, 5}, 1e-5f);
    ExpectNear(label->GetExtent(top).maximum, {6, 0, 5}, 1e-5f);

    // Aside by hand, then the object turns to the right by a quarter, and its label with it.
    label->Transform(TransformationTarget::PlotTop, At(0, 0, 2), TransformationMode::World, true);
    label->Transform(TransformationTarget::Scene, At(9), TransformationMode::World, true);
    ExpectNear(label->GetExtent(top).minimum, {5, 0, 7}, 1e-5f);
    Matrix4f turn;
    // A quarter turn about y takes the direction of x to that of z. The label's line, 1 long in x
    // before, is then 1 long in z.
    turn.SetEulerRotation({0, -1.5707964f, 0});
    group->Transform(TransformationTarget::Scene, turn, TransformationMode::Local, true);
    ExpectNear(label->GetSceneTransformation().GetRow(0), {0, 0, 1}, 1e-5f);
    const BoundingBox turned = label->GetExtent(top);
    ExpectNear(turned.maximum - turned.minimum, {0, 0, 1}, 1e-5f);
    // One undo takes back the turn alone and keeps both shifts of the label.
    project.GetUndo().Undo();
    ExpectNear(label->GetExtent(top).minimum, {5, 0, 7}, 1e-5f);

    group->PlotTopTransformation.Set(At(0, 0, 4), true);
    // Resetting does not mean the identity: the label takes over the group's own plot
    // transformation.
    label->ResetPlotTransformation(TransformationTarget::PlotTop, true);
    EXPECT_EQ(label->PlotTopTransformation.Get(), At(0, 0, 4));

    // The same view without the plot space gives no extent, even though the label is still
    // visible.
    EXPECT_FALSE(label->GetExtent({.View = ViewClass::Top}).valid);
    label->Visible.Set(false, true);
    EXPECT_FALSE(label->GetExtent(top).valid);
}

TEST(AnnotationTest, TaggedFilesNameItsPlacesWithAPrefix) {
    Thing thing(nullptr);
    // Both start as the owner's value, so the expectations can tell a place that was read from one
    // that was not.
    thing.PlotTopTransformation.Edit() = thing.PlotFrontTransformation.Edit() = At(1);
    Label label(thing);
    const Matrix4f stored = At(7);
    const std::string bytes =
        MakeBlockTree("Symbol", "",
                      {MakeBlockTree("UnitAnnotationPlotFrontTransformation",
                                     {reinterpret_cast<const char*>(&stored), sizeof stored})});
    ProjectDeserializationContext context;
    label.DeserializeBlockTree(context,
                               *Core::IO::BlockTree::ReadFromMemory(bytes.data(), bytes.size()),
                               U"UnitAnnotation");
    EXPECT_EQ(label.PlotTopTransformation.Get(), At(1));
    EXPECT_EQ(label.PlotFrontTransformation.Get(), stored);
}

}  // namespace
}  // namespace Model::Base
