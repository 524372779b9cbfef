#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "Core/Types/Color.h"
#include "Core/Types/String.h"
#include "Core/Types/Units.h"
#include "Model/Base/Fixtures/Feature.h"

namespace Model::Base {
class Fixture;
}

namespace UI::Support {

// One value that the user can set on a fixture.
struct FeatureRow {
    struct Target {
        uint32_t index = 0;  // a cell, or whatever else the feature counts
        bool isSecondEmitter = false;
        bool operator==(const Target&) const = default;
    };
    struct Step {
        Core::Types::String name;
        float value = 0;
        std::optional<Core::Types::Color> color{};
        bool operator==(const Step&) const = default;
    };
    struct Gradient {
        Core::Types::Color from, to;
        bool operator==(const Gradient&) const = default;
    };

    bool operator==(const FeatureRow&) const = default;

    // Between a value of the feature and a place on the row's slider, from 0 to 1. Of steps the
    // nearest is taken.
    float GetPosition(float value) const;
    float GetValue(float position) const;
    const Step& GetStep(float position) const;

    Model::Base::Feature feature{};
    Core::Types::String label{};
    std::vector<Target> targets{};  // all are set, and the first is read

    // The ends differ, and the second may be the lower. Times the scale they are in the unit.
    float first = 0, last = 1;
    float scale = 1;
    Core::Types::Units::Kind unit = Core::Types::Units::Kind::Percentage;
    std::vector<Step> steps{};  // in place of those: none, or at least two

    std::optional<Gradient> gradient{};
};

// Rows that belong together.
struct FeatureWell {
    bool operator==(const FeatureWell&) const = default;

    const char* icon;  // its name in the resource pack
    Core::Types::String title;
    std::vector<FeatureRow> rows;
};

using FixtureFeatures = std::vector<FeatureWell>;

// What its active modes have channels for, patched or not, and what can be set on it by hand. With
// the project held.
FixtureFeatures DeriveFeatures(const Model::Base::Fixture& fixture);

}  // namespace UI::Support
