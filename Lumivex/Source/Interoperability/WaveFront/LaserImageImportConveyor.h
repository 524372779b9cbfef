#pragma once

#include <optional>
#include <vector>

#include "Communication/Base/LaserImage.h"
#include "Interoperability/WaveFront/ImportConveyor.h"

namespace Interoperability::WaveFront {

// Makes the path of a laser from the lines of a model, as they look from above. The beam jumps
// blanked to the start of each stroke.
class LaserImageImportConveyor final : public ImportConveyor {
public:
    explicit LaserImageImportConveyor(Core::Types::Color color) : color(color) {}

    void BeginGroup(const Core::Types::String&) override { strokeEnd.reset(); }
    void AddFace(const Importer::Material*, std::span<const Corner>) override { strokeEnd.reset(); }
    void AddLine(const Importer::Material*, const Vector3f& start, const Vector3f& end) override {
        if (strokeEnd != start)
            Points.push_back({start.x, -start.z, 0, 0, 0});
        Points.push_back({end.x, -end.z, color.red, color.green, color.blue});
        strokeEnd = end;
    }

    std::vector<Communication::Base::LaserImage::Point> Points;

private:
    const Core::Types::Color color;
    std::optional<Vector3f> strokeEnd;
};

}  // namespace Interoperability::WaveFront
