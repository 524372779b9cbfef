/*
 * Keeps the sizes and switches of a plan's look as document properties, each with an id that names
 * its changes. Views refer to a style rather than own it, so one style can serve several of them.
 * They learn through the single id styleChanged that it looks different.
 */
#pragma once

#include <memory>

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/RecordedItem.h"

namespace Model::Plots {

// How large the labels and symbols of a plan are, and which of them it shows. Sizes are metres.
class PlotStyle final : public Base::RecordedItem<PlotStyle> {
public:
    template <typename T>
    using Property = Base::DocumentProperty<T>;

    // PlotView compares a change of a referenced node with this one id, so it need not know the
    // ids of the properties below. It must differ from all of them.
    static constexpr uint32_t styleChanged = 0x43F001;  // anything but the name
    static constexpr float defaultTextSize = 0.086f;

    explicit PlotStyle(Base::Project* project);
    // For views that name none.
    static const PlotStyle& OrDefault(const PlotStyle* style);

    void NotifyPropertyChanged(Base::PropertyChange change) override;

    static constexpr Core::Types::String elementName = U"PlotStyle";
    static Base::RecordVisitor::TaggedForm GetTaggedForm(
        const Base::ProjectDeserializationContext& context);
    void VisitRecord(Base::RecordVisitor& record);

    Property<Core::Types::String> Name{this, 0x430001, U""};
    Property<float> TextSize{this, 0x430002, defaultTextSize};
    Property<float> MeasurementTextSize{this, 0x430003, defaultTextSize};
    Property<float> MeasurementSize{this, 0x430004, 0.1f};  // of their marks
    Property<float> SymbolScale{this, 0x430005, 1.0f};
    Property<float> SymbolTextSize{this, 0x430006, defaultTextSize};
    Property<float> SymbolSmallTextSize{this, 0x430007, 0.056f};

    Property<bool> ObjectAnnotations{this, 0x430010, true};
    Property<bool> MeasurementAnnotations{this, 0x430011, true};
    Property<bool> SymbolAnnotations{this, 0x430012, true};
    Property<bool> TrussAnnotations{this, 0x430013, true};

    Property<bool> LightingFixtureFocus{this, 0x430020, true};
    Property<bool> LightingFixtureFilters{this, 0x430021, true};
    Property<bool> LightingFixtureGobos{this, 0x430022, true};
    Property<bool> LightingFixtureOptics{this, 0x430023, true};
    Property<bool> LightingFixtureUnit{this, 0x430024, true};
    // The switches that old views had do not include this one. A style converted from such a view
    // keeps it at true, and it is not compared when a fitting style is sought.
    Property<bool> LightingFixturePowerLocation{this, 0x430025, true};
    Property<bool> LightingFixtureWattage{this, 0x430026, true};
    Property<bool> LightingFixtureChannel{this, 0x430027, true};
    Property<bool> LightingFixturePatch{this, 0x430028, true};
    Property<bool> LightingFixtureCircuit{this, 0x430029, true};
};

}  // namespace Model::Plots
