/*
 * Keeps one drawable body in step with the object that it belongs to. News of the object or of its
 * children arrives through the extension callbacks, is turned into bits of `staleParts`, and puts
 * the instance into the owner's list of stale ones; no derived data are recomputed there. The
 * renderer later takes the bits and calls the update methods, with mesh and material before the
 * transform, which needs a mesh or a panel. Passes then read the cached members, while the
 * view-dependent methods combine these with a `RenderView` to tell whether and where the body is
 * drawn.
 */
#include "UI/Gx/Bodies/BodyRenderInstance.h"

#include <numbers>

#include "Model/Base/Bodies/Body.h"
#include "Model/Base/Bodies/Material.h"
#include "Model/Base/Bodies/MaterialProperty.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingFixturePart.h"
#include "Model/Base/Lighting/LightingShape.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/ModelResources.h"
#include "Model/Base/Scenery/RasterImage.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Scenery/Truss.h"
#include "Model/Wizards/WizardPart.h"
#include "UI/Gx/Bodies/BodyRenderer.h"
#include "UI/Gx/Bodies/BodySkin.h"
#include "UI/Gx/Bodies/MaterialCache.h"
#include "UI/Gx/Bodies/ParticleMesh.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Scene/Displacement.h"
#include "UI/Gx/Scene/ExtensionKind.h"
#include "UI/Gx/Scene/RenderView.h"
#include "UI/Gx/Shaders.h"

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Sphere;
using Core::Types::Composite::Vector3f;
using Model::Base::Body;
using Model::Base::BodyModel;
using Model::Base::DocumentNode;
using Model::Base::FilterSet;
using Model::Base::Fixture;
using Model::Base::ModelSpace;
using Model::Base::NodeType;
using Model::Base::Object;
using Model::Base::PropertyChange;
using Model::Base::ViewClass;

namespace {

// In metres: a plot from above shows fixtures over the trusses that they hang on.
constexpr float fixtureLift = 1.5f;

// What news makes stale, be it of the object or of a node below it.
uint32_t GetStaleParts(uint32_t id) {
    using namespace Model::Base;
    using enum BodyRenderInstance::Stale;
    // Single properties are matched first. An id that is not listed here falls through to the
    // switch on its node type.
    switch (id) {
        case Object::layerId:
        case Object::affectsLightId:
        case Object::visibilityChanged:
        case LightingFixture::plotSymbolUseId:
        case Fixture::plotSymbolId:
        case Object::selectedId:
        case Object::highlightedId:
        case Object::markedId:
        case FixtureController::patchId:
            return staleVisibility;
        case Object::motionFixtureChanged:
        case Object::drawingChanged:
        case Object::motionId:
        case Object::lightChanged:
        case LightingFixture::posesChanged:
        case LightingFixture::mountId:
        case Body::scaleId:
        case LightingFixturePart::mountOffsetId:
        case LightingFixturePart::livePoseTransformationId:
        case LightingShape::diameterId:
            return staleTransform;
        // A transform is not asked for here: `BodyRenderer::UpdateInstance` adds it, and the
        // animation, when another mesh really comes of it.
        case Body::modelId:
            return staleMesh;
        case Static::animationId:
        case Static::animationSpeedId:
            return staleAnimation;
        // With a normal map the mesh needs tangents.
        case Static::materialSlotId:
        case Truss::materialSlotId:
        case Model::Wizards::WizardPart::materialSlotId:
            return staleMesh | staleMaterial;
        case Truss::colorId:
            return staleMaterial;
    }
    // The upper 16 bits of an id name the type of the node, so this catches the remaining
    // properties of these types without listing them. For other ids the result is 0, which
    // `Invalidate` ignores.
    switch (NodeType(id & 0xFFFF0000)) {
        case NodeType::Material:
            return staleMesh | staleMaterial;
        case NodeType::Panel:
        case NodeType::RasterImage:
            return staleMaterial;
        default:
            return 0;
    }
}

// There are two links to follow, and either may be empty. The result is then null, which goes into
// the mesh key as it is.
const BodyModel* GetModel(const Body* body) {
    return body && body->Model.Get() ? body->Model.Get()->Model.Get() : nullptr;
}

// Works out once, when visibility is renewed, what `IsReplacedBySymbol` later tests for each view.
// An object that is no fixture, or a fixture without a plot symbol, keeps its body.
DisplayCode GetDisplayCode(const Object& object, DrawClass drawClass) {
    using Model::Base::PlotSymbolUses;
    const Fixture* fixture = As<Fixture>(object);
    if (!fixture || !fixture->PlotSymbol)
        return DisplayCode::Body;
    // The shape of the light gives way in plans whatever the use of the symbol is; only the body
    // of the fixture depends on `PlotSymbolUse`.
    if (drawClass == DrawClass::LightingShape)
        return DisplayCode::SymbolInPlans;
    if (drawClass != DrawClass::FixtureBody)
        return DisplayCode::Body;
    // The cast is not checked. It relies on the draw class `FixtureBody` being given only to
    // bodies of lighting fixtures.
    const PlotSymbolUses use =
        static_cast<const Model::Base::LightingFixture&>(object).PlotSymbolUse;
    if (use == PlotSymbolUses::TopView)
        return DisplayCode::SymbolFromAbove;
    return use == PlotSymbolUses::AllViews ? DisplayCode::SymbolInPlans : DisplayCode::Body;
}

}  // namespace

