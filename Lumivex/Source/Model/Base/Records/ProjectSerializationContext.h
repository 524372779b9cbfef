#pragma once

#include <cstdint>

#include <functional>
#include <map>
#include <set>

#include "Core/IO/StreamWriter.h"
#include "Core/IO/StreamingContext.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

namespace Core::Imaging {
class ImageData;
}

namespace Model::Base {

class BodyModel;

// Travels through the writing of a project.
class ProjectSerializationContext : public Core::IO::StreamingContext {
public:
    static constexpr uint32_t newestVersion = 2024000024;

    // In front of a picture: a mark and, when the file has that picture already, its identifier
    // alone. True when the picture is to follow. Only pictures of the project's store count.
    bool BeginImage(Core::IO::StreamWriter& writer, const Core::Types::Uuid& identifier,
                    bool isStored) {
        const bool isNew = WrittenImages.insert(identifier).second;
        const bool follows = isNew || !isStored;
        writer.WriteUInt8(!follows);
        if (!follows)
            writer.WriteUuid(identifier);
        return follows;
    }

    uint32_t Version = newestVersion;  // of the file that is written
    Core::Types::String Text;          // two entries of newer files that readers do not use
    bool Flag = false;
    std::set<Core::Types::Uuid> WrittenImages;
    std::map<uint32_t, const BodyModel*> WrittenBodyModels;  // the first with each hash
    std::map<const BodyModel*, uint32_t> BodyModelHashes;    // of all, as they were written
    // Keeps pictures outside the file, for entries of a library. False when it has failed.
    std::function<bool(const Core::Imaging::ImageData&)> ImageSink;
};

}  // namespace Model::Base
