/*
 * Keeps a measured value within its bounds, shows it as text in its unit and lets the user edit it
 * as an expression. For an edit, BeginEdit makes a ShownValue that supplies the starting text,
 * judges what is typed and turns it back into a number. That number goes through SetValue, which
 * clamps it and then tells the handlers.
 */
#include "Core/Types/ExpressionProperty.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "Core/Types/Expression.h"

namespace Core::Types {

void ExpressionProperty::SetValue(float newValue, bool silent) {
    // NaN needs a case of its own, because its comparisons in clamp are all false and it would
    // pass through.
    if (minimum != maximum)
        newValue = std::isnan(newValue) ? minimum : std::clamp(newValue, minimum, maximum);
    value = newValue;
    TellHandlers(silent);
}

String ExpressionProperty::GetText() const {
    return Units::Format(value, Kind, true);
}

// What is no number comes first.
int ExpressionProperty::Compare(const Property& other) const {
    const float theirs = static_cast<const ExpressionProperty&>(other).value;
    // When only this value is NaN the result is 0 - 1 = -1, and two NaNs give 0. The plain
    // comparison below would call NaN equal to every number, which no sort can rely on.
    if (std::isnan(value) || std::isnan(theirs))
        return std::isnan(theirs) - std::isnan(value);
    return value < theirs ? -1 : value > theirs;
}

bool ExpressionProperty::BeginEdit(InlineEditingHost& host, const Windows::Rect& cell) {
    // Shared by both callbacks, which the editor may still call after this function has returned.
    auto shown = std::make_shared<Expression::ShownValue>(Kind);
    return host.EditText(*this, cell,
                         {.text = shown->Show(value),
                          .commit =
                              [this, shown](const String& text) {
                                  Expression::Error error;
                                  SetValue(shown->Evaluate(text, error));
                              },
                          .allowedCharacters = Units::GetAllowedCharacters(Kind),
                          .isValid =
                              [shown](const String& text) {
                                  auto error = Expression::Error::None;
                                  shown->Evaluate(text, error);
                                  return error == Expression::Error::None;
                              }});
}

}  // namespace Core::Types
