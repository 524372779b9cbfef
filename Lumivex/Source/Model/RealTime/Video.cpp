/*
 * Plays a camera, film, picture or laser file into the images of a media stream. The setters only
 * change the wanted settings under a lock, or raise the rewind flag, and return at once. Update,
 * which the manager's tick runs as a job, copies those settings, reopens the source when they
 * differ from what was last opened, and then moves the open source on. What belongs to the open
 * source is touched by Update and its helpers alone and so needs no lock.
 */
#include "Model/RealTime/Video.h"

#include <utility>

#include "Core/IO/Path.h"
#include "Core/Imaging/Video/WMFVideoCaptureSession.h"
#include "Core/Imaging/Video/WMFVideoReader.h"
#include "Core/Types/StringFormatter.h"
#include "Model/RealTime/ILDAReader.h"
#include "Model/RealTime/RealTimeManager.h"

namespace Model::RealTime {

using Core::Imaging::Image;
using Core::Imaging::Video::WMFVideoCaptureSession;
using Core::Imaging::Video::WMFVideoReader;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;

namespace {

String MakeKey(const String& name) {
    return String::FormatWithString(U"VideoPlayers/{0}", name).ToString();
}

Ref<Image> CreateImage(const Video::Settings& settings) {
    return Image::Create(Uuid::CreateRandom(), settings.Width, settings.Height);
}

// False leaves the target as it was. Otherwise the picture is scaled to the target's size; the
// last argument is the length of a row at four bytes a pixel.
bool LoadPicture(const String& path, Image& target) {
    const Ref<Image> picture = Image::LoadFromFileOverBlack(path);
    if (!picture || !picture->GetBgraPixels())  // an EXR file may go by any name
        return false;
    target.CopyScaledFrom(picture->GetBgraPixels(), picture->width, picture->height,
                          picture->width * 4);
    return true;
}

std::unique_ptr<ILDAReader> OpenLaserFile(const Video::Settings& settings, uint32_t now) {
    const auto file = Interoperability::ILDA::ILDAFile::Read(settings.File);
    if (!file)
        return nullptr;
    return std::make_unique<ILDAReader>(std::move(file->Frames), settings.LaserFrameRate, now);
}

}  // namespace

Ref<Video> Video::Create(const Uuid& identifier, const String& name, uint32_t width,
                         uint32_t height, uint32_t laserFrameRate) {
    RealTimeManager* manager = RealTimeManager::GetInstance();
    if (!manager)
        return nullptr;
    // Device and file start as null, so the stream shows nothing until one of them is set.
    return new Video(*manager, {name, MakeKey(name), identifier},
                     {nullptr, nullptr, width, height, laserFrameRate});
}

Video::Video(RealTimeManager& manager, Entry names, Settings settings)
    : MediaStream(*manager.videoServer, std::move(names)),
      manager(manager),
      wanted(std::move(settings)) {
    Register();
    // Comes last because from here on a tick on another thread may call Update, which needs the
    // members complete.
    manager.AddVideo(this);
}

Video::~Video() {
    Unregister();
    // Waits for running jobs, so no Update is still at work when the members are destroyed after
    // this body.
    manager.RemoveVideo(this);
}

void Video::SetName(const String& name) {
    Rename(name, MakeKey(name));
}

void Video::SetSize(uint32_t width, uint32_t height) {
    const std::lock_guard guard(settingsLock);
    wanted.Width = width;
    wanted.Height = height;
}

void Video::SetLaserFrameRate(uint32_t framesPerSecond) {
    const std::lock_guard guard(settingsLock);
    wanted.LaserFrameRate = framesPerSecond;
}

void Video::SetInputDevice(const String& device) {
    const std::lock_guard guard(settingsLock);
    wanted.Device = device;
    // Clearing the other source keeps at most one of the two wanted.
    wanted.File = nullptr;
    wanted.Paused = false;
}

void Video::SetFile(const String& path) {
    const std::lock_guard guard(settingsLock);
    wanted.Device = nullptr;
    wanted.File = path;
    wanted.Paused = false;
}

void Video::Play() {
    const std::lock_guard guard(settingsLock);
    wanted.Paused = false;
}

void Video::Pause() {
    const std::lock_guard guard(settingsLock);
    wanted.Paused = true;
}

void Video::Rewind() {
    // Stays raised until the next Update, so several calls before it make one rewind.
    rewindWanted = true;
}

Video::Settings Video::GetSettings() const {
    const std::lock_guard guard(settingsLock);
    return wanted;
}

void Video::Update(uint32_t now) {
    // Taking and clearing the flag is one step, so a rewind asked for during this update is kept
    // for the next.
    const bool rewind = rewindWanted.exchange(false);
    // Working on a copy means that the lock is not held while a file opens.
    const Settings settings = GetSettings();
    if (NeedsOpening(settings))
        Open(settings, now);
    if (camera)
        camera->GetFrame();
    if (film)
        UpdateFilm(settings.Paused, rewind);
    if (laser)
        laser->Update(now, settings.Paused, rewind);
}

bool Video::NeedsOpening(const Settings& settings) const {
    if (settings.Device != opened.Device || settings.File != opened.File)
        return true;
    // A laser file has no use for the size, nor the other sources for the laser frame rate. Going
    // from 25 to 30 frames thus reopens a laser file but leaves a film running.
    return laser ? settings.LaserFrameRate != opened.LaserFrameRate
                 : settings.Width != opened.Width || settings.Height != opened.Height;
}

void Video::Open(const Settings& settings, uint32_t now) {
    camera.reset();
    film.reset();
    laser.reset();
    filmPlaying = false;
    // Recorded before anything is tried, so a source that fails to open does not differ from the
    // wanted one and is not tried again in each tick.
    opened = settings;

    Ref<Image> image;
    if (!settings.Device.IsEmpty()) {
        image = CreateImage(settings);
        if (image)
            camera = std::make_unique<WMFVideoCaptureSession>(settings.Device, image);
    } else if (!settings.File.IsEmpty()) {
        const String extension = Core::IO::Path::GetExtension(settings.File).ToLower();
        if (extension == U"ild")
            laser = OpenLaserFile(settings, now);
        else
            image = OpenPictures(
                settings, extension == U"jpg" || extension == U"jpeg" || extension == U"png");
    }
    // Both are set at each opening, so a null takes away what the previous source showed. This has
    // to follow OpenPictures, which looks at the old image to use it again.
    Conduit->SetImage(image);
    Conduit->SetLaserImage(laser ? laser->Image : nullptr);
}

// Gives the image that shows them, or null. That of the last file serves again where it fits, so
// that no black frame comes between two films.
Ref<Image> Video::OpenPictures(const Settings& settings, bool still) {
    Ref<Image> image = Conduit->GetImage();
    if (!image || image->width != settings.Width || image->height != settings.Height)
        image = CreateImage(settings);
    if (!image)
        return nullptr;
    // A still picture is drawn once, here, and leaves no source open for Update to move on.
    if (still)
        return LoadPicture(settings.File, *image) ? image : nullptr;
    film = WMFVideoReader::Open(settings.File);
    if (!film)
        return nullptr;
    film->SetTarget(image);
    return image;
}

void Video::UpdateFilm(bool paused, bool rewind) {
    // Start and Pause are called only when the state changes. Opening clears filmPlaying, so a new
    // film starts with its first update unless it is paused.
    if (paused && filmPlaying)
        film->Pause();
    else if (!paused && !filmPlaying)
        film->Start();
    filmPlaying = !paused;
    film->GetFrame();
    // Restarting at the end of the stream is what makes a film loop.
    if (rewind || film->IsEndOfStream())
        film->Restart();
}

}  // namespace Model::RealTime
