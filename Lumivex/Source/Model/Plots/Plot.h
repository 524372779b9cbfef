#pragma once

#include <cstdint>
#include <memory>

#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Records/RecordedItem.h"
#include "Model/Plots/PlotItem.h"

namespace Model::Plots {

// A sheet of drawings, texts and keys. The program keeps it, and neither shows nor prints it.
// Lengths are metres.
class Plot final : public Base::RecordedItem<Plot> {
public:
    template <typename T>
    using Property = Base::DocumentProperty<T>;
    using Vector2f = Core::Types::Composite::Vector2f;

    static constexpr uint32_t pageChanged = 0x16F001;  // its paper, margins or underlay

    explicit Plot(Base::Project* project);

    void NotifyPropertyChanged(Base::PropertyChange change) override;
    void Accept(Base::ProjectVisitor& visitor);
    uint32_t GetHighestZOrder() const;  // 0 without items

    static constexpr Core::Types::String elementName = U"Plot";
    void VisitRecord(Base::RecordVisitor& record);
    void Clone(Base::Project*) const = delete;  // the record can only be written and read
    // Once the whole project has been read: finds the underlay, and the reports of the items. False
    // when any is missing.
    bool ResolveReferences();
    bool ResolveItemReferences();  // the reports alone

    Property<Core::Types::String> Name{this, 0x160001, U""};
    Property<Vector2f> PaperSize{this, 0x160002, {0.42f, 0.297f}};
    Property<Vector2f> TopLeftMarginSize{this, 0x160003, {0.01f, 0.01f}};
    Property<Vector2f> BottomRightMarginSize{this, 0x160004, {0.01f, 0.01f}};
    Base::DocumentNodeReferenceProperty<Plot> Underlay{this, 0x160005};  // may lead in a circle
    Property<int32_t> AuxiliaryIndex{this, 0x160006, -1};                // only kept
    Base::DocumentNodeList<PlotItem> Items{this, 0x160007};

private:
    void VisitItems(Base::RecordVisitor& record);

    Core::Types::Uuid pendingUnderlay;
};

}  // namespace Model::Plots
