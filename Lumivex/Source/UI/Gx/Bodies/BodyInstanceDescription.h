#pragma once

#include <optional>

#include "Core/Imaging/Image.h"
#include "Core/Types/Color.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Ref.h"
#include "Model/Base/Document/DocumentProperty.h"

namespace Model::Base {
class Body;
class MaterialProperty;
class Object;
}  // namespace Model::Base

namespace UI::Gx {

enum class BodyInstanceKind {
    Mesh,
    LightingShape,
    LedPanel,  // the face of a panel, which only glows
    GasParticles,
    FireParticles,
    WaterJetParticles
};

// How a plot without solid faces draws a body.
enum class OutlineMode {
    Edges,   // all of them, also those at the back
    Filled,  // its faces hide what lies behind
    Behind   // its faces hide its own edges too, but for those around it
};

enum class DrawClass {
    Always,
    FixtureBody,  // these two leave plots to their symbols
    LightingShape,
    FocusPlane  // shows only in views that ask for it
};

// A surface without textures.
struct ColorMaterial {
    Core::Types::Color color;
    float roughness = 0;
    float metallic = 0;
};

// The pixels of a panel's face, whose texture coordinates are in metres.
struct LedPanel {
    Core::Types::Composite::Vector2f size, cellSize;  // in metres
    float luminance = 0;                              // cd/m², in the mean of a white face
    float litFraction = 1;                            // of each cell
    // Of one cell: where it glows, and where it is solid. Panels without gaps have no strip mask.
    Core::Types::Ref<Core::Imaging::Image> pixelMask, stripMask;
};

// One body of an object, for BodyRenderer::CreateInstance. All that it points to belongs to the
// object, and is read again when that changes.
struct BodyInstanceDescription {
    using MatrixProperty = Model::Base::DocumentProperty<Core::Types::Composite::Matrix4f>;

    Model::Base::Object* object = nullptr;
    BodyInstanceKind kind = BodyInstanceKind::Mesh;
    const Model::Base::Body* body = nullptr;        // particles have none
    const Model::Base::Body* secondBody = nullptr;  // takes its place in plots and picks
    OutlineMode outlineMode = OutlineMode::Edges;
    DrawClass drawClass = DrawClass::Always;

    // The body's way into the world is scale × mountOffset × livePose × scene × motion.
    const MatrixProperty* livePose = nullptr;
    const MatrixProperty* mountOffset = nullptr;

    // The material is that of the slot, else the built-in one of a truss or the picture of a raster
    // image, else the colour, else "Default Material".
    const Model::Base::MaterialProperty* materialSlot = nullptr;
    std::optional<ColorMaterial> color{};
    bool isMappable = false;  // the user may place the slot's textures by hand
    bool isGlass = false;     // of a lamp: it lies in the surface of the housing, and hides that

    LedPanel (*describePanel)(const Model::Base::Object& panel) = nullptr;  // for that kind
};

}  // namespace UI::Gx
