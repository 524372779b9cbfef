#pragma once

#include <cstdint>

#include "Core/IO/StreamingContext.h"

namespace Model::Base {

// Travels through the writing of a project.
class ProjectSerializationContext : public Core::IO::StreamingContext {
public:
    static constexpr uint32_t newestVersion = 2024000024;

    uint32_t Version = newestVersion;  // of the file that is written
};

}  // namespace Model::Base
