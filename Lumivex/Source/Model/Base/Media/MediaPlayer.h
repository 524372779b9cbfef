#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "Core/Types/Ref.h"
#include "Model/Base/Dmx/UniversePatchProperty.h"
#include "Model/Base/Dmx/UniversePatchable.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Records/RecordedItem.h"

namespace Model::RealTime {
class Video;
}

namespace Model::Base {

// Plays films, pictures and laser files on a stream of its own, which fixtures and materials can
// show. A console drives it with two channels:
//
//   Control          0 pause | 8 play | 16 play from the start | 24 pause at the start | 32 nothing
//   Playlist Index   the entry, from 0; one that is not there leaves the current one
class MediaPlayer final : public RecordedItem<MediaPlayer>, public UniversePatchable {
public:
    class PlaylistEntry final : public ProjectItem {
    public:
        PlaylistEntry(Project* project, const Core::Types::String& path);

        DocumentProperty<Core::Types::String> Path;
    };

    // How many entries the index channel reaches.
    enum class Modes : int32_t { EightEntries, AllEntries };

    explicit MediaPlayer(Project* project);
    ~MediaPlayer() override;

    void Attach(DocumentNode* newParent, bool replayed, bool silent) override;
    void Detach(bool replayed) override;
    void NotifyPropertyChanged(PropertyChange change) override;
    void NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) override;
    void NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) override;

    static constexpr Core::Types::String elementName = U"VideoPlayer";
    void VisitRecord(RecordVisitor& record);
    void Clone(Project*) const = delete;  // the record can only be written and read

    Core::Types::Uuid GetFixtureIdentifier() const override { return Identifier; }
    UniversePatchProperty& GetPatchProperty() override { return Patch; }
    Core::Types::String GetMake() const override { return U"Lumivex"; }
    Core::Types::String GetName() const override { return U"Video Player"; }
    Core::Types::Uuid GetModeIdentifier() const override;
    uint16_t GetChannelCount() const override { return 2; }
    void GetChannels(std::vector<PatchChannel>& channels) const override;

    // Once the project is open and has its file: plays the first entry, unless DMX has chosen one.
    // That one is looked for again, as it may lie beside the project.
    void Start();
    // Plays it, unless it is the current one already. Past the end it shows nothing.
    void SelectPlaylistEntry(uint32_t index);
    // Null while it is not attached, and without a real-time manager.
    RealTime::Video* GetVideo() const { return video.Get(); }

    // The file itself, else one of its name beside the project or beside the program; else null.
    static Core::Types::String ResolveMediaPath(const Project* project,
                                                const Core::Types::String& path);

    DocumentNodeList<PlaylistEntry> Playlist{this, 0x330001};
    UniversePatchProperty Patch;
    DocumentProperty<Modes> Mode{this, 0x330006, Modes::AllEntries};
    DocumentProperty<Core::Types::String> Name{this, 0x330003, U""};
    DocumentProperty<int32_t> OutputResolution{this, 0x330004, 43};  // a code; this is 1920 x 1080
    DocumentProperty<int32_t> ILDAFrameRate{this, 0x330005, 25};

private:
    enum class Control { Pause, Play, PlayFromStart, PauseAtStart, None };

    void ConfigureVideo();
    void OpenCurrentEntry();
    void HandleDmx();
    void Apply(Control control);

    Core::Types::Ref<RealTime::Video> video;
    std::optional<uint32_t> currentIndex;
    // What the channels said last. They act when they change.
    Control lastControl = Control::None;
    std::optional<uint32_t> lastIndex;
};

}  // namespace Model::Base
