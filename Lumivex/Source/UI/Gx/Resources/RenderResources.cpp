/*
 * Builds and keeps the fonts, pictures, noise textures, ready-made shapes and shader programs that
 * drawing shares. Create runs its steps in order, programs, label fonts, pictures, shapes, and
 * only the first two can stop it, so a caller gets either null or an object whose basic programs
 * and label fonts exist. UI fonts of a given size, fonts for shaped text and the two noise
 * textures are made by their getters when first asked for, and handed out again after that.
 * Callers get plain pointers and references, while ownership stays with this object.
 */
#include "UI/Gx/Resources/RenderResources.h"

#include <span>
#include <string>
#include <vector>

#include "Core/Concurrency/WorkerThread.h"
#include "Core/Log.h"
#include "Core/Resource.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Shaders.h"
#include "UI/Support/Primitives/PrimitiveFont.h"

namespace UI::Gx {

using Core::FreeTypeFace;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Platform::Graphics::Primitive;
using Support::GlyphRenderer;
using Support::PrimitiveFont;

namespace {

// The order must be that of UiImage, because LoadImages fills slot i from name i and GetImage
// looks up by the value of the enum. The assertion below compares only the counts, so two swapped
// names would compile and show each other's pictures.
constexpr const char* imageNames[] = {"LiveInformationIcons",
                                      "CameraWidget",
                                      "ReportItemWidget",
                                      "SmokeWidget",
                                      "EnvironmentImageWidget",
                                      "FocusPlaneWidget",
                                      "ReflectionPlaneWidget",
                                      "Dot",
                                      "RoundPlate",
                                      "SemiRoundLeftPlate",
                                      "SemiRoundRightPlate",
                                      "Key",
                                      "PaperOn",
                                      "PaperOff",
                                      "FocusPlaneOff",
                                      "FocusPlaneGrid",
                                      "FocusPlaneSolid",
                                      "FocusPlaneHeatmap",
                                      "SelectionInsertionPoint",
                                      "SelectionInformation",
                                      "SelectionExit",
                                      "SelectionDrag",
                                      "SelectionControl",
                                      "SelectionModify",
                                      "NavigationZoom",
                                      "NavigationOrtho",
                                      "NavigationPan",
                                      "SelectionChange",
                                      "ViewOptions",
                                      "ViewRecord",
                                      "DrafterConvert"};
static_assert(std::size(imageNames) == size_t(UiImage::Count));

// CreateShapes describes this layout through offsetof and sizeof, so a field that is added,
// retyped or moved needs its element there to match. The position must stay first, as its element
// gives no offset.
struct QuadVertex {
    Vector3f position, normal;
    Vector2f texCoord;
};

// The corners come in strip order, origin, right, up, right + up, which gives two triangles that
// share the edge from right to up. The texture's v runs against up, 1 at the origin and 0 at the
// far edge, so the top row of a picture lands on the up side.
std::array<QuadVertex, 4> GetQuad(const Vector3f& up, const Vector3f& normal) {
    const Vector3f right{1, 0, 0};
    return {{{{}, normal, {0, 1}},
             {right, normal, {1, 1}},
             {up, normal, {0, 0}},
             {right + up, normal, {1, 0}}}};
}

std::vector<Vector3f> GetBox() {
    constexpr Vector3f faces[][2] = {{{0, 0, -1}, {0, 1, 0}}, {{0, 0, 1}, {0, 1, 0}},
                                     {{1, 0, 0}, {0, 1, 0}},  {{-1, 0, 0}, {0, 1, 0}},
                                     {{0, 1, 0}, {0, 0, 1}},  {{0, -1, 0}, {0, 0, 1}}};
    std::vector<Vector3f> points;
    for (const auto& [normal, up] : faces) {
        // For the face at +z, normal is (0, 0, 1) and up is (0, 1, 0), so right becomes (1, 0, 0)
        // and the first triangle runs (-1, -1, 1), (1, -1, 1), (1, 1, 1), counter-clockwise from
        // outside. Swapping the operands would negate right and turn the winding of every face
        // around.
        const Vector3f right = up.Cross(normal);
        points.insert(points.end(),
                      {normal - right - up, normal + right - up, normal + right + up,
                       normal - right - up, normal + right + up, normal - right + up});
    }
    return points;
}

template <typename Vertices>
StandardShape CreateShape(Renderer& renderer, const Ref<VertexLayout>& layout, Primitive primitive,
                          const Vertices& vertices, const char* name) {
    // The span takes arrays and vectors alike. The buffer needs the size in bytes but the draw
    // needs the number of vertices, which is 36 for the box.
    const std::span all(vertices);
    return {layout, renderer.CreateBuffer(uint32_t(all.size_bytes()), all.data(), name), primitive,
            uint32_t(all.size())};
}

}  // namespace

// Replaces the layout, vertex buffers and offsets in the encoder's bound state and leaves them so;
// a caller that goes on with vertices of its own must bind them again. The offsets are cleared
// because one left by an earlier draw would otherwise still apply to this buffer.
void StandardShape::Draw(RenderCommandEncoder& encoder) const {
    encoder.bound.vertexLayout = layout;
    encoder.bound.vertexBuffers = {vertices};
    encoder.bound.vertexOffsets = {};
    encoder.Draw(primitive, vertexCount);
}

std::unique_ptr<RenderResources> RenderResources::Create(Renderer& renderer,
                                                         FontListSource getInterfaceFonts) {
    // Logs and gives a null that converts to the return type. The half-built object is destroyed
    // on the way out.
    const auto fail = [](const String& message) {
        Core::Log::Write(Core::Log::error, U"UI::Gx::RenderResources::Create", message);
        return nullptr;
    };
    // The constructor is private, out of reach of std::make_unique. The object must not move
    // afterwards, as the fonts made by CreateFont hold its address.
    std::unique_ptr<RenderResources> resources(
        new RenderResources(renderer, std::move(getInterfaceFonts)));
    if (!resources->LoadPrograms())
        return fail(U"Failed to load shaders");
    resources->labelFonts = {
        resources->CreateFont(U"Fonts/DejaVuSans.ttf", labelFontSize, false),
        resources->CreateFont(U"Fonts/DejaVuSans-Bold.ttf", labelFontSize, true)};
    // GetLabelFont dereferences these without a check, so both must exist before the object is
    // handed out.
    if (!resources->labelFonts[0] || !resources->labelFonts[1])
        return fail(U"Failed to load fonts");
    // Neither of these steps reports a failure; a picture that is not there shows up later as a
    // null from GetImage.
    resources->LoadImages();
    resources->CreateShapes();
    return resources;
}

RenderResources::RenderResources(Renderer& renderer, FontListSource getInterfaceFonts)
    : renderer(renderer), getInterfaceFonts(std::move(getInterfaceFonts)) {}

// Defaulted here, where PrimitiveFont is a complete type. The header only declares it, and the
// unique_ptr members could not delete their fonts there.
RenderResources::~RenderResources() = default;

PrimitiveFont* RenderResources::GetUiFont(int32_t size, bool bold) {
    // A new pair of size and weight gets an empty entry first. If the font cannot be made the
    // entry stays empty, and the next call tries again.
    auto& font = uiFonts[{size, bold}];
    if (!font)
        font = CreateFont(
            bold ? String(U"Fonts/NotoSans-Bold.ttf") : String(U"Fonts/NotoSans-Regular.ttf"), size,
            bold);
    return font.get();
}

PrimitiveFont* RenderResources::GetFreeTypeFont(const Ref<FreeTypeFace>& face, int32_t pixelSize,
                                                float opticalSize) {
    if (!face)
        return nullptr;
    // The key holds the bare address of the face. That works because the font in the entry keeps
    // its face alive, so the address cannot pass to another face while the entry exists. Sizes
    // must match exactly: optical sizes 12 and 12.5 give two fonts.
    auto& font = freeTypeFonts[{face.Get(), pixelSize, opticalSize}];
    if (!font)
        font =
            std::make_unique<PrimitiveFont>(GlyphRenderer::ForEmSize(face, pixelSize, opticalSize));
    return font.get();
}

// Those without which no window shows anything. All others come when they are first drawn with.
bool RenderResources::LoadPrograms() {
    for (const ShaderProgram* program :
         {&Shaders::ScreenspaceVS, &Shaders::GaussianBlurFS, &Shaders::GaussianBlurFP16ClampFS,
          &Shaders::GaussianBlurRGBAFS, &Shaders::UIColorVS, &Shaders::UIColorFS,
          &Shaders::UITextureVS, &Shaders::UITextureFS, &Shaders::LineStipplingVS,
          &Shaders::LineStipplingFS, &Shaders::ViewportColorLineFS, &Shaders::ViewportSelectionFS,
          &Shaders::ViewportMultiSelectionFS}) {
        if (!GetProgram(*program))
            return false;
    }
    // These two come in variants, and only variant 0 is made ahead of time.
    return GetProgram(Shaders::ViewportColorLineVS, {0}) &&
           GetProgram(Shaders::ViewportSelectionVS, {0});
}

void RenderResources::LoadImages() {
    // Each index writes only its own slot and reads only constant names, so the loop needs no
    // lock.
    Core::Concurrency::ParallelFor(images.size(), [this](uint32_t i) {
        images[i] = Core::Resource::LoadImage(
            (std::string("Images/") + imageNames[i] + ".png").c_str(), true);
    });
}

void RenderResources::CreateShapes() {
    VertexElementDescriptor descriptor;
    descriptor.streams[0] = {{{.count = 3}}, sizeof(Vector3f)};
    const Ref<VertexLayout> positions = new VertexLayout(descriptor);
    // Read in pairs, these are six lines: the four edges, then the diagonals (0, 0) to (1, 1) and
    // (1, 0) to (0, 1).
    constexpr Vector3f crossedSquare[] = {{0, 0}, {1, 0}, {1, 0}, {1, 1}, {1, 1}, {0, 1},
                                          {0, 1}, {0, 0}, {0, 0}, {1, 1}, {1, 0}, {0, 1}};
    materialMappingBox = CreateShape(renderer, positions, Primitive::Lines, crossedSquare,
                                     "Material Mapping Box Vertices");
    standardBox =
        CreateShape(renderer, positions, Primitive::Triangles, GetBox(), "Standard Box Vertices");

    descriptor.streams[0] = {
        {{.count = 3},
         {.count = 3, .semantic = Semantic::Normal, .offset = offsetof(QuadVertex, normal)},
         {.count = 2, .semantic = Semantic::TexCoord, .offset = offsetof(QuadVertex, texCoord)}},
        sizeof(QuadVertex)};
    const Ref<VertexLayout> surfaces = new VertexLayout(descriptor);
    // GetQuad takes the up edge first and the normal second: (y, z) spans x and y and faces +z,
    // while (z, y) spans x and z and faces +y.
    const Vector3f y{0, 1, 0}, z{0, 0, 1};
    quadXY =
        CreateShape(renderer, surfaces, Primitive::TriangleStrip, GetQuad(y, z), "Quad vertices");
    quadXZ =
        CreateShape(renderer, surfaces, Primitive::TriangleStrip, GetQuad(z, y), "Quad vertices");
}

std::unique_ptr<PrimitiveFont> RenderResources::CreateFont(const String& resource, int32_t size,
                                                           bool bold) {
    const Ref<FreeTypeFace> face = FreeTypeFace::CreateFromResource(resource);
    if (!face)
        return nullptr;
    // The font keeps this function and may call it long after CreateFont has returned, so it must
    // not outlive this object.
    auto font =
        std::make_unique<PrimitiveFont>(GlyphRenderer::ForLineHeight(face, size, [this, bold] {
            // Calling an empty std::function would throw, so a missing source counts as having no
            // interface fonts.
            return getInterfaceFonts ? getInterfaceFonts(bold) : nullptr;
        }));
    font->PreloadCharacters();
    return font;
}

const TextureHandle& RenderResources::GetVolumetricNoise() {
    // The optional tells "not tried yet" from "tried and failed". A null handle is stored as well,
    // so a failed load is not repeated on each call.
    if (volumetricNoise)
        return *volumetricNoise;
    constexpr uint32_t size = 64;
    // The data carries no dimensions, so its length is the only check: at one byte per voxel it
    // must be 64 * 64 * 64 = 262144 bytes. Any other length counts as a failed load, since the
    // texture is filled from a bare pointer.
    const auto* voxels = Core::Resource::Find("Gx/HazeNoise.raw");
    return volumetricNoise.emplace(voxels && voxels->size == size * size * size
                                       ? renderer.CreateTexture({.kind = TextureKind::Volume,
                                                                 .format = Format::R8,
                                                                 .width = size,
                                                                 .height = size,
                                                                 .depth = size,
                                                                 .name = "Volumetric noise"},
                                                                voxels->data)
                                       : nullptr);
}

const TextureHandle& RenderResources::GetBlueNoise() {
    if (blueNoise)
        return *blueNoise;
    // The format is plain Bgra8 and not the sRGB one, so sampling returns the stored values
    // without a curve applied. As with the volumetric noise, a failure is remembered as a null
    // handle.
    const auto image = Core::Resource::LoadImage("Gx/LDR_LLL1_0.png", false);
    return blueNoise.emplace(image ? renderer.CreateTexture({.format = Format::Bgra8,
                                                             .width = image->width,
                                                             .height = image->height,
                                                             .name = "BlueNoise"},
                                                            image->GetPixels())
                                   : nullptr);
}

}  // namespace UI::Gx
