/*
 * Reads, writes, copies and compares a filter's data. VisitRecord takes the catalogue fields
 * first, then the colour, then the frost. The order matters, because the colour's format in tagged
 * records depends on the library scheme revision that the catalogue fields bring in.
 */
#include "Model/Base/Optics/Filter.h"

#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

namespace {

// Before these, the colour is four bytes of sRGB. Unlike all other colours in files, red is first.
constexpr uint32_t firstVersionWithXyyFilters = 230000006;
constexpr int32_t firstSchemeWithXyyFilters = 2;

constexpr int32_t newestScheme = 2;

}  // namespace

Filter::Filter(Project* project) : RecordedItem(project, NodeType::Filter, 0x100006) {}

void Filter::VisitColor(RecordVisitor& record) {
    FilterColor& color = Color.Edit();
    // Tagged records go by the library's scheme revision, all others by the version of the record.
    const bool isXyy = record.IsTagged() ? LibrarySchemeRevision >= firstSchemeWithXyyFilters
                                         : record.Has(firstVersionWithXyyFilters);
    if (!isXyy && record.IsTagged() && !record.GetElement().FindChild(U"Color"))
        return;  // it stays clear
    if (!isXyy) {
        // Starts from the present colour, so that a visit that only takes values gets the right
        // bytes. One that sets values converts them back, which also returns the reference
        // temperature to its default.
        Core::Types::Color srgb = color.ToSrgb();
        uint32_t bytes = std::bit_cast<uint32_t>(srgb);
        record.Visit(bytes, U"Color");
        if (record.SetsValues())
            color = FilterColor::FromSrgb(std::bit_cast<Core::Types::Color>(bytes));
    } else {
        record.Visit(static_cast<Core::Types::XyyColor&>(color), U"XyyColor");
        record.Visit(color.ReferenceTemperature, U"XyyColorRefTemp");
        if (record.SetsValues())
            color.ResetIfInvalid();
    }
}

void Filter::VisitRecord(RecordVisitor& record) {
    // Visiting the catalogue fields overwrites the identifier. A copy gets its own back, so that
    // two filters never share one through copying.
    const Core::Types::Uuid own = Identifier;
    VisitCatalogFields(record, newestScheme);
    if (record.IsCopying())
        Identifier = own;
    VisitColor(record);
    record.Visit(HorizontalFrost, U"HorizontalFrost");
    record.Visit(VerticalFrost, U"VerticalFrost");
}

bool Filter::Equals(const Filter& other) const {
    const auto isSame = [&](auto member) { return (this->*member).Get() == (other.*member).Get(); };
    // Bound to the base type, so that == compares x, y and Y but not the reference temperature.
    const Core::Types::XyyColor &color = Color.Get(), &otherColor = other.Color.Get();
    return isSame(&Filter::Make) && isSame(&Filter::Code) && isSame(&Filter::Name) &&
           isSame(&Filter::PartNo) && isSame(&Filter::Origin) && color == otherColor &&
           isSame(&Filter::HorizontalFrost) && isSame(&Filter::VerticalFrost);
}

}  // namespace Model::Base
