#pragma once

#include <memory>

#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Records/RecordedItem.h"
#include "Model/Plots/PlotKey.h"

namespace Model::Base {
class PlotSymbol;
}

namespace Model::Plots {

// The legend of the symbols of the fixtures in a layer set, or of all. It makes its entries anew
// whenever it is given a layer set.
class PlotSymbolKey final : public PlotKey {
public:
    class SymbolConfiguration;

    PlotSymbolKey(Plot& owner, const Placement& placement);

    void NotifyPropertyChanged(Base::PropertyChange change) override;
    void NotifyChildPropertyChanged(DocumentNode& child, Base::PropertyChange change) override;
    void Accept(Base::ProjectVisitor& visitor) override;

    // One entry for each symbol in each pair of colours, the most frequent first. An entry that
    // comes back with the same names keeps the label that the user has chosen.
    void RefreshSymbolsFromProject(bool recordUndo);

    Base::DocumentNodeList<SymbolConfiguration> SymbolConfigurations{this, 0x1D0004};

private:
    bool ChangesLooks(Base::PropertyChange change) const override;
    void VisitRecord(PlotRecord& record) override;
};

// An entry of the key.
class PlotSymbolKey::SymbolConfiguration final
    : public Base::RecordedItem<PlotSymbolKey::SymbolConfiguration> {
public:
    static constexpr Core::Types::String elementName = U"PlotSymbolConfiguration";

    explicit SymbolConfiguration(Base::Project* project);

    static Base::RecordVisitor::TaggedForm GetTaggedForm(
        const Base::ProjectDeserializationContext& context);
    void VisitRecord(Base::RecordVisitor& record);

    Base::DocumentNodeProperty<Base::PlotSymbol> PlotSymbol{this, 0x380001};  // never null in a key
    Property<Core::Types::Color> OutlineColor{this, 0x380002, {0, 0, 0, 255}};
    Property<Core::Types::Color> SolidColor{this, 0x380003, {255, 255, 255, 255}};
    Property<int32_t> DisplayOption{this, 0x380004};  // which label it shows; only kept
    Property<uint32_t> Count{this, 0x380005};         // of fixtures
    Property<Core::Types::String> NamesText{this, 0x380006, U""};  // of their types
    Property<Core::Types::String> CustomText{this, 0x380007, U""};
};

}  // namespace Model::Plots
