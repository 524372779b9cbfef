/*
 * Draws a property cell and counts its glyphs, to tell whether it shows the property's text or a
 * longer notice that the grouped values differ.
 */
#include "UI/Support/Properties/UIPropertyWindow.h"

#include "Application/Settings/Translator.h"
#include "Lumivex/UI/Support/Widgets/WidgetTest.h"
#include "Model/Base/Project/Project.h"
#include "UI/Support/Properties/StringUIProperty.h"

namespace UI::Support {
namespace {

class UIPropertyWindowTest : public WidgetTest, protected UIPropertyWindow::CellStyle {
protected:
    bool IsHighlighted() const override { return false; }
    Metrics GetMetrics() const override { return {{255, 255, 255}, {255, 0, 0}, 16, 2}; }

    size_t CountGlyphs() {
        PrimitiveBuffer buffer;
        space->Draw(buffer, 400, 400);
        // A glyph is two triangles, thus six vertices; the count holds as long as the cell draws
        // nothing else with triangles.
        return buffer.GetTriangles().vertices.size() / 6;
    }
};

TEST_F(UIPropertyWindowTest, ShowsTheTextOrThatTheGroupDiffers) {
    const auto translator = Application::Translator::Create();
    Model::Base::Project project;
    project.Director.Set(U"Ann", false);
    StringUIProperty shown(U"", project.Director, nullptr), other(U"", project.ClientName, nullptr);
    // The style is a protected base, so the conversion has to happen here, inside the class, and
    // not within Place.
    CellStyle& style = *this;
    const auto cell = Place<UIPropertyWindow>({}, {200, 20}, shown, style);
    EXPECT_EQ(CountGlyphs(), 3u);
    UIPropertyGroup group({&shown, &other});
    EXPECT_GT(CountGlyphs(), 10u);
    // Gives the other property the value Ann too, after which the three letters return.
    group.PropagateValue(false);
    EXPECT_EQ(CountGlyphs(), 3u);
}

}  // namespace
}  // namespace UI::Support
