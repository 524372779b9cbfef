#pragma once

#include "Core/Types/String.h"
#include "Core/Types/Units.h"

// What users type for a measured value: numbers with units and sums of them, such as 1m 20cm,
// 5' 6 1/2", 2*(3+4) or 1:50.
namespace Core::Types::Expression {

enum class Error {
    None = 0,
    NoText = 1,  // the text is null; an empty one is 0
    DivisionByZero = 2,
    OutOfRange = 3,  // negative where the kind allows none, or too large for a float
    NoNumber = 4,    // something else stands where a number was expected
    WrongUnit = 5,
    UnopenedParenthesis = 6,
};

// In the base unit of the kind. Numbers without a unit are in the user's measurement system. 0
// after an error, but a value that is only out of range is still returned.
float Evaluate(const String& text, Units::Kind kind, Error& error);
bool Validate(const String& text, Units::Kind kind);

// The value of an edit box. Its text is rounded, so the value is the one that was shown for as long
// as nobody has changed the text.
class ShownValue {
public:
    explicit ShownValue(Units::Kind kind) : kind(kind) {}

    const String& Show(float newValue);  // returns the text for the box
    float Evaluate(const String& currentText, Error& error) const;

private:
    Units::Kind kind;
    float value = 0;
    String text;
};

}  // namespace Core::Types::Expression
