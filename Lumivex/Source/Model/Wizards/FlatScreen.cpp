/*
 * Builds the monitor as a thin box for the display and five boxes for the housing: four as a frame
 * round it and one behind. MeasureDisplay turns diagonal and aspect ratio into width and height
 * for the body, the key and the material mapping, so these agree.
 */
#include "Model/Wizards/FlatScreen.h"

#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Wizards/FaceBuilder.h"
#include "Model/Wizards/WizardRecord.h"

namespace Model::Wizards {

namespace {

constexpr uint32_t formerHousingColor = 0xFF646464;
constexpr float displayThickness = 0.005f;

Vector2f MeasureDisplay(const FlatScreen& screen) {
    switch (screen.AspectRatio) {
        case FlatScreen::AspectRatios::Ratio16To10:
            return Vector2f{0.848f, 0.53f} * screen.DisplaySize;
        case FlatScreen::AspectRatios::Ratio16To9:
            return Vector2f{0.872f, 0.49f} * screen.DisplaySize;
        default:
            // The factors are the sides of a rectangle whose diagonal is 1: 0.8 and 0.6 make a
            // diagonal of 0.4826 about 0.386 wide and 0.290 high. Unknown ratios end here too.
            return Vector2f{0.8f, 0.6f} * screen.DisplaySize;
    }
}

}  // namespace

void FlatScreen::Accept(Base::ProjectVisitor& visitor) {
    if (!visitor.VisitFlatScreen(*this))
        Wizard::Accept(visitor);
}

void FlatScreen::VisitRecord(WizardRecord& record) {
    record.Visit(Thickness, U"Thickness");
    record.Visit(AspectRatio, U"AspectRatio");
    record.Visit(DisplaySize, U"DisplaySize");
    record.Visit(BorderWidth, U"BorderWidth");
    record.VisitUnusedWord(formerHousingColor);
    // In records without it, Weight is not visited and keeps its value.
    if (record.Has(Base::firstVersionWithWizardWeights))
        record.Visit(Weight);
    record.VisitMaterial(Display, U"DisplayImage");
}

void FlatScreen::AddToKey(Base::BodyModelKey& key) const {
    const Vector2f size = MeasureDisplay(*this);
    // The measured size replaces ratio and diagonal. Weight is left out, as it does not alter the
    // shape.
    key.Add(size.x, size.y, Thickness, BorderWidth);
}

void FlatScreen::BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const {
    const auto [width, height] = MeasureDisplay(*this);
    if (&part == Display.Get()) {
        builder.AddBox({width, height, displayThickness});
    } else {
        const float border = BorderWidth, depth = Thickness / 2;
        for (const float side : {-1.0f, 1.0f})
            builder.AddBoxAt({side * (width + border) / 2, 0, 0}, {border, height, depth});
        for (const float side : {-1.0f, 1.0f})
            builder.AddBoxAt({0, side * (height + border) / 2, 0},
                             {width + 2 * border, border, depth});
        // Touches the back of the frame: with the default thickness the frame fills z from -0.01
        // to 0.01 and this box from -0.03 to -0.01, 0.04 in all.
        builder.AddBoxAt({0, 0, -depth}, {width + border, height + border, depth});
    }
    builder.DetectEdges();
}

Wizard::Matrix4f FlatScreen::GetDefaultMaterialMappingTransformation() const {
    const Vector2f size = MeasureDisplay(*this);
    // Moves the origin of the mapping from the middle of the display to its lower left corner.
    return Matrix4f::FromTranslation({-size.x / 2, -size.y / 2, 0});
}

}  // namespace Model::Wizards
