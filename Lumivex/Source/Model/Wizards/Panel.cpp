#include "Model/Wizards/Panel.h"

#include <algorithm>

#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Wizards/FaceBuilder.h"
#include "Model/Wizards/PanelMaskTextureCache.h"
#include "Model/Wizards/WizardRecord.h"

namespace Model::Wizards {

namespace {

constexpr uint32_t firstVersionWithFrames = 220000002;
constexpr uint32_t firstVersionWithTwoPitches = 2023000006;
constexpr uint32_t firstVersionWithCircuit = 2024000016;

constexpr uint32_t recognizedLibraryScheme = 3;
constexpr float faceClearance = 0.002f;  // in front of the cabinet
constexpr uint32_t maxPixelsEachWay = 65'536;
constexpr float minLitFraction = 1.0f / (PanelMaskTextureCache::size * PanelMaskTextureCache::size);

void VisitPitch(Panel& panel, WizardRecord& record) {
    float &horizontal = panel.HorizontalPixelPitch.Edit(),
          &vertical = panel.VerticalPixelPitch.Edit();
    if (!record.IsTagged() && record.Has(firstVersionWithTwoPitches)) {
        record.Visit(horizontal);
        record.Visit(vertical);
        return;
    }
    float pitch = std::max(horizontal, vertical);
    record.Visit(pitch, U"PixelPitch");
    if (record.SetsValues())
        horizontal = vertical = pitch;
}

void AddBars(const Panel& panel, Base::BodyModelBuilder& builder) {
    const float innerWidth = panel.Width - 2 * panel.FrameWidth;
    const float innerHeight = panel.Height - 2 * panel.FrameHeight;
    const auto addPair = [&](const Vector3f& centre, float width, float height) {
        builder.AddBoxAt(centre, {width, height, panel.Depth});
        builder.AddBoxAt(-centre, {width, height, panel.Depth});
    };
    if (panel.FrameHeight > 0)
        addPair({0, (panel.Height - panel.FrameHeight) / 2, 0}, panel.Width, panel.FrameHeight);
    if (panel.FrameWidth > 0)
        addPair({(panel.FrameWidth - panel.Width) / 2, 0, 0}, panel.FrameWidth, innerHeight);
    if (panel.RibWidth > 0)
        builder.AddBox({panel.RibWidth, innerHeight, panel.Depth});
    if (panel.RibHeight > 0 && panel.RibWidth == 0) {
        builder.AddBox({innerWidth, panel.RibHeight, panel.Depth});
    } else if (panel.RibHeight > 0) {
        const float half = (innerWidth - panel.RibWidth) / 2;
        addPair({(panel.RibWidth + half) / 2, 0, 0}, half, panel.RibHeight);
    }
}

}  // namespace

void Panel::Accept(Base::ProjectVisitor& visitor) {
    if (!visitor.VisitPanel(*this))
        Wizard::Accept(visitor);
}

void Panel::VisitRecord(WizardRecord& record) {
    const bool hasFrames = record.Has(firstVersionWithFrames);
    if (hasFrames)
        record.VisitByteFlag(Editable, U"Editable");
    record.VisitLibraryLink(LibraryIdentifier, LibraryRevision, LibrarySchemeRevision,
                            LibrarySchemeRevisionRecognizedAtSave, recognizedLibraryScheme);
    record.Visit(Make, U"Make");
    record.Visit(Name, U"Name");
    record.Visit(Width, U"Width");
    if (hasFrames) {
        record.Visit(FrameWidth, U"FrameWidth");
        record.Visit(RibWidth, U"RibWidth");
    }
    record.Visit(Height, U"Height");
    if (hasFrames) {
        record.Visit(FrameHeight, U"FrameHeight");
        record.Visit(RibHeight, U"RibHeight");
    }
    record.Visit(Depth, U"Depth");
    VisitPitch(*this, record);
    record.Visit(PixelWidth, U"PixelWidth");
    record.Visit(PixelHeight, U"PixelHeight");
    if (hasFrames) {
        record.Visit(PixelStripGapWidth, U"PixelStripGapWidth");
        record.Visit(PixelStripGapHeight, U"PixelStripGapHeight");
    }
    record.Visit(Luminance, U"Luminance");
    record.Visit(Intensity, U"Intensity");
    record.Visit(Weight, U"Weight");
    record.Visit(Rating, U"Rating");
    if (record.Has(firstVersionWithCircuit))
        record.Visit(Circuit);
    record.VisitMaterial(Face);
}

void Panel::AddToKey(Base::BodyModelKey& key) const {
    key.Add(Width, FrameWidth, RibWidth, Height, FrameHeight, RibHeight, Depth);
}

void Panel::BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const {
    if (&part == Face.Get()) {
        const float x = Width / 2, y = Height / 2, z = Depth / 2 + faceClearance;
        FaceBuilder(builder).AddFlat({{{-x, y, z}, {x, y, z}, {x, -y, z}, {-x, -y, z}}},
                                     [&](Vector3f p) {
                                         return Vector2f{p.x + x, p.y + y};
                                     });
    } else if (FrameWidth == 0 && FrameHeight == 0 && RibWidth == 0 && RibHeight == 0) {
        builder.AddBox({Width, Height, Depth});
    } else {
        AddBars(*this, builder);
    }
    builder.DetectEdges();
}

void Panel::BuildBodyModel() {
    if (const Base::Project* project = GetProject())
        UpdateMasks(project->GetPanelMaskTextureCache());
    Wizard::BuildBodyModel();
}

Panel::PixelGrid Panel::GetPixelGrid() const {
    // A pitch that divides the size evenly must not lose a pixel to rounding.
    const auto count = [](float size, float pitch) {
        return std::max(LimitCount(size / pitch + 0.01f, maxPixelsEachWay), 1u);
    };
    return {count(Width, HorizontalPixelPitch), count(Height, VerticalPixelPitch)};
}

void Panel::UpdateMasks(PanelMaskTextureCache& cache) {
    const PixelGrid grid = GetPixelGrid();
    const auto limit = [](float fraction) {
        return fraction > 0 ? std::min(fraction, 1.0f) : 0.0f;
    };
    const auto getPartOfCell = [&](float width, float height) {
        return Vector2f{limit(grid.Columns * width / Width), limit(grid.Rows * height / Height)};
    };
    const Vector2f lit = getPartOfCell(PixelWidth, PixelHeight);
    const Vector2f gaps = getPartOfCell(PixelStripGapWidth, PixelStripGapHeight);
    masks.Pixel = cache.GetTexture(PanelMaskTextureCache::Kinds::Pixel, lit.x, lit.y);
    masks.LitFraction = std::max(lit.x * lit.y, minLitFraction);
    masks.Strip = gaps == Vector2f()
                      ? nullptr
                      : cache.GetTexture(PanelMaskTextureCache::Kinds::Strip, gaps.x, gaps.y);
}

Wizard::Matrix4f Panel::GetDefaultMaterialMappingTransformation() const {
    return Matrix4f::FromTranslation({-Width / 2, -Height / 2, 0});
}

}  // namespace Model::Wizards
