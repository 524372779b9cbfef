/*
 * Checks how the items of a project are stored and walked. Custom properties and identifiers go
 * through the binary form and the older block tree. A sample record shows one list of fields
 * serving to copy, write and read, depending on the RecordVisitor it is handed, while the version
 * in the context chooses the layout. The last test walks a small tree of groups with a filter and
 * a visitor that may remove the node it is at.
 */
#include <gtest/gtest.h>

#include <limits>
#include <string>
#include <vector>

#include "Core/IO/BlockTree.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Lumivex/Model/Base/Document/TestDocument.h"
#include "Model/Base/Objects/Visitor.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"
#include "Support/BlockTreeBytes.h"
#include "Support/PrintString.h"

namespace Model::Base {
namespace {

using Core::Types::Color;
using Core::Types::String;
using Core::Types::Uuid;

std::string GetBytes(const Uuid& uuid) {
    return {reinterpret_cast<const char*>(uuid.bytes.data()), uuid.bytes.size()};
}

// Shows the first byte of each key and the data as text, in list order: "7=one;7=;" for two
// properties under key 7, the second of them empty.
std::string DescribeProperties(const ProjectItem& item) {
    std::string text;
    for (const auto* pair : item.CustomProperties)
        text += std::to_string(pair->key.bytes[0]) + "=" +
                std::string(pair->value->begin(), pair->value->end()) + ";";
    return text;
}

TEST(ProjectItemTest, CarriesCustomPropertiesThroughFiles) {
    ProjectItem item(nullptr, NodeType::Layer);
    for (const std::string data : {"one", "", "two"}) {
        auto property = std::make_unique<ProjectItem::CustomProperty>();
        property->AppendRange(reinterpret_cast<const uint8_t*>(data.data()), data.size());
        item.CustomProperties.Add(Uuid{{7}}, std::move(property));
    }
    Core::Types::Collections::ValBuffer<uint8_t> written;
    Core::IO::MemoryStreamWriter writer(written);
    item.Serialize(writer);
    for (const bool taken : {true, false}) {
        ProjectItem copy(nullptr, NodeType::Layer);
        Core::IO::StreamingContext context;
        Core::IO::MemoryStreamReader reader(written.GetData(), written.GetCount());
        // The callback sees the identifier from the file, may change it and decides by its result:
        // with true the item takes the changed one, with false it ends up with neither the stored
        // nor the changed one.
        copy.Deserialize(context, reader, [&](Uuid& identifier) {
            EXPECT_EQ(identifier, item.Identifier);
            identifier.bytes[0] ^= 1;
            return taken;
        });
        EXPECT_EQ(DescribeProperties(copy), "7=one;7=;7=two;");
        Uuid changed = item.Identifier;
        changed.bytes[0] ^= 1;
        EXPECT_EQ(copy.Identifier == changed, taken);
        EXPECT_NE(copy.Identifier, item.Identifier);
    }
}

TEST(ProjectItemTest, ReadsOlderFiles) {
    const std::string key = GetBytes(Uuid{{9}});
    const std::string bytes =
        MakeBlockTree("Layer", "",
                      {MakeBlockTree("Identifier", GetBytes(Uuid{{5}})),
                       MakeBlockTree("CustomProperty", "",
                                     {MakeBlockTree("Key", key), MakeBlockTree("Data", "kept")}),
                       MakeBlockTree("CustomProperty", "", {MakeBlockTree("Key", key)})});
    const auto element = Core::IO::BlockTree::ReadFromMemory(bytes.data(), bytes.size());
    ProjectItem item(nullptr, NodeType::Layer);
    Core::IO::StreamingContext context;
    // The empty callback leaves the stored identifier as it is. The second property has a key but
    // no data and is dropped.
    item.DeserializeBlockTree(context, *element, {});
    EXPECT_EQ(item.Identifier, (Uuid{{5}}));
    EXPECT_EQ(DescribeProperties(item), "9=kept;");
}

enum class Style : int32_t { Plain, Fancy };

struct Record : DocumentNode {
    Record() : DocumentNode(nullptr, NodeType::Layer) {}

    DocumentProperty<String> Name{this, 1};
    DocumentProperty<bool> Locked{this, 2};
    DocumentProperty<Color> Screen{this, 3};
    DocumentProperty<Color> Paper{this, 4};  // since version 10
    DocumentProperty<Style> Look{this, 5};
    float Weight = 0;

