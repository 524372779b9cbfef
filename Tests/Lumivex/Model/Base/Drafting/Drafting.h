/*
 * Gives drafting tests predictable text widths, a counter for property news, and checks for boxes
 * and stored objects. The copy check writes an object to a record, reads it back through
 * ReadObject, clones the result and writes that again, so any difference shows up in the bytes.
 * The fixture supplies a project and the metrics.
 */
#pragma once

#include <gtest/gtest.h>

#include <vector>

#include "Core/Types/Units.h"
#include "Lumivex/Model/Base/Objects/TestObject.h"
#include "Lumivex/Model/Base/Optics/Records.h"
#include "Model/Base/Document/DocumentNodeExtension.h"
#include "Model/Base/Drafting/TextMetrics.h"
#include "Support/PrintString.h"

namespace Model::Base {

// Every letter is half as wide as a line is high.
struct HalfWidthMetrics final : TextMetrics {
    float GetTextWidth(const Core::Types::String& text) const override {
        // A text of 4 letters is 2 wide.
        return 0.5f * float(text.GetLength());
    }
};

// Counts one kind of news of a node.
struct NewsCounter final : DocumentNodeExtension {
    NewsCounter(DocumentNode& node, uint32_t id) : DocumentNodeExtension(0), node(&node), id(id) {
        node.AddExtension(*this);
    }
    ~NewsCounter() {
        // The node may go first. OnNodeRemoved then clears the pointer, and there is nothing left
        // to unregister from.
        if (node)
            node->RemoveExtension(*this);
    }
    void OnPropertyChanged(DocumentNode&, PropertyChange change) override {
        count += change.id == id;
    }
    void OnNodeRemoved(DocumentNode&) override { node = nullptr; }
    // Several changes since the last call count as one, and the counter starts again from 0.
    bool Take() { return std::exchange(count, 0) > 0; }

    DocumentNode* node;
    const uint32_t id;
    int count = 0;
};

inline void ExpectBox(const Core::Types::BoundingBox& box,
                      const Core::Types::Composite::Vector3f& minimum,
                      const Core::Types::Composite::Vector3f& maximum) {
    const auto &low = box.minimum, &high = box.maximum;
    // The distances of both corners are added, so the two together must stay below the tolerance.
    EXPECT_TRUE(box.valid && (low - minimum).GetLength() + (high - maximum).GetLength() < 1e-4f)
        << low.x << " " << low.y << " " << low.z << " to " << high.x << " " << high.y << " "
        << high.z;
}

// Null when the bytes are not one whole object.
inline std::unique_ptr<Object> ReadObject(const std::string& bytes, Project* project,
                                          uint32_t version = Records::newest) {
    Core::IO::MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
    ProjectDeserializationContext context;
    // Must be set before reading, so that the bytes are taken in the format they were written in.
    context.Version = version;
    auto object = context.DeserializeObject(reader, project);
    // Bytes left over mean that the reader and the writer disagree about the length of the record.
    return reader.GetRemaining() == 0 ? std::move(object) : nullptr;
}

// The copy that a file and then Clone make of an object holds all that its record does.
inline void ExpectLosslessCopy(Object& object, uint32_t version = Records::newest) {
    const std::string record = Records::Write(object, version);
    const auto read = ReadObject(record, object.GetProject(), version);
    ASSERT_TRUE(read) << version;
    const auto copy = read->Clone(nullptr);
    // The identifier is part of what is compared but not of what Clone has to keep, so it is made
    // equal first.
    copy->Identifier = object.Identifier;
    EXPECT_EQ(Records::Write(*copy, version), record) << version;
}

class DraftingTest : public testing::Test {
protected:
    // The separator is shared by the whole process, so it is set before each test and expected
    // texts can rely on a point.
    DraftingTest() { Core::Types::Units::DecimalSeparator = U'.'; }

    TestProject project;
    HalfWidthMetrics metrics;
};

}  // namespace Model::Base
