#pragma once

#include <memory>
#include <vector>

#include "Communication/Base/LaserImage.h"
#include "Core/Types/String.h"

namespace Core::IO {
class StreamReader;
}

namespace Interoperability::ILDA {

// The frames of a laser show in the ILDA Image Data Transfer Format.
class ILDAFile {
public:
    struct Frame {
        // At least one; from (0, 0) to (1, 1), and black where the beam is blanked.
        std::vector<Communication::Base::LaserImage::Point> Points;
    };

    // Null when the file cannot be opened or is not well formed. Of a file that ends inside a
    // section, the frames before it are kept.
    static std::unique_ptr<ILDAFile> Read(const Core::Types::String& path);
    static std::unique_ptr<ILDAFile> Read(Core::IO::StreamReader& reader);

    std::vector<Frame> Frames;  // of the first projector
};

}  // namespace Interoperability::ILDA
