#pragma once

#include "Core/Imaging/Image.h"
#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

class PanelMaskTextureCache;

// A tile of an LED wall about its origin, which shines towards +z. Its pixels are no geometry: the
// renderer repeats the masks across the face.
class Panel final : public Wizard {
public:
    struct PixelGrid {
        uint32_t Columns, Rows;  // at least 1
    };
    // Of one cell of the grid. A panel outside a project has none.
    struct Masks {
        Core::Types::Ref<Core::Imaging::Image> Pixel;
        Core::Types::Ref<Core::Imaging::Image> Strip;  // null without gaps
        float LitFraction = 1;                         // of the face; above 0
    };

    explicit Panel(Base::Project* project) : Wizard(project, Base::NodeType::Panel, Kinds::Panel) {}

    void Accept(Base::ProjectVisitor& visitor) override;
    void BuildBodyModel() override;

    PixelGrid GetPixelGrid() const;
    const Masks& GetMasks() const { return masks; }

    Part Face{this, 0x270001, mappable};
    Part Frame{this, 0x270002, {.Color = {21, 21, 21}, .Roughness = 0.65f, .Metallic = 0.95f}};
    Property<Core::Types::String> Make{this, 0x270003, U""};
    Property<Core::Types::String> Name{this, 0x270004, U""};
    // Without any bars of a frame or ribs the cabinet is solid.
    Property<float> Width{this, 0x270005, 0.4f};
    Property<float> FrameWidth{this, 0x270006};  // of the bars left and right
    Property<float> RibWidth{this, 0x270007};    // of the upright one in the middle
    Property<float> Height{this, 0x270008, 0.4f};
    Property<float> FrameHeight{this, 0x270009};
    Property<float> RibHeight{this, 0x27000A};
    Property<float> Depth{this, 0x27000B, 0.08f};
    Property<float> HorizontalPixelPitch{this, 0x27000C, 0.0111f};
    Property<float> VerticalPixelPitch{this, 0x27000D, 0.0111f};
    Property<float> PixelWidth{this, 0x27000E, 0.005f};
    Property<float> PixelHeight{this, 0x27000F, 0.0025f};
    Property<float> PixelStripGapWidth{this, 0x270010};  // through which one sees what is behind
    Property<float> PixelStripGapHeight{this, 0x270011};
    Property<float> Luminance{this, 0x270012, 5000.0f};  // cd/m², across the face
    Property<float> Intensity{this, 0x270013, 1.0f};     // a factor of that
    Property<float> Rating{this, 0x270014, 400.0f};      // watts
    Property<float> Weight{this, 0x270015, 10.0f};       // kilograms
    Property<Core::Types::String> Circuit{this, 0x270016, U""};

    bool Editable = false;
    Core::Types::Uuid LibraryIdentifier;
    uint32_t LibraryRevision = 0;
    uint32_t LibrarySchemeRevision = 0;
    uint32_t LibrarySchemeRevisionRecognizedAtSave = 0;

private:
    void VisitRecord(WizardRecord& record) override;
    void AddToKey(Base::BodyModelKey& key) const override;
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
    Matrix4f GetDefaultMaterialMappingTransformation() const override;
    void UpdateMasks(PanelMaskTextureCache& cache);

    Masks masks;
};

}  // namespace Model::Wizards
