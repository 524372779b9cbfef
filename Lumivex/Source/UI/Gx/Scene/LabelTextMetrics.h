#pragma once

#include "Model/Base/Drafting/TextMetrics.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Support/Primitives/PrimitiveFont.h"

namespace UI::Gx {

// Lets the model measure labels in the font that they are drawn in. Main thread only.
class LabelTextMetrics final : public Model::Base::TextMetrics {
public:
    explicit LabelTextMetrics(const RenderResources& resources) : font(resources.GetLabelFont()) {}

    float GetTextWidth(const Core::Types::String& text) const override {
        return font.MeasureText(text, 1.0f / RenderResources::labelFontSize);
    }

private:
    Support::PrimitiveFont& font;
};

}  // namespace UI::Gx
