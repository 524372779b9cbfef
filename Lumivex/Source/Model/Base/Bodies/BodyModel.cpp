/*
 * Fills, finishes, compares and copies triangle meshes. Triangles go into parallel arrays, three
 * entries each, while the blocks count off runs of them in the same order, so whatever moves
 * triangles must move all arrays and the blocks together. Finish then hashes the mesh, groups it
 * by material and derives the bounding sphere and the edge indices. The rig and its animations are
 * posed here only to widen that sphere.
 */
#include "Model/Base/Bodies/BodyModel.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <tuple>

#include "Core/Types/Composite/Sphere.h"
#include "Core/Types/Hash.h"
#include "Model/Base/Bodies/BodyRigPose.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FileVersions.h"

namespace Model::Base {

using Core::Types::Ref;
using Core::Types::Triangle;
using Core::Types::Composite::Sphere;
using Core::Types::Composite::Vector3f;
using Block = BodyModel::PolygonBlockInfo;
namespace Hash = Core::Types::Hash;

namespace {

// Moves the top byte to the bottom: 0xFF102030 becomes 0x102030FF.
uint32_t ToRgba(const Core::Types::Color& color) {
    return std::rotl(color.ToArgb(), 8);
}

// The key by which blocks are sorted and joined. Images compare by identifier, so two objects with
// the same image count as one material.
auto GetMaterial(const Block& block) {
    return std::tuple(block.GetImageIdentifier(), ToRgba(block.Color), block.Roughness,
                      block.Metallic);
}

template <typename T>
void AddArray(uint32_t& hash, const BodyModel::Array<T>& array) {
    // The count is widened before it is multiplied, so that the size of a large array can't
    // overflow 32 bits.
    Hash::AddBytes(hash, array.GetData(), uint64_t(array.GetCount()) * sizeof(T));
}

template <typename T>
bool HaveSameBytes(const BodyModel::Array<T>& a, const BodyModel::Array<T>& b) {
    // memcmp must not get a null pointer even for no bytes, hence the test for empty. Floats
    // compare by their bits, so 0 and -0 differ.
    return a.GetCount() == b.GetCount() &&
           (a.IsEmpty() || std::memcmp(a.GetData(), b.GetData(), a.GetCount() * sizeof(T)) == 0);
}

// Sorted, each once, and thinned out to at most so many, which is 2 or more.
std::vector<float> GetKeyTimes(const BodyAnimation& animation, size_t maxPoses) {
    std::vector<float> times;
    for (const BodyAnimationSampler& sampler : animation.Samplers) {
        if (sampler.IsUsable())
            times.insert(times.end(), sampler.KeyTimes.begin(), sampler.KeyTimes.end());
    }
    std::ranges::sort(times);
    times.erase(std::unique(times.begin(), times.end()), times.end());
    if (times.size() > maxPoses) {
        // Keeps the first and the last time and spreads the rest evenly: 5 times cut to 3 keep the
        // indices 0, 2 and 4. The index read is never below the one written, so this works in
        // place. A maximum of 1 would divide by zero.
        for (size_t pose = 0; pose < maxPoses; ++pose)
            times[pose] = times[pose * (times.size() - 1) / (maxPoses - 1)];
        times.resize(maxPoses);
    }
    return times;
}

Vector3f Skin(const Vector3f& position, const BodyModel::VertexSkin& skin,
              const BodyRigPose& pose) {
    Vector3f result;
    for (int influence = 0; influence < 4; ++influence) {
        // Joint j takes the matrix at 2j. Weights are not scaled up to make good for a joint that
        // is left out.
        if (const size_t matrix = 2 * skin.Joints[influence]; matrix < pose.Matrices.size())
            result += skin.Weights[influence] * pose.Matrices[matrix].TransformPoint(position);
    }
    return result;
}

}  // namespace

Core::Types::Uuid Block::GetImageIdentifier() const {
    return Image ? Image->GetData()->identifier : Core::Types::Uuid();
}

void BodyModel::AddTriangle(const Triangle& triangle, const Vector4f* tangents,
                            const VertexSkin* skins, const Ref<ImageStoredImageData>& image) {
    if (!std::ranges::all_of(triangle.corners, &Vector3f::IsFinite))
        return;
    const Block block{.Image = image};
    // Only the last block is looked at, so images A, A, B, A give blocks of 2, 1 and 1 triangles.
    // Finish joins the two blocks of A later.
    if (PolygonBlocks.IsEmpty() ||
        PolygonBlocks.Last().GetImageIdentifier() != block.GetImageIdentifier())
        PolygonBlocks.Append(block);
    ++PolygonBlocks.Last().TriangleCount;
    Positions.AppendRange(triangle.corners, 3);
    Normals.AppendRange(triangle.normals, 3);
    TexCoords.AppendRange(triangle.textureCoordinates, 3);
    // Bit k belongs to the side that starts at corner k: flags 0b101 are stored as 1, 0, 1.
    for (int corner = 0; corner < 3; ++corner)
        EdgeFlags.Append(triangle.edgeFlags >> corner & 1);
    if (tangents)
        Tangents.AppendRange(tangents, 3);
    if (skins)
        SkinWeights.AppendRange(skins, 3);
}

void BodyModel::Reserve(uint32_t triangles) {
    Positions.Reserve(3 * triangles);
    Normals.Reserve(3 * triangles);
    TexCoords.Reserve(3 * triangles);
    EdgeFlags.Reserve(3 * triangles);
}

// Packs the edge flags back into bits, the reverse of AddTriangle. Tangents and skin weights are
// not part of the result.
Triangle BodyModel::GetTriangle(uint32_t index) const {
    Triangle triangle;
    for (uint32_t corner = 0, vertex = 3 * index; corner < 3; ++corner, ++vertex) {
        triangle.corners[corner] = Positions[vertex];
        triangle.normals[corner] = Normals[vertex];
        triangle.textureCoordinates[corner] = TexCoords[vertex];
        triangle.edgeFlags |= (EdgeFlags[vertex] != 0) << corner;
    }
    return triangle;
}

void BodyModel::Finish() {
    // The order matters. Partial arrays must go first, since sorting copies ranges from each array
    // that is not empty. ContentHash is taken before the blocks move, SortedContentHash after.
    // Edge indices are vertex numbers, so they must wait until the triangles have their final
    // places.
    DropPartialArrays();
    ContentHash = ComputeHash();
    SortedContentHash = SortPolygonBlocks() ? ComputeHash() : ContentHash;
    ComputeBoundingSphere();
    BuildEdgeIndices();
}

// References in files name a model by this hash, so the order in which things are added must stay.
// Roughness and metallic are not covered.
uint32_t BodyModel::ComputeHash(uint32_t fileVersion) const {
    const bool withRig = fileVersion >= firstVersionWithRigs;
    uint32_t hash = Hash::meshSeed;
    for (const Block& block : PolygonBlocks) {
        Hash::AddWord(hash, ToRgba(block.Color));
        Hash::OfUuid(hash, block.GetImageIdentifier());
        Hash::AddWord(hash, block.TriangleCount);
    }
    AddArray(hash, Positions);
    AddArray(hash, Normals);
    if (fileVersion >= firstVersionWithTangents)
        AddArray(hash, Tangents);
    if (withRig)
        AddArray(hash, SkinWeights);
    AddArray(hash, TexCoords);
    AddArray(hash, EdgeFlags);
    AddArray(hash, Lines);
    if (!withRig)
        return hash;
    if (Rig)
        Hash::AddWord(hash, Rig->ComputeHash());
    // Only the identifiers of animations count here; HasSameContent compares them in full.
    for (const BodyAnimation& animation : Animations)
        Hash::AddWord(hash, animation.Identifier);
    return hash;
}

bool BodyModel::HasSameContent(const BodyModel& other) const {
    const auto describe = [](const Block& block) {
        return std::tuple(block.TriangleCount, ToRgba(block.Color), block.GetImageIdentifier());
    };
    return this == &other ||
           (std::ranges::equal(PolygonBlocks, other.PolygonBlocks, {}, describe, describe) &&
            HaveSameBytes(Positions, other.Positions) && HaveSameBytes(Normals, other.Normals) &&
            HaveSameBytes(Tangents, other.Tangents) &&
            HaveSameBytes(SkinWeights, other.SkinWeights) &&
            HaveSameBytes(TexCoords, other.TexCoords) &&
            HaveSameBytes(EdgeFlags, other.EdgeFlags) && HaveSameBytes(Lines, other.Lines) &&
            Rig == other.Rig && Animations == other.Animations);
}

Ref<BodyModel> BodyModel::CreateCopy(Project* project) const {
    const Ref<BodyModel> copy(new BodyModel(*this));
    ImageStore* const images = project ? project->GetImageStore() : nullptr;
    // Naming just three fields is what sets roughness and metallic back to 0.8 and 0.
    for (Block& block : copy->PolygonBlocks)
        block = {block.TriangleCount, block.Color,
                 ImageStoredImageData::Create(block.Image, images)};
    return copy;
}

Ref<BodyModel> BodyModel::CreateGeometryCopy(Project* project) const {
    BodyModel geometry;
    geometry.PolygonBlocks = PolygonBlocks;
    geometry.AppendVertices(*this, 0, GetTriangleCount());
    const Ref<BodyModel> copy = geometry.CreateCopy(project);
    // The triangles keep their order, so the edge indices still fit and nothing is sorted. The
    // hash is taken anew because lines, rig and animations are gone.
    copy->EdgeIndices = EdgeIndices;
    copy->SortedContentHash = copy->ContentHash = copy->ComputeHash();
    copy->ComputeBoundingSphere();
    return copy;
}

Ref<BodyModel> BodyModel::ExtractPolygonBlock(uint32_t index) const {
    // Blocks don't store where they start, so the counts before this one are added up: after a
    // block of 2 triangles the next starts at triangle 2, vertex 6. The index must be that of an
    // existing block.
    uint32_t first = 0;
    for (uint32_t earlier = 0; earlier < index; ++earlier)
        first += PolygonBlocks[earlier].TriangleCount;
    const Ref<BodyModel> part(new BodyModel);
    part->PolygonBlocks.Append({PolygonBlocks[index].TriangleCount});
    part->AppendVertices(*this, first, PolygonBlocks[index].TriangleCount);
    part->Rig = Rig;
    part->Animations = Animations;
    // Lines belong to no block. Giving them to one part keeps them from being doubled when all
    // blocks are extracted.
    if (index == 0)
        part->Lines.AppendRange(Lines.GetData(), Lines.GetCount());
    part->Finish();
    return part;
}

void BodyModel::AppendVertices(const BodyModel& source, uint32_t firstTriangle,
                               uint32_t triangles) {
    // An array that is empty in the source stays empty here. Any other must cover all vertices of
    // the source, or the range would run past its end.
    const auto append = [&](auto& to, const auto& from) {
        if (!from.IsEmpty())
            to.AppendRange(from.GetData() + 3 * firstTriangle, 3 * triangles);
    };
    append(Positions, source.Positions);
    append(Normals, source.Normals);
    append(Tangents, source.Tangents);
    append(SkinWeights, source.SkinWeights);
    append(TexCoords, source.TexCoords);
    append(EdgeFlags, source.EdgeFlags);
}

void BodyModel::DropPartialArrays() {
    // An entry is found by its vertex number, so an array with gaps can't be matched to its
    // triangles any more: 3 tangents for 6 positions are dropped.
    if (Tangents.GetCount() != Positions.GetCount())
        Tangents = {};
    if (SkinWeights.GetCount() != Positions.GetCount())
        SkinWeights = {};
}

// False, and nothing moves, when no two blocks have the same material.
bool BodyModel::SortPolygonBlocks() {
    struct Run {
        const Block* block;
        uint32_t firstTriangle;
    };
    std::vector<Run> runs;
    uint32_t first = 0;
    for (const Block& block : PolygonBlocks) {
        runs.push_back({&block, first});
        first += block.TriangleCount;
    }
    const auto material = [](const Run& run) { return GetMaterial(*run.block); };
    // The stable sort keeps blocks of one material in their earlier order. Equal materials are
    // then neighbours, which is all that the search below needs.
    std::ranges::stable_sort(runs, {}, material);
    if (std::ranges::adjacent_find(runs, {}, material) == runs.end())
        return false;

    // Built aside, because the triangles are still read from the old places. Blocks of 2 grey, 1
    // red and 3 grey become, if grey sorts first, 5 grey from triangles 0, 1, 3, 4 and 5, then 1
    // red from triangle 2.
    BodyModel sorted;
    sorted.Reserve(GetTriangleCount());
    for (const auto& [block, firstTriangle] : runs) {
        if (sorted.PolygonBlocks.IsEmpty() ||
            GetMaterial(sorted.PolygonBlocks.Last()) != GetMaterial(*block))
            sorted.PolygonBlocks.Append(*block);
        else
            sorted.PolygonBlocks.Last().TriangleCount += block->TriangleCount;
        sorted.AppendVertices(*this, firstTriangle, block->TriangleCount);
    }
    PolygonBlocks.Swap(sorted.PolygonBlocks);
    Positions.Swap(sorted.Positions);
    Normals.Swap(sorted.Normals);
    Tangents.Swap(sorted.Tangents);
    SkinWeights.Swap(sorted.SkinWeights);
    TexCoords.Swap(sorted.TexCoords);
    EdgeFlags.Swap(sorted.EdgeFlags);
    return true;
}

void BodyModel::ComputeBoundingSphere() {
    Array<Vector3f> points;
    // Positions are copied only when line ends have to join them.
    if (!Lines.IsEmpty())
        points = Positions;
    for (const Line& line : Lines) {
        points.Append(line.Start);
        points.Append(line.End);
    }
    const Sphere rest = Sphere::MinimumEnclosing(Lines.IsEmpty() ? Positions : points);
    BoundingSphereCenter = rest.centre;
    BoundingSphereRadius = rest.radius;
    // Past this point there are skin weights, as many as positions, so the division by the number
    // of positions below is never by zero.
    if (!Rig || SkinWeights.IsEmpty() || Animations.empty())
        return;

    // Each pose costs a pass over the vertices and the nodes, and a file may ask for any number.
    constexpr size_t workOfNode = 16;  // in vertices
    int64_t workLeft = 1 << 26;
    // Half the work is shared out among the animations: 10,000 vertices and 4 animations allow 838
    // poses each. GetKeyTimes needs at least 2.
    const size_t maxPoses =
        std::max<size_t>(workLeft / 2 / Positions.GetCount() / Animations.size(), 2);
    points.SetCount(Positions.GetCount());
    for (const BodyAnimation& animation : Animations) {
        const std::vector<float> times = GetKeyTimes(animation, maxPoses);
        if (times.empty())
            continue;
        BodyRigPose pose(*Rig, animation);
        workLeft -= pose.Matrices.size();
        for (const float time : times) {
            // Paid before the pose is made. When the work runs out, the sphere keeps the radius
            // reached so far.
            workLeft -= points.GetCount() + workOfNode * pose.GetNodeCount();
            if (workLeft < 0)
                return;
            pose.Evaluate(time);
            for (uint32_t vertex = 0; vertex < points.GetCount(); ++vertex)
                points[vertex] = Skin(Positions[vertex], SkinWeights[vertex], pose);
            const Sphere posed = Sphere::FromBoundingBox(points);
            // The centre stays at rest and only the radius grows. A posed sphere of radius 3 whose
            // centre lies 2 away needs a radius of 5.
            BoundingSphereRadius = std::max(
                BoundingSphereRadius, (posed.centre - rest.centre).GetLength() + posed.radius);
        }
    }
}

void BodyModel::BuildEdgeIndices() {
    EdgeIndices.SetCount(0);
    EdgeIndices.Reserve(2 * uint32_t(EdgeFlags.GetCount() - std::ranges::count(EdgeFlags, 0)));
    for (uint32_t vertex = 0; vertex < EdgeFlags.GetCount(); ++vertex) {
        if (EdgeFlags[vertex]) {
            EdgeIndices.Append(vertex);
            // The side after the third corner leads back to the first: vertex 4 pairs with 5, and
            // vertex 5 with 3.
            EdgeIndices.Append(vertex % 3 == 2 ? vertex - 2 : vertex + 1);
        }
    }
}

}  // namespace Model::Base
