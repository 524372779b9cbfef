/*
 * Renders an LED panel in the dark, built as a wizard object, and checks that the picture follows
 * changes to its size and intensity. The brightness is read from the middle pixel after each edit.
 */
#include "Lumivex/UI/Gx/SceneTest.h"
#include "Model/Wizards/Panel.h"

namespace UI::Gx {
namespace {

using Model::Base::Material;
using Model::Base::MaterialColor;
using Model::Wizards::Panel;
using WizardDrawingTest = SceneTest;

TEST_F(WizardDrawingTest, PanelGlowsWithItsLuminanceAndFollowsEdits) {
    camera.ambientLevel = 0;
    Panel& panel = Add(std::make_unique<Panel>(project.get()));
    panel.Face->MaterialSlot.Material.Set(std::make_unique<Material>(project.get()), false)
        ->BaseColor.SetWithoutUndo(MaterialColor::FromRgb({255, 255, 255}));
    panel.Width.Set(8, true);
    panel.Height.Set(8, true);
    LookAt({0, 0, 20}, {});
    constexpr float roundedOutwards = 1.085f;  // the mask of its pixels
    EXPECT_NEAR(RenderLight(32, 32).GetCentre()[1], 5000 * roundedOutwards, 250);
    panel.Intensity.Set(0.5f, true);
    // Half the intensity gives half the luminance; the tolerance stays at 5 percent.
    EXPECT_NEAR(RenderLight(32, 32).GetCentre()[1], 2500 * roundedOutwards, 125);
}

}  // namespace
}  // namespace UI::Gx
