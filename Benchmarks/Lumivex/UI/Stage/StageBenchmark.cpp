// The frame of a live view over a stage of moving heads, and what it spends its time on.
//
//   StageBenchmark             everything
//   StageBenchmark HEADS...    only the frames of these rigs; 0 for the processor's part
//
// With LUMIVEX_PHOTOS=folder the first frame of each rig is written there, as the view shows it
// (PNG) and in cd/m² of ACEScg (EXR).
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <string>

#include "Core/Concurrency/WorkerThread.h"
#include "Core/FreeTypeFace.h"
#include "Core/Imaging/ImageEXR.h"
#include "Core/Resource.h"
#include "Lumivex/UI/Stage/IdleRenderer.h"
#include "Lumivex/UI/Stage/Stage.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Optics/LightBeamState.h"
#include "Ratio.h"
#include "UI/Gx/Bodies/BodyRenderer.h"
#include "UI/Gx/Device/D3D11Renderer.h"
#include "UI/Gx/Lights/LightSources.h"
#include "UI/Gx/Overlays/BillboardRenderer.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Scene/PickList.h"
#include "UI/Gx/Scene/ProjectRenderer.h"

using namespace UI::Gx;
using Core::Types::String;

namespace {

// Starts at infinity, so the first measured frame replaces both values.
struct FrameTime {
    double clock = HUGE_VAL, processors = HUGE_VAL;  // milliseconds; the second of all threads
};

// The fastest of several. Each has a new look.
FrameTime TimeFrames(Stage& stage, int count) {
    using Milliseconds = std::chrono::duration<double, std::milli>;
    FrameTime fastest;
    for (int frame = 0; frame < count; ++frame) {
        // Outside the measured span: the console's work does not count as part of the frame.
        stage.SendNextLook();
        const auto start = std::chrono::steady_clock::now();
        const auto workStart = ProcessorClock::now();
        stage.RunFrame();
        stage.WaitForDevice();
        // Each minimum is taken by itself, so the two may come from different frames. With several
        // threads at work the second can exceed the first.
        fastest = {
            std::min(fastest.clock, Milliseconds(std::chrono::steady_clock::now() - start).count()),
            std::min(fastest.processors, Milliseconds(ProcessorClock::now() - workStart).count())};
    }
    return fastest;
}

// A ratio equal to the limit still passes.
bool PrintGoal(const char* name, double ratio, double limit) {
    std::printf("%-50s %5.2f%s\n", name, ratio, ratio > limit ? "  TOO SLOW" : "");
    return ratio <= limit;
}

// Adds up the fastest time of each pass, which may stem from different frames. The shares
// therefore refer to this sum and not to any one frame.
void PrintShares(const FrameTiming::Statistics& statistics) {
    constexpr std::pair<Timestamp, const char*> passes[] = {
        {Timestamp::Prepared, "shadows and beam images"},
        {Timestamp::Reflections, "clusters and reflections"},
        {Timestamp::Lighting, "surfaces"},
        {Timestamp::Haze, "lenses and haze"},
        {Timestamp::Transparency, "transparency"},
        {Timestamp::End, "exposure and output"}};
    double total = 0;
    for (const auto& [pass, name] : passes)
        total += statistics[size_t(pass)].minimum;
    for (const auto& [pass, name] : passes) {
        const double time = statistics[size_t(pass)].minimum;
        std::printf("    %-25s %3.0f %% %7.1f ms\n", name, 100 * time / total, time);
    }
}

// Expects a frame already drawn in the standard view of 1280 x 720, whose output it reads first.
// It then draws the same look again in high dynamic range, as no new look is sent in between.
void Photograph(Stage& stage, Renderer& renderer, const std::string& path) {
    constexpr int width = 1280, height = 720;
    const auto picture = Core::Imaging::Image::Create({}, width, height);
    renderer.ReadTexture(*stage.output, picture->GetBgraPixels(), 0, 0, width, height);
    picture->SaveToFile(String::FromUtf8((path + ".png").c_str()));

    RenderView light = stage.MakeLiveView(width, height);
    light.purpose = RenderPurpose::HdrImage;
    light.hdrOutput = true;
    stage.SetView(light);
    stage.RunFrame();
    // Four 16-bit values for each pixel, as in the Rgba16Float output that `hdrOutput` selects.
    std::vector<uint16_t> halves(4 * width * height);
    renderer.ReadTexture(*stage.output, halves.data(), 0, 0, width, height);
    Core::Imaging::ImageEXR::Encode(String::FromUtf8((path + ".exr").c_str()), halves.data(), width,
                                    height);
    // Puts the standard output back, so that the frames timed afterwards are not those of the HDR
    // picture.
    stage.SetView(stage.MakeLiveView(width, height));
}

double MeasureFrame(RenderResources& resources, int heads) {
    Stage stage(resources, heads);
    // Its time is dropped: this frame bears the cost of first use and gives Photograph something
    // to read.
    TimeFrames(stage, 1);
    if (const char* folder = std::getenv("LUMIVEX_PHOTOS"))
        Photograph(stage, resources.renderer, folder + ("/stage-" + std::to_string(heads)));
    const FrameTime time = TimeFrames(stage, heads < 1000 ? 10 : 5);
    std::printf("%d heads: %.0f ms a frame, %.0f ms of all processors\n", heads, time.clock,
                time.processors);
    // Only now, as the statistics come from the frames that the viewport has drawn.
    PrintShares(stage.viewport.GetTiming().GetStatistics());
    return time.clock;
}

// Reorders the values and needs at least one. Of 101 it returns the one with 50 on either side; of
// an even number, the upper of the middle two.
double GetMedian(std::vector<double>& values) {
    const auto middle = values.begin() + values.size() / 2;
    std::ranges::nth_element(values, middle);
    return *middle;
}

// Each frame has a new look, and is followed by a copy. How fast memory is changes with what else
// the host of a virtual machine does, so the medians count: the fastest would be luck.
bool CompareWithCopy(Stage& stage) {
    // Both are filled beforehand, so the first copy does not pay for memory touched for the first
    // time.
    std::vector<char> source(128 << 20, 1), target(source.size(), 1);
    std::vector<double> frames, copies;
    for (int round = 0; round < 101; ++round) {
        // Changes the core every fourth round, before the frame, so that a frame and the copy it
        // is compared with start under like conditions.
        SpreadOverCores(round);
        frames.push_back(TimeFrames(stage, 1).clock);
        const auto start = std::chrono::steady_clock::now();
        Use(std::memcpy(target.data(), source.data(), source.size()));
        copies.push_back(
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start)
                .count());
    }
    const double frame = GetMedian(frames), copy = GetMedian(copies);
    std::printf("    medians: %.2f ms a frame, %.2f ms a copy\n", frame, copy);
    // A frame of 8 ms against a copy of 10 ms gives 0.80 and passes.
    return PrintGoal("Decoding, tick and recording / memcpy of 128 MiB", frame / copy, 1);
}

