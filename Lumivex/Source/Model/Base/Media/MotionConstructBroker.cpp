/*
 * Keeps at most one connection to a motion construct of the network, found by the name in the
 * binding, and hands its movements to the owner. Follow swaps the network or the name by unbinding
 * first, and Bind then searches. An end comes either from Unbind or from the construct's own
 * closing; both clear bound and tell the owner.
 */
#include "Model/Base/Media/MotionConstructBroker.h"

#include <utility>

namespace Model::Base {

using Communication::Base::MotionConstruct;

void MotionConstructBroker::Follow(Communication::Base::CommunicationManager* network,
                                   const MotionConstructBinding& newBinding) {
    if (network != manager || newBinding.Name != binding.Name) {
        // Comes before the manager is replaced, as the old construct has to be closed in the
        // network that opened it.
        Unbind();
        manager = network;
        binding = newBinding;
    }
    Bind();
}

void MotionConstructBroker::SetBinding(const MotionConstructBinding& newBinding) {
    if (newBinding.Name != binding.Name)
        Follow(manager, newBinding);
}

void MotionConstructBroker::Bind() {
    if (!manager)
        return;
    const auto list = manager->LockMotionConstructs();
    if (!bound.IsNil() || binding.Name.IsEmpty())
        return;
    const auto construct = manager->OpenMotionConstruct(binding.Identifier, binding.Name, *this);
    if (construct.Identifier.IsNil())
        return;
    // Keeps the identifier actually found, which the next search passes along with the name.
    binding.Identifier = bound = construct.Identifier;
    binding.Description = construct.Description;
}

void MotionConstructBroker::Unbind() {
    if (!manager)
        return;
    const auto list = manager->LockMotionConstructs();
    if (bound.IsNil())
        return;
    // Leaves first, so that no movement comes after the owner has been told of the end.
    manager->CloseMotionConstruct(std::exchange(bound, {}), *this);
    owner.HandleMotionConstructUnbound(*this);
}

// With the list and the construct locked.
void MotionConstructBroker::HandleMotionConstructClosed(MotionConstruct&) {
    bound = {};
    owner.HandleMotionConstructUnbound(*this);
}

void MotionConstructBroker::HandleMotionConstructChanged(MotionConstruct& construct) {
    owner.HandleMotionConstructTransformation(*this, construct.GetTransformation(),
                                              construct.ConstructKind);
}

}  // namespace Model::Base
