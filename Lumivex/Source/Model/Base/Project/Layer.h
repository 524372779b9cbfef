#pragma once

#include <cstdint>
#include <memory>

#include "Core/Comparer.h"
#include "Core/Types/Color.h"
#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/RecordedItem.h"

namespace Model::Base {

// What the objects on it look like on the screen and on paper, and what they take part in.
class Layer final : public RecordedItem<Layer> {
public:
    // By name, 2 before 10.
    class NameComparer final : public Core::Comparer<Layer> {
    public:
        int Compare(const Layer* a, const Layer* b) const override;
    };

    explicit Layer(Project* project);

    std::unique_ptr<Layer> Clone(Project* target, bool keepIdentifier) const;

    static constexpr Core::Types::String elementName = U"Layer";
    void VisitRecord(RecordVisitor& record);

    DocumentProperty<Core::Types::String> Name{this, 0x130001};
    DocumentProperty<Core::Types::Color> ScreenColor{this, 0x130002, {255, 255, 255, 0}};
    DocumentProperty<float> PaperWeight{this, 0x130003, 0.75f};
    DocumentProperty<Core::Types::Color> PaperColor{this, 0x130004, {0, 0, 0, 0}};
    DocumentProperty<Core::Types::Color> PaperSolidColor{this, 0x130005, {255, 255, 255, 0}};
    DocumentProperty<Core::Types::Color> PaperTextColor{this, 0x130006, {0, 0, 0, 0}};
    DocumentProperty<int32_t> PaperPriority{this, 0x130007, 100};
    static constexpr uint32_t lockedId = 0x130008;
    DocumentProperty<bool> Locked{this, lockedId};
    DocumentProperty<bool> Unselectable{this, 0x130009};
    DocumentProperty<bool> IncludeInReports{this, 0x13000A, true};
    DocumentProperty<bool> FixtureInformation{this, 0x13000B, true};
    DocumentProperty<bool> FixtureSimulation{this, 0x13000C, true};

    uint32_t Index = 0;  // in the project's list, which keeps it up to date
};

}  // namespace Model::Base
