#pragma once

#include <utility>

#include "Core/Concurrency/CriticalSection.h"
#include "Core/Destructable.h"
#include "Core/Types/Collections/PtrList.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

namespace Communication::Base {

class CommunicationManager;
class MotionConstruct;

// Called on any thread with the construct locked. A handler stores what it needs, under no lock but
// a small one of its own, and leaves all else to another thread.
class MotionConstructHandler {
public:
    // The construct is about to be deleted and has forgotten the handler.
    virtual void HandleMotionConstructClosed(MotionConstruct& construct) = 0;
    // It has moved, or the handler is new and it has moved before.
    virtual void HandleMotionConstructChanged(MotionConstruct& construct) = 0;

protected:
    ~MotionConstructHandler() = default;
};

// Something that moves on the stage, as a tracking or motion-control system reports it.
class MotionConstruct : public Core::Destructable {
public:
    enum class Kind { Axis, TrackedObject };

    struct Entry {
        Core::Types::String ShortName;  // sorts lists: "BlackTraxAnna"
        Core::Types::String Key;        // finds it again in the next run: "BlackTrax/Anna"
        Core::Types::Uuid Identifier = Core::Types::Uuid::CreateRandom();
    };

    MotionConstruct(CommunicationManager& manager, Kind kind, Entry names,
                    Core::Types::String description)
        : Manager(manager),
          ConstructKind(kind),
          Names(std::move(names)),
          description(std::move(description)) {}
    MotionConstruct(const MotionConstruct&) = delete;
    MotionConstruct& operator=(const MotionConstruct&) = delete;

    // Puts it into the manager's list, and out of it again before it is deleted.
    void Register();
    void Unregister();

    void SetDescription(Core::Types::String text);  // for the user: "BlackTrax Tracker Anna"
    // Tells the handlers when the matrix differs. One with an element that is not finite is
    // ignored.
    void SetTransformation(const Core::Types::Composite::Matrix4f& matrix);
    // For handlers during their call.
    const Core::Types::Composite::Matrix4f& GetTransformation() const { return transformation; }

    CommunicationManager& Manager;
    const Kind ConstructKind;
    const Entry Names;

private:
    friend class CommunicationManager;

    Core::Concurrency::CriticalSection lock;  // guards what follows and calls to handlers
    Core::Types::Collections::PtrList<MotionConstructHandler> handlers;
    Core::Types::String description;
    Core::Types::Composite::Matrix4f transformation;
    bool hasMoved = false;
};

}  // namespace Communication::Base