// What limits a machine with a graphics card. Both targets are the limits.
bool MeasureProcessor(Renderer& device) {
    constexpr int heads = 1000;
    // Declared before the resources and the stage that use it, and so destroyed after them.
    IdleRenderer renderer(device);
    const auto resources = RenderResources::Create(renderer, nullptr);
    Stage stage(*resources, heads);
    // Also warms up the stage for the comparison that follows.
    const FrameTime time = TimeFrames(stage, 30);
    std::printf("%d heads without drawing: %.1f ms a frame, %.1f ms of all processors\n", heads,
                time.clock, time.processors);
    // Kept for the end, so that the second comparison runs and prints even if this one fails.
    const bool isMovingQuick = CompareWithCopy(stage);

    ProjectRenderer& scene = ProjectRenderer::Get(stage.project, renderer, *resources);
    // Without the invalidation Prepare could keep what it has. No look is sent here, so the lights
    // are gone through again with the same values.
    const auto prepareAgain = [&] {
        scene.InvalidateLights();
        scene.Prepare(true);
    };
    // As many bytes as the states of all heads take, to compare with the least work that touching
    // each of them would cost.
    std::vector<char> source(heads * sizeof(Model::Base::LightBeamState), 1), target(source);
    const auto copyStates = [&] { Use(std::memcpy(target.data(), source.data(), source.size())); };
    return PrintRatio("Lights that have not changed / copy of their states", 4, prepareAgain,
                      copyStates) &&
           isMovingQuick;
}

// The targets are the limits.
bool MeasureLargeView(RenderResources& resources) {
    Stage stage(resources, 100);
    stage.SetView(stage.MakeLiveView(1920, 1080));
    // Sends no look, so the heads stay where they are and the frame is timed without their
    // movement.
    const auto timeStandingHeads = [&] {
        stage.RunFrame();
        stage.WaitForDevice();
    };
    // Has to be measured before adaptive quality is on, as it is the full-size reference for the
    // goal below.
    const double full = TimeFrames(stage, 4).clock;
    stage.options.adaptiveQuality = true;
    const auto isAtLevel0 = [&] {
        return stage.viewport.GetSizes().requested.y == FrameSizes::minHeight;
    };
    // The quality adapts over several frames, so this runs until the smallest size is requested,
    // or gives up after 200. In that case the goal is not measured and counts as met.
    for (int frame = 0; frame < 200 && !isAtLevel0(); ++frame)
        TimeFrames(stage, 1);
    // A quick device never falls that far.
    const bool isSmallQuick = !isAtLevel0() || PrintGoal("100 heads at level 0 / at 1920 x 1080",
                                                         TimeFrames(stage, 10).clock / full, 0.2);

    RenderView plan = stage.MakeLiveView(1920, 1080);
    plan.modelSpace = Model::Base::ModelSpace::Screen;
    plan.solidFaces = false;
    // The reference frames draw the view of the stage, so it has to be the same plan that is
    // picked from.
    stage.SetView(plan);
    PickList picked;
    // The middle of 1920 x 1080, in pixels.
    const auto pick = [&] { stage.viewport.PickAtPoint(plan, stage.camera, {960, 540}, picked); };
    return PrintRatio("Point pick / plan frame", 0.5, pick, timeStandingHeads, 10) && isSmallQuick;
}

