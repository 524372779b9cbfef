#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "Core/Imaging/Image.h"
#include "Core/Types/Ref.h"
#include "Model/Base/Dmx/UniversePatchProperty.h"
#include "Model/Base/Dmx/UniversePatchable.h"
#include "Model/Base/Project/ProjectItem.h"

namespace Model::Base {

class RecordVisitor;

// Turns DMX levels into a picture that materials show. Its channels are cells, each of one colour:
//
//   a matrix       has them row by row, two pixels wide and high
//   a star cloth   has LEDs of one pixel at random places; LED k shows cell k modulo CellCount
//
// An edit of anything but the patch gives it a new identifier, as what snapshots have recorded for
// the old one no longer fits.
class TextureGenerator final : public ProjectItem, public UniversePatchable {
public:
    enum class Types : uint32_t { Matrix, StarCloth };
    // The channels of a cell.
    enum class PatchModes : int32_t { Dimmer, RGB, WRGB, RGBW, IRGB, IRGBW };

    TextureGenerator(Project* project, Types type);

    void Detach(bool replayed) override;
    void NotifyPropertyChanged(PropertyChange change) override;
    void NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) override;

    // The copy is unpatched.
    std::unique_ptr<TextureGenerator> Clone(Project* target, bool renewIdentity) const;
    bool CanSerialize(const ProjectSerializationContext& context) const;
    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer);
    // Null, and a failed context, when the data is damaged.
    static std::unique_ptr<TextureGenerator> Deserialize(ProjectDeserializationContext& context,
                                                         Core::IO::StreamReader& reader,
                                                         Project* project);

    Core::Types::Uuid GetFixtureIdentifier() const override { return Identifier; }
    UniversePatchProperty& GetPatchProperty() override { return Patch; }
    Core::Types::String GetMake() const override { return U"Lumivex"; }
    Core::Types::String GetName() const override { return U"Texture Generator"; }
    Core::Types::Uuid GetModeIdentifier() const override;
    uint16_t GetChannelCount() const override;
    void GetChannels(std::vector<PatchChannel>& channels) const override;

    // Whether levels that a snapshot has recorded for that mode are meant for the present one.
    // Snapshots know each mode by either of two identifiers.
    bool IsRecordedMode(const Core::Types::Uuid& mode) const;

    // Null until it is attached, and for a size that no picture can have. New levels raise the
    // revision of the picture; a new size brings another picture.
    const Core::Types::Ref<Core::Imaging::Image>& GetImage() const { return image; }

    const Types Type;

    DocumentProperty<int32_t> Columns{this, 0x470001, 3};
    DocumentProperty<int32_t> Rows{this, 0x470002, 1};
    DocumentProperty<float> Width{this, 0x470003, 4.0f};  // of the cloth, in metres
    DocumentProperty<float> Height{this, 0x470004, 6.0f};
    DocumentProperty<int32_t> LEDDiameter{this, 0x470005, 6};  // millimetres
    DocumentProperty<int32_t> LEDCount{this, 0x470006, 144};
    DocumentProperty<int32_t> CellCount{this, 0x470007, 1};
    UniversePatchProperty Patch;
    DocumentProperty<PatchModes> PatchMode;

private:
    void VisitRecord(RecordVisitor& record);
    uint64_t GetCellCount() const;

    bool PullLevels();  // false when they are the same as before
    void ResizeImage();
    void PlaceLEDs();
    void Rebuild();
    void Draw();

    DmxUniverse::Levels levels{};  // from its first channel on
    Core::Types::Ref<Core::Imaging::Image> image;
    std::vector<uint32_t> ledPixels;  // where each LED is in the picture
};

}  // namespace Model::Base
