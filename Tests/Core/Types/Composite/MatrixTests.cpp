/*
 * Checks the float matrices, vectors and quaternions against numpy's results and against products
 * of simpler transforms. Points are row vectors: in a * b the left matrix acts first, and
 * translation stands in row 3. SetRotation, behind the helper Rotation, turns the opposite way
 * from Vector3f::RotateAround, from quaternions and from the Euler angles, hence the minus signs
 * in the expected products.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <limits>
#include <numbers>
#include <span>

#include "Core/Types/Composite/Matrix3f.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Quaternion.h"

using namespace Core::Types::Composite;

namespace {

constexpr float pi = std::numbers::pi_v<float>;
constexpr float nan = std::numeric_limits<float>::quiet_NaN();
constexpr float infinity = std::numeric_limits<float>::infinity();

// Component by component, with a tolerance in proportion to the largest.
template <typename T>
void ExpectNear(const T& expected, const T& actual, float tolerance = 1e-6f) {
    // Reads the object as a plain array of floats, so T must consist of floats alone, without
    // padding or other members.
    const std::span a(reinterpret_cast<const float*>(&expected), sizeof(T) / sizeof(float));
    const std::span b(reinterpret_cast<const float*>(&actual), sizeof(T) / sizeof(float));
    // Starting at 1 keeps the tolerance from shrinking below the one given. An inverse whose
    // largest component is 916 is allowed an error of 0.0009 in each component.
    float largest = 1;
    for (const float component : a)
        largest = std::max(largest, std::abs(component));
    EXPECT_THAT(b, testing::Pointwise(testing::FloatNear(tolerance * largest), a));
}

Matrix4f Rotation(const Vector3f& axis, float angle) {
    Matrix4f result;
    result.SetRotation(axis, angle);
    return result;
}

// From numpy: linalg.det(m) and linalg.inv(m), in double precision.
TEST(Matrix4f, InvertsLikeNumpy) {
    const struct {
        Matrix4f matrix;
        float determinant;
        Matrix4f inverse;
    } cases[] = {
        {{{{-0.625, 0.25, 6.375, 11.25},
           {-11.625, -8.875, 8, 11.125},
           {-6.25, -4.625, 9.125, -1.875},
           {-5.625, 8.125, -6, -2.25}}},
         -15230.0298,
         {{{0.0288352758, -0.0455218301, -0.0215980834, -0.062905378},
           {0.0872975917, -0.0654475134, 0.0456195503, 0.0748700727},
           {0.0736201008, -0.0578376506, 0.105212445, -0.00555158345},
           {0.046832845, 0.0317000673, -0.0618340468, -0.00201262533}}}},
        // A camera that sees from 0.1 to 10,000 m.
        {{{{1.20000005, 0.720000029, -0.480004787, -0.479999989},
           {0, 1.60000002, 0.600005984, 0.600000024},
           {-0.899999976, 0.959999979, -0.640006423, -0.639999986},
           {45, -40, 99.901001, 100}}},
         -0.300001939,
         {{{0.53333828, -7.00310332e-06, -0.39998544, 1.589447e-07},
           {0.179992373, 0.40001074, 0.239977628, -2.44378963e-07},
           {-311.997979, 439.997163, -915.994127, -9.99993563},
           {311.521098, -439.401562, 915.363286, 10.0000356}}}},
    };
    for (const auto& [matrix, determinant, inverse] : cases) {
        EXPECT_FLOAT_EQ(determinant, matrix.Determinant());
        // Invert works in place, and the cases are const.
        Matrix4f inverted = matrix;
        EXPECT_TRUE(inverted.Invert());
        ExpectNear(inverse, inverted);
    }
    Matrix3f small{{{-2.875, -2.375, 10}, {-7.375, 0, -5.875}, {-12, 6.25, -10.875}}};
    EXPECT_TRUE(small.Invert());
    ExpectNear(Matrix3f{{{-0.0675648964, -0.0674786434, -0.0256746606},
                         {0.0178543833, -0.278338622, 0.166784666},
                         {0.0848155083, -0.0855055328, 0.0322298932}}},
               small);
}

TEST(Matrix4f, SingularAndNonFiniteMatricesStayAsTheyAre) {
    // A default matrix is the identity, so a 0 on its diagonal makes the determinant 0, and an
    // infinity leaves it without a finite one. Invert must report both and not leave a
    // half-written result.
    for (const float element : {0.f, infinity}) {
        Matrix4f matrix;
        matrix.m[1][1] = element;
        const Matrix4f before = matrix;
        EXPECT_FALSE(matrix.Invert());
        EXPECT_EQ(before, matrix);
        Matrix3f small;
        small.m[1][1] = element;
        const Matrix3f smallBefore = small;
        EXPECT_FALSE(small.Invert());
        EXPECT_EQ(smallBefore, small);
    }
    Matrix4f matrix;
    // A NaN is unequal even to itself, so comparing elements with an earlier copy, as above, could
    // not succeed here. The return value has to tell.
    matrix.m[3][0] = nan;
    EXPECT_FALSE(matrix.Invert());
}

TEST(Matrix4f, ProductsApplyTheLeftMatrixFirst) {
    const Matrix4f move = Matrix4f::FromTranslation({1, 2, 3});
    const Matrix4f turn = Rotation({0, 0, 1}, pi / 2);  // x to -y
    // The origin first moves to (1, 2, 3). The turn then takes x to -y and y to x, which gives (2,
    // -1, 3).
    ExpectNear(Vector3f{2, -1, 3}, (move * turn).TransformPoint({}));
    Matrix4f product = move;
    // PreMultiply puts the turn before the move: (1, 0, 0) turns to (0, -1, 0) and then moves to
    // (1, 1, 3).
    product.PreMultiply(turn);
    ExpectNear(Vector3f{1, 1, 3}, product.TransformPoint({1, 0, 0}));
    product = move;
    // Multiply puts the turn after the move. TransformVector leaves translation out, so just the
    // turn shows.
    product.Multiply(turn);
    ExpectNear(Vector3f{0, -1, 0}, product.TransformVector({1, 0, 0}));
}

TEST(Matrix4f, ProjectsPointsBetweenNearAndFar) {
    const float near = 0.1f, far = 100;
    // The -1 copies -z into w, by which ProjectPoint divides. At z = -100, w is 100 and z becomes
    // (-10000 + 10) / -99.9 = 100, so the depth is 1. At z = -0.1 the two terms cancel and the
    // depth is 0.
    const Matrix4f projection{{{1, 0, 0, 0},
                               {0, 2, 0, 0},
                               {0, 0, far / (near - far), -1},
                               {0, 0, near * far / (near - far), 0}}};
    ExpectNear(Vector3f{0.5f, -1, 1}, projection.ProjectPoint({50, -50, -100}));
    ExpectNear(Vector3f{0, 0, 0}, projection.ProjectPoint({0, 0, -0.1f}));
}

TEST(Matrix4f, AnglesAboutOneAxisReadBackFromEveryRotation) {
    for (int degrees = 0; degrees < 360; degrees += 15) {
        const float angle = degrees * pi / 180;
        SCOPED_TRACE(degrees);
        // Angles read back must lie from 0 up to but not including a full turn. The remainder
        // folds the difference, so that an angle just under 2 pi counts as close to 0.
        const auto expectAngle = [&](float actual) {
            EXPECT_GE(actual, 0);
            EXPECT_LT(actual, 2 * pi);
            EXPECT_NEAR(0, std::remainder(actual - angle, 2 * pi), 1e-6f);
        };
        expectAngle(Rotation({1, 0, 0}, angle).GetAngleAboutX());
        expectAngle(Rotation({0, 1, 0}, angle).GetAngleAboutY());
        expectAngle(Rotation({0, 0, 1}, angle).GetAngleAboutZ());
        Matrix4f opposite;
        // SetRotationY turns the other way from SetRotation about the y axis.
        opposite.SetRotationY(angle);
        ExpectNear(Rotation({0, 1, 0}, -angle), opposite);
    }
    // What rounding leaves of a turn there and back is no full turn, and 0 has no sign.
    Matrix4f matrix = Rotation({1, 0, 0}, 0.1f) * Rotation({1, 0, 0}, -0.1f);
    // Adding 2 pi to an angle of -1e-8 gives 2 pi itself, as floats near 6.28 are about 5e-7
    // apart. Such an angle has to come out as 0 instead.
    for (const float rest : {1e-8f, -1e-8f, 0.f}) {
        matrix.m[1][2] = rest;
        EXPECT_NEAR(0, matrix.GetAngleAboutX(), 1e-6f);
        EXPECT_FALSE(std::signbit(matrix.GetAngleAboutX()));
    }
    const Vector3f angles = Matrix4f().GetEulerAngles();
    // 0 and -0 compare equal, so the printed text is what tells them apart.
    for (const float angle : {angles.x, angles.y, angles.z})
        EXPECT_EQ("0", testing::PrintToString(angle));
}

TEST(Matrix4f, EulerAnglesTurnAboutZThenYThenX) {
    for (const float x : {-3.f, 0.3f, 2.f}) {
        // The y angle stays within a quarter turn, 1.5 being just below pi / 2. Beyond that
        // another set of three angles describes the same rotation, and the ones put in could not
        // be expected back. Unlike the angles about a single axis, these may be negative.
        for (const float y : {-1.5f, 0.f, 0.5f}) {
            for (const float z : {-3.1f, 0.7f, 1.6f}) {
                Matrix4f matrix;
                matrix.SetEulerRotation({x, y, z});
                ExpectNear(
                    Rotation({0, 0, 1}, -z) * Rotation({0, 1, 0}, -y) * Rotation({1, 0, 0}, -x),
                    matrix);
                ExpectNear(Vector3f{x, y, z}, matrix.GetEulerAngles(), 1e-5f);
            }
        }
    }
    // Straight along the x axis only the matrix reads back, not the angles.
    Matrix4f matrix, again;
    matrix.SetEulerRotation({0.3f, pi / 2, 0.4f});
    const Vector3f angles = matrix.GetEulerAngles();
    // With y at a quarter turn, x and z turn about the same line, so they cannot be told apart. x
    // is given as 0, and z takes the whole turn.
    EXPECT_EQ(0, angles.x);
    again.SetEulerRotation(angles);
    ExpectNear(matrix, again);
}

TEST(Matrix4f, ComposesAndTakesScaleOutAgain) {
    const float half = 0.3f;  // of the angle about an axis of length 1
    const Quaternion rotation{0.6f * std::sin(half), 0, 0.8f * std::sin(half), std::cos(half)};
    Matrix4f matrix;
    matrix.Compose({4, 5, 6}, rotation, {2, 0.5f, 3});
    const Matrix4f turned = Rotation({0.6f, 0, 0.8f}, -2 * half);
    const Matrix4f scale{{{2, 0, 0, 0}, {0, 0.5f, 0, 0}, {0, 0, 3, 0}, {0, 0, 0, 1}}};
    // Compose scales first, then rotates, then moves, which is the product from left to right.
    ExpectNear(scale * turned * Matrix4f::FromTranslation({4, 5, 6}), matrix);
    ExpectNear(turned * Matrix4f::FromTranslation({4, 5, 6}), matrix.WithoutScale());
    // Rounding in a plain rotation must not count as scale, while a thousandth of scale, as
    // composed below, must.
    EXPECT_FALSE(turned.HasScale());
    matrix.Compose({}, {}, {1.001f, 1.001f, 1.001f});
    EXPECT_TRUE(matrix.HasScale());
    // A row of length 0 has no direction to keep, and it must stay 0 instead of turning into NaN.
    matrix.SetRow(0, {});
    EXPECT_EQ(Vector3f(), matrix.WithoutScale().GetRow(0));

    // numpy: u, s, vt = linalg.svd(m); u @ vt
    const Matrix4f sheared{{{-0.89464128, 1.78602719, 0.09861058, 0},
                            {-0.335401148, -0.185726851, 0.320954204, 0},
                            {1.77464271, 0.762194335, 2.29558325, 0},
                            {0, 0, 0, 1}}};
    // The rows above are 2, 0.5 and 3 times these unit rows: -0.89464128 / 2 is -0.44732064. The
    // scale to take out therefore lies in the lengths of the rows.
    ExpectNear(Matrix4f{{{-0.44732063, 0.893013573, 0.0493052919, 0},
                         {-0.670802288, -0.371453688, 0.641908442, 0},
                         {0.591547584, 0.254064786, 0.765194446, 0},
                         {0, 0, 0, 1}}},
               sheared.WithoutScale());
}

TEST(Matrix4f, LooksAlongMinusZ) {
    Matrix4f view;
    // Takes the eye, the target and an up direction that need not have length 1. The eye goes to
    // the origin and the target, 10 away, to z = -10.
    view.SetLookAt({1, 2, 3}, {1, 2, -7}, {0, 5, 0});
    ExpectNear(Vector3f(), view.TransformPoint({1, 2, 3}));
    ExpectNear(Vector3f{0, 0, -10}, view.TransformPoint({1, 2, -7}));
    ExpectNear(Vector3f{1, 1, 0}, view.TransformPoint({2, 3, 3}));
    // Looking along x with z up, the right-hand side is -y. The point (2, 3, 4) is thus 3 to the
    // left, 4 up and 2 ahead, or (-3, 4, -2).
    view.SetLookAt({}, {5, 0, 0}, {0, 0, 1});
    ExpectNear(Vector3f{-3, 4, -2}, view.TransformPoint({2, 3, 4}));
}

TEST(Matrix4f, UnusableOnesFromFilesBecomeTheIdentity) {
    const struct {
        int row, column;
        float element;
        bool reset;
    } cases[] = {{3, 0, 99'999, false}, {3, 0, 100'001, true}, {0, 0, 0, true},
                 {1, 1, 1e-42f, true},  {0, 3, nan, true},     {3, 3, infinity, true},
                 {2, 2, 1e-12f, false}, {2, 2, 1e25f, true},   {2, 2, -1, false}};
    // The cases stand on both sides of the limits: a translation of 99,999 stays and one of
    // 100,001 does not, and on the diagonal 1e-12 stays while 1e-42 does not. A mirroring -1 is
    // valid.
    for (const auto& [row, column, element, reset] : cases) {
        SCOPED_TRACE(element);
        Matrix4f matrix;
        matrix.m[row][column] = element;
        const Matrix4f before = matrix;
        EXPECT_EQ(reset, matrix.ResetIfInvalid());
        // The NaN case expects a reset, so it is compared with the identity and never with its own
        // NaN.
        EXPECT_EQ(reset ? Matrix4f() : before, matrix);
    }
}

TEST(Vector3f, TurnsAboutAnyAxisByTheRightHand) {
    Vector3f point{1, 0, 0};
    point.RotateAround({0, 0, 1}, pi / 2, {});
    ExpectNear(Vector3f{0, 1, 0}, point);
    point = {3, 4, 5};
    // The axis has length 2 and passes through (1, 1, 1). Seen from there the point is (2, 3, 4),
    // which turns to (2, -4, 3), and adding the centre again gives (3, -3, 4).
    point.RotateAround({2, 0, 0}, pi / 2, {1, 1, 1});
    ExpectNear(Vector3f{3, -3, 4}, point);
    point = {7, 1, 1};  // on the axis
    point.RotateAround({2, 0, 0}, 1, {1, 1, 1});
    ExpectNear(Vector3f{7, 1, 1}, point);
}

TEST(Vector3f, FindsTheNearestPointOfASegment) {
    const Vector3f a{0, 0, 0}, b{10, 0, 0};
    EXPECT_EQ((Vector3f{4, 0, 0}), (Vector3f{4, 3, 0}.NearestPointOnSegment(a, b)));
    EXPECT_EQ(b, (Vector3f{14, 3, 0}.NearestPointOnSegment(a, b)));
    EXPECT_EQ(a, (Vector3f{-4, 3, 0}.NearestPointOnSegment(a, b)));
    // A segment of length 0 would divide by 0 when the point is projected on it, so its end is the
    // answer.
    EXPECT_EQ(b, (Vector3f{4, 3, 0}.NearestPointOnSegment(b, b)));
}

TEST(Vector3f, AnglesHoldForVectorsOfAnyLength) {
    // Squared lengths multiplied together would be about 1e-72 or 1e72, both outside the range of
    // float, so the lengths must not be combined that way.
    for (const float length : {1e-18f, 1.f, 1e18f})
        EXPECT_FLOAT_EQ(pi / 4, Vector3f::AngleBetween({length, 0, 0}, {length, length, 0}));
    // Rounding can push the cosine of opposite vectors below -1, where acos gives NaN.
    EXPECT_FLOAT_EQ(pi, Vector3f::AngleBetween({1, 2, 3}, {-1, -2, -3}));
    // A vector without a direction makes an angle of 0 with anything, and so does one with a NaN.
    EXPECT_EQ(0, Vector3f::AngleBetween({}, {1, 0, 0}));
    EXPECT_EQ(0, Vector3f::AngleBetween({nan, 0, 0}, {1, 0, 0}));
}

TEST(Vector3f, ComparesWithAThousandthOfTolerance) {
    // x differs by 0.0005 and counts as equal, so y decides: 2 is less than 2.5. z is larger but
    // comes too late to matter.
    EXPECT_EQ(-1, (Vector3f{1, 2, 3}.CompareWithTolerance({1.0005f, 2.5f, 0})));
    EXPECT_EQ(1, (Vector3f{1, 2, 3}.CompareWithTolerance({1, 2.0005f, 2.9f})));
    EXPECT_EQ(0, (Vector3f{1, 2, 3}.CompareWithTolerance({1, 2, 3.0005f})));
    Vector3f zero;
    zero.Normalize();
    EXPECT_EQ(Vector3f(), zero);
}

TEST(Quaternion, SlerpRunsEvenlyBetweenItsEnds) {
    // A quaternion holds the sine and cosine of half the angle.
    const auto aboutZ = [](float angle) {
        return Quaternion{0, 0, std::sin(angle / 2), std::cos(angle / 2)};
    };
    // A quarter of the way tells an even turn from a plain blend, which is also right at the
    // middle. Equal ends must not divide by the sine of the zero angle between them. From 0 to 5
    // the dot product is cos 2.5, about -0.8, and neither end may be negated to shorten the way.
    for (const float t : {0.f, 0.25f, 0.5f, 1.f}) {
        ExpectNear(aboutZ(0.2f + 2 * t), Quaternion::Slerp(aboutZ(0.2f), aboutZ(2.2f), t));
        ExpectNear(aboutZ(0.2f), Quaternion::Slerp(aboutZ(0.2f), aboutZ(0.2f), t));
        // The long way, as asked.
        ExpectNear(aboutZ(5 * t), Quaternion::Slerp(aboutZ(0), aboutZ(5), t));
    }
}

}  // namespace
