#pragma once

#include <cstdint>

#include "Core/Imaging/Image.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/Ref.h"
#include "Model/Base/Optics/FrameList.h"

namespace Model::Base {

// What one frame puts into a beam, for the renderers. It keeps alive what it refers to, so a copy
// may outlive the frame.
struct FrameState {
    enum class Kinds : int32_t { Empty, Filter, Gobo };

    // The gobo goes before the filter. Empty for null and for an open frame.
    static FrameState FromFrame(const FrameList::Frame* frame);

    // Whether it is a prism that splits the beam. Files may hold some without any facet.
    bool HasFacets() const {
        return Kind == Kinds::Gobo && Gobo::IsPrism(GoboType) && Segments &&
               !Segments->Entries.IsEmpty();
    }

    Kinds Kind = Kinds::Empty;

    Gobo::Types GoboType = Gobo::Types::Image;
    Core::Types::Ref<const GoboSegments> Segments;  // may be null, as may the image
    Core::Types::Ref<Core::Imaging::Image> Image;
    float ImageFactor = 0;

    Core::Types::Composite::Vector3f FilterColor{1, 1, 1};  // transmission, linear AP1
    float HorizontalFrost = 0, VerticalFrost = 0;
};

// Whether the two draw differently. Images count by their identifier and revision.
bool FrameStateDiffers(const FrameState& a, const FrameState& b);

}  // namespace Model::Base