// The owner's list of stale instances keeps the address of this one from here on, so it must not
// move in memory. With all parts stale, the first update fills in everything.
BodyRenderInstance::BodyRenderInstance(BodyRenderer& owner,
                                       const BodyInstanceDescription& description)
    : DocumentNodeExtension(ExtensionKind::body), description(description), owner(owner) {
    // Both pointers share one object: `particles` is the one to build through, `mesh` is what
    // passes see. As the mesh is never null for particles, `Classify` does not skip them.
    if (IsParticles())
        mesh = particles = std::make_shared<ParticleMesh>();
    description.object->AddExtension(*this);
    Invalidate(staleAll);
}

BodyRenderInstance::~BodyRenderInstance() {
    // After `OnNodeRemoved` the object may no longer be touched, so the extension is taken off
    // only while it is still attached.
    if (isOnObject)
        description.object->RemoveExtension(*this);
}

// The instance is not destroyed here, within the callback, but only marked.
// `BodyRenderer::DestroyRetiredInstances` deletes it later.
void BodyRenderInstance::OnNodeRemoved(DocumentNode&) {
    isOnObject = false;
    Retire();
}

void BodyRenderInstance::OnPropertyChanged(DocumentNode&, PropertyChange change) {
    Invalidate(GetStaleParts(change.id));
}

// When a node that holds a mesh is attached or detached, the description no longer fits the
// object, and renewing parts would not help; the instance retires. Other news of children goes
// through the same table as that of the object itself.
void BodyRenderInstance::OnChildPropertyChanged(DocumentNode& child, PropertyChange change) {
    const NodeType type = child.GetType();
    const bool holdsMesh = type == NodeType::Body || type == NodeType::LightingFixturePart ||
                           type == NodeType::WizardPart;
    if (change.id == DocumentNode::attachmentChanged && holdsMesh)
        Retire();
    else
        Invalidate(GetStaleParts(change.id));
}

void BodyRenderInstance::Retire() {
    isRetired = true;
    owner.hasRetiredInstances = true;
}

// An instance enters the list only when its bits go from 0 to something, so it stands there once.
// With 0 stale, `staleTransform` (4) adds it; `staleMesh` (2) after that makes 6 and adds nothing.
// This holds as long as the renderer empties the list after taking the bits.
void BodyRenderInstance::Invalidate(uint32_t parts) {
    if (parts && !staleParts)
        owner.stale.push_back(this);
    staleParts |= parts;
}

const Model::Base::Material* BodyRenderInstance::GetSlotMaterial() const {
    return description.materialSlot ? description.materialSlot->Material.Get() : nullptr;
}

// Gives trusses a material by their colour when their slot has none. The sum of the three channels
// decides: 50 + 50 + 50 = 150 takes the bright material, 40 + 40 + 40 = 120 the dark one, and
// exactly 127 is still dark.
const Model::Base::Material* BodyRenderInstance::GetBuiltInMaterial() const {
    const auto* const resources = Model::Base::ModelResources::Get();
    const auto* truss = As<Model::Base::Truss>(description.object);
    if (!resources || !truss)
        return nullptr;
    const Core::Types::Color color = truss->Color;
    const bool isBright = color.red + color.green + color.blue > 127;
    return (isBright ? resources->TrussMaterial : resources->DarkTrussMaterial).get();
}

