#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "Core/ReferenceCounted.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Color.h"
#include "Core/Types/Composite/Vector4f.h"
#include "Core/Types/Ref.h"
#include "Core/Types/Triangle.h"
#include "Model/Base/Bodies/BodyAnimation.h"
#include "Model/Base/Bodies/BodyRig.h"
#include "Model/Base/Media/ImageStoredImageData.h"

namespace Model::Base {

class Project;

// The mesh of a body. It is filled, finished once, and from then on shared and only read, by any
// thread. Triangles share no vertices: triangle t has the entries 3t to 3t + 2 of each array.
//
//   PolygonBlocks                            | 2 triangles, grey | 1, red  |
//   Positions, Normals, TexCoords, EdgeFlags | 0  1  2   3  4  5 | 6  7  8 |
//   Tangents, SkinWeights                      the same, or empty
//
// All positions and lines are finite. Front faces run counter-clockwise.
class BodyModel : public Core::ReferenceCounted {
public:
    template <typename T>
    using Array = Core::Types::Collections::ValBuffer<T>;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using Vector4f = Core::Types::Composite::Vector4f;

    struct PolygonBlockInfo {
        Core::Types::Uuid GetImageIdentifier() const;  // nil without an image

        uint32_t TriangleCount = 0;
        Core::Types::Color Color{200, 200, 200};
        Core::Types::Ref<ImageStoredImageData> Image;
        float Roughness = 0.8f;
        float Metallic = 0;
    };
    struct VertexSkin {
        uint16_t Joints[4];  // those that the rig lacks count for nothing
        float Weights[4];
    };
    struct Line {
        bool IsFinite() const { return Start.IsFinite() && End.IsFinite(); }

        Vector3f Start, End;
        uint32_t Reserved = 0;
    };
    struct SnapLine {
        Vector3f Point, Direction;
    };
    struct SnapEdge {
        Vector3f Start, End;
    };

    // Joins the last block if that has this image. Tangents and skins are three each, or null. A
    // triangle whose corners are not finite is left out.
    void AddTriangle(const Core::Types::Triangle& triangle, const Vector4f* tangents = nullptr,
                     const VertexSkin* skins = nullptr,
                     const Core::Types::Ref<ImageStoredImageData>& image = {});
    void Reserve(uint32_t triangles);  // in all

    // Flags borders, creases sharper than the angle, and where a round surface turns past an axis;
    // each once. With `keep` it only takes flags away.
    void DetectEdges(float degrees, bool keep = false);
    // Takes the hashes, joins blocks of one material, and makes the sphere and EdgeIndices.
    // Tangents and skin weights that only some vertices have are dropped.
    void Finish();

    uint32_t GetTriangleCount() const { return Positions.GetCount() / 3; }
    Core::Types::Triangle GetTriangle(uint32_t index) const;
    // Of what a file of that version holds of it.
    uint32_t ComputeHash(uint32_t fileVersion = UINT32_MAX) const;
    // All that the hash covers, and the keys of the animations.
    bool HasSameContent(const BodyModel& other) const;

    // Finished copies whose images belong to the project, if any. Blocks get the default roughness
    // and metallic. The second has no lines, rig, animations or snap data.
    Core::Types::Ref<BodyModel> CreateCopy(Project* project) const;
    Core::Types::Ref<BodyModel> CreateGeometryCopy(Project* project) const;
    // The triangles of one block in the default material, with the rig and the animations. The
    // first block takes the lines.
    Core::Types::Ref<BodyModel> ExtractPolygonBlock(uint32_t index) const;

    void Write(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Finished. Null, and a failed context, for damaged data.
    static Core::Types::Ref<BodyModel> Read(ProjectDeserializationContext& context,
                                            Core::IO::StreamReader& reader, Project* project);
    static Core::Types::Ref<BodyModel> ReadBlockTree(ProjectDeserializationContext& context,
                                                     const Core::IO::BlockTree& element,
                                                     Project* project);

    uint32_t ContentHash = 0;        // as it was built or read; references in files name this
    uint32_t SortedContentHash = 0;  // as it is
    Array<PolygonBlockInfo> PolygonBlocks;
    Array<Vector3f> Positions;
    Array<Vector3f> Normals;   // need not have length 1
    Array<Vector4f> Tangents;  // w is the handedness
    Array<VertexSkin> SkinWeights;
    Array<Vector2f> TexCoords;
    Array<uint8_t> EdgeFlags;     // not 0: the side from this corner to the next is an edge
    Array<uint32_t> EdgeIndices;  // two vertices for each edge
    Array<Line> Lines;
    std::optional<BodyRig> Rig;
    std::vector<BodyAnimation> Animations;
    Vector3f BoundingSphereCenter;  // holds the key poses of all animations too
    float BoundingSphereRadius = 0;

    // Only generated models have these; files hold none of them.
    Vector3f SnapPoint;
    Array<SnapLine> SnapLines;  // where trusses connect
    Array<SnapEdge> SnapEdges;
    std::vector<uint32_t> Parameters;  // the words of its BodyModelKey

private:
    void AppendVertices(const BodyModel& source, uint32_t firstTriangle, uint32_t triangles);
    void DropPartialArrays();
    bool SortPolygonBlocks();
    void ComputeBoundingSphere();
    void BuildEdgeIndices();
};

}  // namespace Model::Base
