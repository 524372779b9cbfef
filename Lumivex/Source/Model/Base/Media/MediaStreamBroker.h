#pragma once

#include <mutex>

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/LaserImage.h"
#include "Communication/Base/MediaStream.h"
#include "Core/Imaging/Image.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

namespace Model::Base {

// Which source of the network a node follows. Nodes keep it as a property.
struct SourceBinding {
    Core::Types::Uuid Identifier;     // of the source last found
    Core::Types::String Name;         // the key that finds it again; null or empty for none
    Core::Types::String Description;  // for the user
};
using MediaStreamBinding = SourceBinding;
using MotionConstructBinding = SourceBinding;

// Brings the pictures of a media stream to a fixture or a material. Those of a snapshot that is
// played lie over them. The pictures may be asked for on any thread; all else belongs to the
// document.
class MediaStreamBroker : private Communication::Base::MediaStreamConsumer {
public:
    MediaStreamBroker() = default;  // without a network
    explicit MediaStreamBroker(Communication::Base::CommunicationManager& manager)
        : manager(&manager) {}
    ~MediaStreamBroker() { Unsubscribe(); }
    MediaStreamBroker(const MediaStreamBroker&) = delete;
    MediaStreamBroker& operator=(const MediaStreamBroker&) = delete;

    // Takes the binding, and looks for its stream in that network unless it has been found there.
    // The network may be null, and outlives the subscription.
    void Follow(Communication::Base::CommunicationManager* network,
                const MediaStreamBinding& newBinding);
    // Nothing happens when the name is the same. An empty binding ends the subscription.
    void SetBinding(const MediaStreamBinding& newBinding);
    const MediaStreamBinding& GetBinding() const { return binding; }
    // Looks for the stream again, unless it has been found.
    void Subscribe();
    void Unsubscribe();

    // Whether there is a stream, which may be without a picture yet, or one of a snapshot.
    bool IsLive() const;
    Core::Types::Ref<Core::Imaging::Image> GetImage() const;
    Core::Types::Ref<Communication::Base::LaserImage> GetLaserImage() const;

    // A null picture lets that of the stream through.
    void SetSnapshotFrame(Core::Types::Ref<Core::Imaging::Image> image,
                          Core::Types::Ref<Communication::Base::LaserImage> laserImage);
    void ClearSnapshotFrame() { SetSnapshotFrame(nullptr, nullptr); }

private:
    void HandleMediaStreamClosed(Communication::Base::MediaStream& stream) override;

    Communication::Base::CommunicationManager* manager = nullptr;
    MediaStreamBinding binding;

    // Guards what follows. Comes after the locks of the manager and its streams, and nothing is
    // called under it.
    mutable std::mutex lock;
    Core::Types::Uuid subscribed;  // nil without a stream
    Core::Types::Ref<Communication::Base::MediaConduit> conduit;
    Core::Types::Ref<Core::Imaging::Image> snapshotImage;
    Core::Types::Ref<Communication::Base::LaserImage> snapshotLaserImage;
};

}  // namespace Model::Base
