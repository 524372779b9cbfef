/*
 * Checks the frame loop of the manager: the order of ticks and renderer calls, frozen time, the
 * wrap of the clock, when owners are called back, and what a callback may do during a tick. Time
 * comes from the made-up clock of Simulation, so each Pass is one known step or a series of them.
 */
#include <string>
#include <thread>

#include "Core/Concurrency/WorkerThread.h"
#include "Device.h"
#include "Model/RealTime/ParticleSystem.h"
#include "Model/RealTime/RealTimeRenderer.h"
#include "Model/RealTime/Video.h"

namespace Model::RealTime {
namespace {

using Manager = Simulation;

// Logs the calls in order, so that a single string comparison covers both which were made and
// their sequence.
struct View : RealTimeRenderer {
    void BeginRealTimeFrame(bool live) override { steps += live ? "live " : "frozen "; }
    void RenderRealTimeFrame() override { steps += "render "; }
    void EndRealTimeFrame() override { steps += "end"; }
    std::string steps;
};

TEST_F(Manager, TicksWithinTheFrameUnlessTimeIsFrozen) {
    View view;
    manager.AddRenderer(&view);
    Device head;
    head.onChange = [&] { view.steps += "tick "; };
    head.Set(Code::Pan, 1, Attribute::Position);
    manager.FreezeTime();
    Pass(400);
    EXPECT_EQ(manager.GetTime(), 1000u);
    EXPECT_EQ(std::exchange(view.steps, ""), "frozen render end");
    manager.UnfreezeTime();
    // The clock has moved on by 400 ms while frozen. The first live tick catches up with all 500
    // ms, hence half of the one-second way to the end of the pan.
    Pass(100);
    EXPECT_EQ(view.steps, "live tick render end");
    EXPECT_NEAR(head.out.MotionParts[0].Pan, 0.5f, 1e-5f);
    // The manager outlives the local view, so the view has to be taken off its list first.
    manager.RemoveRenderer(&view);
}

TEST_F(Manager, GoesOnWhenItsClockWraps) {
    // Brings the clock to 200 ms before the largest 32-bit value, so that the wrap falls within
    // the 500 frames that follow.
    Pass(0xFFFFFFFF - 1000 - 200);
    Device head;
    head.Set(Code::Pan, 1, Attribute::Position);
    Pass(500, 1);
    EXPECT_NEAR(head.out.MotionParts[0].Pan, 0.5f, 1e-4f);
}

TEST_F(Manager, CallsAnOwnerOnlyForAChangeOrOnRequest) {
    Device head;
    Pass(100, 10);
    EXPECT_EQ(head.updateCount, 0);
    // A request made within the callback is served by a later tick and not at once. The requests
    // stop at the third call, so ten ticks give three calls.
    head.onChange = [&] {
        if (head.updateCount < 3)
            head.state.RequestUpdate();
    };
    head.state.RequestUpdate();
    Pass(100, 10);
    EXPECT_EQ(head.updateCount, 3);

    head.state.Register();  // a second time
    // One Unregister undoes both registrations, so the value set next reaches nobody. The state
    // made with `true` shares the handler, and its calls would show in the same count.
    head.state.Unregister();
    head.Set(Code::FreeValue, 1);
    MechanicalState withoutProject(head, true);
    withoutProject.Register();
    withoutProject.RequestUpdate();
    Pass(10);
    EXPECT_EQ(head.updateCount, 3);
}

// For the sanitizers.
TEST_F(Manager, AHandlerMayDeleteWhatTheTickWorksOnWhileLevelsArrive) {
    Core::Concurrency::WorkerThread::StartPool();
    {
        Device head;
        std::unique_ptr<Device> neighbour;
        std::unique_ptr<ParticleSystem> jet;
        Core::Types::Ref<Video> video;
        head.onChange = [&] {
            jet = std::make_unique<ParticleSystem>(ParticleSystem::Kind::Fire);
            jet->SetEmitter({{}, 0.1f, {0, 10, 0}, 5});
            video = Video::Create({}, U"Player", 4, 4);
            neighbour.reset();
        };
        // Declared after the head, so it is stopped and joined before the head is destroyed. The
        // inner scope ends before the pool is stopped.
        std::jthread console([&](std::stop_token stop) {
            for (int level = 0; !stop.stop_requested(); ++level) {
                head.Set(Code::White, level % 256 / 255.f, Attribute::Additive);
                std::this_thread::yield();
            }
        });
        for (int frame = 0; frame < 100; ++frame) {
            neighbour = std::make_unique<Device>();
            head.state.RequestUpdate();
            Pass(16);
        }
        // Each frame makes one call, however many levels have arrived from the other thread in the
        // meantime.
        EXPECT_EQ(head.updateCount, 100);
    }
    Core::Concurrency::WorkerThread::StopPool();
}

}  // namespace
}  // namespace Model::RealTime
