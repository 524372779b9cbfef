/*
 * Turns the measurements of a truss into its mesh and into the key for that mesh. Build limits a
 * copy of the shape and hands it to one of three builders, chosen by the type. They come back to
 * the other methods here for the radius and angle to build, so the file conversions and the mesh
 * share one idea of an arc.
 */
#include "Model/Base/Scenery/TrussShape.h"

#include <algorithm>
#include <bit>

#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Scenery/TrussBuilder.h"

namespace Model::Base {

// Has to cover each field that the mesh depends on. Shapes that differ only in a field left out
// would get equal keys.
BodyModelKey TrussShape::GetKey() const {
    BodyModelKey key(Core::Types::Hash::contentSeed);
    key.Add(Type, Endings, Sides.Pattern, Top.Pattern, Bottom.Pattern,
            std::bit_cast<uint32_t>(Color), TubeDiameter, BraceDiameter, SectionWidth,
            SectionHeight, SectionLength, CircleAngle, CircleDiameter);
    for (const float length : LegLengths)
        key.Add(length);
    key.Add(Sides.Count, Top.Count, Bottom.Count);
    return key;
}

float TrussShape::GetArcAllowance() const {
    if (Type == TrussType::Tube)
        return TubeDiameter;
    return IsSection() && Type != TrussType::DoubleTop ? SectionWidth : 0;
}

bool TrussShape::IsSection() const {
    using enum TrussType;
    return Type == Tube || Type == Ladder || Type == Triangle || Type == DoubleTop ||
           Type == Square || Type == TriangleApexInwards || Type == TriangleApexOutwards;
}

bool TrussShape::IsArc() const {
    // A diameter no greater than the allowance would leave no radius, so such a shape is built
    // straight.
    return IsSection() && Type != TrussType::DoubleTop && CircleAngle > 0 &&
           CircleDiameter > GetArcAllowance();
}

float TrussShape::GetBuiltAngle() const {
    // An angle outside 1 to 180 falls back to a right angle, so 200 becomes 90, while an arc of
    // 400 is cut to 360.
    if (IsAngledCorner())
        return CircleAngle >= 1 && CircleAngle <= 180 ? CircleAngle : 90;
    return std::min(CircleAngle, 360.0f);
}

void TrussShape::Build(BodyModelBuilder& builder) const {
    // The squares of lengths from a damaged file must stay finite.
    constexpr float maxLength = 1e9f;
    // A copy, so that the shape and its key keep the values of the file.
    TrussShape limited = *this;
    for (float* length : {&limited.TubeDiameter, &limited.BraceDiameter, &limited.SectionWidth,
                          &limited.SectionHeight, &limited.SectionLength, &limited.CircleDiameter})
        *length = std::clamp(*length, -maxLength, maxLength);
    for (float& length : limited.LegLengths)
        length = std::clamp(length, -maxLength, maxLength);

    TrussBuilder truss(limited, builder);
    if (IsSection())
        BuildTrussSection(truss);
    else if (IsAngledCorner())
        BuildAngledTrussCorner(truss);
    else
        BuildTrussJunction(truss);
}

}  // namespace Model::Base
