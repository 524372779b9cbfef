/*
 * Drives a real-time video from a playlist, by two DMX channels or by direct calls. The video
 * exists only while the player is attached, and may be missing even then, so the methods that use
 * it check for it. Changes of the patch or its levels lead to HandleDmx, which picks an entry and
 * then applies the control; both act on change, against the values remembered from the last call.
 * Start is for the moment the project's file is known, since media may be found beside it.
 */
#include "Model/Base/Media/MediaPlayer.h"

#include <algorithm>
#include <string>

#include "Core/IO/Path.h"
#include "Core/Process.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/RecordVisitor.h"
#include "Model/RealTime/Video.h"

namespace Model::Base {

using Core::Types::String;
using Core::Types::Uuid;

namespace {

constexpr uint32_t firstVersionWithLaserFrameRate = 2022000011;
constexpr uint32_t firstVersionWithIndexModes = 2024000010;

constexpr uint8_t levelsPerControl = 8;
constexpr uint8_t levelsPerEntryOfEight = 32;

struct Resolution {
    int32_t code;
    uint32_t width, height;
};
constexpr Resolution resolutions[] = {
    {0, 320, 256},   {1, 320, 240},    {2, 320, 213},   {3, 320, 200},    {4, 320, 180},
    {5, 512, 270},   {10, 640, 480},   {11, 1024, 768}, {12, 1600, 1200}, {31, 640, 400},
    {32, 1280, 800}, {33, 1920, 1200}, {41, 640, 360},  {42, 1280, 720},  {43, 1920, 1080},
    {51, 1024, 540}, {52, 2048, 1080},
};

// An unknown code gives 0 x 0, the size Attach creates the video with.
Resolution FindResolution(int32_t code) {
    const auto found = std::ranges::find(resolutions, code, &Resolution::code);
    return found != std::end(resolutions) ? *found : Resolution{code, 0, 0};
}

}  // namespace

MediaPlayer::PlaylistEntry::PlaylistEntry(Project* project, const String& path)
    : ProjectItem(project, NodeType::MediaPlayerPlaylistEntry), Path(this, 0x3D0001, path) {}

MediaPlayer::MediaPlayer(Project* project)
    : RecordedItem(project, NodeType::MediaPlayer), Patch(this, 0x330002, project) {}

MediaPlayer::~MediaPlayer() = default;

void MediaPlayer::Attach(DocumentNode* newParent, bool replayed, bool silent) {
    // Made before the base class attaches, with a size of 0 x 0 that ConfigureVideo replaces at
    // once.
    if (!video) {
        video = RealTime::Video::Create(Identifier, Name, 0, 0);
        ConfigureVideo();
    }
    ProjectItem::Attach(newParent, replayed, silent);
}

void MediaPlayer::Detach(bool replayed) {
    Patch.TellUniverses({.id = 0, .replayed = replayed}, true);
    ProjectItem::Detach(replayed);
    // The next video must be told everything anew.
    video = nullptr;
    // Without a current index, HandleDmx selects an entry again even when the index level has not
    // moved.
    currentIndex = lastIndex = std::nullopt;
    lastControl = Control::None;
}

void MediaPlayer::ConfigureVideo() {
    if (!video)
        return;
    const Resolution size = FindResolution(OutputResolution);
    video->SetSize(size.width, size.height);
    // A negative rate becomes 0; cast directly, -1 would turn into 4294967295.
    video->SetLaserFrameRate(uint32_t(std::max(ILDAFrameRate.Get(), 0)));
}

void MediaPlayer::NotifyPropertyChanged(PropertyChange change) {
    // The universes hear of the patch before its levels are read.
    if (IsAttached() && (change.id == Patch.GetId() || change.id == contentAttached)) {
        Patch.TellUniverses(change);
        HandleDmx();
    } else if (change.id == Name.GetId()) {
        if (video)
            video->SetName(Name);
        Patch.TellUniverses(change);
    } else if (change.IsOneOf(OutputResolution, ILDAFrameRate)) {
        ConfigureVideo();
    }
    ProjectItem::NotifyPropertyChanged(change);
}

void MediaPlayer::NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) {
    // Only a new path of the current entry reopens the file; edits to other entries leave the
    // video alone.
    if (currentIndex == Playlist.IndexOf(&child) &&
        change.id == static_cast<PlaylistEntry&>(child).Path.GetId())
        OpenCurrentEntry();
    ProjectItem::NotifyChildPropertyChanged(child, change);
}

void MediaPlayer::NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) {
    ProjectItem::NotifyReferencedNodeChanged(node, change);
    if (Patch.BringsLevels(change))
        HandleDmx();
}

