#pragma once

#include <cstdint>
#include <memory>

#include "Core/Types/Ref.h"
#include "Model/Base/Media/ImageStoredImage.h"
#include "Model/Base/Optics/CatalogItem.h"
#include "Model/Base/Optics/GoboSegments.h"
#include "Model/Base/Records/RecordedItem.h"

namespace Model::Base {

// A pattern or a prism in the beam. Its copies share its identifier: an edit of the make, name,
// type, image or image factor of one reaches all, and gives them a new one.
class Gobo final : public RecordedItem<Gobo, CatalogItem> {
public:
    // All from 2 on are prisms. Files may hold codes that are not named.
    enum class Types : int32_t {
        Image = 0,
        Animation = 1,  // scrolls through the beam
        Prism = 2,
        TwoFacets = 12,
        ThreeFacets = 13,
        FourFacets = 14,
        FourFacetsAndCentre = 15,
        FiveFacetsAndCentre = 16,
        SixFacetsAndCentre = 17,
        EightFacets = 18,
        EightFacetsAndCentre = 19,
        FiveFacetTrail = 20,
        SixFacets = 21,
        FiveFacetsInLine = 22,
        SixFacetsInLine = 23,
    };
    static bool IsPrism(Types type) { return type >= Types::Prism; }
    // What older files mean by the type alone; null for what is no prism.
    static Core::Types::Ref<const GoboSegments> CreateBuiltInSegments(Types type);

    explicit Gobo(Project* project);

    void NotifyPropertyChanged(PropertyChange change) override;

    static constexpr Core::Types::String elementName = U"Gobo";
    void VisitRecord(RecordVisitor& record);

    DocumentProperty<Types> Type{this, 0x110006};
    DocumentProperty<Core::Types::Ref<ImageStoredImage>> Image{this, 0x110007};  // may be null
    DocumentProperty<float> ImageFactor{this, 0x110008, 0.765625f};  // how far an animation scrolls
    DocumentProperty<Core::Types::Ref<const GoboSegments>> Segments{this, 0x110009};  // or null
    DocumentProperty<Core::Types::String> Tags{this, 0x11000A, U""};

    bool Synchronizing = false;  // while it follows another copy

private:
    void VisitSegments(RecordVisitor& record);
};

}  // namespace Model::Base
