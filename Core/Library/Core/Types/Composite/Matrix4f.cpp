/*
 * Builds, inverts and takes apart transforms whose vectors are rows, so the first three rows hold
 * the images of the axes and the fourth the translation. Determinant and inverse share the 2 x 2
 * blocks of the upper and lower pair of rows. Angles are read back from single elements, which
 * presumes rows of length 1. Inversion and validation both report whether they could use the
 * matrix, but only ResetIfInvalid replaces a bad one.
 */
#include "Core/Types/Composite/Matrix4f.h"

#include <algorithm>
#include <numbers>
#include <span>

#include "Core/Types/Composite/Quaternion.h"

namespace Core::Types::Composite {
namespace {

constexpr float pi = std::numbers::pi_v<float>;

// The determinants of the 2 x 2 blocks that two rows hold, in the order of their columns: 01, 02,
// 03, 12, 13, 23. In double precision they are exact up to one rounding and cannot overflow, which
// keeps the inverses of projections usable.
struct BlockDeterminants {
    double d01, d02, d03, d12, d13, d23;

    BlockDeterminants(const float (&a)[4], const float (&b)[4])
        : d01(Get(a, b, 0, 1)),
          d02(Get(a, b, 0, 2)),
          d03(Get(a, b, 0, 3)),
          d12(Get(a, b, 1, 2)),
          d13(Get(a, b, 1, 3)),
          d23(Get(a, b, 2, 3)) {}
    static double Get(const float (&a)[4], const float (&b)[4], int i, int j) {
        return double(a[i]) * b[j] - double(b[i]) * a[j];
    }
};

double GetDeterminant(const BlockDeterminants& upper, const BlockDeterminants& lower) {
    // Pairs each block of the upper rows with the block of the lower rows in the two remaining
    // columns; the signs follow from the order of the columns.
    return upper.d01 * lower.d23 - upper.d02 * lower.d13 + upper.d03 * lower.d12 +
           upper.d12 * lower.d03 - upper.d13 * lower.d02 + upper.d23 * lower.d01;
}

// Neither gives -0, which would be shown with its sign.
float ToFullCircle(float angle) {
    if (angle < 0)
        angle += 2 * pi;
    return angle < 2 * pi ? angle + 0 : 0;  // a trace below 0 rounds up to a full turn
}
float ToHalfCircles(float angle) {
    // Keeps angles from -pi up to, but without, pi: a half turn is always given as -pi. Adding 0
    // turns -0 into 0.
    return angle >= pi ? angle - 2 * pi : angle + 0;
}

}  // namespace

float Matrix4f::Determinant() const {
    return float(GetDeterminant({m[0], m[1]}, {m[2], m[3]}));
}

bool Matrix4f::Invert() {
    const BlockDeterminants upper(m[0], m[1]), lower(m[2], m[3]);
    const double determinant = GetDeterminant(upper, lower);
    // Tested before anything is written, so the matrix keeps its content when there is no inverse.
    if (determinant == 0 || !std::isfinite(determinant))
        return false;
    const double factor = 1 / determinant;
    // Each column of the inverse belongs to a row, and needs the blocks of the other pair of rows.
    Matrix4f inverse;
    const auto setColumn = [&](int column, const float(&row)[4], const BlockDeterminants& other,
                               double sign) {
        sign *= factor;
        inverse.m[0][column] =
            float(sign * (row[1] * other.d23 - row[2] * other.d13 + row[3] * other.d12));
        inverse.m[1][column] =
            float(sign * (-row[0] * other.d23 + row[2] * other.d03 - row[3] * other.d02));
        inverse.m[2][column] =
            float(sign * (row[0] * other.d13 - row[1] * other.d03 + row[3] * other.d01));
        inverse.m[3][column] =
            float(sign * (-row[0] * other.d12 + row[1] * other.d02 - row[2] * other.d01));
    };
    // The row passed is the partner of the column's own row: column 0 leaves out row 0, so it
    // needs row 1 and the blocks of rows 2 and 3. The signs alternate from column to column.
    setColumn(0, m[1], lower, 1);
    setColumn(1, m[0], lower, -1);
    setColumn(2, m[3], upper, 1);
    setColumn(3, m[2], upper, -1);
    *this = inverse;
    return true;
}

void Matrix4f::SetRotation(const Vector3f& axis, float angle) {
    // The axis must have length 1, or the result also scales and shears. A quarter turn about z
    // takes (1, 0, 0) to (0, -1, 0).
    const auto [x, y, z] = axis;
    const float c = std::cos(angle), s = std::sin(angle), t = 1 - c;
    *this = {{{t * x * x + c, t * x * y - s * z, t * x * z + s * y, 0},
              {t * x * y + s * z, t * y * y + c, t * y * z - s * x, 0},
              {t * x * z - s * y, t * y * z + s * x, t * z * z + c, 0},
              {0, 0, 0, 1}}};
}

void Matrix4f::SetRotationY(float angle) {
    // A quarter turn takes (0, 0, 1) to (1, 0, 0).
    const float c = std::cos(angle), s = std::sin(angle);
    *this = {{{c, 0, -s, 0}, {0, 1, 0, 0}, {s, 0, c, 0}, {0, 0, 0, 1}}};
}

void Matrix4f::SetEulerRotation(const Vector3f& angles) {
    // The product of the turns about z, y and x, applied to a vector in this order. GetEulerAngles
    // depends on the same order.
    const float cx = std::cos(angles.x), sx = std::sin(angles.x);
    const float cy = std::cos(angles.y), sy = std::sin(angles.y);
    const float cz = std::cos(angles.z), sz = std::sin(angles.z);
    *this = {{{cz * cy, sz * cx + cz * sy * sx, sz * sx - cz * sy * cx, 0},
              {-sz * cy, cz * cx - sz * sy * sx, cz * sx + sz * sy * cx, 0},
              {sy, -cy * sx, cy * cx, 0},
              {0, 0, 0, 1}}};
}

Vector3f Matrix4f::GetEulerAngles() const {
    // This element is the sine of the y angle. Rounding may push it just past 1, for which asin
    // would give a NaN.
    const float y = std::asin(std::clamp(m[2][0], -1.f, 1.f)) + 0;
    // Looking along the x axis, only the sum of the other two angles is known.
    if (std::cos(y) <= 0.005f)
        return {0, y, ToHalfCircles(std::atan2(m[0][1], m[1][1]))};
    // Both elements of each pair carry the same factor cos(y), which is positive here and drops
    // out of atan2.
    return {ToHalfCircles(std::atan2(-m[2][1], m[2][2])), y,
            ToHalfCircles(-std::atan2(m[1][0], m[0][0]))};
}

// All three read where the y axis went. When it went along the axis of the rotation, another one
// has to tell.
float Matrix4f::GetAngleAboutX() const {
    const auto [x, y, z] = GetRow(1);
    return ToFullCircle(std::abs(x) >= 0.9999f ? std::atan2(y, z) : std::atan2(-z, y));
}

float Matrix4f::GetAngleAboutY() const {
    const auto [x, y, z] = GetRow(1);
    // A turn made by SetRotation about y leaves row 1 at (0, 1, 0), so row 0, which is then (cos,
    // 0, sin), gives the angle.
    return ToFullCircle(std::abs(y) >= 0.9999f ? std::atan2(m[0][2], m[0][0]) : std::atan2(-x, z));
}

float Matrix4f::GetAngleAboutZ() const {
    const auto [x, y, z] = GetRow(1);
    // SetRotation about z makes row 1 (sin, cos, 0), from which atan2 returns the angle.
    return ToFullCircle(std::abs(z) >= 0.9999f ? std::atan2(m[2][0], m[2][1]) : std::atan2(x, y));
}

void Matrix4f::Compose(const Vector3f& translation, const Quaternion& rotation,
                       const Vector3f& scale) {
    // The quaternion must have length 1. Scaling whole rows means that a vector is scaled first,
    // then rotated and at last moved.
    const auto [x, y, z, w] = rotation;
    SetRow(0, scale.x * Vector3f{1 - 2 * (y * y + z * z), 2 * (x * y + z * w),  //
                                 2 * (x * z - y * w)});
    SetRow(1, scale.y * Vector3f{2 * (x * y - z * w), 1 - 2 * (x * x + z * z),  //
                                 2 * (y * z + x * w)});
    SetRow(2, scale.z * Vector3f{2 * (x * z + y * w), 2 * (y * z - x * w),  //
                                 1 - 2 * (x * x + y * y)});
    SetTranslation(translation);
    // Sets the last column to 0, 0, 0, 1, whatever the matrix held before.
    for (int row = 0; row < 4; ++row)
        m[row][3] = row == 3;
}

void Matrix4f::SetLookAt(const Vector3f& eye, const Vector3f& target, const Vector3f& up) {
    // The view looks along -z. From an eye at (0, 0, 5) the target (0, 0, 0) lands at (0, 0, -5).
    // The eye must differ from the target, and up must not be parallel to the line of sight, where
    // the cross product vanishes.
    const Vector3f forward = (target - eye).Normalized();
    const Vector3f side = forward.Cross(up.Normalized());
    const Vector3f above = side.Cross(forward);
    *this = FromTranslation(-eye) * Matrix4f{{{side.x, above.x, -forward.x, 0},
                                              {side.y, above.y, -forward.y, 0},
                                              {side.z, above.z, -forward.z, 0},
                                              {0, 0, 0, 1}}};
}

Matrix4f Matrix4f::WithoutScale() const {
    Matrix4f result = *this;
    // Row 3 is left out, so the translation stays. A mirroring also stays, since normalizing does
    // not turn a row around.
    for (int row = 0; row < 3; ++row)
        result.SetRow(row, GetRow(row).Normalized());
    return result;
}

bool Matrix4f::HasScale() const {
    float sum = 0;
    for (int row = 0; row < 3; ++row) {
        const float difference = GetRow(row).GetLength() - 1;
        sum += difference * difference;
    }
    // The squares of three rows add up: a uniform scale of 1.001 gives 3e-6 and counts, one of
    // 1.0005 gives 0.75e-6 and does not.
    return sum > 1e-6f;
}

bool Matrix4f::IsFinite() const {
    return std::ranges::all_of(std::span(&m[0][0], 16),
                               [](float element) { return std::isfinite(element); });
}

bool Matrix4f::ResetIfInvalid() {
    // isnormal turns away rows of length 0 and those too short for full precision. The limit on
    // the squared translation means a distance of 100000. A determinant of 0 passes, so Invert may
    // still return false afterwards.
    const bool valid =
        IsFinite() && std::isfinite(Determinant()) && std::isnormal(GetRow(0).GetLength()) &&
        std::isnormal(GetRow(1).GetLength()) && std::isnormal(GetRow(2).GetLength()) &&
        GetTranslation().Dot(GetTranslation()) <= 1e10f;
    if (!valid)
        *this = {};
    // True means that the matrix was replaced by the default one.
    return !valid;
}

}  // namespace Core::Types::Composite
