/*
 * Gives tests a project whose first of two universes takes devices, each added in one write
 * transaction, which a single undo takes back.
 */
#pragma once

#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/ReportItem.h"
#include "Model/Operations/AddUniversesOperation.h"

// Two universes, and devices of any size for the first.
struct PatchedProject {
    Model::Base::ReportItem& AddDevice(uint16_t channel, int32_t channelCount) {
        const Model::Base::DocumentWriteTransactionLock lock(&project);
        auto& device = *project.Objects.Add(std::make_unique<Model::Base::ReportItem>(&project));
        device.Name.Set(U"Dimmer", true);
        device.ChannelCount.Set(channelCount, true);
        device.Patch.Set(&universe, channel, true);
        return device;
    }

    Model::Base::Project project;
    // Taken from the project, so it must stay declared below it.
    Model::Base::DmxUniverse& universe =
        *Model::Operations::AddUniversesOperation::Execute(project, 2).front();
};
