#pragma once

#include <array>
#include <optional>

#include "Core/Types/Composite/Vector2f.h"
#include "Model/RealTime/OpticalState.h"

namespace UI::Gx {

// Where a picture lies in a beam's image, which runs from -1 to 1 with y upwards: its bottom left,
// top left, bottom right and top right corners.
using PictureCorners = std::array<Core::Types::Composite::Vector2f, 4>;

// As large as fits, then keystoned and scaled. `aspect` is its width over its height.
PictureCorners GetProjectedCorners(const Model::RealTime::OpticalState::MediaValues& media,
                                   float aspect);
// A picture that fills the face of a panel, whose half width and half height these are. It is
// looked at from the other side, so it is mirrored.
PictureCorners GetPanelCorners(const Model::RealTime::OpticalState::MediaValues& media,
                               const Core::Types::Composite::Vector2f& face);

// What to multiply the corners' texture coordinates by, so that straight lines stay straight across
// the two triangles. None unless the corners make a convex shape.
std::optional<std::array<float, 4>> GetProjectiveWeights(const PictureCorners& corners);

}  // namespace UI::Gx