void MediaPlayer::HandleDmx() {
    uint8_t levels[2];
    if (!Patch.GetLevels(levels))
        return;
    // Level 20 gives 20 / 8 = 2, play from the start. Level 200 gives 25, which is past the last
    // control and is cut to None.
    const Control control = std::min(Control(levels[0] / levelsPerControl), Control::None);
    // Level 100 means entry 100 / 32 = 3 with eight entries, or entry 100 itself otherwise. 255 /
    // 32 is 7, so the eighth entry is the last one in reach.
    const uint32_t index =
        Mode == Modes::EightEntries ? levels[1] / levelsPerEntryOfEight : levels[1];
    // An unchanged level does not undo a selection made by a direct call, but it does fill in when
    // nothing is selected yet.
    if ((index != lastIndex || !currentIndex) && index < Playlist.GetCount())
        SelectPlaylistEntry(index);
    // Comes after the selection, so that the control acts on the newly opened file.
    if (control != lastControl)
        Apply(control);
    // None is remembered too. Going from 8 to 32 and back to 8 therefore plays again, and a
    // console can repeat a command that way.
    lastControl = control;
    lastIndex = index;
}

void MediaPlayer::Apply(Control control) {
    if (!video || control == Control::None)
        return;
    // The order of the three steps makes the combined controls: pause then rewind, or rewind then
    // play.
    if (control == Control::Pause || control == Control::PauseAtStart)
        video->Pause();
    if (control == Control::PlayFromStart || control == Control::PauseAtStart)
        video->Rewind();
    if (control == Control::Play || control == Control::PlayFromStart)
        video->Play();
}

void MediaPlayer::Start() {
    const DocumentReadTransactionLock lock(GetDocument());
    if (!currentIndex) {
        if (!Playlist.IsEmpty())
            SelectPlaylistEntry(0);
        return;
    }
    // An entry chosen before the project had its file may have resolved to nothing, so it is
    // opened again and the last control repeated for it.
    OpenCurrentEntry();
    Apply(lastControl);
}

void MediaPlayer::SelectPlaylistEntry(uint32_t index) {
    // Selecting the current entry again does not reopen its file, so it is not interrupted.
    if (index == currentIndex)
        return;
    currentIndex = index;
    OpenCurrentEntry();
}

// Needs a current index, which is dereferenced unchecked. An index past the end, as after entries
// were removed, sets an empty file name.
void MediaPlayer::OpenCurrentEntry() {
    if (!video)
        return;
    // Start holds this lock already when it comes here, so it has to nest.
    const DocumentReadTransactionLock lock(GetDocument());
    video->SetFile(*currentIndex < Playlist.GetCount()
                       ? ResolveMediaPath(GetProject(), Playlist[*currentIndex]->Path)
                       : String());
}

String MediaPlayer::ResolveMediaPath(const Project* project, const String& path) {
    namespace Path = Core::IO::Path;
    if (path.IsEmpty())
        return nullptr;
    // Only the file name is kept: Show/intro.mp4 is looked for as intro.mp4 directly in the given
    // directory.
    const auto findIn = [&](const String& directory) {
        return Path::FindFile(Path::Join(directory, Path::GetFileName(path)));
    };
    String found = Path::FindFile(path);
    // Each later place is tried only while nothing was found, so a file beside the project wins
    // over one beside the program.
    if (found.IsNull() && project && project->File)
        found = findIn(Path::GetDirectory(project->File->GetPath()));
    if (const Core::Process* process = Core::Process::GetInstance(); found.IsNull() && process)
        found = findIn(process->GetProgramDirectory());
    return found;
}

Uuid MediaPlayer::GetModeIdentifier() const {
    return Uuid::FromString(U"511E08F7-6D86-46C3-AE06-C82674CD58C0");
}

void MediaPlayer::GetChannels(std::vector<PatchChannel>& channels) const {
    channels.push_back({.Name = U"Control"});
    channels.push_back({.Name = U"Playlist Index"});
}

void MediaPlayer::VisitRecord(RecordVisitor& record) {
    if (record.SetsValues())
        Mode.Edit() = Modes::EightEntries;  // unless the file says otherwise
    record.VisitPatch(Patch);
    record.Visit(Name, U"Name");
    record.Visit(OutputResolution, U"OutputResolution");
    if (record.Has(firstVersionWithLaserFrameRate))
        record.Visit(ILDAFrameRate);
    // An older file never gets here and keeps the EightEntries set above, not the property's
    // default of AllEntries.
    if (record.Has(firstVersionWithIndexModes))
        record.Visit(Mode);

    // The playlist is one text, with bars between its paths.
    std::u32string joined;
    for (const PlaylistEntry* entry : Playlist)
        joined.append(joined.empty() ? U"" : U"|").append(entry->Path->View());
    // One variable serves both directions: writing puts out the joined text, and reading replaces
    // it with the text from the file.
    String paths = String::FromUtf32(joined);
    record.Visit(paths, U"Playlist");
    if (record.IsWriting())
        return;
    for (const String& path : paths.Split(U"|", false, false)) {
        if (!path.IsEmpty())
            Playlist.AddWithoutUndo(std::make_unique<PlaylistEntry>(GetProject(), path));
    }
}

}  // namespace Model::Base
