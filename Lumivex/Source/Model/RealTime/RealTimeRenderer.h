#pragma once

namespace Model::RealTime {

// What is drawn anew in every frame. It adds itself to the real-time manager, and removes itself
// before it goes. Each step is taken by all renderers before the next, on the main thread.
class RealTimeRenderer {
public:
    // Before the tick. While the clock is frozen the frame is not live, and there is no tick.
    virtual void BeginRealTimeFrame(bool /*live*/) {}
    virtual void RenderRealTimeFrame() {}
    virtual void EndRealTimeFrame() {}

protected:
    ~RealTimeRenderer() = default;
};

}  // namespace Model::RealTime
