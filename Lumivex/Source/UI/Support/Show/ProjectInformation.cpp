/*
 * Lays out the title block upwards from the bottom margin and adds it to a primitive buffer. The
 * logo comes first, as its width decides where the text begins; the text is then drawn and
 * measured, and the wider line gives the rule its length. Sizes are constants at scale 1,
 * multiplied by the scale where they are used.
 */
#include "UI/Support/Show/ProjectInformation.h"

#include <algorithm>
#include <cmath>

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Project.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Scene/RenderView.h"
#include "UI/Support/Primitives/PrimitiveFont.h"

namespace UI::Support::ProjectInformation {

using Core::Types::String;

namespace {

// In pixels at the scale 1
constexpr float leftMargin = 15, bottomMargin = 5, rightMargin = 100;
constexpr float logoBox = 96, gapAfterLogo = 25;
constexpr float titleHeight = 32, lineGap = 6, subtitleHeight = 16, ruleThickness = 2;
constexpr float textHeight = titleHeight + lineGap + subtitleHeight;
constexpr float ruleOverhang = 1.35f;  // of the longer line

// Gives the width that it takes.
float DrawLogo(const Core::Imaging::Image& logo, PrimitiveBuffer& buffer,
               PrimitiveBuffer::DrawState state, float bottom, float scale) {
    const auto box = int32_t(logoBox * scale);
    const auto [width, height] =
        Gx::FitSizeKeepingAspect({int32_t(logo.width), int32_t(logo.height)}, {box, box});
    // A logo lower than the text is centred on it: at scale 1 the text is 54 high, so a logo of 48
    // is raised by 3. A higher one stands on the bottom line.
    const float top = bottom - height - std::max((textHeight * scale - height) / 2, 0.0f);
    state.texture = &logo;
    if (!logo.hasAlpha)
        state.blendMode = PrimitiveBuffer::BlendMode::Opaque;
    buffer.AddRectangle(state, std::round(leftMargin * scale), std::round(top), width, height);
    return width + gapAfterLogo * scale;
}

// The space appears only between two texts that are both there, so a lone date or location is not
// shifted.
String GetSubtitle(const Model::Base::Project& project) {
    const String &date = project.ProjectDate, &location = project.ProjectLocation;
    return String::FormatWithString(U"{0}{1}{2}", date)
        .AddAsciiArgument(date.IsEmpty() || location.IsEmpty() ? "" : " ")
        .AddArgument(location)
        .ToString();
}

}  // namespace

void Draw(const Model::Base::Project& project, PrimitiveFont& font, PrimitiveBuffer& buffer,
          const Gx::RenderView& view, float scale, bool force) {
    if (!(view.projectInformationShown || force) || !view.IsLit())
        return;
    PrimitiveBuffer::DrawState state;
    state.transform = view.GetPixelProjection();
    state.blendMode = PrimitiveBuffer::BlendMode::Alpha;
    state.depthWrite = false;
    const float bottom = view.logicalRectangle.height - bottomMargin * scale;
    float left = leftMargin * scale;
    if (const auto& logo = project.DrawingLogo.Get(); logo && logo->GetImage())
        left += DrawLogo(*logo->GetImage(), buffer, state, bottom, scale);

    // At scale 1 a picture 1920 wide without a logo leaves 1920 - 15 - 100 = 1805. In a very
    // narrow one the logo may stand alone.
    const float room = view.logicalRectangle.width - left - rightMargin * scale;
    if (room <= 0)
        return;
    const auto write = [&](const String& text, float above, float height) {
        return font.DrawText(buffer, state, text, {left, bottom - above * scale},
                             height * scale / Gx::RenderResources::labelFontSize, room);
    };
    const float width = std::max(write(project.ProjectName, textHeight, titleHeight),
                                 write(GetSubtitle(project), subtitleHeight, subtitleHeight));
    // At scale 1 the name ends 22 above the bottom line and the subtitle begins at 16; the rule
    // fills 20 to 18, midway. A width of 400 gives a rule of 540, unless the room is less. Without
    // any text there is no rule.
    if (width > 0)
        buffer.AddRectangle(state, left,
                            bottom - (subtitleHeight + (lineGap + ruleThickness) / 2) * scale,
                            std::min(width * ruleOverhang, room), ruleThickness * scale);
}

}  // namespace UI::Support::ProjectInformation
