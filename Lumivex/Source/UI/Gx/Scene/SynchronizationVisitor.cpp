/*
 * Enters the objects of a project into the scene's stores as each is visited. Bodies go to the
 * body renderer, fixtures and lighting shapes to the light sources, and environment images,
 * reflection planes and smoke to collections of their own. An object that already carries a body
 * extension gets no further instances, so it can be visited again. Every visit returns true.
 */
#include "UI/Gx/Scene/SynchronizationVisitor.h"

#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingFixtureAccessoryBody.h"
#include "Model/Base/Lighting/LightingFixturePart.h"
#include "Model/Base/Lighting/LightingShape.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/RasterImage.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Scenery/Truss.h"
#include "Model/Wizards/Panel.h"
#include "UI/Gx/Bodies/BodyRenderer.h"
#include "UI/Gx/Lights/EnvironmentLighting.h"
#include "UI/Gx/Lights/LightSources.h"

namespace UI::Gx {

using namespace Model::Base;
using Model::Wizards::Panel;
using Model::Wizards::WizardPart;

namespace {

constexpr Core::Types::Color lightGrey{210, 210, 210};
constexpr ColorMaterial lensMaterial{{200, 200, 200}, 0.1f};
constexpr float housingRoughness = 0.7f;

// The body extension stands for all instances of an object; it does not tell which of its parts
// have one.
bool HasBodies(const Object& object) {
    return object.FindExtension(ExtensionKind::body);
}

// Housings of other types get no separate lens instance in CreateLightingFixtureInstances.
bool HasLens(HousingType type) {
    return type == HousingType::Tube || type == HousingType::Batten || type == HousingType::Panel;
}

// Every kind other than fire and water is drawn as gas.
BodyInstanceKind GetInstanceKind(EffectFixture::EffectKinds kind) {
    if (kind == EffectFixture::EffectKinds::Fire)
        return BodyInstanceKind::FireParticles;
    return kind == EffectFixture::EffectKinds::Water ? BodyInstanceKind::WaterJetParticles
                                                     : BodyInstanceKind::GasParticles;
}

// The cast is unchecked. It holds because VisitWizard passes this function only for the face of a
// wizard that it has found to be a Panel.
LedPanel DescribePanel(const Object& object) {
    const auto& panel = static_cast<const Panel&>(object);
    const auto [columns, rows] = panel.GetPixelGrid();
    // The cell size follows from the grid: 2 metres across 100 columns make cells 0.02 metres
    // wide. Neither count may be 0.
    return {.size = {panel.Width, panel.Height},
            .cellSize = {panel.Width / columns, panel.Height / rows},
            .luminance = panel.Luminance * panel.Intensity,
            .litFraction = panel.GetMasks().LitFraction,
            .pixelMask = panel.GetMasks().Pixel,
            .stripMask = panel.GetMasks().Strip};
}

}  // namespace

bool ProjectRenderer::SynchronizationVisitor::VisitEffectFixture(EffectFixture& effect) {
    // Particles have no body from the model; the instance kind alone tells what to draw.
    AddOnlyBody({.object = &effect, .kind = GetInstanceKind(effect.EffectKind)});
    return true;
}

bool ProjectRenderer::SynchronizationVisitor::VisitEnvironmentImage(EnvironmentImage& image) {
    scene.environmentLighting->Add(image);
    return true;
}

bool ProjectRenderer::SynchronizationVisitor::VisitFocusPlane(FocusPlane& plane) {
    AddOnlyBody({.object = &plane,
                 .body = plane.Body.Get(),
                 .drawClass = DrawClass::FocusPlane,
                 .color = ColorMaterial{lightGrey}});
    return true;
}

// Only the bodies depend on HasBodies. The light sources are told of the fixture at every visit.
bool ProjectRenderer::SynchronizationVisitor::VisitLightingFixture(LightingFixture& fixture) {
    if (!HasBodies(fixture))
        CreateLightingFixtureInstances(fixture);
    scene.lightSources->AddLightingFixture(fixture);
    return true;
}

// As with fixtures, the light is added at every visit, while AddOnlyBody guards the body.
bool ProjectRenderer::SynchronizationVisitor::VisitLightingShape(LightingShape& shape) {
    scene.lightSources->AddLightSphere(shape);
    AddOnlyBody({.object = &shape,
                 .kind = BodyInstanceKind::LightingShape,
                 .body = shape.SphereBody.Get(),
                 .secondBody = shape.ProxyBody.Get(),
                 .drawClass = DrawClass::LightingShape,
                 .color = ColorMaterial{lightGrey, housingRoughness}});
    return true;
}

bool ProjectRenderer::SynchronizationVisitor::VisitRasterImage(RasterImage& image) {
    AddOnlyBody({.object = &image, .body = image.Body.Get()});
    return true;
}

bool ProjectRenderer::SynchronizationVisitor::VisitReflectionPlane(ReflectionPlane& plane) {
    scene.reflectionPlanes.Add(plane);
    return true;
}

bool ProjectRenderer::SynchronizationVisitor::VisitSmoke(Smoke& smoke) {
    scene.smokeBoxes.Add(smoke);
    return true;
}

bool ProjectRenderer::SynchronizationVisitor::VisitStatic(Static& object) {
    AddOnlyBody({.object = &object,
                 .body = object.Body.Get(),
                 .materialSlot = &object.MaterialSlot,
                 .isMappable = true});
    return true;
}

bool ProjectRenderer::SynchronizationVisitor::VisitTruss(Truss& truss) {
    AddOnlyBody({.object = &truss,
                 .body = truss.Body.Get(),
                 .outlineMode = OutlineMode::Behind,
                 .materialSlot = &truss.MaterialSlot});
    return true;
}

// Tested once before the loop, because all parts are instances of the same object. With a test for
// each part, the first instance could keep out the rest.
bool ProjectRenderer::SynchronizationVisitor::VisitWizard(Model::Wizards::Wizard& wizard) {
    if (HasBodies(wizard))
        return true;
    // Null for other wizards, whose parts then all become plain meshes with edges.
    const auto* panel = As<Panel>(wizard);
    for (const WizardPart* part : wizard.GetParts()) {
        const bool isPanelFace = panel && part == panel->Face.Get();
        const bool isPanelFrame = panel && part == panel->Frame.Get();
        const WizardPart::Definition& look = part->Defined;
        scene.bodyRenderer->CreateInstance(
            {.object = &wizard,
             .kind = isPanelFace ? BodyInstanceKind::LedPanel : BodyInstanceKind::Mesh,
             .body = part->Body.Get(),
             .outlineMode = isPanelFrame ? OutlineMode::Filled : OutlineMode::Edges,
             .materialSlot = &part->MaterialSlot,
             .color = ColorMaterial{look.Color, look.Roughness, look.Metallic},
             .isMappable = look.Material == WizardPart::Materials::Mappable,
             .describePanel = isPanelFace ? DescribePanel : nullptr});
    }
    return true;
}

// For objects with a single instance. The description must name its object, which is dereferenced
// here. Objects with several instances call CreateInstance themselves after one test of their own.
void ProjectRenderer::SynchronizationVisitor::AddOnlyBody(
    const BodyInstanceDescription& description) {
    if (!HasBodies(*description.object))
        scene.bodyRenderer->CreateInstance(description);
}

// Expects the caller to have checked HasBodies. Each part gives one instance for its housing and,
// for some housings, a second for the lens; the accessory comes last.
void ProjectRenderer::SynchronizationVisitor::CreateLightingFixtureInstances(
    LightingFixture& fixture) {
    using MatrixProperty = BodyInstanceDescription::MatrixProperty;
    // The pose and the offset are handed on by address, so callers must pass properties of the
    // model and never temporaries.
    const auto add = [&](const Body* body, const ColorMaterial& color, const MatrixProperty& pose,
                         const MatrixProperty* offset, bool isGlass = false) {
        scene.bodyRenderer->CreateInstance({.object = &fixture,
                                            .body = body,
                                            .outlineMode = OutlineMode::Behind,
                                            .drawClass = DrawClass::FixtureBody,
                                            .livePose = &pose,
                                            .mountOffset = offset,
                                            .color = color,
                                            .isGlass = isGlass});
    };
    for (const LightingFixturePart* part : fixture.Parts) {
        const Housing& housing = part->Body->Housing;
        add(part->Body.Get(), {housing.BodyColor, housingRoughness}, part->LivePoseTransformation,
            &part->MountOffset);
        // The lens shares the pose and offset of its housing, which keeps the two together when
        // the part moves.
        if (HasLens(housing.BodyModel))
            add(part->LensBody.Get(), lensMaterial, part->LivePoseTransformation,
                &part->MountOffset, true);
    }
    // The accessory follows the mount of the fixture instead of the live pose of a part, so it has
    // no mount offset.
    add(fixture.AccessoryBody.Get(), {fixture.AccessoryBody->Color, housingRoughness},
        fixture.MountTransformation, nullptr);
}

}  // namespace UI::Gx
