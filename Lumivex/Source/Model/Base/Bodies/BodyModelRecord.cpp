// Models in files: as a record of whole arrays, and as an element of older files and of the pack.

#include <algorithm>
#include <cmath>
#include <cstring>

#include "Core/IO/BlockTree.h"
#include "Core/IO/ReadBuffer.h"
#include "Core/IO/WriteBuffer.h"
#include "Model/Base/Bodies/BodyModel.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Core::IO::BlockTree;
using Core::IO::StreamReader;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Triangle;
using Block = BodyModel::PolygonBlockInfo;

// ReadBlockTree copies each Line straight out of file bytes and steps through them by
// sizeof(Line), so a change of its size would misread existing files.
static_assert(sizeof(BodyModel::VertexSkin) == 24 && sizeof(BodyModel::Line) == 28);

namespace {

// From this version on, Read fills in absent arrays before it takes the stored hash; for earlier
// files it takes the hash first.
constexpr uint32_t firstVersionWithOptionalArrays = 2020000013;

// A triangle of an element begins with its corners. The offsets of what else it has; 0 for none.
struct TriangleLayout {
    // An element holds the number of records under countTag and their bytes under tag.
    String countTag, tag;
    // Bytes from one record to the next, which may exceed the data read from it: with size 44 and
    // edgeFlags at 40, bytes 41 to 43 are skipped.
    uint32_t size;
    // Offset 0 can stand for none because the corners always lie there.
    uint32_t normals, textureCoordinates, image, edgeFlags;
    // Set when the triangles belong to the blocks that ReadListedBlocks has found, so that
    // FillListedBlocks shares them out in place of AddTriangles.
    bool fillsListedBlocks = false;
};
// The order matters. Edge detection for a row without edge flags covers all triangles added so
// far, and the row that fills listed blocks takes those of the rows before it as already present.
const TriangleLayout triangleLayouts[] = {
    {U"PolygonCount", U"Polygons", 44, 0, 0, 0, 40},
    {U"VNCPolygonCount", U"VNCPolygons", 76, 36, 0, 0, 0},
    {U"VNTMCPolygonCount", U"VNTMCPolygons", 124, 36, 72, 100, 116},
    {U"VNTEPolygonCount", U"VNTEPolygons", 100, 36, 72, 0, 96, true},
};

ImageStore* GetImageStore(Project* project) {
    return project ? project->GetImageStore() : nullptr;
}

// Sums in 64 bits, as the counts come from a file: two blocks of 2147483648 triangles would add up
// to 0 in 32 bits and could pass for an empty model.
uint64_t CountTrianglesOfBlocks(const BodyModel& model) {
    uint64_t count = 0;
    for (const Block& block : model.PolygonBlocks)
        count += block.TriangleCount;
    return count;
}

// Takes the fields in the order in which Write puts them; a change to one needs the same change in
// the other.
Block ReadBlock(ProjectDeserializationContext& context, StreamReader& reader, Project* project) {
    Block block;
    RecordVisitor fields(context, reader);
    fields.Visit(block.Color);
    if (reader.ReadUInt8() != 0)
        block.Image = ImageStoredImageData::Deserialize(context, reader, GetImageStore(project));
    // Files hold smoothness, the complement of roughness: 0.75 gives a roughness of 0.25. A value
    // that is not finite leaves the default in place.
    if (const float smoothness = reader.ReadValue<float>(); std::isfinite(smoothness))
        block.Roughness = 1 - smoothness;
    fields.Visit(block.Metallic);
    fields.Visit(block.TriangleCount);
    return block;
}

// Blocks of 2 and 1 triangles need exactly 9 positions and 9 normals, and 9 or no texture
// coordinates and edge flags. Tangents and skin weights of another length are no error here; Read
// treats them as a case for repair.
void CheckArrays(ProjectDeserializationContext& context, const BodyModel& model) {
    const uint32_t vertices = model.Positions.GetCount();
    const auto isWholeOrAbsent = [&](const auto& array) {
        return array.IsEmpty() || array.GetCount() == vertices;
    };
    if (3 * CountTrianglesOfBlocks(model) != vertices || model.Normals.GetCount() != vertices ||
        !isWholeOrAbsent(model.TexCoords) || !isWholeOrAbsent(model.EdgeFlags))
        context.SetError();
    else if (!std::ranges::all_of(model.Positions, &BodyModel::Vector3f::IsFinite) ||
             !std::ranges::all_of(model.Lines, &BodyModel::Line::IsFinite))
        context.SetError(U"Non-finite model geometry.");
}

// Expects lengths that CheckArrays has accepted. Arrays that are already whole keep their length
// and flags, so Read can call this twice.
void AddAbsentArrays(BodyModel& model) {
    model.TexCoords.SetCount(model.Positions.GetCount());
    if (model.EdgeFlags.IsEmpty())
        model.DetectEdges(20);
}

void ReadListedBlocks(ProjectDeserializationContext& context, const BlockTree& element,
                      Project* project, BodyModel& model) {
    // A child without a colour or a triangle count adds no block, and its triangles are then
    // missing from the sum that FillListedBlocks compares.
    element.ForEachChildNamed(U"PB", [&](const BlockTree& child) {
        Block block;
        block.Image = ImageStoredImageData::DeserializeBlockTree(context, child, U"T",
                                                                 GetImageStore(project));
        if (child.ReadColor(context, U"C", block.Color) &&
            child.ReadUInt32(context, U"P", block.TriangleCount))
            model.PolygonBlocks.Append(std::move(block));
        return true;
    });
}

// Empty when the count or the records are absent, or do not agree.
std::span<const uint8_t> FindRecords(ProjectDeserializationContext& context,
                                     const BlockTree& element, const String& countTag,
                                     const String& tag, uint32_t size, bool mustAgree) {
    uint32_t count = 0;
    const BlockTree* child = element.FindChild(tag);
    if (!element.ReadUInt32(context, countTag, count) || !child)
        return {};
    // The product is taken in 64 bits, so a large count cannot wrap round to the size of a short
    // array. Callers rely on this match to step through whole records. The span only views the
    // element's data and must not outlive it.
    if (child->GetData().size() == uint64_t(count) * size)
        return child->GetData();
    // Reached only when both parts exist but disagree. Without mustAgree the caller gets no
    // records, and FillListedBlocks judges by the block counts whether that is an error.
    if (mustAgree)
        context.SetError();
    return {};
}

// Copies bytes instead of casting the pointer, since a record need not be aligned for floats. The
// corners come first because UpdateNormal works from them when the layout has no normals.
Triangle DecodeTriangle(const uint8_t* record, const TriangleLayout& layout) {
    Triangle triangle;
    std::memcpy(triangle.corners, record, sizeof triangle.corners);
    if (layout.normals)
        std::memcpy(triangle.normals, record + layout.normals, sizeof triangle.normals);
    else
        triangle.UpdateNormal();
    if (layout.textureCoordinates)
        std::memcpy(triangle.textureCoordinates, record + layout.textureCoordinates,
                    sizeof triangle.textureCoordinates);
    if (layout.edgeFlags)
        triangle.edgeFlags = record[layout.edgeFlags];
    return triangle;
}

Ref<ImageStoredImageData> FindImage(const uint8_t* bytes, ImageStore* store) {
    Core::Types::Uuid identifier;
    std::memcpy(identifier.bytes.data(), bytes, identifier.bytes.size());
    // A null store or a nil identifier means a triangle without an image, not an error.
    const auto data = store && !identifier.IsNil() ? store->FindImageData(identifier) : nullptr;
    if (!data)
        return {};
    auto image = ImageStoredImageData::Create(data, store);
    // Pairs with the successful FindImageData and follows Create, which still works with the found
    // data. The early return has found nothing and so releases nothing.
    store->ReleaseImageData(identifier);
    return image;
}

void AddTriangles(std::span<const uint8_t> records, const TriangleLayout& layout, Project* project,
                  BodyModel& model) {
    for (size_t offset = 0; offset < records.size(); offset += layout.size) {
        const uint8_t* const record = &records[offset];
        model.AddTriangle(
            DecodeTriangle(record, layout), nullptr, nullptr,
            layout.image ? FindImage(record + layout.image, GetImageStore(project)) : nullptr);
    }
    // Replaces the flags of the whole model, not just of these records. Rows read later bring
    // their own flags and are not affected.
    if (!layout.edgeFlags)
        model.DetectEdges(2.5f);
}

// The blocks have counted these triangles already, also those that are left out.
void FillListedBlocks(ProjectDeserializationContext& context, std::span<const uint8_t> records,
                      const TriangleLayout& layout, BodyModel& model) {
    const uint32_t earlier = model.GetTriangleCount();
    // With 2 triangles in the model and 3 records, the blocks must add up to 5. This also keeps
    // the record index below within bounds.
    if (CountTrianglesOfBlocks(model) != earlier + records.size() / layout.size)
        return context.SetError();
    // Taken out of the model while triangles are added, so that AddTriangle cannot alter the
    // listed blocks. What it leaves in PolygonBlocks is overwritten at the end.
    BodyModel::Array<Block> blocks = std::move(model.PolygonBlocks);
    uint32_t read = 0, kept = 0;
    for (Block& block : blocks) {
        // The count becomes the end of the block's range and restarts at 0, to be built up from
        // the triangles that are kept.
        for (const uint32_t end = read + std::exchange(block.TriangleCount, 0); read < end;
             ++read) {
            // Indices below earlier stand for triangles that the model already has; they are
            // counted but not added again.
            if (read >= earlier)
                model.AddTriangle(
                    DecodeTriangle(&records[size_t(read - earlier) * layout.size], layout));
            // The model has grown only if AddTriangle kept the triangle. For blocks of 2 and 1
            // with the second triangle left out, read ends at 3, kept at 2, and the counts become
            // 1 and 1.
            if (kept < model.GetTriangleCount()) {
                ++kept;
                ++block.TriangleCount;
            }
        }
    }
    model.PolygonBlocks = std::move(blocks);
}

}  // namespace

