// Moving heads over a stage in haze, through the simulation and the frame of a live view. With
// LUMIVEX_PHOTOS=folder the first frame of each rig is written there.
#include <chrono>
#include <cstdio>

#include "Communication/Base/CommunicationManager.h"
#include "Lumivex/Model/Base/Fixtures/SampleFixtures.h"
#include "Lumivex/UI/Gx/Lights/Sources/LightTest.h"
#include "Model/RealTime/RealTimeManager.h"

namespace UI::Gx {
namespace {

using namespace Model::Base;

// Before the project, whose fixtures enter it.
struct Simulation {
    static inline int64_t now = 0;
    Communication::Base::CommunicationManager network;
    Model::RealTime::RealTimeManager manager{network, [] { return now; }};
};

class Stage : protected Simulation, public LightTest, public testing::WithParamInterface<int> {
protected:
    static constexpr int width = 1280, height = 720;

    Stage() {
        AddScenery({20, 0.1f, 12}, {0, -0.05f, 0});
        AddScenery({20, 10, 0.1f}, {0, 5, -6.05f});
        for (int j = 0; j < 20; ++j)
            AddScenery({1, 1, 1}, {-8.0f + 4 * (j % 5), 0.5f + 2 * (j % 3), -4.5f + 3 * (j / 5)});
        AddHaze({20, 10, 12}, {0, 5, 0});
        const int count = GetParam(), columns = int(std::ceil(std::sqrt(2.5 * count)));
        const int rows = (count + columns - 1) / columns;
        for (int i = 0; i < count; ++i)
            AddHead({-9 + 18 * (i % columns + 0.5f) / columns, 8,
                     -5 + 10 * (i / columns + 0.5f) / rows});
        camera.verticalFieldOfView = 40;
        camera.automaticExposure = true;
        LookAt({0, 4, 18}, {0, 3, 0});
        options = {.qualityPreset = 2, .adaptiveQuality = false};
    }

    void AddScenery(const Vector3f& size, const Vector3f& centre) {
        AddMattBox(size, centre)
            .MaterialSlot.Material->BaseColor.SetWithoutUndo(
                MaterialColor::FromRgb({188, 188, 188}));
    }

    // 100,000 cd in 15°; white, red, green and blue in turn.
    void AddHead(const Vector3f& pivot) {
        auto head = Samples::MakeBaseAndYoke(project.get(), LightingFixture::Types::MovingHead);
        Samples::AddTurningPart(*head,
                                {.Origin = {0, -0.4f, 0}, .BodyModel = HousingType::SpotHead},
                                Samples::Axes::Tilt);
        LightingFixtureOptics& optics = *Samples::AddLightSource(*head).GetActiveOptics();
        optics.MinField = optics.MaxField = {15, 15, 5375, nullptr};
        constexpr Feature primaries[] = {Feature::Red, Feature::Green, Feature::Blue};
        FixtureControllerMode mode = Samples::MakePanTiltMode();
        for (const Feature primary : primaries)
            mode.AddChannel(U"Colour", primary);
        head->AddController().AddMode(mode);
        head->Photometry.SetWithoutUndo(false);
        head->Complete();
        LightingFixture& added = Add(std::move(head), pivot + Vector3f{0, 0.4f, 0});
        const size_t color = heads.size() % 4;
        for (size_t i = 0; i < std::size(primaries); ++i)
            added.SetFeatureValue(primaries[i], 0, color == 0 || color == i + 1 ? 1 : 0.1f);
        heads.emplace_back(&added, pivot);
    }

    void Aim(int frame) {
        for (size_t i = 0; i < heads.size(); ++i) {
            const auto& [head, pivot] = heads[i];
            const float angle = 2.4f * i + 0.1f * frame;
            const Vector3f direction{0.04f * pivot.x + 0.35f * std::sin(angle), -1,
                                     0.35f * std::cos(angle)};
            head->AimAt(pivot + direction * 8, nullptr, false);
        }
        now += 5000;  // time enough to arrive
    }

    // Until the device has finished it
    void RunFrame() {
        ProjectRenderer& scene = ProjectRenderer::Get(*project, *renderer, *resources);
        RenderView view = MakeView(width, height);
        scene.BeginRealTimeFrame(true);
        manager.Tick();
        {
            const DocumentReadTransactionLock lock(project.get());
            viewport.Render(output, view, camera, options);
        }
        scene.EndRealTimeFrame();
        uint32_t pixel;
        renderer->ReadTexture(*output, &pixel, 0, 0, 1, 1);
    }

    const TextureHandle output = CreateTarget(width, height, Format::Bgra8Srgb);
    std::vector<std::pair<LightingFixture*, Vector3f>> heads;
};

TEST_P(Stage, Frame) {
    using Clock = std::chrono::steady_clock;
    double fastest = HUGE_VAL, leastWork = HUGE_VAL;
    for (int frame = 0; frame < 6; ++frame) {
        Aim(frame);
        const Clock::time_point start = Clock::now();
        const std::clock_t workStart = std::clock();
        RunFrame();
        fastest = std::min(fastest,
                           std::chrono::duration<double, std::milli>(Clock::now() - start).count());
        leastWork = std::min(leastWork, 1000.0 * (std::clock() - workStart) / CLOCKS_PER_SEC);
        if (frame == 0)
            ReadPicture(output).Photograph("stage-" + std::to_string(GetParam()));
    }
    std::printf("%d heads: %.0f ms a frame, %.0f ms of all processors\n", GetParam(), fastest,
                leastWork);

    constexpr std::pair<Timestamp, const char*> passes[] = {
        {Timestamp::Prepared, "shadows and beam images"},
        {Timestamp::Reflections, "reflections"},
        {Timestamp::Lighting, "surfaces"},
        {Timestamp::Haze, "haze"},
        {Timestamp::Transparency, "transparency"},
        {Timestamp::End, "exposure and output"}};
    const auto getTime = [&](Timestamp pass) {
        return viewport.GetTiming().GetStatistics()[size_t(pass)].mean;
    };
    double total = 0;
    for (const auto& [pass, name] : passes)
        total += getTime(pass);
    for (const auto& [pass, name] : passes)
        std::printf("    %-25s %3.0f %%\n", name, 100 * getTime(pass) / total);
}

INSTANTIATE_TEST_SUITE_P(Heads, Stage, testing::Values(10, 100, 1000),
                         testing::PrintToStringParamName());

}  // namespace
}  // namespace UI::Gx
