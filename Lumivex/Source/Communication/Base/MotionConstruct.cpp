#include "Communication/Base/MotionConstruct.h"

#include "Communication/Base/CommunicationManager.h"

namespace Communication::Base {

using Core::Concurrency::CriticalSectionLock;
using Core::Types::Composite::Matrix4f;

void MotionConstruct::Register() {
    Manager.motionConstructs.Add(*this);
}

void MotionConstruct::Unregister() {
    Manager.motionConstructs.Remove(*this, &MotionConstructHandler::HandleMotionConstructClosed);
}

void MotionConstruct::SetDescription(Core::Types::String text) {
    const CriticalSectionLock guard(lock);
    description.Swap(text);
}

void MotionConstruct::SetTransformation(const Matrix4f& matrix) {
    if (!matrix.IsFinite())
        return;
    const CriticalSectionLock guard(lock);
    if (hasMoved && matrix == transformation)
        return;
    transformation = matrix;
    hasMoved = true;
    for (MotionConstructHandler* handler : handlers)
        handler->HandleMotionConstructChanged(*this);
}

}  // namespace Communication::Base
