/*
 * Compares appending to a ValBuffer with std::vector, and matrix products and point
 * transformations with Eigen. The appending test is a template that main runs with numbers,
 * vectors and texts, while the matrix test fills both libraries with the same random values,
 * transposed for ours, and then times three kinds of work on them. Results are not checked against
 * each other; only the ratios decide about the exit code.
 */
#include <Eigen/Dense>
#include <vector>
#include "Core/Types/String.h"

#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Ratio.h"

using namespace Core::Types;
using Collections::ValBuffer;
using Composite::Matrix4f;
using Composite::Vector3f;

namespace {

// Whatever the count, a million values are appended in total: a count of 100 fills 10,000 buffers.
// The count should divide a million, and above that nothing would run. Each buffer starts empty
// and reserves nothing, so growing it is part of the time.
template <typename T>
bool CompareAppending(const char* name, int count, const T& value) {
    return PrintRatio(
        name, 1.3,
        [&] {
            for (int repeat = 0; repeat < 1'000'000 / count; ++repeat) {
                ValBuffer<T> buffer;
                for (int i = 0; i < count; ++i)
                    buffer.Append(value);
                Use(buffer);
            }
        },
        [&] {
            for (int repeat = 0; repeat < 1'000'000 / count; ++repeat) {
                std::vector<T> buffer;
                for (int i = 0; i < count; ++i)
                    buffer.push_back(value);
                Use(buffer);
            }
        });
}

bool CompareMatrices() {
    constexpr int count = 1024;
    std::vector<Matrix4f> ours(count), products(count);
    std::vector<Eigen::Matrix4f> theirs(count), theirProducts(count);
    std::vector<Vector3f> points(count), transformed(count);
    std::vector<Eigen::Vector3f> theirPoints(count), theirTransformed(count);
    // Eigen's Random draws from std::rand, so this makes the matrices and points the same in every
    // run.
    std::srand(1);
    Eigen::Affine3f theirAffine(Eigen::Matrix4f(Eigen::Matrix4f::Random()));
    Use(theirAffine);
    for (int i = 0; i < count; ++i) {
        theirs[i] = Eigen::Matrix4f::Random();
        theirPoints[i] = Eigen::Vector3f::Random();
        points[i] = {theirPoints[i].x(), theirPoints[i].y(), theirPoints[i].z()};
        // Ours are the transposed matrices, for points as row vectors: m[3][0] receives theirs(0,
        // 3), the shift along x.
        for (int r = 0; r < 4; ++r) {
            for (int c = 0; c < 4; ++c)
                ours[i].m[r][c] = theirs[i](c, r);
        }
    }
    bool good = PrintRatio(
        "4 x 4 matrix products / Eigen", 1.3,
        [&] {
            for (int repeat = 0; repeat < 300; ++repeat) {
                // Neighbours are multiplied, so a pass makes 1,023 products and leaves the last
                // element alone.
                for (int i = 0; i + 1 < count; ++i)
                    products[i] = ours[i] * ours[i + 1];
                Use(products);
            }
        },
        [&] {
            for (int repeat = 0; repeat < 300; ++repeat) {
                // The order is reversed because transposing a product swaps its factors. noalias
                // spares Eigen a temporary, which is allowed as the target is never one of the
                // factors.
                for (int i = 0; i + 1 < count; ++i)
                    theirProducts[i].noalias() = theirs[i + 1] * theirs[i];
                Use(theirProducts);
            }
        });
    good &= PrintRatio(
        "Points through one matrix / Eigen", 1.3,
        [&] {
            for (int repeat = 0; repeat < 1000; ++repeat) {
                for (int i = 0; i < count; ++i)
                    transformed[i] = ours[0].TransformPoint(points[i]);
                Use(transformed);
            }
        },
        [&] {
            // This matrix is another one than ours[0]. That does not matter here, since the work
            // does not depend on the values.
            const Eigen::Affine3f& matrix = theirAffine;
            for (int repeat = 0; repeat < 1000; ++repeat) {
                for (int i = 0; i < count; ++i)
                    theirTransformed[i] = matrix * theirPoints[i];
                Use(theirTransformed);
            }
        });
    good &= PrintRatio(
        "Points through a matrix each / Eigen", 1.3,
        [&] {
            for (int repeat = 0; repeat < 1000; ++repeat) {
                for (int i = 0; i < count; ++i)
                    transformed[i] = ours[i].TransformPoint(points[i]);
                Use(transformed);
            }
        },
        [&] {
            for (int repeat = 0; repeat < 1000; ++repeat) {
                // Turning the matrix into an Affine3f happens for each point and counts as part of
                // Eigen's time.
                for (int i = 0; i < count; ++i)
                    theirTransformed[i] = Eigen::Affine3f(theirs[i]) * theirPoints[i];
                Use(theirTransformed);
            }
        });
    return good;
}

}  // namespace

int main() {
    bool good = CompareAppending("Appending 1,000,000 numbers / std::vector", 1'000'000, 7);
    good &= CompareAppending("Appending 100 numbers / std::vector", 100, 7);
    good &= CompareAppending("Appending 1,000 vectors / std::vector", 1000, Vector3f{1, 2, 3});
    good &= CompareAppending("Appending 1,000 texts / std::vector", 1000, String::FromUcs1("Spot"));
    good &= CompareMatrices();
    return good ? 0 : 1;
}
