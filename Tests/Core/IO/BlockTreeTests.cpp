/*
 * Builds trees as bytes with MakeBlockTree, parses them from memory and checks the nodes and the
 * values read from them. The first tests deal with the structure: lookup by name, data that is cut
 * or lies about its sizes, and the limit on depth. The others read typed values from children,
 * where the return value tells whether a value was read and the context remembers whether anything
 * was wrong with it.
 */
#include "Core/IO/BlockTree.h"

#include <gmock/gmock.h>

#include "Core/IO/MemoryStreamReader.h"
#include "Core/Types/Color.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Uuid.h"
#include "Support/BlockTreeBytes.h"
#include "Support/PrintString.h"

namespace Core::IO {
namespace {

using namespace std::string_literals;
using testing::ElementsAre;
using Types::String;

// Gives null if the bytes are refused. Callers pass temporaries and use the tree later, so it must
// not point into them.
std::unique_ptr<BlockTree> Parse(const std::string& bytes) {
    return BlockTree::ReadFromMemory(bytes.data(), static_cast<uint32_t>(bytes.size()));
}

TEST(BlockTree, ReadsNodesWithPayloadAndChildren) {
    // A node is its name with a closing zero and two numbers of four bytes, the size of the
    // payload and the count of children, besides what these announce.
    EXPECT_EQ(MakeBlockTree("A"), "A\0\0\0\0\0\0\0\0\0"s);
    const auto tree = Parse(MakeBlockTree(
        "Root", "abc", {MakeBlockTree("A", "1"), MakeBlockTree("B"), MakeBlockTree("A", "2")}));
    ASSERT_TRUE(tree);
    EXPECT_EQ(tree->GetName(), U"Root");
    EXPECT_THAT(tree->GetData(), ElementsAre('a', 'b', 'c'));
    EXPECT_EQ(tree->GetChildren().size(), 3u);
    EXPECT_THAT(tree->FindChild(U"A")->GetData(), ElementsAre('1'));
    EXPECT_EQ(tree->FindChild(U"a"), nullptr);
    std::string seen;
    // Returning false stops the walk. After "1" the length is 1 and it goes on; after "12" it is 2
    // and the walk ends with false.
    const auto see = [&](const BlockTree& node) {
        seen += static_cast<char>(node.GetData()[0]);
        return seen.size() < 2;
    };
    EXPECT_FALSE(tree->ForEachChildNamed(U"A", see));
    EXPECT_EQ(seen, "12");
    // No child has this name, so nothing is called and nothing could stop the walk.
    EXPECT_TRUE(tree->ForEachChildNamed(U"C", see));
}

TEST(BlockTree, RefusesDataCutAnywhereAndSizesThatLie) {
    const std::string whole =
        MakeBlockTree("Root", "payload", {MakeBlockTree("Child", "1234"), MakeBlockTree("")});
    EXPECT_TRUE(Parse(whole));
    // Bytes after the root are ignored.
    EXPECT_TRUE(Parse(whole + "something else"));
    for (size_t length = 0; length < whole.size(); ++length)
        EXPECT_FALSE(Parse(whole.substr(0, length))) << length;
    // These are the largest values with and without a sign and one just below, low byte first.
    // Added to a position they could wrap around. None contains a zero, so all four bytes are
    // appended.
    for (const char* size : {"\xFE\xFF\xFF\xFF", "\xFF\xFF\xFF\xFF", "\xFF\xFF\xFF\x7F"}) {
        EXPECT_FALSE(Parse("A\0"s + size + "\0\0\0\0\0\0"s));
        EXPECT_FALSE(Parse("A\0\0\0\0\0"s + size + "\0\0\0\0\0\0"s));
    }
}

TEST(BlockTree, LimitsHowDeepNodesNest) {
    const auto nest = [](int depth) {
        std::string bytes = MakeBlockTree("x");
        // The innermost node counts as the first level, so only depth - 1 parents are added.
        for (int i = 1; i < depth; ++i)
            bytes = MakeBlockTree("x", "", {bytes});
        return bytes;
    };
    EXPECT_TRUE(Parse(nest(256)));
    EXPECT_FALSE(Parse(nest(257)));
    std::string deep;
    // Each piece is a nameless node that announces one child, the next piece. A reader that
    // followed them all by recursion would run out of stack before it could refuse.
    for (int i = 0; i < 1'000'000; ++i)
        deep += "\0\0\0\0\0\1\0\0\0"s;
    EXPECT_FALSE(Parse(deep));
}

TEST(BlockTree, ReadsTypedValues) {
    const std::string matrix(64, '\0');
    // The names tell the size of the payload in bytes.
    const auto tree = Parse(MakeBlockTree(
        "", "",
        {MakeBlockTree("One", "\1"), MakeBlockTree("Four", "\1\2\3\4"),
         MakeBlockTree("Eight", "\1\2\3\4\5\6\7\x8"), MakeBlockTree("Ten", "\1\0\0\0\2\0\0\0\3\0"s),
         MakeBlockTree("Twelve", "\0\0\x80\x3F\0\0\0\x40\0\0\0\0"s),
         MakeBlockTree("Sixteen", "0123456789abcdef"), MakeBlockTree("Matrix", matrix)}));
    ASSERT_TRUE(tree);
    StreamingContext context;
    uint8_t byte = 0;
    uint32_t number = 0;
    Types::Color color;
    uint64_t wide = 0;
    bool flag = false;
    Types::Uuid uuid;
    Types::Composite::Vector3f vector;
    Types::Composite::Matrix4f placement;
    Types::Collections::ValBuffer<uint32_t> array;
    EXPECT_TRUE(tree->ReadUInt8(context, U"One", byte));
    EXPECT_TRUE(tree->ReadUInt32(context, U"Four", number));
    EXPECT_TRUE(tree->ReadColor(context, U"Four", color));
    EXPECT_TRUE(tree->ReadBool(context, U"Four", flag));
    EXPECT_TRUE(tree->ReadUInt64(context, U"Eight", wide));
    EXPECT_TRUE(tree->ReadVector3(context, U"Twelve", vector));
    EXPECT_TRUE(tree->ReadUuid(context, U"Sixteen", uuid));
    EXPECT_TRUE(tree->ReadMatrix4(context, U"Matrix", placement));
    EXPECT_TRUE(tree->ReadArray(U"Ten", array));
    EXPECT_EQ(byte, 1);
    EXPECT_EQ(number, 0x04030201u);
    // The same four bytes are read as blue, green, red and alpha, and as one number with the low
    // byte first.
    EXPECT_EQ(color, (Types::Color{.red = 3, .green = 2, .blue = 1, .alpha = 4}));
    EXPECT_TRUE(flag);
    EXPECT_EQ(wide, 0x0807060504030201u);
    EXPECT_EQ(vector, (Types::Composite::Vector3f{1, 2, 0}));
    EXPECT_EQ(uuid.bytes[15], 'f');
    EXPECT_EQ(placement.m[0][0], 0);
    // Ten bytes hold two whole numbers; the two bytes left over are dropped.
    EXPECT_THAT(array, ElementsAre(1, 2));

    // A missing child is no error, but one of the wrong size is. Either way the variable keeps its
    // value.
    EXPECT_FALSE(tree->ReadUInt32(context, U"Missing", number));
    EXPECT_FALSE(context.HasFailed());
    EXPECT_FALSE(tree->ReadUInt32(context, U"Eight", number));
    EXPECT_EQ(number, 0x04030201u);
    EXPECT_TRUE(context.HasFailed());
    // The first error stays: it came without a message, and a later one does not add its own.
    context.SetError(U"later");
    EXPECT_EQ(context.GetMessage(), nullptr);
}

TEST(BlockTree, ReadsTextOfEitherWidth) {
    struct Case {
        std::string payload;
        String text;
    };
    // An even size with two zeros at the end means two bytes per character, and the text stops at
    // the first zero character. Otherwise it is one byte per character, and the only zero must be
    // the last byte. "A\0B\0" fits neither.
    const Case cases[] = {
        {"A\0B\0\0\0"s, U"AB"}, {"A\0\0\0B\0\0\0"s, U"A"},
        {"\0\0"s, U""},         {"AB\0"s, U"AB"},
        {"A\0"s, U"A"},         {"\xE9t\xE9\0"s, U"\u00E9t\u00E9"},
        {"\0"s, U""},           {"A\0B\0"s, nullptr},
        {"A\0\0"s, nullptr},    {"AB"s, nullptr},
        {""s, nullptr},
    };
    for (const Case& c : cases) {
        const auto tree = Parse(MakeBlockTree("", "", {MakeBlockTree("Text", c.payload)}));
        StreamingContext context;
        String text = U"before";
        EXPECT_EQ(tree->ReadString(context, U"Text", text), !c.text.IsNull());
        // Unlike a number, the text does not keep its old value on failure but becomes null.
        EXPECT_EQ(text, c.text);
        EXPECT_EQ(context.HasFailed(), c.text.IsNull());
    }
}

}  // namespace
}  // namespace Core::IO
