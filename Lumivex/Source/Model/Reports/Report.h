#pragma once

#include <cstdint>
#include <memory>

#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/RecordedItem.h"

namespace Model::Base {
class FilterSet;
}  // namespace Model::Base

namespace Model::Reports {

class ReportTable;

// The definition of printed tables over the rig. The program keeps it, and does not fill them.
class Report final : public Base::RecordedItem<Report> {
public:
    template <typename T>
    using Property = Base::DocumentProperty<T>;
    using Vector2f = Core::Types::Composite::Vector2f;

    // Anything in it or in its tables, but for `OptionValue` and the keys of columns.
    static constexpr uint32_t reportChanged = 0x30F001;

    explicit Report(Base::Project* project);

    void NotifyPropertyChanged(Base::PropertyChange change) override;
    void NotifyChildPropertyChanged(DocumentNode& child, Base::PropertyChange change) override;

    // Older files know only a few fixed kinds of report, which are read but not written.
    void VisitRecord(Base::RecordVisitor& record);
    void Clone(Base::Project*) const = delete;  // the record can only be written and read
    bool CanSerialize(const Base::ProjectSerializationContext& context) const;
    // Null also for an element of another name.
    static std::unique_ptr<Report> DeserializeBlockTree(
        Base::ProjectDeserializationContext& context, const Core::IO::BlockTree& element,
        Base::Project* project);

    Property<Core::Types::String> Name{this, 0x300001, U""};
    Property<Vector2f> PaperSize{this, 0x300002, {0.21f, 0.297f}};  // metres
    Property<Vector2f> TopLeftMarginSize{this, 0x300003, {0.015f, 0.01f}};
    Property<Vector2f> BottomRightMarginSize{this, 0x300004, {0.01f, 0.015f}};
    Property<Core::Types::String> GeneralText{this, 0x300005, U""};
    Base::DocumentNodeReferenceProperty<Base::FilterSet> LayerSet{this, 0x300006};
    Property<uint8_t> OptionFlag{this, 0x300007};
    Property<int32_t> OptionValue{this, 0x300009, -1};
    Base::DocumentNodeList<ReportTable> Tables{this, 0x300008};
};

}  // namespace Model::Reports
