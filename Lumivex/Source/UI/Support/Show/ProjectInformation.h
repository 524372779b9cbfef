#pragma once

namespace Model::Base {
class Project;
}

namespace UI::Gx {
struct RenderView;
}

// The title block in the bottom left corner of lit pictures:
//
//   [logo]  Name of the project
//           -------------------------
//           Date Location
namespace UI::Support {

class PrimitiveBuffer;
class PrimitiveFont;

namespace ProjectInformation {

// If the view asks for it, or by `force`. The font is that of labels; the scale is 1 for a picture
// of 1080 lines. The project must stay held until the buffer has been drawn.
void Draw(const Model::Base::Project& project, PrimitiveFont& font, PrimitiveBuffer& buffer,
          const Gx::RenderView& view, float scale, bool force = false);

}  // namespace ProjectInformation
}  // namespace UI::Support
