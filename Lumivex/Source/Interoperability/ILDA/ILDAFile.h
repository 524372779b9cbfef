#pragma once

#include <cstdint>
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
        // A show can have millions, and so they take no more room than in the file.
        struct Point {
            uint16_t x, y;             // from 0 to 65,535
            uint8_t red, green, blue;  // black where the beam is blanked
        };

        // From (0, 0) to (1, 1).
        void CopyTo(std::vector<Communication::Base::LaserImage::Point>& points) const;

        std::vector<Point> Points;  // at least one
    };

    // Null when the file cannot be opened or is not well formed. Of a file that ends inside a
    // section, the frames before it are kept.
    static std::unique_ptr<ILDAFile> Read(const Core::Types::String& path);
    static std::unique_ptr<ILDAFile> Read(Core::IO::StreamReader& reader);

    std::vector<Frame> Frames;  // of the first projector
};

}  // namespace Interoperability::ILDA
