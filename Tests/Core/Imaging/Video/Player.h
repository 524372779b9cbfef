#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <memory>
#include <thread>

#include "Core/Imaging/Video/WMFSourceReader.h"

constexpr int64_t second = 1'000'000'000;

// The time of all readers in tests.
inline std::atomic<int64_t> now;
inline int64_t GetNow() {
    return now;
}

// Calls what the program calls for each frame it draws, until a condition holds.
inline bool PlayUntil(const std::function<void()>& getFrame,
                      const std::function<bool()>& condition) {
    const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    do {
        getFrame();
        if (condition())
            return true;
        std::this_thread::yield();
    } while (std::chrono::steady_clock::now() < limit);
    return false;
}

// A film or camera whose pictures have one pixel, which tells their number.
class FakeSource : public Platform::Media::VideoSource {
public:
    int64_t GetTime() const override { return 0; }
    int64_t GetEnd() const override { return 0; }
    bool GetPicture(Platform::Media::Picture& picture) override {
        picture.Resize(1, 1);
        picture.pixels[0] = number;
        return true;
    }
    void Seek(int64_t) override {}
    void Cancel() override { cancelled = true; }

protected:
    uint32_t number = 0;
    std::atomic<bool> cancelled = false;
};
