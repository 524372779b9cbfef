/*
 * Turns each face into triangles with positions and normals, appended in the order of the calls;
 * materials are left out.
 */
#pragma once

#include "Core/Types/Composite/Mesh.h"
#include "Interoperability/WaveFront/ImportConveyor.h"

namespace Interoperability::WaveFront {

// Collects the faces of a model as triangles.
class MeshImportConveyor final : public ImportConveyor {
public:
    void AddFace(const Importer::Material*, std::span<const Corner> corners) override {
        // A fan around the first corner: corners 0 1 2 3 give 0 1 2 and 0 2 3. Fewer than three
        // give nothing.
        for (size_t next = 2; next < corners.size(); ++next) {
            const Corner &a = corners[0], &b = corners[next - 1], &c = corners[next];
            Triangles.push_back(
                {{a.Position, b.Position, c.Position}, {a.Normal, b.Normal, c.Normal}});
        }
    }

    std::vector<Core::Types::Composite::Mesh::Triangle> Triangles;
};

}  // namespace Interoperability::WaveFront