// The slot goes before the built-in material, in the same order as in `PrepareMaterial`. The two
// must agree, or a material with a normal map could meet a mesh without tangents. This is also why
// news of a material makes the mesh stale.
BodyMeshCache::Key BodyRenderInstance::GetMeshKey() const {
    const Model::Base::Material* node =
        GetSlotMaterial() ? GetSlotMaterial() : GetBuiltInMaterial();
    return {GetModel(description.body), node && node->NormalTexture.Get()};
}

// The result speaks of the first mesh only; the second may change without it. A new skin starts
// without an animation, so `UpdateAnimation` has to follow whenever this returns true.
bool BodyRenderInstance::UpdateMesh(BodyMeshCache& meshes, Renderer& renderer) {
    if (IsParticles())
        return false;
    secondMesh = meshes.AcquireMesh({GetModel(description.secondBody)});
    const BodyMeshCache::Key key = GetMeshKey();
    // `old` keeps the former mesh alive during the comparison, so a new mesh cannot appear equal
    // by taking over its address.
    const auto old = std::exchange(mesh, meshes.AcquireMesh(key));
    if (mesh == old)
        return false;
    skin = mesh && mesh->attributes.joints ? std::make_unique<BodySkin>(renderer, *key.model)
                                           : nullptr;
    return true;
}

// Chooses the shader variants by the attributes that the mesh really has, so it must run after
// `UpdateMesh`. Particles get no program for the G-buffer. Without a mesh the pointers stay as
// they were.
void BodyRenderInstance::PrepareShaders(RenderResources& resources) {
    if (IsParticles()) {
        transparentVertexProgram = resources.GetProgram(Shaders::TransparentAlphaShadingVS);
    } else if (mesh) {
        const auto [tangents, texCoords, joints] = mesh->attributes;
        gBufferVertexProgram =
            resources.GetProgram(Shaders::DeferredGBufferVS, {tangents, texCoords, joints});
        transparentVertexProgram =
            resources.GetProgram(Shaders::TransparentShadingVS, {tangents, texCoords, joints});
    }
}

void BodyRenderInstance::UpdateVisibility(const FilterSet* activeLayerSet) {
    const Object& object = *description.object;
    isHidden = object.IsHidden();
    // Without an active layer set, or for an object without a layer, nothing is filtered. The
    // filter acts on `affectsLight` alone; `isHidden` stays the object's own state, and each view
    // applies its own filters in `PassesFilters`.
    const bool isFiltered = activeLayerSet && object.Layer && !object.IsInLayerSet(*activeLayerSet);
    affectsLight = !isHidden && object.AffectsLight && !isFiltered;
    layer = object.Layer.Get();
    isSelected = object.Selected;
    isHighlighted = object.Highlighted;
    isMarked = object.Marked;
    displayCode = GetDisplayCode(object, description.drawClass);
}

// Particles are left out, as `BuildParticleQuads` sets their bounds. The steps build on each
// other: `ApplyMount` reads `scale`, and the bounds come from the finished matrix.
void BodyRenderInstance::UpdateTransform() {
    if (IsParticles() || (!mesh && !panel))
        return;
    const Object& object = *description.object;
    // A lighting shape is sized by its radius: a diameter of 0.3 gives a scale of 0.15. Other
    // bodies bring their own scale, and thus need a `body` in the description.
    if (description.kind == BodyInstanceKind::LightingShape)
        scale = static_cast<const Model::Base::LightingShape&>(object).Diameter / 2;
    else
        scale = description.body->Scale;
    worldMatrix = ApplyMount(GetLiveTransform());
    // A negative determinant means that an odd number of axes is flipped, which reverses the
    // winding of the triangles.
    isMirrored = worldMatrix.Determinant() < 0;
    bounds = GetBounds(worldMatrix);
}

// Only statics have an animation to choose. Other skinned bodies play number 0 at normal speed.
void BodyRenderInstance::UpdateAnimation() {
    if (!skin)
        return;
    if (const auto* object = As<Model::Base::Static>(description.object))
        skin->SetAnimation(object->Animation, object->AnimationSpeed);
    else
        skin->SetAnimation(0, 1);
}

