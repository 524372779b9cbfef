/*
 * Tests that records of a project survive being read and written. The first byte chooses the kind
 * of record and the second the version, which reader and writer must share. Check does the round
 * trip for single records; the block tree case only reads, as nothing here writes that form. One
 * static project is the owner in all runs.
 */
#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <memory>

#include "Core/IO/BlockTree.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Scene.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Wizards/Wizard.h"

// The input is: what to read, which version of it, then the data. What can be read must be written
// and read again without a change.

using namespace Model::Base;
using Model::Wizards::Wizard;
using Bytes = Core::Types::Collections::ValBuffer<uint8_t>;

namespace {

constexpr uint32_t versions[] = {2024000024, 2024000003, 2022000019, 2022000001, 2019000012};

template <typename T>
Bytes Write(T& item, uint32_t version) {
    Bytes bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    ProjectSerializationContext context;
    context.Version = version;
    item.Serialize(context, writer);
    return bytes;
}

// Reads, writes, reads the result and writes again, then compares the two written forms. The input
// itself is not compared: it may have bytes behind the item, which reading does not object to.
template <typename Read>
void Check(const uint8_t* data, size_t size, uint32_t version, Read read) {
    const auto readFrom = [&](const uint8_t* bytes, size_t count) {
        ProjectDeserializationContext context;
        context.Version = version;
        Core::IO::MemoryStreamReader reader(bytes, static_cast<uint32_t>(count));
        auto item = read(context, reader);
        // Failure has to be told twice and alike: an item from a failed context is as wrong as no
        // item from a good one.
        if (context.HasFailed() != !item)
            std::abort();
        return item;
    };
    const auto item = readFrom(data, size);
    if (!item)
        return;
    const Bytes written = Write(*item, version);
    if (written.IsEmpty())  // groups without members
        return;
    const auto copy = readFrom(written.GetData(), written.GetCount());
    // What the writer made must always be readable, so here a missing item is an error, while
    // above it only meant bad input.
    if (!copy || !std::ranges::equal(Write(*copy, version), written))
        std::abort();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size < 2)
        return 0;
    // Kept between runs, so whatever stays in it could make a run depend on those before it.
    static Project project;
    project.Materials.Clear();  // older records leave theirs there
    // Any byte gives a version: 7 % 5 is 2, which takes 2022000019.
    const uint32_t version = versions[data[1] % std::size(versions)];
    const auto check = [&](auto read) { Check(data + 2, size - 2, version, read); };
    const auto readObject = [](auto& context, auto& reader) {
        return context.DeserializeObject(reader, &project);
    };
    switch (data[0] % 6) {
        case 0:
            check(readObject);
            break;
        case 1:
            check([](auto& context, auto& reader) {
                return Layer::Deserialize(context, reader, &project);
            });
            break;
        case 2:
            check([](auto& context, auto& reader) {
                return FilterSet::Deserialize(context, reader, &project);
            });
            break;
        case 3:
            if (version >= 2024000004)  // older ones hold what only the project can write
                check([](auto& context, auto& reader) {
                    return Scene::Deserialize(context, reader, &project);
                });
            break;
        case 4:
            if (const auto element = Core::IO::BlockTree::ReadFromMemory(
                    data + 2, static_cast<uint32_t>(size - 2))) {
                // The four readers get the same tree and share this context, so each starts with
                // the state that the one before left in it.
                ProjectDeserializationContext context;
                Layer::DeserializeBlockTree(context, *element, &project);
                FilterSet::DeserializeBlockTree(context, *element, &project);
                Scene::DeserializeBlockTree(context, *element, &project);
                context.DeserializeObjectBlockTree(*element, &project);
            }
            break;
        case 5:  // a sound stage object, whose last bytes the data replaces
            // The first byte is 5 more than a multiple of 6 here, and the quotient gives the kind:
            // 5 is kind 0, 11 is kind 1, and 101 is kind 0 again.
            if (const auto wizard = Wizard::Create(Wizard::Kinds(data[0] / 6 % 16), &project)) {
                Bytes record = Write(static_cast<Object&>(*wizard), version);
                const size_t count = std::min<size_t>(size - 2, record.GetCount());
                // With 8 bytes of data and a record of 100, bytes 92 to 99 are replaced and the
                // front stays as written. Data longer than the record is cut.
                std::copy_n(data + 2, count, record.end() - count);
                Check(record.GetData(), record.GetCount(), version, readObject);
            }
            break;
    }
    return 0;
}
