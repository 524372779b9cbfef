/*
 * Reduces a frame to the values that decide how it is drawn, and compares two such reductions.
 * FromFrame fills the fields of one kind and leaves the rest at their defaults; FrameStateDiffers
 * compares the kinds first and then just the fields that belong to that kind, so a new field has
 * to be added to both.
 */
#include "Model/Base/Optics/FrameState.h"

namespace Model::Base {

using Core::Imaging::Image;

namespace {

constexpr float acesWhite = 6003;  // kelvin: under it a clear filter passes 1, 1, 1

bool ImagesDiffer(const Image* a, const Image* b) {
    // Two missing images are equal, and a missing one differs from any other.
    if (!a || !b)
        return a != b;
    return a->identifier != b->identifier || a->revision != b->revision;
}

}  // namespace

FrameState FrameState::FromFrame(const FrameList::Frame* frame) {
    FrameState state;
    if (!frame)
        return state;
    if (const Gobo* gobo = frame->Gobo.Get()) {
        state.Kind = Kinds::Gobo;
        state.GoboType = gobo->Type.Get();
        state.Segments = gobo->Segments.Get();
        if (const auto& stored = gobo->Image.Get())
            state.Image = stored->GetImage();
        state.ImageFactor = gobo->ImageFactor.Get();
    } else if (const Filter* filter = frame->Filter.Get()) {
        state.Kind = Kinds::Filter;
        state.FilterColor = filter->GetColorForLamp(acesWhite);
        state.HorizontalFrost = filter->HorizontalFrost.Get();
        state.VerticalFrost = filter->VerticalFrost.Get();
    }
    return state;
}

bool FrameStateDiffers(const FrameState& a, const FrameState& b) {
    if (a.Kind != b.Kind)
        return true;
    if (a.Kind == FrameState::Kinds::Gobo)
        return a.GoboType != b.GoboType || a.Segments != b.Segments ||
               a.ImageFactor != b.ImageFactor || ImagesDiffer(a.Image.Get(), b.Image.Get());
    // Two empty states have nothing to compare and end here with false.
    return a.Kind == FrameState::Kinds::Filter &&
           (a.FilterColor != b.FilterColor || a.HorizontalFrost != b.HorizontalFrost ||
            a.VerticalFrost != b.VerticalFrost);
}

}  // namespace Model::Base
