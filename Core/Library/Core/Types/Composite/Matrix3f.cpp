/*
 * Inverts a matrix through its cofactors, computed in double precision, and replaces it only on
 * success.
 */
#include "Core/Types/Composite/Matrix3f.h"

namespace Core::Types::Composite {

bool Matrix3f::Invert() {
    const auto cofactor = [&](int r, int c) {
        const int r1 = (r + 1) % 3, r2 = (r + 2) % 3, c1 = (c + 1) % 3, c2 = (c + 2) % 3;
        // Taking the indices in a circle gives each cofactor its sign without a factor of -1.
        return double(m[r1][c1]) * m[r2][c2] - double(m[r1][c2]) * m[r2][c1];
    };
    const double determinant =
        m[0][0] * cofactor(0, 0) + m[0][1] * cofactor(0, 1) + m[0][2] * cofactor(0, 2);
    if (determinant == 0 || !std::isfinite(determinant))
        return false;
    Matrix3f inverse;
    // Writing to [c][r] transposes the cofactors, as the inverse requires.
    for (int r = 0; r < 3; ++r) {
        for (int c = 0; c < 3; ++c)
            inverse.m[c][r] = float(cofactor(r, c) / determinant);
    }
    *this = inverse;
    return true;
}

}  // namespace Core::Types::Composite