// The first source that exists wins: particles by their kind, then the slot, the built-in truss
// material, the image of a raster, a plain colour and at last the default. A slot thus overrides
// the image or colour of its object.
void BodyRenderInstance::PrepareMaterial(MaterialCache& materials) {
    const Object& object = *description.object;
    const auto* raster = As<Model::Base::RasterImage>(object);
    if (IsParticles())
        material = materials.GetParticleMaterial(description.kind);
    else if (GetSlotMaterial())
        material = materials.GetMaterial(*description.materialSlot);
    else if (GetBuiltInMaterial())
        material = materials.GetMaterial(*GetBuiltInMaterial());
    else if (raster && raster->Image.Get())
        material = materials.GetImageMaterial(raster->Image, {raster->Width, raster->Height});
    else if (description.color)
        material = materials.GetColorMaterial(*description.color);
    else
        material = materials.GetDefaultMaterial();

    // The panel is described anew on each run, because news of a `Panel` node arrives as
    // `staleMaterial`. It must exist before `UpdateTransform`, which skips instances with neither
    // mesh nor panel.
    if (description.kind == BodyInstanceKind::LedPanel)
        panel = std::make_unique<LedPanel>(description.describePanel(object));
}

// Turns the quads towards the view. Without a particle system the quads and bounds of the last run
// remain.
void BodyRenderInstance::BuildParticleQuads(Renderer& renderer, RenderCommandEncoder& encoder,
                                            const RenderView& view) {
    const auto& effect = static_cast<const Model::Base::EffectFixture&>(*description.object);
    const Model::RealTime::ParticleSystem* system = effect.GetParticleSystem();
    if (!system)
        return;
    const Vector3f direction = view.viewPlane.direction.Normalized();
    // The `up` of the view need not be square to its direction, so it is rebuilt from the other
    // two axes. Looking along (0, 0, -1) with up (0, 1, 0), right becomes (1, 0, 0), and right ×
    // direction gives (0, 1, 0) again. An `up` parallel to the direction would leave no right
    // axis.
    const Vector3f right = direction.Cross(view.viewPlane.up).Normalized();
    particles->Build(renderer, encoder, *system, right.Cross(direction), right);
    bounds = particles->bounds;
}

// For a panel only its strip mask counts, not its material. The test for null matters on the first
// update, which asks before a material has been prepared.
bool BodyRenderInstance::IsTransparent() const {
    return panel ? bool(panel->stripMask) : material && material->isTransparent;
}

// The tests before the last one also guard it: on the first update `affectsLight` is still false,
// so the material, not yet set, is not read.
bool BodyRenderInstance::CastsShadow() const {
    // A shadow map knows no half shadows. Clear glass would leave all behind it in the dark.
    constexpr float mostTransparency = 0.5f;
    return affectsLight && mesh && mesh->HasTriangles() && !IsParticles() && !panel &&
           material->description.transparency <= mostTransparency;
}

// Callable only once both panel and material are prepared. The mapping of the slot is inverted to
// find which part of the picture the face covers.
PanelEmission BodyRenderInstance::GetPanelEmission() const {
    Matrix4f toPicture;
    if (GetSlotMaterial())
        toPicture = description.materialSlot->MappingTransformation;
    toPicture.Invert();
    const float area = panel->size.x * panel->size.y;
    // Transformed as a vector, the size ignores the shift of the mapping. A whole picture of 1 × 1
    // has the diagonal √2, which gives a `regionSize` of 1; a part of 0.5 × 0.5 has half of that
    // and gives 2. Larger regions are held at 1, and a diagonal of zero gives 1 instead of a
    // division by zero.
    const float diagonal = toPicture.TransformVector({panel->size.x, panel->size.y, 0}).GetLength();
    return {
        .weight = area,
        .brightness = panel->luminance * area,
        .region = {toPicture.m[3][0], toPicture.m[3][1]},
        .regionSize = diagonal > 0 ? std::fmax(std::numbers::sqrt2_v<float> / diagonal, 1.0f) : 1,
        .direction = worldMatrix.GetRow(2).Normalized(),
        .picture = material->GetLitPicture()};
}

bool BodyRenderInstance::IsSelected(const RenderView& view) const {
    return isSelected && view.selectionShown;
}

// The cached `isHidden` holds for no particular scene. A view with a scene of its own asks the
// object again.
bool BodyRenderInstance::PassesFilters(const RenderView& view) const {
    return view.IsVisibleByState(
        {.object = description.object,
         .layer = layer,
         .hidden = view.scene ? description.object->IsHidden(view.scene) : isHidden,
         .marked = isMarked,
         .selected = isSelected});
}

