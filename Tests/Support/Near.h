/*
 * Compares vectors by the length of their difference. IsNear returns a result to use in other
 * checks, while ExpectNear reports a failure and lets the test continue.
 */
#pragma once

#include <gtest/gtest.h>

#include "Core/Types/Composite/Vector3f.h"

/* A difference equal to the tolerance passes; NaN fails, because its comparison is false. */
inline testing::AssertionResult IsNear(const Core::Types::Composite::Vector3f& actual,
                                       const Core::Types::Composite::Vector3f& wanted,
                                       float tolerance = 1e-4f) {
    if ((actual - wanted).GetLength() <= tolerance)
        return testing::AssertionSuccess();
    return testing::AssertionFailure()
           << "it is " << actual.x << ", " << actual.y << ", " << actual.z;
}

inline void ExpectNear(const Core::Types::Composite::Vector3f& actual,
                       const Core::Types::Composite::Vector3f& wanted, float tolerance = 1e-3f) {
    EXPECT_TRUE(IsNear(actual, wanted, tolerance));
}