// Read expects this exact order. Tangents, skin weights, rig and animations are left out for
// versions that lack them, and Read makes the same version checks.
void BodyModel::Write(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    const bool withRig = context.Version >= firstVersionWithRigs;
    writer.WriteUInt32(PolygonBlocks.GetCount());
    for (const Block& block : PolygonBlocks) {
        writer.WriteUInt32(block.Color.ToArgb());
        writer.WriteUInt8(bool(block.Image));
        if (block.Image)
            block.Image->Serialize(context, writer);
        const float smoothnessAndMetallic[] = {1 - block.Roughness, block.Metallic};
        writer.Write(smoothnessAndMetallic, sizeof smoothnessAndMetallic);
        writer.WriteUInt32(block.TriangleCount);
    }
    WriteBuffer(writer, Positions);
    WriteBuffer(writer, Normals);
    if (context.Version >= firstVersionWithTangents)
        WriteBuffer(writer, Tangents);
    if (withRig)
        WriteBuffer(writer, SkinWeights);
    WriteBuffer(writer, TexCoords);
    WriteBuffer(writer, EdgeFlags);
    WriteBuffer(writer, Lines);
    if (!withRig)
        return;
    writer.WriteUInt8(Rig.has_value());
    if (Rig)
        Rig->Write(writer);
    writer.WriteUInt32(uint32_t(Animations.size()));
    for (const BodyAnimation& animation : Animations)
        animation.Write(writer);
}

