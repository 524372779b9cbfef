/*
 * Loads the built-in models, symbols and materials from the application's resources and makes them
 * reachable from everywhere. Load runs the constructor, which does the imports and builds the
 * materials, then checks the required entries, adds the body parts of the actors and only then
 * publishes the set for Get. The caller of Load owns the set, and its destruction withdraws it
 * again. The picture of the test card is the exception: it is decoded when first asked for.
 */
#include "Model/Base/Project/ModelResources.h"

#include <utility>

#include "Core/Resource.h"
#include "Interoperability/WaveFront/LaserImageImportConveyor.h"
#include "Interoperability/WaveFront/MeshImportConveyor.h"
#include "Interoperability/WaveFront/PlotSymbolImportConveyor.h"
#include "Model/Base/Bodies/Material.h"
#include "Model/Wizards/BodyResource.h"

namespace Model::Base {

using Communication::Base::LaserImage;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Mesh;
namespace WaveFront = Interoperability::WaveFront;

namespace {

// Does not own the set. Null until a Load succeeds and again once that set is destroyed. It is a
// plain pointer, so neither may happen while another thread calls Get.
const ModelResources* instance = nullptr;

// Pairs a member with the resource that fills it. Load goes through the table, so a further part
// needs its member and a row here, and its resource then becomes required.
constexpr std::pair<Ref<const BodyModel> ModelResources::*, const char*> actorParts[] = {
    {&ModelResources::ActorHeadBase, "Models/ActorHeadBase.v9r"},
    {&ModelResources::ActorHeadEyes, "Models/ActorHeadEyes.v9r"},
    {&ModelResources::ActorHeadLips, "Models/ActorHeadLips.v9r"},
    {&ModelResources::ActorHeadHairShort, "Models/ActorHeadHairShort.v9r"},
    {&ModelResources::ActorHeadHairLong, "Models/ActorHeadHairLong.v9r"},
    {&ModelResources::ActorHeadMoustache, "Models/ActorHeadMoustache.v9r"},
    {&ModelResources::ActorHeadBeard, "Models/ActorHeadBeard.v9r"},
    {&ModelResources::ActorHandOpenRight, "Models/ActorHandOpenRight.v9r"},
    {&ModelResources::ActorHandClosedLeft, "Models/ActorHandClosedLeft.v9r"},
    {&ModelResources::ActorShoePlainRight, "Models/ActorShoePlainRight.v9r"},
    {&ModelResources::ActorShoePlainRightFoot, "Models/ActorShoePlainRightFoot.v9r"},
    {&ModelResources::ActorShoePlainRightHeel, "Models/ActorShoePlainRightHeel.v9r"},
    {&ModelResources::ActorShoeHighHeelRight, "Models/ActorShoeHighHeelRight.v9r"},
    {&ModelResources::ActorShoeHighHeelRightFoot, "Models/ActorShoeHighHeelRightFoot.v9r"},
};

// The importer passes what it reads to the conveyor, from which the triangles are moved into the
// mesh. A failed import gives null, and it is up to the caller to test for that.
Ref<Mesh> ImportObjModel(const String& entry) {
    WaveFront::MeshImportConveyor conveyor;
    if (!WaveFront::Importer(conveyor).ImportResource(entry))
        return nullptr;
    const Ref<Mesh> mesh(new Mesh);
    mesh->Triangles = std::move(conveyor.Triangles);
    return mesh;
}

Ref<LaserImage> ImportLaserImage(const String& entry) {
    WaveFront::LaserImageImportConveyor conveyor({255, 255, 255});
    if (!WaveFront::Importer(conveyor).ImportResource(entry))
        return nullptr;
    const Ref<LaserImage> image(new LaserImage);
    image->SetPoints(conveyor.Points);
    return image;
}

std::unique_ptr<PlotSymbol> ImportPlotSymbol(const String& entry, const String& name) {
    WaveFront::PlotSymbolImportConveyor conveyor;
    if (!WaveFront::Importer(conveyor).ImportResource(entry))
        return nullptr;
    auto symbol = std::make_unique<PlotSymbol>(nullptr);
    symbol->SetShapes(std::move(conveyor.Shapes));
    symbol->Name.Edit() = name;
    return symbol;
}

constexpr const char* testCardEntry = "Images/VideoTestCard.png";

Ref<ImageStoredImageData> LoadTexture(const char* name) {
    return ImageStoredImageData::CreateFromResource(name, false);
}

std::unique_ptr<Material> CreateTrussMaterial() {
    auto material = std::make_unique<Material>(nullptr);
    // The identifier is fixed, so that the material can be recognised by it from one run to the
    // next. It must differ from that of the dark one.
    material->Identifier = Uuid::FromString(U"25210B0D-2990-41ED-A94D-F56C780186B8");
    material->BaseColor.Edit() = MaterialColor::FromRgb({255, 255, 255});
    material->BaseColorTexture.Edit() = LoadTexture("Textures/AluTruss_Metal009_1K_Color.jpg");
    material->Metallic.Edit() = 1;
    material->MetallicTexture.Edit() = LoadTexture("Textures/AluTruss_Metal009_1K_Metalness.jpg");
    material->Roughness.Edit() = 0.8f;
    material->RoughnessTexture.Edit() = LoadTexture("Textures/AluTruss_Metal009_1K_Roughness.jpg");
    material->NormalTexture.Edit() = LoadTexture("Textures/AluTruss_Metal009_1K_NormalGL.jpg");
    material->NormalScale.Edit() = 0.5f;
    material->Forwardise.Edit() = true;
    return material;
}

// Has no textures, just plain values: a dark grey that is not metallic and rather glossy, as
// roughness runs from 0 for smooth to 1 for matt.
std::unique_ptr<Material> CreateDarkTrussMaterial() {
    auto material = std::make_unique<Material>(nullptr);
    material->Identifier = Uuid::FromString(U"09393E47-C3BA-40EF-BC3A-1265521911C4");
    material->BaseColor.Edit() = MaterialColor::FromRgb({50, 50, 50});
    material->Metallic.Edit() = 0;
    material->Roughness.Edit() = 0.1f;
    return material;
}

}  // namespace

// A failed import does not stop the constructor but leaves its member null, which Load looks at
// afterwards. The actor parts are still null at the end of it.
ModelResources::ModelResources()
    : LaserTestCard(ImportLaserImage(U"Models/LaserTestCard.obj")),
      PowerBoltSymbol(ImportPlotSymbol(U"Models/PowerBolt.obj", U"")),
      CentrifugalPumpSymbol(ImportPlotSymbol(U"Models/CentrifugalPump.obj", U"Centrifugal Pump")),
      SphereMesh(ImportObjModel(U"Models/Sphere.obj")),
      SimpleSphereMesh(ImportObjModel(U"Models/SimpleSphereIco.obj")),
      TrussMaterial(CreateTrussMaterial()),
      DarkTrussMaterial(CreateDarkTrussMaterial()) {}

ModelResources::~ModelResources() {
    // A set that Load gave up was never published, and a later Load may have replaced this one. If
    // A is loaded, then B, and A is destroyed, Get must go on returning B.
    if (instance == this)
        instance = nullptr;
}

const Ref<Core::Imaging::Image>& ModelResources::GetTestCardImage() const {
    // The first call decodes the image, and other threads that come meanwhile wait for it. A null
    // result is kept and not tried again, whereas after an exception the next call makes a new
    // attempt. The returned reference is valid as long as this object.
    std::call_once(testCardDecoded,
                   [this] { testCardImage = Core::Resource::LoadImage(testCardEntry, false); });
    return testCardImage;
}

std::unique_ptr<ModelResources> ModelResources::Load() {
    std::unique_ptr<ModelResources> resources(new ModelResources);
    // For the test card it is enough here that the entry exists, since decoding is left to
    // GetTestCardImage.
    if (!Core::Resource::Find(testCardEntry) || !resources->LaserTestCard ||
        !resources->PowerBoltSymbol)
        return nullptr;
    for (const auto& [part, entry] : actorParts) {
        // Assigns the part to the member of the set that the row points to, then tests it.
        // Returning null destroys the half-filled set and leaves an earlier published one in
        // place.
        if (!(*resources.*part = Wizards::BodyResource::Load(entry)))
            return nullptr;
    }
    // Comes last, so that Get does not hand out a set with parts still to be loaded.
    instance = resources.get();
    return resources;
}

const ModelResources* ModelResources::Get() {
    return instance;
}

}  // namespace Model::Base
