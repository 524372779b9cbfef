// The input is a laser show.

#include <cstdlib>

#include "Core/IO/MemoryStreamReader.h"
#include "Interoperability/ILDA/ILDAFile.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Core::IO::MemoryStreamReader reader(data, uint32_t(size));
    if (const auto show = Interoperability::ILDA::ILDAFile::Read(reader)) {
        // One image and one list of points serve all frames, so each frame meets what the one
        // before left there.
        Communication::Base::LaserImage image;
        std::vector<Communication::Base::LaserImage::Point> points;
        for (const auto& frame : show->Frames) {
            // A show that was read must not contain a frame without points.
            if (frame.Points.empty())
                std::abort();
            frame.CopyTo(points);
            image.SetPoints(points);
        }
    }
    return 0;
}
