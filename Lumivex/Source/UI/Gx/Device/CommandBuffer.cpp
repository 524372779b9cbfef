/*
 * Keeps the memory of command buffers in circulation. Draw lists and packet blocks are taken from
 * the renderer's free lists, or made when those are empty, and ReleaseCommands puts them back.
 * Parameter blocks point into the packet blocks, so commands may be released only after the last
 * of them has been executed.
 */
#include "UI/Gx/Device/CommandBuffer.h"

#include <algorithm>

#include "UI/Gx/Device/Renderer.h"

namespace UI::Gx {

void CommandBuffer::Reset() {
    completionFunction = nullptr;
    flushAfterwards = false;
    presentTarget = nullptr;
}

void CommandBuffer::ReleaseCommands() {
    for (CommandBufferCommand& command : commands) {
        auto* list = std::get_if<std::unique_ptr<DrawListCommand>>(&command);
        // A list beyond the limit stays in its command and is destroyed by the clear below.
        if (!list || renderer.freeDrawLists.size() >= Renderer::maxFreeDrawLists)
            continue;
        (*list)->draws.clear();
        (*list)->userData.clear();
        renderer.freeDrawLists.push_back(std::move(*list));
    }
    commands.clear();
    for (auto& block : packetBlocks) {
        // Rewinding is enough, as the old bytes are simply overwritten.
        block->used = 0;
        renderer.freePacketBlocks.push_back(std::move(block));
    }
    packetBlocks.clear();
}

DrawPacketBlock& CommandBuffer::AllocateDrawPacketBlock() {
    if (renderer.freePacketBlocks.empty()) {
        packetBlocks.push_back(std::make_unique<DrawPacketBlock>());
    } else {
        packetBlocks.push_back(std::move(renderer.freePacketBlocks.back()));
        renderer.freePacketBlocks.pop_back();
    }
    return *packetBlocks.back();
}

std::unique_ptr<DrawListCommand> CommandBuffer::AllocateDrawList() {
    std::unique_ptr<DrawListCommand> list;
    if (renderer.freeDrawLists.empty()) {
        list = std::make_unique<DrawListCommand>();
    } else {
        list = std::move(renderer.freeDrawLists.back());
        renderer.freeDrawLists.pop_back();
        // Draws and user data were emptied on release, but the settings still are those of the
        // last user.
        list->settings = {};
    }
    return list;
}

bool CommandBuffer::HasDraws() const {
    return std::ranges::any_of(commands, [](const CommandBufferCommand& command) {
        const auto* list = std::get_if<std::unique_ptr<DrawListCommand>>(&command);
        return list && !(*list)->draws.empty();
    });
}

void CommandBuffer::ReturnToPool() {
    renderer.ReturnCommandBuffer(*this);
}

}  // namespace UI::Gx
