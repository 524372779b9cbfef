/*
 * Converts a material's colour from its stored kind to linear ACEScg or to sRGB bytes, and visits
 * it in the layout of the record's version. Values stay in the kind in which they were given, as
 * whole thousandths. Both conversions scale them back through GetComponents and yield black for an
 * unknown kind.
 */
#include "Model/Base/Bodies/MaterialColor.h"

#include <algorithm>
#include <bit>

#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Core::Types::AcesColor;
using Core::Types::Color;
using Core::Types::Composite::Vector3f;

namespace {

constexpr uint32_t firstVersionWithColorKinds = 2019000004;
constexpr uint32_t firstVersionWithColorNames = 2019000011;

bool IsLab(MaterialColor::Kinds kind) {
    return kind == MaterialColor::Kinds::Lab || kind == MaterialColor::Kinds::OtherLab;
}

Vector3f GetComponents(const MaterialColor& color) {
    const auto& [a, b, c] = color.Values;
    return Vector3f{float(a), float(b), float(c)} / 1000.0f;
}

// Adding 0.5 before the cast cuts off the fraction rounds to the nearest: 199.6 becomes 200. The
// clamp comes first because casting a float beyond the byte's range is undefined.
uint8_t RoundToByte(float value) {
    return uint8_t(std::clamp(value + 0.5f, 0.0f, 255.0f));
}

}  // namespace

MaterialColor MaterialColor::FromRgb(Color color) {
    return {Kinds::Srgb, {}, {color.red * 1000, color.green * 1000, color.blue * 1000}};
}

Vector3f MaterialColor::ToColor3f() const {
    if (Kind == Kinds::Srgb)
        return AcesColor::XyzToAp1(Color::SrgbToXyz(GetComponents(*this) / 255.0f));
    if (IsLab(Kind))
        return AcesColor::XyzToAp1(Color::LabToXyz(GetComponents(*this)));
    return {};
}

Color MaterialColor::ToRgba8() const {
    Vector3f rgb;
    if (Kind == Kinds::Srgb)
        rgb = GetComponents(*this);
    else if (IsLab(Kind))
        rgb = Color::XyzToSrgb(Color::LabToXyz(GetComponents(*this))) * 255.0f;
    return {RoundToByte(rgb.x), RoundToByte(rgb.y), RoundToByte(rgb.z)};
}

void MaterialColor::VisitFields(RecordVisitor& fields) {
    if (fields.GetVersion() < firstVersionWithColorKinds) {
        // Red comes first, unlike in the colours of other records.
        auto bytes = std::bit_cast<uint32_t>(ToRgba8());
        fields.Visit(bytes);
        // Writing leaves the colour alone, so a Lab colour does not shrink to the bytes written
        // for it.
        if (fields.SetsValues())
            *this = FromRgb(std::bit_cast<Color>(bytes));
        return;
    }
    if (fields.GetVersion() >= firstVersionWithColorNames) {
        fields.Visit(Kind);
        fields.Visit(Name);
    } else {
        // These versions get Lab for OtherLab. The local variable takes the substitute, so writing
        // does not change the colour itself.
        Kinds oldKind = IsLab(Kind) ? Kinds::Lab : Kind;
        fields.Visit(fields.SetsValues() ? Kind : oldKind);
    }
    fields.Visit(Values);
}

}  // namespace Model::Base
