#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>

#include "Communication/Base/MediaStream.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

namespace Core::Imaging::Video {
class WMFVideoCaptureSession;
class WMFVideoReader;
}  // namespace Core::Imaging::Video

namespace Model::RealTime {

class ILDAReader;
class RealTimeManager;

// A media stream of the server "Video Players" that shows a film, a picture, a laser file or a
// camera. Its owner only says what it wants, on any thread; the next tick opens and closes, and
// pixels change nowhere else. Its key is "VideoPlayers/" and its name.
class Video : public Communication::Base::MediaStream {
public:
    static constexpr uint32_t defaultLaserFrameRate = 25;

    // The identifier is that of the stream. Null when there is no real-time manager.
    static Core::Types::Ref<Video> Create(const Core::Types::Uuid& identifier,
                                          const Core::Types::String& name, uint32_t width,
                                          uint32_t height,
                                          uint32_t laserFrameRate = defaultLaserFrameRate);
    ~Video() override;

    void SetName(const Core::Types::String& name);
    // These two open the source anew.
    void SetSize(uint32_t width, uint32_t height);
    void SetLaserFrameRate(uint32_t framesPerSecond);

    // Each takes the place of the other, and plays. Null, or what cannot be opened, shows nothing;
    // a file is not tried again before another one has been set.
    void SetInputDevice(const Core::Types::String& device);
    void SetFile(const Core::Types::String& path);

    // Films and laser files loop.
    void Play();
    void Pause();
    void Rewind();  // keeps a pause

    void Update(uint32_t now);  // its share of a tick

    struct Settings {
        Core::Types::String Device, File;
        uint32_t Width = 0, Height = 0;
        uint32_t LaserFrameRate = defaultLaserFrameRate;
        bool Paused = false;
    };
    Settings GetSettings() const;

private:
    Video(RealTimeManager& manager, Entry names, Settings settings);

    bool NeedsOpening(const Settings& settings) const;
    void Open(const Settings& settings, uint32_t now);
    Core::Types::Ref<Core::Imaging::Image> OpenPictures(const Settings& settings, bool still);
    void UpdateFilm(bool paused, bool rewind);

    RealTimeManager& manager;

    mutable std::mutex settingsLock;  // nobody waits here for a file to open
    Settings wanted;
    std::atomic<bool> rewindWanted = false;

    // The tick's own. At most one source is open; a picture needs none.
    Settings opened;
    std::unique_ptr<Core::Imaging::Video::WMFVideoCaptureSession> camera;
    std::unique_ptr<Core::Imaging::Video::WMFVideoReader> film;
    std::unique_ptr<ILDAReader> laser;
    bool filmPlaying = false;
};

}  // namespace Model::RealTime
