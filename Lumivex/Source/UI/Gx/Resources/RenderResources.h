#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <tuple>

#include "Core/Imaging/Image.h"
#include "UI/Gx/Device/RenderObjects.h"
#include "UI/Gx/Resources/ShaderProgramCache.h"

namespace Core {
class FontList;
class FreeTypeFace;
}  // namespace Core
namespace UI::Support {
class PrimitiveFont;
}

namespace UI::Gx {

// The pictures of widgets and overlays, by their names in the resource pack.
enum class UiImage {
    LiveInformationIcons,
    CameraWidget,
    ReportItemWidget,
    SmokeWidget,
    EnvironmentImageWidget,
    FocusPlaneWidget,
    ReflectionPlaneWidget,
    Dot,
    RoundPlate,
    SemiRoundLeftPlate,
    SemiRoundRightPlate,
    Key,
    PaperOn,
    PaperOff,
    FocusPlaneOff,
    FocusPlaneGrid,
    FocusPlaneSolid,
    FocusPlaneHeatmap,
    SelectionInsertionPoint,
    SelectionInformation,
    SelectionExit,
    SelectionDrag,
    SelectionControl,
    SelectionModify,
    NavigationZoom,
    NavigationOrtho,
    NavigationPan,
    SelectionChange,
    ViewOptions,
    ViewRecord,
    DrafterConvert,
    Count
};

class RenderCommandEncoder;

// A few vertices that many passes draw.
struct StandardShape {
    // With the programs and the transform that are bound.
    void Draw(RenderCommandEncoder& encoder) const;

    Core::Types::Ref<VertexLayout> layout;
    BufferHandle vertices;
    Platform::Graphics::Primitive primitive = Platform::Graphics::Primitive::Triangles;
    uint32_t vertexCount = 0;
};

// What all passes and widgets draw with. Lives from the making of the renderer to just before its
// end, and outlives all that draws. Main thread only.
class RenderResources {
public:
    static constexpr int32_t labelFontSize = 128;

    // Asked only for a character that the program's own fonts lack and for the first text that must
    // be shaped, as loading takes time.
    using FontListSource = std::function<Core::Types::Ref<Core::FontList>(bool bold)>;

    // Null when the device refuses the basic programs.
    static std::unique_ptr<RenderResources> Create(Renderer& renderer,
                                                   FontListSource getInterfaceFonts);
    ~RenderResources();

    // GetProgram(Shaders::ShadowMapVS, {isCube, hasJoints}); null when the device refuses it.
    const Program* GetProgram(const ShaderProgram& program,
                              std::initializer_list<size_t> choices = {}) {
        return programs.GetProgram(program.Choose(choices));
    }

    // Null when the pack lacks it.
    const Core::Imaging::Image* GetImage(UiImage image) const {
        return images[size_t(image)].Get();
    }

    // For labels and texts in views, of one width on every computer. Drawn at the scale
    // 1 / labelFontSize, its lines are one unit high.
    Support::PrimitiveFont& GetLabelFont(bool bold = false) const { return *labelFonts[bold]; }
    // For widgets. The size is the height of a line in pixels. Null when it cannot be made.
    Support::PrimitiveFont* GetUiFont(int32_t size, bool bold);
    // For shaped text. The size is that of the em, in pixels.
    Support::PrimitiveFont* GetFreeTypeFont(const Core::Types::Ref<Core::FreeTypeFace>& face,
                                            int32_t pixelSize, float opticalSize);

    // For the haze, loaded at first use. Null when that fails.
    const TextureHandle& GetVolumetricNoise();
    const TextureHandle& GetBlueNoise();

    Renderer& renderer;
    const FontListSource getInterfaceFonts;
    ShaderProgramCache programs{renderer};

    // Unit squares from the origin, with position, normal and texture coordinate. The picture
    // stands on the x axis.
    StandardShape quadXY, quadXZ;
    // Positions only
    StandardShape materialMappingBox;  // the edges and diagonals of quadXY, as lines
    StandardShape standardBox;         // from -1 to 1, counter-clockwise from outside

private:
    RenderResources(Renderer& renderer, FontListSource getInterfaceFonts);
    bool LoadPrograms();
    void LoadImages();
    void CreateShapes();
    std::unique_ptr<Support::PrimitiveFont> CreateFont(const Core::Types::String& resource,
                                                       int32_t size, bool bold);

    std::array<Core::Types::Ref<Core::Imaging::Image>, size_t(UiImage::Count)> images;
    std::optional<TextureHandle> volumetricNoise, blueNoise;
    std::array<std::unique_ptr<Support::PrimitiveFont>, 2> labelFonts;
    std::map<std::tuple<int32_t, bool>, std::unique_ptr<Support::PrimitiveFont>> uiFonts;
    // Each font keeps its face alive.
    std::map<std::tuple<const Core::FreeTypeFace*, int32_t, float>,
             std::unique_ptr<Support::PrimitiveFont>>
        freeTypeFonts;
};

}  // namespace UI::Gx
