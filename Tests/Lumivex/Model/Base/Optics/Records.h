/*
 * Builds the bytes of records by hand and moves nodes to and from such bytes, so that tests can
 * compare the two. Bytes and Text lay out the binary form; Tag, TextTag and Element lay out the
 * block tree. Write, Read and ReadTagged set up their own context and stream in each call, so a
 * test gives the version or arguments anew each time.
 */
#pragma once

#include <cstring>
#include <string>
#include <vector>

#include "Core/IO/BlockTree.h"
#include "Core/IO/Buffer.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Support/BlockTreeBytes.h"

// Lays out records by hand, and takes them through the readers and writers of the model.
namespace Model::Base::Records {

constexpr uint32_t newest = ProjectSerializationContext::newestVersion;

template <typename... Values>
std::string Bytes(const Values&... values) {
    // Each value gives its bytes in memory, so the type of the argument sets the width: a plain 1
    // adds four bytes. Without values the fold yields an empty string.
    return (std::string() + ... +
            std::string(reinterpret_cast<const char*>(&values), sizeof values));
}

inline std::string Text(const std::string& text) {
    // The stored length is one more than the text has, though no zero follows: "Fan" becomes the
    // number 4 and three characters.
    return Bytes(uint32_t(text.size() + 1)) + text;
}

template <typename... Values>
std::string Tag(const std::string& name, const Values&... values) {
    return MakeBlockTree(name, Bytes(values...));
}

inline std::string TextTag(const std::string& name, const std::string& text) {
    // Here the closing zero is part of the data, unlike in Text.
    return MakeBlockTree(name, text + '\0');
}

inline std::string Element(const std::string& name, const std::vector<std::string>& children = {}) {
    return MakeBlockTree(name, {}, children);
}

template <typename Node>
std::string Write(Node& node, uint32_t version = newest) {
    Core::IO::Buffer buffer;
    Core::IO::MemoryStreamWriter writer(buffer);
    ProjectSerializationContext context;
    context.Version = version;
    node.Serialize(context, writer);
    return {reinterpret_cast<const char*>(buffer.data), buffer.length};
}

// Null also when bytes are left over.
template <typename Node, typename... Arguments>
auto Read(const std::string& bytes, uint32_t version, Project* project,
          const Arguments&... arguments) {
    Core::IO::MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
    ProjectDeserializationContext context;
    context.Version = version;
    auto node = Node::Deserialize(context, reader, project, arguments...);
    return reader.GetRemaining() == 0 ? std::move(node) : nullptr;
}

template <typename Node, typename... Arguments>
auto ReadTagged(const std::string& bytes, const Arguments&... arguments) {
    ProjectDeserializationContext context;
    const auto element = Core::IO::BlockTree::ReadFromMemory(bytes.data(), uint32_t(bytes.size()));
    return Node::DeserializeBlockTree(context, *element, nullptr, arguments...);
}

}  // namespace Model::Base::Records