// What a view writes beside each of its fixtures. The target is 3.
bool MeasureInformation(RenderResources& resources) {
    // Nothing is simulated or drawn through the viewport here; the stage only supplies fixtures
    // and a camera.
    Stage stage(resources, 10000);
    std::vector<Model::Base::Object*> fixtures;
    for (Model::Base::Object* object : stage.project.Objects) {
        if (object->Kind != Model::Base::ObjectKind::Fixture)
            continue;
        fixtures.push_back(object);
        // Numbers them from 1, as the fixture is already in the list when its size is taken.
        static_cast<Model::Base::Fixture*>(object)->Channel.SetWithoutUndo(
            int32_t(fixtures.size()));
    }
    RenderView view = stage.MakeLiveView(1920, 1080);
    view.fixtureInformationShown = true;
    // This view never goes through the viewport, so it needs its camera set by hand.
    view.SetCamera(stage.camera);
    const OverlayPass pass(view, resources);
    UI::Support::PrimitiveBuffer outlines, screen, bare;
    const auto draw = [&] {
        screen.Clear();
        const BillboardRenderer billboards(pass, outlines, screen);
        for (Model::Base::Object* fixture : fixtures)
            billboards.Draw(*fixture);
    };
    // Fills `screen` once, so that the rectangles can be counted.
    draw();
    // A rectangle is two triangles, thus six vertices.
    const size_t quads = screen.GetTriangles().vertices.size() / 6;
    // The same number of rectangles with nothing to work out for them: the bare cost of filling
    // the buffer.
    const auto addQuads = [&] {
        bare.Clear();
        for (size_t i = 0; i < quads; ++i)
            bare.AddRectangle({}, float(i), 0, 8, 8);
    };
    return PrintRatio("Information at 10,000 fixtures / as many rectangles", 3.4, draw, addQuads);
}

// Goes on after a missed goal, so that one run prints every result; `&=` and the order of the last
// line see to that. The 10 heads are only printed.
bool MeasureAll(RenderResources& resources) {
    MeasureFrame(resources, 10);
    const double hundred = MeasureFrame(resources, 100);
    // If 100 heads take 40 ms, 1,000 may take up to 400.
    bool isQuick =
        PrintGoal("1,000 heads / 100 heads", MeasureFrame(resources, 1000) / hundred, 10);
    isQuick &= MeasureProcessor(resources.renderer);
    isQuick &= MeasureInformation(resources);
    return MeasureLargeView(resources) && isQuick;
}

// False if a goal is missed, but also if there is no device or its resources cannot be made. Rigs
// given by number are only printed and cannot fail.
bool Measure(std::span<char*> rigs) {
    const auto renderer = D3D11Renderer::Create(Core::Windows::Direct3D11::Adapter::Create());
    const auto resources = renderer ? RenderResources::Create(*renderer, nullptr) : nullptr;
    if (!resources)
        return false;
    bool isQuick = !rigs.empty() || MeasureAll(*resources);
    for (const char* rig : rigs) {
        // What is not a number becomes 0 in atoi, and so measures the processor as well.
        if (const int heads = std::atoi(rig); heads > 0)
            MeasureFrame(*resources, heads);
        else
            isQuick &= MeasureProcessor(*renderer);
    }
    return isQuick;
}

}  // namespace

int main(int count, char** arguments) {
    if (!Core::Resource::Initialize() || !Core::FreeTypeFace::InitializeLibrary())
        return 1;
    Core::Concurrency::WorkerThread::StartPool();
    // Measure has returned by now and its stages, resources and device are gone, so the pool and
    // the libraries can be closed, in the reverse order of their start.
    const bool isQuick = Measure({arguments + 1, arguments + count});
    Core::Concurrency::WorkerThread::StopPool();
    Core::FreeTypeFace::ReleaseLibrary();
    Core::Resource::Release();
    return isQuick ? 0 : 1;
}
