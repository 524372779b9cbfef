#pragma once

#include <memory>
#include <mutex>

#include "Communication/Base/LaserImage.h"
#include "Core/Imaging/Image.h"
#include "Core/Types/Composite/Mesh.h"
#include "Model/Base/Bodies/BodyModel.h"

namespace Model::Base {

class Material;
class PlotSymbol;

// What every project needs from the resource pack. It never changes, and belongs to no document.
class ModelResources {
public:
    template <typename T>
    using Ref = Core::Types::Ref<T>;

    // Null when something is missing that the program cannot do without.
    static std::unique_ptr<ModelResources> Load();
    static const ModelResources* Get();  // those loaded last, while they live; else null
    ~ModelResources();

    // Decoded when it is first shown. From any thread.
    const Ref<Core::Imaging::Image>& GetTestCardImage() const;

    Ref<Communication::Base::LaserImage> LaserTestCard;
    std::unique_ptr<PlotSymbol> PowerBoltSymbol;
    // These three may be null.
    std::unique_ptr<PlotSymbol> CentrifugalPumpSymbol;
    Ref<Core::Types::Composite::Mesh> SphereMesh, SimpleSphereMesh;

    Ref<const BodyModel> ActorHeadBase, ActorHeadEyes, ActorHeadLips;
    Ref<const BodyModel> ActorHeadHairShort, ActorHeadHairLong, ActorHeadMoustache, ActorHeadBeard;
    Ref<const BodyModel> ActorHandOpenRight, ActorHandClosedLeft;
    Ref<const BodyModel> ActorShoePlainRight, ActorShoePlainRightFoot, ActorShoePlainRightHeel;
    Ref<const BodyModel> ActorShoeHighHeelRight, ActorShoeHighHeelRightFoot;

    std::unique_ptr<Material> TrussMaterial, DarkTrussMaterial;

private:
    ModelResources();

    mutable std::once_flag testCardDecoded;
    mutable Ref<Core::Imaging::Image> testCardImage;
};

}  // namespace Model::Base
