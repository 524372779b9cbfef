/*
 * Builds a rig of moving heads and drives it frame by frame. The constructor fills the project
 * with scenery and heads, patches the heads into DMX universes and registers with the simulation.
 * From then on SendNextLook writes new levels to the network and advances the clock, RunFrame
 * takes them in and ticks the simulation, which draws through RenderRealTimeFrame, and
 * WaitForDevice blocks until the picture is finished.
 */
#include "Lumivex/UI/Stage/Stage.h"

#include <cmath>

#include "Core/Types/StringFormatter.h"
#include "Lumivex/Model/Base/Fixtures/SampleFixtures.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Static.h"
#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Resources/RenderResources.h"

using namespace Model::Base;
using namespace UI::Gx;
using Communication::Base::Universe;
using Core::Types::Composite::Matrix4f;

namespace {

constexpr Feature primaries[] = {Feature::Red, Feature::Green, Feature::Blue};
// Heads are patched this far apart, so the mode that MakeHead builds must not take more channels,
// or neighbours would overlap.
constexpr uint16_t channelsOfHead = 7;
// Rounded down, so that no head straddles two universes: 512 channels hold 73 heads and leave one
// channel over.
constexpr size_t headsOfUniverse = DmxUniverse::channelCount / channelsOfHead;
constexpr float pivotDepth = 0.4f;  // below the base of a head

// Even, and with a hard edge
Core::Types::Ref<IesData> MakeCone(float degrees) {
    // For 15° the angles are 0, 7.5, 7.51 and 90 with the samples 1, 1, 0 and 0: the light falls
    // to nothing within a hundredth of a degree. The angles have to rise, which limits `degrees`
    // to less than 180.
    IesData::Values angles, planes, samples;
    planes.Append(0);
    for (const float angle : {0.0f, degrees / 2, degrees / 2 + 0.01f, 90.0f}) {
        angles.Append(angle);
        samples.Append(angle <= degrees / 2 ? 1 : 0);
    }
    return new IesData(1, std::move(angles), std::move(planes), std::move(samples));
}

// 100,000 cd in 15°
std::unique_ptr<LightingFixture> MakeHead(Project* project) {
    auto head = Samples::MakeBaseAndYoke(project, LightingFixture::Types::MovingHead);
    Samples::AddTurningPart(*head,
                            {.Origin = {0, -pivotDepth, 0}, .BodyModel = HousingType::SpotHead},
                            Samples::Axes::Tilt);
    LightingFixtureOptics& optics = *Samples::AddLightSource(*head).GetActiveOptics();
    // One cone serves all heads, made with the first of them.
    static const auto cone = MakeCone(15);
    // 5375 is the intensity times the solid angle of the cone: 100,000 × 2π × (1 - cos 7.5°).
    optics.MinField = optics.MaxField = {15, 15, 5375, cone};
    FixtureControllerMode mode = Samples::MakePanTiltMode();
    for (const Feature primary : primaries)
        mode.AddChannel(U"Colour", primary);
    head->AddController().AddMode(mode);
    head->Photometry.SetWithoutUndo(false);
    head->Complete();
    return head;
}

}  // namespace

// Needs at least one head, as `columns` is a divisor. 100 heads give ceil(√250) = 16 columns and 7
// rows, the last with only 4 heads. Each stands in the middle of its cell, so x runs from -8.44 to
// 8.44.
Stage::Stage(RenderResources& resources, int headCount)
    : viewport(project, resources), renderer(resources.renderer) {
    AddScenery();
    const int columns = int(std::ceil(std::sqrt(2.5 * headCount)));
    const int rows = (headCount + columns - 1) / columns;
    for (int i = 0; i < headCount; ++i)
        AddHead(
            {-9 + 18 * (i % columns + 0.5f) / columns, 8, -5 + 10 * (i / columns + 0.5f) / rows});
    camera = {.position = {0, 4, 18}, .target = {0, 3, 0}, .verticalFieldOfView = 40};
    camera.fillLevel = 0;
    // `view` has its value already; this makes the texture that the first frame draws into.
    SetView(view);
    simulation.AddRenderer(this);
}

// The universes are declared after the network and so destroyed before it, hence it has to let go
// of them here.
Stage::~Stage() {
    simulation.RemoveRenderer(this);
    for (const auto& universe : universes)
        network.RemoveUniverse(*universe);
}

// The top of the floor lies at y = 0 and the front of the wall at z = -6, where the floor ends.
// Cube 7 shows the pattern: column 2, height 1 and row 1 put it at (0, 2.5, -1.5).
void Stage::AddScenery() {
    AddBox({20, 0.1f, 12}, {0, -0.05f, 0});
    AddBox({20, 10, 0.1f}, {0, 5, -6.05f});
    for (int j = 0; j < 20; ++j)
        AddBox({1, 1, 1}, {-8.0f + 4 * (j % 5), 0.5f + 2 * (j % 3), -4.5f + 3 * (j / 5)});

    // Fills the space over the whole floor up to a height of 10, so the heads at 8 hang inside it.
    auto haze = std::make_unique<Smoke>(&project);
    haze->SetSceneTransformation(Matrix4f::FromTranslation({0, 5, 0}), false);
    haze->Width.SetWithoutUndo(20);
    haze->Height.SetWithoutUndo(10);
    haze->Depth.SetWithoutUndo(12);
    haze->Variation.SetWithoutUndo(0);
    haze->EdgeSoftness.SetWithoutUndo(0);
    project.Objects.AddWithoutUndo(std::move(haze));
}

