#pragma once

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/MotionConstruct.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Media/MediaStreamBroker.h"

namespace Model::Base {

class MotionConstructBroker;

// The fixture that follows a construct. Called on any thread with the construct locked: it stores
// what it needs, under a small lock of its own, and leaves all else to the frame.
class MotionConstructBrokerHandler {
public:
    virtual void HandleMotionConstructTransformation(
        MotionConstructBroker& broker, const Core::Types::Composite::Matrix4f& transformation,
        Communication::Base::MotionConstruct::Kind kind) = 0;
    virtual void HandleMotionConstructUnbound(MotionConstructBroker& broker) = 0;

protected:
    ~MotionConstructBrokerHandler() = default;
};

// Brings the movements of a tracked object or an axis to a motion fixture.
class MotionConstructBroker : private Communication::Base::MotionConstructHandler {
public:
    explicit MotionConstructBroker(MotionConstructBrokerHandler& owner) : owner(owner) {}
    MotionConstructBroker(Communication::Base::CommunicationManager& manager,
                          MotionConstructBrokerHandler& owner)
        : manager(&manager), owner(owner) {}
    ~MotionConstructBroker() { Unbind(); }
    MotionConstructBroker(const MotionConstructBroker&) = delete;
    MotionConstructBroker& operator=(const MotionConstructBroker&) = delete;

    // Takes the binding, and looks for its construct in that network unless it has been found
    // there. The network may be null, and outlives the binding.
    void Follow(Communication::Base::CommunicationManager* network,
                const MotionConstructBinding& newBinding);
    // Nothing happens when the name is the same. An empty binding ends it.
    void SetBinding(const MotionConstructBinding& newBinding);
    const MotionConstructBinding& GetBinding() const { return binding; }
    // Looks for the construct again, unless it has been found.
    void Bind();
    void Unbind();

private:
    void HandleMotionConstructClosed(Communication::Base::MotionConstruct& construct) override;
    void HandleMotionConstructChanged(Communication::Base::MotionConstruct& construct) override;

    Communication::Base::CommunicationManager* manager = nullptr;
    MotionConstructBrokerHandler& owner;
    MotionConstructBinding binding;
    Core::Types::Uuid bound;  // nil without a construct; guarded by the manager's list
};

}  // namespace Model::Base
