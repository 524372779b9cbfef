#include "Core/Types/Expression.h"

#include <charconv>
#include <cmath>
#include <limits>
#include <string>
#include <vector>

namespace Core::Types::Expression {

using Units::Kind;
using Units::metresPerFoot;
using Units::metresPerInch;
using Units::Unit;

namespace {

struct Token {
    char character = 0;  // an operator or parenthesis; 0 for a number
    double number = 0;
    const Unit* unit = nullptr;  // of the number, if it was typed with one
};

// Numbers, each with its unit, and the characters between them. Only "-" may stand where a number
// is expected.
Error Tokenize(const String& text, std::vector<Token>& tokens) {
    std::string characters;
    for (const char32_t c : text.View())
        characters += c == ',' ? '.' : c < 0x100 ? static_cast<char>(c) : '?';
    const char* at = characters.c_str();
    const char* const end = at + characters.size();
    const auto skipBlanks = [&at] {
        while (*at == ' ' || *at == '\t')
            ++at;
    };
    while (at != end) {
        skipBlanks();
        while (*at == '(')
            tokens.push_back({*at++});
        skipBlanks();
        if (*at != '-') {
            const bool plus = *at == '+' && at[1] != '-';
            Token number;
            const auto [after, problem] = std::from_chars(at + plus, end, number.number);
            // A second decimal point: an address, a date, or a number with separated thousands.
            if (problem == std::errc::invalid_argument || *after == '.')
                return Error::NoNumber;
            if (problem == std::errc::result_out_of_range)
                number.number = std::numeric_limits<double>::infinity();
            at = after;
            skipBlanks();
            for (const Unit& unit : Units::GetUnits()) {
                if (std::string_view(at, end).starts_with(unit.text)) {
                    number.unit = &unit;
                    at += unit.text.size();
                    break;
                }
            }
            tokens.push_back(number);
        }
        skipBlanks();
        while (*at == ')')
            tokens.push_back({*at++});
        skipBlanks();
        if (*at && std::string_view("+-*/()%:").find(*at) != std::string_view::npos)
            tokens.push_back({*at++});
        skipBlanks();
    }
    return Error::None;
}

// A number that has not met a unit yet gets the default one as late as possible, so that factors
// and divisors stay plain numbers.
struct Value {
    double number = 0;
    double unit = 0;  // factor to the base unit, 0 for a plain number
};

class Parser {
public:
    Parser(const std::vector<Token>& tokens, Kind kind)
        : tokens(tokens),
          kind(kind),
          defaultUnit(kind == Kind::Length && Units::Imperial ? metresPerFoot
                      : kind == Kind::Percentage              ? 0.01
                                                              : 1) {}

    double Parse() {
        const double value = GetBase(ParseSum());
        if (position < tokens.size())
            Fail(Error::NoNumber);
        return error == Error::None ? value : 0;
    }
    Error GetError() const { return error; }

private:
    bool IsAt(size_t index, char character) const {
        return index < tokens.size() && tokens[index].character == character;
    }
    bool Take(char character) {
        const bool taken = IsAt(position, character);
        position += taken;
        return taken;
    }
    Value GetNumber(size_t index) const {
        const Token& token = tokens[index];
        return {token.number, token.unit ? token.unit->factor : 0};
    }
    // The first error ends everything.
    Value Fail(Error newError) {
        if (error == Error::None)
            error = newError;
        position = tokens.size();
        return {};
    }
    double GetBase(Value value) const {
        return value.number * (value.unit ? value.unit : defaultUnit);
    }

    // Values that follow each other are parts of one measurement and share its sign: -5' 6".
    Value ParseSum() {
        double sign = Take('-') ? -1 : 1;
        Value sum = ParseProduct();
        sum.number *= sign;
        while (position < tokens.size() && !IsAt(position, ')')) {
            const size_t start = position;
            const bool isOperator = IsAt(start, '+') || IsAt(start, '-');
            const bool isGroup = IsAt(start, '(');
            if (isOperator)
                sign = tokens[position++].character == '-' ? -1 : 1;
            else if (!isGroup && !IsAt(start, 0))
                return Fail(Error::NoNumber);
            Value term = ParseProduct();
            if (!isOperator && !(isGroup ? IsAt(start - 1, ')') : IsPartOf(sum, term)))
                return isGroup && IsAlternative(sum, term) ? sum : Fail(Error::NoNumber);
            term.number *= sign;
            if (!sum.unit && !term.unit)
                sum.number += term.number;
            else
                sum = {GetBase(sum) + GetBase(term), 1};
        }
        return sum;
    }