// Matt, with an albedo of 0.5
void Stage::AddBox(const Vector3f& size, const Vector3f& centre) {
    auto box = std::make_unique<Static>(&project);
    box->Body->Build(BodyModelKey(0).Add(size.x).Add(size.y).Add(size.z),
                     [&](BodyModelBuilder& builder) {
                         builder.AddBox(size);
                         builder.DetectEdges();
                     });
    auto material = std::make_unique<Model::Base::Material>(&project);
    // 188 in sRGB is about 0.5 in linear light.
    material->BaseColor.SetWithoutUndo(MaterialColor::FromRgb({188, 188, 188}));
    material->Roughness.SetWithoutUndo(1);
    box->MaterialSlot.Material.Set(std::move(material), false);
    box->AffectsLight.SetWithoutUndo(true);
    box->SetSceneTransformation(Matrix4f::FromTranslation(centre), false);
    project.Objects.AddWithoutUndo(std::move(box));
}

// Adds to the project and to `universes` together, so that one index finds the same universe in
// both. SendNextLook relies on this.
void Stage::AddUniverse() {
    const auto number = int32_t(universes.size());
    auto universe = std::make_unique<DmxUniverse>(&project);
    universe->PatchBase.Edit() = number + 1;
    project.DmxUniverses.AddWithoutUndo(std::move(universe));
    const auto key = Core::Types::String::FormatWithInt(U"Stage/{0}", number).ToString();
    universes.push_back(
        std::make_unique<Universe>(console, Universe::Entry{.Key = key, .Number = number}));
    network.AddUniverse(*universes.back());
}

// White, red, green and blue in turn
void Stage::AddHead(const Vector3f& pivot) {
    const size_t place = heads.size() % headsOfUniverse, color = heads.size() % 4;
    // True for the heads 0, 73, 146 and so on, if a universe holds 73.
    if (place == 0)
        AddUniverse();
    auto made = MakeHead(&project);
    // The turning part hangs `pivotDepth` below the origin of the fixture, so the fixture is
    // raised by as much to bring its pivot to the given place.
    made->SetSceneTransformation(Matrix4f::FromTranslation(pivot + Vector3f{0, pivotDepth, 0}),
                                 false);
    LightingFixture* const head = project.Objects.AddWithoutUndo(std::move(made));
    head->Controllers[0]->Patch.Set(project.DmxUniverses[uint32_t(universes.size() - 1)],
                                    uint16_t(place * channelsOfHead), false);
    // With `color` 2 green gets 1, and red and blue get 0.1.
    for (size_t i = 0; i < std::size(primaries); ++i)
        head->SetFeatureValue(primaries[i], 0, color == 0 || color == i + 1 ? 1 : 0.1f, &levels);
    // The project owns the head; this is a plain pointer to it.
    heads.emplace_back(head, pivot);
}

void Stage::SendNextLook() {
    for (size_t i = 0; i < heads.size(); ++i) {
        const auto& [head, pivot] = heads[i];
        // 2.4 rad is close to the golden angle, so successive heads point in well spread
        // directions. Each look turns them all by another 0.1 rad.
        const float angle = 2.4f * i + 0.1f * look;
        const Vector3f direction{0.04f * pivot.x + 0.35f * std::sin(angle), -1,
                                 0.35f * std::cos(angle)};
        // The direction has a y of -1 and the pivots are 8 high, so the target lies on the floor.
        head->AimAt(pivot + direction * 8, &levels, false);
    }
    for (const auto& universe : levels.Universes)
        universes[universe.Universe->Index]->WriteLevels(0, universe.Levels);
    ++look;
    // The simulation reads this clock instead of the real one. It is static, so a later stage goes
    // on from where the last one stopped.
    now += 5000;  // time enough to arrive
}

void Stage::RunFrame() {
    // Comes before the tick, which would otherwise work with the levels of the look before.
    input.Update();
    simulation.RunFrame();
}

void Stage::RenderRealTimeFrame() {
    // Held until the viewport has finished with the project.
    const DocumentReadTransactionLock lock(&project);
    // Rendering gets a copy, so `view` stays as SetView left it.
    RenderView drawn = view;
    viewport.Render(output, drawn, camera, options);
}

void Stage::WaitForDevice() {
    // Reading one pixel back forces the device to finish the frame. Eight bytes hold a pixel of
    // either output format.
    uint64_t pixel;
    renderer.ReadTexture(*output, &pixel, 0, 0, 1, 1);
}

// Also initializes `view`, so it may only use members declared before that one, such as
// `configuration`.
RenderView Stage::MakeLiveView(int width, int height) const {
    RenderView live({0, 0, width, height}, configuration);
    live.modelSpace = ModelSpace::Live;
    live.solidFaces = true;
    live.widgetsShown = false;
    return live;
}

void Stage::SetView(const RenderView& newView) {
    view = newView;
    output = renderer.CreateTexture(
        {.flags = TextureDescription::ShaderResource | TextureDescription::RenderTarget,
         .format = view.hdrOutput ? Format::Rgba16Float : Format::Bgra8Srgb,
         .width = uint32_t(view.pixelRectangle.width),
         .height = uint32_t(view.pixelRectangle.height)});
}
