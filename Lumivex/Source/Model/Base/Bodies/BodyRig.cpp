/*
 * Stores a skeleton in a stream and hashes it by walking its nodes depth first. ReadNode and
 * WriteNode mirror each other field by field, and nothing in the stream names a field, so a change
 * of order in one needs the same in the other. Children lie nested within their parent, between
 * its child count and its joint flag. The hashes cover the fields that are written, in nearly the
 * same way.
 */
#include "Model/Base/Bodies/BodyRig.h"

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/IO/StreamingContext.h"
#include "Core/Types/Hash.h"

namespace Model::Base {

using Core::IO::StreamReader;
using Core::IO::StreamWriter;
namespace Hash = Core::Types::Hash;

namespace {

constexpr uint32_t maxDepth = 1024;         // everything that walks a rig recurses
constexpr uint32_t maxJointIndex = 0xFFFF;  // vertices address no more

void ReadNode(Core::IO::StreamingContext& context, StreamReader& reader, BodyRigNode& node,
              uint32_t depth) {
    // The root counts as 1, so 1024 levels pass and a node on level 1025 fails before it reads
    // anything.
    if (depth > maxDepth)
        return context.SetError();
    node.Identifier = reader.ReadUInt32();
    reader.Read(&node.Translation, sizeof node.Translation);
    reader.Read(&node.Rotation, sizeof node.Rotation);
    reader.Read(&node.Scale, sizeof node.Scale);
    // The count comes from the stream, so nothing is reserved for it, and the loop ends at the
    // first failure instead of adding nodes up to a damaged count.
    for (uint32_t left = reader.ReadUInt32();
         left > 0 && !context.HasFailed() && !reader.HasFailed(); --left)
        ReadNode(context, reader, node.Children.emplace_back(), depth + 1);
    node.IsJoint = reader.ReadUInt8() != 0;
    if (!node.IsJoint)
        return;
    node.JointIndex = reader.ReadUInt32();
    reader.Read(&node.InverseBindMatrix, sizeof node.InverseBindMatrix);
    if (node.JointIndex > maxJointIndex)
        context.SetError();
}

void WriteNode(StreamWriter& writer, const BodyRigNode& node) {
    writer.WriteUInt32(node.Identifier);
    writer.WriteVector3(node.Translation);
    writer.Write(&node.Rotation, sizeof node.Rotation);
    writer.WriteVector3(node.Scale);
    writer.WriteUInt32(uint32_t(node.Children.size()));
    for (const BodyRigNode& child : node.Children)
        WriteNode(writer, child);
    writer.WriteUInt8(node.IsJoint);
    if (node.IsJoint) {
        writer.WriteUInt32(node.JointIndex);
        writer.Write(&node.InverseBindMatrix, sizeof node.InverseBindMatrix);
    }
}

}  // namespace

uint32_t BodyRigNode::ComputeHash() const {
    uint32_t hash = Hash::contentSeed;
    Hash::AddWord(hash, Identifier);
    Hash::AddVector3(hash, Translation);
    for (const float component : {Rotation.x, Rotation.y, Rotation.z, Rotation.w})
        Hash::AddBytes(hash, &component, sizeof component);
    Hash::AddVector3(hash, Scale);
    for (const BodyRigNode& child : Children)
        Hash::AddWord(hash, child.ComputeHash());
    // As in WriteNode, the joint's fields count for joints alone. Two other nodes that differ just
    // in JointIndex hash alike, though operator== tells them apart.
    if (IsJoint) {
        Hash::AddWord(hash, JointIndex);
        Hash::OfMatrix4(hash, InverseBindMatrix);
    }
    return hash;
}

void BodyRig::Read(Core::IO::StreamingContext& context, StreamReader& reader) {
    ReadNode(context, reader, Root, 1);
    Tag = reader.ReadUInt32();
    reader.Read(&Scale, sizeof Scale);
}

void BodyRig::Write(StreamWriter& writer) const {
    WriteNode(writer, Root);
    writer.WriteUInt32(Tag);
    writer.WriteVector3(Scale);
}

uint32_t BodyRig::ComputeHash() const {
    uint32_t hash = Hash::contentSeed;
    Hash::AddWord(hash, Root.ComputeHash());
    Hash::AddWord(hash, Tag);
    Hash::AddVector3(hash, Scale);
    return hash;
}

}  // namespace Model::Base
