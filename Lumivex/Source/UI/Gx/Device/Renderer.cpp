/*
 * Lends out pooled command buffers and makes a new one only when none is free, so the pool grows
 * to the largest number in use at once.
 */
#include "UI/Gx/Device/Renderer.h"

namespace UI::Gx {

CommandBuffer& Renderer::AcquireCommandBuffer() {
    CommandBuffer* buffer;
    {
        const Core::Concurrency::CriticalSectionLock lock(poolLock);
        if (freeCommandBuffers.empty()) {
            commandBuffers.push_back(CreateCommandBuffer());
            buffer = commandBuffers.back().get();
        } else {
            buffer = freeCommandBuffers.back();
            freeCommandBuffers.pop_back();
        }
    }
    // Done outside the lock, as the buffer has left the free list and no other caller can get it.
    buffer->Reset();
    return *buffer;
}

void Renderer::ReturnCommandBuffer(CommandBuffer& buffer) {
    const Core::Concurrency::CriticalSectionLock lock(poolLock);
    freeCommandBuffers.push_back(&buffer);
}

void Renderer::DeleteCommandBuffers() {
    freeCommandBuffers.clear();
    for (const auto& buffer : commandBuffers)
        buffer->ReleaseCommands();
    commandBuffers.clear();
    freeDrawLists.clear();
}

}  // namespace UI::Gx
