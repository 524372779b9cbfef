#pragma once

#include "Core/Types/Units.h"
#include "UI/Support/Properties/WatchedNumber.h"
#include "UI/Support/Widgets/GxUiLabel.h"

namespace UI::Support {

// Shows a number of the document in the user's units.
class GxUiDocumentPropertyExpressionLabel final : public GxUiLabel {
public:
    GxUiDocumentPropertyExpressionLabel(GxUiWindow& parent,
                                        const Model::Base::DocumentProperty<float>& property,
                                        Core::Types::Units::Kind unit)
        : GxUiLabel(parent), unit(unit), number(space, property) {
        alignment = TextAlignment::Right;
    }

    void HandleDraw(const GxUiDrawContext& context, const DrawState& state) override {
        if (const std::optional<float> news = number.TakeNews())
            text = Core::Types::Units::Format(*news, unit);
        GxUiLabel::HandleDraw(context, state);
    }

private:
    const Core::Types::Units::Kind unit;
    WatchedNumber number;
};

}  // namespace UI::Support
