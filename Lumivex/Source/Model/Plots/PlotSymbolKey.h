#pragma once

#include <memory>

#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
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
    bool ChangesLooks(uint32_t id) const override;
    void VisitRecord(PlotRecord& record) override;
    void WriteContent(Base::ProjectSerializationContext& context,
                      Core::IO::StreamWriter& writer) override;
    void ReadContent(Base::ProjectDeserializationContext& context,
                     Core::IO::StreamReader& reader) override;
    void ReadTaggedContent(Base::ProjectDeserializationContext& context,
                           const Core::IO::BlockTree& element) override;
    void CopyContent(const PlotItem& source) override;
};

// An entry of the key.
class PlotSymbolKey::SymbolConfiguration final : public Base::ProjectItem {
public:
    explicit SymbolConfiguration(Base::Project* project);

    // Of the file, whose version a tagged reader does not tell.
    void VisitFields(Base::FieldVisitor&& fields, uint32_t version);

    Base::DocumentNodeProperty<Base::PlotSymbol> PlotSymbol{this, 0x380001};  // never null in a key
    Property<Core::Types::Color> OutlineColor{this, 0x380002, {0, 0, 0, 255}};
    Property<Core::Types::Color> SolidColor{this, 0x380003, {255, 255, 255, 255}};
    Property<int32_t> DisplayOption{this, 0x380004};  // which label it shows; only kept
    Property<uint32_t> Count{this, 0x380005};         // of fixtures
    Property<Core::Types::String> NamesText{this, 0x380006, U""};  // of their types
    Property<Core::Types::String> CustomText{this, 0x380007, U""};
};

}  // namespace Model::Plots