    // Whether a number may follow another without an operator. 5' 6 would be read as eleven feet
    // and 1 000 m as one metre, so both need a unit; only 5 6" is clear where feet are the default.
    bool IsPartOf(Value sum, Value number) const {
        return number.unit &&
               (sum.unit || (defaultUnit == metresPerFoot && number.unit == metresPerInch));
    }

    // The other measurement system's value, which labels show in brackets: 1.524m (5').
    bool IsAlternative(Value value, Value alternative) const {
        const double tolerance = kind == Kind::Length ? 0.0022 : kind == Kind::Mass ? 0.024 : 0;
        const double difference = std::abs(GetBase(value) - GetBase(alternative));
        return position == tokens.size() && value.unit && alternative.unit &&
               difference <= tolerance + std::abs(GetBase(value)) * 1e-6;
    }

    Value ParseProduct() {
        Value product = ParseFactor();
        while (true) {
            if (Take('*')) {
                const Value factor = ParseFactor();
                product.number *= factor.number;
                if (factor.unit)
                    product.unit = (product.unit ? product.unit : 1) * factor.unit;
            } else if (Take('/') || (kind == Kind::Ratio && Take(':'))) {
                const Value divisor = ParseFactor();
                if (divisor.number == 0)
                    return Fail(Error::DivisionByZero);
                product.number /= divisor.number;
                // In half an inch, 1/2", the unit is the whole fraction's.
                if (divisor.unit)
                    product.unit = product.unit ? product.unit / divisor.unit : divisor.unit;
            } else {
                return product;
            }
        }
    }

    Value ParseFactor() {
        double sign = 1;
        while (Take('-'))
            sign = -sign;
        Value value;
        if (Take('(')) {
            value = ParseSum();
            Take(')');  // may be missing at the end
            if (kind == Kind::Percentage && !value.unit && Take('%'))
                value.unit = 0.01;
        } else if (IsAt(position, 0)) {
            value = GetNumber(position++);
            // A mixed number, such as 5 1/2", has one unit.
            if (!value.unit && IsAt(position, 0) && !GetNumber(position).unit &&
                IsAt(position + 1, '/') && IsAt(position + 2, 0)) {
                const Value divisor = GetNumber(position + 2);
                if (divisor.number == 0)
                    return Fail(Error::DivisionByZero);
                value = {value.number + GetNumber(position).number / divisor.number, divisor.unit};
                position += 3;
            }
        } else {
            return Fail(Error::NoNumber);
        }
        value.number *= sign;
        return value;
    }

    const std::vector<Token>& tokens;
    const Kind kind;
    const double defaultUnit;
    size_t position = 0;
    Error error = Error::None;
};

// The parser calls itself for each parenthesis, so a long row of them must not reach it.
Error Check(const std::vector<Token>& tokens, Kind kind) {
    constexpr int maxDepth = 256;
    int depth = 0;
    for (const Token& token : tokens) {
        depth += token.character == '(' ? 1 : token.character == ')' ? -1 : 0;
        if (depth < 0)
            return Error::UnopenedParenthesis;
        if (depth > maxDepth)
            return Error::NoNumber;
        if (token.unit && token.unit->kind != kind)
            return Error::WrongUnit;
    }
    return Error::None;
}

bool IsInRange(float value, Kind kind) {
    switch (kind) {
        case Kind::Number:
        case Kind::SignedLength:
        case Kind::Angle:
        case Kind::ExposureValue:
            return true;
        case Kind::Ratio:
            return value > 0;
        default:
            return value >= 0;
    }
}

}  // namespace

float Evaluate(const String& text, Kind kind, Error& error) {
    if (text.IsNull()) {
        error = Error::NoText;
        return 0;
    }
    const Kind unitKind = kind == Kind::SignedLength ? Kind::Length : kind;
    std::vector<Token> tokens;
    error = Tokenize(text, tokens);
    if (error == Error::None)
        error = Check(tokens, unitKind);
    double value = 0;
    if (error == Error::None && !tokens.empty()) {
        Parser parser(tokens, unitKind);
        value = parser.Parse();
        error = parser.GetError();
    }
    if (error != Error::None)
        return 0;
    const float result = static_cast<float>(value);
    if (!std::isfinite(result)) {
        error = Error::OutOfRange;
        return 0;
    }
    if (!IsInRange(result, kind))
        error = Error::OutOfRange;
    return result;
}

bool Validate(const String& text, Kind kind) {
    Error error;
    Evaluate(text, kind, error);
    return error == Error::None;
}

const String& ShownValue::Show(float newValue) {
    value = newValue;
    text = Units::Format(value, kind);
    return text;
}

float ShownValue::Evaluate(const String& currentText, Error& error) const {
    if (currentText.View() != text.View())
        return Expression::Evaluate(currentText, kind, error);
    error = Error::None;
    return value;
}

}  // namespace Core::Types::Expression