Ref<BodyModel> BodyModel::Read(ProjectDeserializationContext& context, StreamReader& reader,
                               Project* project) {
    const bool withRig = context.Version >= firstVersionWithRigs;
    const Ref<BodyModel> model(new BodyModel);
    // Stops at the first failure, so a damaged count cannot keep appending blocks after the data
    // has run out.
    for (uint32_t left = reader.ReadUInt32(); left > 0 && !context.HasFailedWith(reader); --left)
        model->PolygonBlocks.Append(ReadBlock(context, reader, project));
    ReadBuffer(context, reader, model->Positions);
    ReadBuffer(context, reader, model->Normals);
    if (context.Version >= firstVersionWithTangents)
        ReadBuffer(context, reader, model->Tangents);
    if (withRig)
        ReadBuffer(context, reader, model->SkinWeights);
    ReadBuffer(context, reader, model->TexCoords);
    ReadBuffer(context, reader, model->EdgeFlags);
    ReadBuffer(context, reader, model->Lines);
    if (withRig) {
        if (reader.ReadUInt8() != 0)
            model->Rig.emplace().Read(context, reader);
        for (uint32_t left = reader.ReadUInt32(); left > 0 && !context.HasFailedWith(reader);
             --left)
            model->Animations.emplace_back().Read(context, reader);
    }
    // Must precede the steps below, which index the arrays by the number of positions.
    CheckArrays(context, *model);
    if (context.HasFailedWith(reader))
        return nullptr;

    // Later references in the file name the hash that its writer took, which knew of no repairs.
    if (context.Version >= firstVersionWithOptionalArrays)
        AddAbsentArrays(*model);
    const uint32_t vertices = model->Positions.GetCount();
    const bool needsRepair =
        model->TexCoords.IsEmpty() || model->EdgeFlags.IsEmpty() ||
        (!model->Tangents.IsEmpty() && model->Tangents.GetCount() != vertices) ||
        (!model->SkinWeights.IsEmpty() && model->SkinWeights.GetCount() != vertices);
    // Taken before the second AddAbsentArrays and Finish can change the arrays.
    const uint32_t hashAsStored = needsRepair ? model->ComputeHash() : 0;
    AddAbsentArrays(*model);
    model->Finish();
    // Set after Finish, so that the hash of the unrepaired arrays is the one that remains.
    if (needsRepair)
        model->ContentHash = hashAsStored;
    return model;
}

Ref<BodyModel> BodyModel::ReadBlockTree(ProjectDeserializationContext& context,
                                        const BlockTree& element, Project* project) {
    const Ref<BodyModel> model(new BodyModel);
    ReadListedBlocks(context, element, project, *model);
    for (const TriangleLayout& layout : triangleLayouts) {
        const auto records = FindRecords(context, element, layout.countTag, layout.tag, layout.size,
                                         !layout.fillsListedBlocks);
        // Runs even without records: listed blocks that count more triangles than the model has
        // then fail the file.
        if (layout.fillsListedBlocks)
            FillListedBlocks(context, records, layout, *model);
        else if (!records.empty())
            AddTriangles(records, layout, project, *model);
    }
    const auto lines = FindRecords(context, element, U"LineCount", U"Lines", sizeof(Line), true);
    for (size_t offset = 0; offset < lines.size(); offset += sizeof(Line)) {
        Line line;
        std::memcpy(&line, &lines[offset], sizeof line);
        // Drops just this line, whereas in a record such a line fails the whole model.
        if (line.IsFinite())
            model->Lines.Append(line);
    }
    // Errors of all the steps above are collected in the context and end the reading here.
    if (context.HasFailed())
        return nullptr;
    model->Finish();
    return model;
}

}  // namespace Model::Base
