/*
 * Ties a project to the network's manager from construction to destruction, and passes on changes
 * once per frame. Handlers and motion fixtures only raise flags; Update takes the document, binds
 * anew if sources changed, and then moves what the fixtures carry.
 */
#include "Model/Base/Fixtures/SourceInput.h"

#include "Model/Base/Document/DocumentTryWriteLock.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/RealTime/RealTimeManager.h"

namespace Model::Base {

namespace {

void ForEachMotionFixture(Project& project, void (MotionFixture::*operation)()) {
    struct Walk final : ProjectVisitor {
        explicit Walk(void (MotionFixture::*operation)())
            : ProjectVisitor(VisitorFilter::All, Scope::None), operation(operation) {}

        bool VisitMotionFixture(MotionFixture& fixture) override {
            (fixture.*operation)();
            return true;
        }

        void (MotionFixture::*const operation)();
    } walk(operation);
    project.Accept(walk);
}

}  // namespace

SourceInput::SourceInput(Project& project, Communication::Base::CommunicationManager& manager)
    : project(project), manager(manager) {
    // Registered before connecting, so that a change during the connection still raises the flag.
    // The destructor also deregisters first, then clears the network.
    manager.AddHandler(*this);
    Connect(&manager);
}

SourceInput::~SourceInput() {
    manager.RemoveHandler(*this);
    Connect(nullptr);
}

void SourceInput::Connect(Communication::Base::CommunicationManager* network) {
    const DocumentWriteTransactionLock lock(&project);
    project.Network = network;
    project.RecreateVideoStreams();
    ForEachMotionFixture(project, &MotionFixture::Bind);
}

void SourceInput::Update() {
    const auto* clock = RealTime::RealTimeManager::GetInstance();
    // Leaving here or without the lock keeps the flags, so the work waits for a later call.
    if ((!sourcesChanged && !project.MotionsChanged) || (clock && clock->IsFrozen()))
        return;
    const DocumentTryWriteLock lock(&project);
    if (!lock)
        return;
    // Cleared before the work, so that a change arriving meanwhile counts for the next call.
    if (sourcesChanged.exchange(false))
        Connect(&manager);
    if (project.MotionsChanged.exchange(false))
        ForEachMotionFixture(project, &MotionFixture::UpdateMotionTransformation);
}

}  // namespace Model::Base
