#pragma once

#include <cstdint>
#include <memory>

#include "Model/Base/Bodies/MaterialColor.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Media/ImageStoredImageData.h"
#include "Model/Base/Media/MediaStreamBroker.h"
#include "Model/Base/Records/RecordedItem.h"

namespace Model::Base {

class TextureGenerator;

// The surface of a body. The project lists its materials, and each object that shows one owns a
// copy with the same identifier (MaterialProperty). An edit of any of them reaches all the others
// and gives them a new identifier, so that one identifier always stands for one look.
class Material final : public RecordedItem<Material> {
public:
    // What the alpha of the base colour's texture does.
    enum class AlphaModes : uint32_t { Opaque, Blend, Mask };
    using Texture = Core::Types::Ref<ImageStoredImageData>;

    // The entry of the library that a material still equals.
    struct LibraryLink {
        Core::Types::Uuid Identifier;  // nil for none
        uint32_t Revision = 0;
        uint32_t SchemeRevision = 0;

        bool operator==(const LibraryLink&) const = default;
    };

    // Follows the news of every property but the name and the link.
    static constexpr uint32_t appearanceChanged = 0x2EF001;

    explicit Material(Project* project);

    void Attach(DocumentNode* newParent, bool replayed, bool silent) override;
    void Detach(bool replayed) override;
    void NotifyPropertyChanged(PropertyChange change) override;
    void NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) override;

    // With `renewIdentity` a material of its own, without the link and the generator; else a copy
    // that follows the edits of this one.
    std::unique_ptr<Material> Clone(Project* target, bool renewIdentity) const;

    // Looks for the stream in the project's network, unless it has been found.
    void RefreshMediaStream();

    static constexpr Core::Types::String elementName = U"Material";
    void VisitRecord(RecordVisitor& record);

    DocumentProperty<Core::Types::String> Name{this, 0x2E0001, U""};
    // The metres that one repetition of the textures covers.
    DocumentProperty<float> Width{this, 0x2E0002, 1.0f};
    DocumentProperty<float> Height{this, 0x2E0003, 1.0f};
    DocumentProperty<MaterialColor> BaseColor{this, 0x2E0004,
                                              MaterialColor::FromRgb({200, 200, 200})};
    DocumentProperty<Texture> BaseColorTexture{this, 0x2E0005};
    DocumentProperty<AlphaModes> AlphaMode{this, 0x2E0006};
    DocumentProperty<float> AlphaCutoff{this, 0x2E0007, 0.5f};  // of a mask
    DocumentProperty<float> Metallic{this, 0x2E0008};
    DocumentProperty<Texture> MetallicTexture{this, 0x2E0009};
    DocumentProperty<float> Roughness{this, 0x2E000A, 0.8f};
    DocumentProperty<Texture> RoughnessTexture{this, 0x2E000B};
    DocumentProperty<Texture> NormalTexture{this, 0x2E000C};
    DocumentProperty<float> NormalScale{this, 0x2E000D, 1.0f};
    DocumentProperty<bool> NormalYFlip{this, 0x2E000E};
    DocumentProperty<Texture> OcclusionTexture{this, 0x2E000F};
    DocumentProperty<float> OcclusionStrength{this, 0x2E0010, 1.0f};
    DocumentProperty<float> Luminance{this, 0x2E0011};  // cd/m² that it emits
    DocumentProperty<MaterialColor> EmissiveColor{this, 0x2E0012,
                                                  MaterialColor::FromRgb({255, 255, 255})};
    DocumentProperty<Texture> EmissiveTexture{this, 0x2E0013};
    DocumentNodeReferenceProperty<Base::TextureGenerator> TextureGenerator{this, 0x2E0014};
    DocumentProperty<MediaStreamBinding> VideoStream{this, 0x2E0015};  // files hold its name alone
    DocumentProperty<float> Fluorescence{this, 0x2E0016};
    DocumentProperty<Texture> FluorescenceTexture{this, 0x2E0017};
    DocumentProperty<float> Transparency{this, 0x2E0018};  // 1 is clear
    DocumentProperty<float> Backprojection{this, 0x2E0019};
    DocumentProperty<float> Tint{this, 0x2E001A};
    DocumentProperty<float> Frost{this, 0x2E001B};
    DocumentProperty<bool> DoubleSided{this, 0x2E001C, true};
    DocumentProperty<bool> Forwardise{this, 0x2E001D, true};

    DocumentProperty<LibraryLink> Library{this, 0x2E001E};  // any edit ends it
    uint32_t LibrarySchemeRevisionRecognizedAtSave = 0;
    MediaStreamBroker Broker;  // the pictures of VideoStream, while the material is attached
    bool Synchronizing = false;

private:
    void VisitLibraryLink(RecordVisitor& record);
    void VisitSources(RecordVisitor& record);
    void ReadTagged(RecordVisitor& record);
    void CompleteOlder(const RecordVisitor& record);
    void ShareEdit(PropertyChange change);
};

}  // namespace Model::Base
