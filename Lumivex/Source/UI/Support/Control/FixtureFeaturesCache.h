#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "UI/Support/Control/FixtureFeatures.h"

namespace UI::Support {

// Keeps each distinct list of features once, for as long as somebody uses it: fixtures that can be
// set alike get the same pointer.
class FixtureFeaturesCache {
public:
    std::shared_ptr<const FixtureFeatures> Get(const Model::Base::Fixture& fixture) {
        FixtureFeatures features = DeriveFeatures(fixture);
        std::erase_if(lists, [](const auto& list) { return list.expired(); });
        for (const auto& list : lists) {
            if (auto known = list.lock(); *known == features)
                return known;
        }
        auto added = std::make_shared<const FixtureFeatures>(std::move(features));
        lists.push_back(added);
        return added;
    }

private:
    std::vector<std::weak_ptr<const FixtureFeatures>> lists;
};

}  // namespace UI::Support
