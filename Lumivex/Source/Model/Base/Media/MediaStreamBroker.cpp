/*
 * Keeps a subscription to one named media stream and hands out its current frames, or a snapshot
 * frame set in their place. Follow and SetBinding change what is subscribed to, while the stream's
 * closing clears the subscription from the other side. Where both locks are needed, the manager's
 * stream list is locked first and the broker's own lock second; the latter guards the
 * subscription, the conduit and the snapshots.
 */
#include "Model/Base/Media/MediaStreamBroker.h"

#include <utility>

namespace Model::Base {

using Communication::Base::LaserImage;
using Communication::Base::MediaConduit;
using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::Uuid;

void MediaStreamBroker::Follow(Communication::Base::CommunicationManager* network,
                               const MediaStreamBinding& newBinding) {
    if (network != manager || newBinding.Name != binding.Name) {
        // Must run before the members are replaced, as it closes the stream through the old
        // manager under the old name.
        Unsubscribe();
        manager = network;
        binding = newBinding;
    }
    // Also runs when nothing has changed, so repeated calls pick up a stream that was not there
    // before or has closed since. With a subscription in place it does nothing.
    Subscribe();
}

void MediaStreamBroker::SetBinding(const MediaStreamBinding& newBinding) {
    if (newBinding.Name == binding.Name)
        return;
    Unsubscribe();
    binding = newBinding;
    Subscribe();
}

void MediaStreamBroker::Subscribe() {
    if (!manager || binding.Name.IsEmpty())
        return;
    // A stream that closes waits for the list, and then finds the subscription noted.
    const auto list = manager->LockMediaStreams();
    {
        const std::scoped_lock guard(lock);
        if (!subscribed.IsNil())
            return;
    }
    // Called without the broker's own lock, which is taken again only to store the result.
    auto stream = manager->OpenMediaStream(binding.Identifier, binding.Name, *this);
    if (!stream.Conduit)
        return;
    binding.Identifier = stream.Identifier;
    binding.Description = stream.Description;
    const std::scoped_lock guard(lock);
    subscribed = stream.Identifier;
    conduit = std::move(stream.Conduit);
}

void MediaStreamBroker::Unsubscribe() {
    if (!manager || binding.Name.IsEmpty())
        return;
    const auto list = manager->LockMediaStreams();
    // Takes over the conduit, so that its reference is dropped after the broker's lock is
    // released.
    Ref<MediaConduit> released;
    Uuid former;
    {
        const std::scoped_lock guard(lock);
        // Taking the identifier out under the lock ensures that a subscription is closed at most
        // once, and not at all when the stream closed first.
        former = std::exchange(subscribed, {});
        released.Swap(conduit);
    }
    if (!former.IsNil())
        manager->CloseMediaStream(former, *this);
}

void MediaStreamBroker::HandleMediaStreamClosed(Communication::Base::MediaStream&) {
    // Declared before the guard and so destroyed after it: the conduit's reference goes outside
    // the lock.
    Ref<MediaConduit> released;
    const std::scoped_lock guard(lock);
    subscribed = {};
    released.Swap(conduit);
}

bool MediaStreamBroker::IsLive() const {
    const std::scoped_lock guard(lock);
    return conduit || snapshotImage;
}

Ref<Image> MediaStreamBroker::GetImage() const {
    Ref<MediaConduit> source;
    {
        const std::scoped_lock guard(lock);
        if (snapshotImage)
            return snapshotImage;
        // The copied reference keeps the conduit alive if the stream closes meanwhile, and lets it
        // be asked for its frame without holding the lock.
        source = conduit;
    }
    return source ? source->GetImage() : nullptr;
}

Ref<LaserImage> MediaStreamBroker::GetLaserImage() const {
    Ref<MediaConduit> source;
    {
        const std::scoped_lock guard(lock);
        if (snapshotLaserImage)
            return snapshotLaserImage;
        source = conduit;
    }
    return source ? source->GetLaserImage() : nullptr;
}

void MediaStreamBroker::SetSnapshotFrame(Ref<Image> image, Ref<LaserImage> laserImage) {
    const std::scoped_lock guard(lock);
    // Swapping leaves the former frames in the parameters, which outlive the guard, so they too
    // are let go outside the lock. Null for both returns to the live stream.
    snapshotImage.Swap(image);
    snapshotLaserImage.Swap(laserImage);
}

}  // namespace Model::Base