    // The order of the calls is the order of the bytes, so moving one changes the binary layout.
    // The names serve the block tree.
    void VisitFields(RecordVisitor&& fields) {
        fields.Visit(Name, U"Name");
        fields.Visit(Locked, U"Locked");
        fields.Visit(Screen, U"Screen");
        // Before version 10 the file has no Paper; a visitor that sets values then takes it from
        // Screen, which therefore has to be visited first.
        if (fields.GetVersion() >= 10)
            fields.Visit(Paper);
        else if (fields.SetsValues())
            Paper.Edit() = Screen;
        fields.Visit(Look, U"Look");
        fields.Visit(Weight, U"Weight");
    }
    auto GetValues() const {
        return std::tuple(Name.Get(), Locked.Get(), Screen.Get(), Paper.Get(), Look.Get(), Weight);
    }
};

TEST(RecordVisitorTest, OneListOfFieldsWritesReadsAndCopies) {
    Record record;
    record.Name.Set(U"Name", false);
    record.Locked.Set(true, false);
    record.Screen.Set({1, 2, 3, 4}, false);
    record.Paper.Set({5, 6, 7, 8}, false);
    record.Look.Set(Style::Fancy, false);
    record.Weight = 0.5f;

    Record copy;
    copy.VisitFields(RecordVisitor(copy, record));
    EXPECT_EQ(copy.GetValues(), record.GetValues());

    // Version 10 has to come first: the pass for 9 sets Paper to Screen in the record, after which
    // the two could no longer be told apart.
    for (const uint32_t version : {10, 9}) {
        Core::Types::Collections::ValBuffer<uint8_t> written;
        Core::IO::MemoryStreamWriter writer(written);
        ProjectSerializationContext writing;
        writing.Version = version;
        record.VisitFields(RecordVisitor(writing, writer));
        // Name takes 4 bytes of length and 4 characters, Locked 1, and the colours, Look and
        // Weight 4 each: 8 + 1 + 4 + 4 + 4 + 4 = 25, or 21 without Paper.
        EXPECT_EQ(written.GetCount(), version == 10 ? 25 : 21);
        // After the 8 bytes of Name come Locked and Screen, whose first and third components
        // change places: {1, 2, 3, 4} is stored as 3, 2, 1, 4.
        EXPECT_EQ(std::string(written.begin() + 8, written.begin() + 13), "\x01\x03\x02\x01\x04");
        Record read;
        Core::IO::MemoryStreamReader reader(written.GetData(), written.GetCount());
        ProjectDeserializationContext reading;
        reading.Version = version;
        read.VisitFields(RecordVisitor(reading, reader));
        if (version < 10)
            record.Paper.Set(record.Screen, false);
        EXPECT_EQ(read.GetValues(), record.GetValues());
    }

    record.Weight = std::numeric_limits<float>::quiet_NaN();
    Core::Types::Collections::ValBuffer<uint8_t> damaged;
    Core::IO::MemoryStreamWriter writer(damaged);
    ProjectSerializationContext writing;
    record.VisitFields(RecordVisitor(writing, writer));
    Core::IO::MemoryStreamReader reader(damaged.GetData(), damaged.GetCount());
    ProjectDeserializationContext reading;
    reading.Version = writing.Version;
    // A NaN in the file leaves the value that is already there, here the 0.5 copied from the
    // record above.
    copy.VisitFields(RecordVisitor(reading, reader));
    EXPECT_EQ(copy.Weight, 0.5f) << "not a number";

    // The tree stores Locked in four bytes, where the binary form uses one. Two strings need their
    // length given, because their zeros would otherwise end them. Name, Paper and Weight are
    // absent, which leaves their defaults and does not count as a failure.
    const std::string bytes = MakeBlockTree("Record", "",
                                            {MakeBlockTree("Locked", std::string("\1\0\0\0", 4)),
                                             MakeBlockTree("Screen", "\x03\x02\x01\x04"),
                                             MakeBlockTree("Look", std::string("\1\0\0\0", 4))});
    const auto element = Core::IO::BlockTree::ReadFromMemory(bytes.data(), bytes.size());
    ProjectDeserializationContext context;
    Record tagged;
    tagged.VisitFields(RecordVisitor(context, *element));
    EXPECT_EQ(tagged.GetValues(),
              std::tuple(String(), true, Color{1, 2, 3, 4}, Color(), Style::Fancy, 0.0f));
    EXPECT_FALSE(context.HasFailed());
}

// Objects in groups, with one that a visitor removes while it is there.
struct Holder : Object {
    explicit Holder(Project* project) : Object(project, ObjectKind::Group, true, NodeType::Group) {}
    void WalkParts(Visitor& visitor) override {
        for (Holder* member : Members)
            visitor.WalkNode(*member);
    }
    DocumentNodeList<Holder> Members{this, 0x20001};
};

struct Remover : Visitor {
    using Visitor::Visitor;
    void Visit(Object& node) override {
        visited += std::to_string(node.SelectionStamp);
        // Depth 1 means the direct members of top, so the node being visited leaves the very list
        // that is being walked.
        if (Depth == 1 && remove)
            top->Members.RemoveAt(top->Members.IndexOf(&node));
    }
    std::string visited;
    Holder* top = nullptr;
    bool remove = false;
};

TEST(VisitorTest, WalksFilteredAndSurvivesRemovals) {
    Project project;
    const auto group = std::make_unique<Holder>(&project);
    // The stamps name the nodes in the result: the group is 0, its members are 1 to 3, and their
    // own members 4 to 6.
    for (uint32_t i = 1; i <= 3; ++i) {
        Holder* member = group->Members.Add(std::make_unique<Holder>(&project));
        member->SelectionStamp = i;
        member->Members.Add(std::make_unique<Holder>(&project))->SelectionStamp = i + 3;
    }
    group->Members[1]->Selected.Set(true, false);
    const auto walk = [&](VisitorFilter filter, bool remove) {
        Remover visitor(filter);
        visitor.top = group.get();
        visitor.remove = remove;
        visitor.WalkNode(*group);
        return visitor.visited;
    };
    // Each member is followed by its own: 1 and 4, 2 and 5, 3 and 6. The filter judges each node
    // by itself, so 5 is visited though its parent 2 is left out. Removal does not disturb the
    // order: 4 still follows 1 when 1 has left the list.
    EXPECT_EQ(walk(VisitorFilter::All, false), "0142536");
    EXPECT_EQ(walk(VisitorFilter::Selected, false), "2");
    EXPECT_EQ(walk(VisitorFilter::NotSelected, false), "014536");
    EXPECT_EQ(walk(VisitorFilter::All, true), "0142536");
    EXPECT_TRUE(group->Members.IsEmpty());
    // The history holds steps on the list of the group, and the group, declared after the project,
    // is destroyed before it.
    project.GetUndo().Clear();
}

}  // namespace
}  // namespace Model::Base