bool BodyRenderInstance::IsReplacedBySymbol(const RenderView& view) const {
    if (displayCode == DisplayCode::Body || view.modelSpace != ModelSpace::Plot)
        return false;
    return displayCode == DisplayCode::SymbolInPlans ? view.IsAxisAligned()
                                                     : view.viewClass == ViewClass::Top;
}

// A focus plane has its own rule: it is drawn only when shown as solid and when it also receives
// the heatmap. The filters still apply to it, through `ShowsHeatmap`.
bool BodyRenderInstance::IsVisible(const RenderView& view) const {
    if (description.object == view.draftedObject || IsReplacedBySymbol(view))
        return false;
    if (description.drawClass == DrawClass::FocusPlane)
        return view.focusPlaneDisplay == FocusPlaneDisplay::Solid && ShowsHeatmap(view);
    return PassesFilters(view);
}

bool BodyRenderInstance::ShowsHeatmap(const RenderView& view) const {
    return (view.allFocusPlanesShown || IsSelected(view)) && PassesFilters(view);
}

// A pick in a live view is not among these, so it finds bodies where `worldMatrix` has them.
bool BodyRenderInstance::HasOwnTransformIn(const RenderView& view) {
    return view.passKind == PassKind::PlotAdjustment || view.passKind == PassKind::Plan ||
           view.passKind == PassKind::PlanTransparent || (view.IsPicking() && !view.IsLive());
}

// The shift of the layer is added after the preview, so that a turn by the drag cannot turn the
// shift as well. The mount comes last, because it acts within the object's own space.
Matrix4f BodyRenderInstance::GetDrawTransform(const RenderView& view) const {
    Matrix4f placement = GetBaseTransform(view);
    if (isSelected || isMarked)
        placement.Multiply(GetPreviewTransform(view, isSelected, isMarked));
    placement.SetTranslation(placement.GetTranslation() + GetLayerShift(view, layer));
    return ApplyMount(placement);
}

Matrix4f BodyRenderInstance::GetBaseTransform(const RenderView& view) const {
    const Object& object = *description.object;
    if (view.IsLive())
        return GetLiveTransform();
    if (view.modelSpace != ModelSpace::Plot)
        return object.GetSceneTransformation(view.scene);
    Matrix4f placement = GetPlotPlacement(view, object);
    // Row 3 holds the translation and y is the height: a fixture at 4 m is drawn at 5.5 m. Seen
    // from above this changes the depth but not the place in the picture.
    if (view.viewClass == ViewClass::Top && description.drawClass == DrawClass::FixtureBody)
        placement.m[3][1] += fixtureLift;
    return placement;
}

// The left factor acts first: the live pose moves a part within the object, then the object is
// placed in the scene, then its motion is added.
Matrix4f BodyRenderInstance::GetLiveTransform() const {
    const Object& object = *description.object;
    const Matrix4f placement = object.GetSceneTransformation() * object.MotionTransformation.Get();
    return description.livePose ? description.livePose->Get() * placement : placement;
}

// Scaling the first three rows stretches the body along its own axes and leaves the translation
// alone. With a scale of 2 and a translation of (5, 0, 0), the unturned point (1, 0, 0) lands at
// (7, 0, 0), so the mount offset is not scaled.
Matrix4f BodyRenderInstance::ApplyMount(const Matrix4f& placement) const {
    Matrix4f matrix =
        description.mountOffset ? description.mountOffset->Get() * placement : placement;
    for (int row = 0; row < 3; ++row)
        matrix.SetRow(row, matrix.GetRow(row) * scale);
    return matrix;
}

// The sphere grows by the longest axis: a radius of 0.5 with axes of length 1, 1 and 2 becomes 1.
// Without a mesh it starts from a default sphere.
Sphere BodyRenderInstance::GetBounds(const Matrix4f& transform) const {
    const Sphere own = mesh ? mesh->bounds : Sphere();
    const float stretch =
        std::max({transform.GetRow(0).GetLength(), transform.GetRow(1).GetLength(),
                  transform.GetRow(2).GetLength()});
    return {transform.TransformPoint(own.centre), own.radius * stretch};
}

}  // namespace UI::Gx
