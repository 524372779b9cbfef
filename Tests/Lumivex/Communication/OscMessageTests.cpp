/*
 * Checks how OSC messages are cut out of a byte stream whose framing is not known beforehand.
 * Bytes are appended to a buffer, and ReadFromStream settles the framing from the first of them,
 * then takes messages off the front. Framing and buffer have to be kept together from call to
 * call, which is what Stream does here.
 */
#include "Communication/Base/OscMessage.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>

#include "Support/PrintString.h"

namespace Communication::Base {

namespace {

using Core::Types::String;
using testing::ElementsAre;
using Framing = OscMessage::Framing;

// Takes the size from the literal, since a plain C string would end at its first zero byte.
std::string operator""_b(const char* bytes, size_t size) {
    return {bytes, size};
}

bool AcceptAll(const String&) {
    return true;
}

struct Stream {
    void Receive(const std::string& bytes) {
        received.Append(bytes.data(), uint32_t(bytes.size()));
    }
    // The addresses of all messages that are there.
    std::vector<String> Read(OscMessage::AddressFilter filter = AcceptAll) {
        std::vector<String> addresses;
        // Unusable messages are passed over within the call, so an empty result means that no
        // further message is complete.
        while (const auto message = OscMessage::ReadFromStream(framing, received, filter))
            addresses.push_back(message->Address);
        return addresses;
    }

    Framing framing = Framing::Unknown;
    Core::IO::Buffer received;
};

TEST(OscMessageTest, TellsFramingsApartByTheirFirstBytes) {
    // Four bytes can be ambiguous: "/a", padded with two zeros, is also the little-endian size
    // 0x612F. The fifth byte decides. A slash begins an address, so a size came before it; a comma
    // begins the argument types, so the address came first. With neither, the stream is unusable.
    // None of these cases holds a whole message.
    const struct {
        std::string bytes;
        Framing framing;
    } cases[] = {
        {"\0\0\0"_b, Framing::Unknown},
        {"\0\0\0\x08"_b, Framing::BigEndian},
        {"\x14\0\0\0"_b, Framing::LittleEndian},
        {"\xC0/eo"_b, Framing::Slip},
        {"\xC0\0\0\0"_b, Framing::LittleEndian},
        {"/eos"_b, Framing::Slip},
        {"/\0\0\0"_b, Framing::LittleEndian},
        {"/ab\0"_b, Framing::Unknown},
        {"/ab\0,"_b, Framing::Slip},
        {"/a\0\0/"_b, Framing::LittleEndian},
        {"/ab\0x"_b, Framing::Unusable},
    };
    for (const auto& each : cases) {
        Stream stream;
        stream.Receive(each.bytes);
        EXPECT_THAT(stream.Read(), ElementsAre());
        EXPECT_EQ(stream.framing, each.framing) << testing::PrintToString(each.bytes);
    }
}

TEST(OscMessageTest, ReadsWhatItWritesHoweverItArrives) {
    const OscMessage message{
        .Address = U"/eos/newcmd",
        .Arguments = {{.Tag = 's', .Text = U"four"},
                      {.Tag = 'i', .Integer = 0xC0DB - 0x10000},
                      {.Tag = 'T'},
                      {.Tag = 'f', .Float = 0.5f},
                      {.Tag = 's', .Text = U"\u00DBa\u00FF\u20AC"}},
    };
    for (const Framing framing : {Framing::BigEndian, Framing::LittleEndian, Framing::Slip}) {
        Core::IO::Buffer output;
        message.WriteToStream(framing, output);
        message.WriteToStream(framing, output);
        Stream stream;
        int count = 0;
        // Arriving byte by byte, a message may be returned only with its last byte, and the
        // framing has to be found from Unknown. The second copy shows that the first was removed
        // exactly.
        for (uint32_t i = 0; i < output.length; ++i) {
            stream.received.Append(output.data + i, 1);
            const auto read =
                OscMessage::ReadFromStream(stream.framing, stream.received, AcceptAll);
            if (!read)
                continue;
            ++count;
            EXPECT_EQ(read->Address, message.Address);
            ASSERT_EQ(read->Arguments.size(), 5u);
            EXPECT_EQ(read->Arguments[0].Text, U"four");
            EXPECT_EQ(read->Arguments[1].Integer, 0xC0DB - 0x10000);
            EXPECT_EQ(read->Arguments[3].Float, 0.5f);
            EXPECT_EQ(read->Arguments[4].Text, U"\u00DBa  ");
        }
        EXPECT_EQ(count, 2);
        EXPECT_EQ(stream.framing, framing);
        EXPECT_EQ(stream.received.length, 0u);
    }
}

TEST(OscMessageTest, SkipsWhatItCannotUse) {
    Stream stream;
    stream.Receive(
        "\0\0\0\x08/a\0\0,i\0\0"_b          // its number is missing
        "\0\0\0\x0C/b\0\0,h\0\0\0\0\0\0"_b  // a kind that we do not know
        "\0\0\0\x04none"_b
        "\0\0\0\x04/no\0"_b
        "\0\0\0\x14/c\0\0,bs\0\0\0\0\x01x\0\0\0ok\0\0"_b
        "\0\0\0\0"_b
        "\0\0\0\x04/d\0\0"_b
        "\0\0\0\x04/e"_b);
    // The filter refuses "/no". "/c" is read past its one-byte blob, which is padded to four, and
    // "/d" is valid without any argument types.
    EXPECT_THAT(stream.Read([](const String& address) { return !(address == U"/no"); }),
                ElementsAre(String(U"/c"), String(U"/d")));
    // The last message announces 4 bytes but only 2 are there, so its size field and those 2 stay:
    // 4 + 2 = 6.
    EXPECT_EQ(stream.received.length, 6u);
}

TEST(OscMessageTest, GivesUpOnEndlessMessages) {
    // One announces 0x100001 bytes, the other begins a SLIP frame that exceeds the limit without
    // an end mark. Both must empty the buffer, so that it cannot grow without bound.
    Stream sized, marked;
    sized.Receive("\0\x10\0\x01"_b);
    marked.Receive("\xC0/" + std::string(OscMessage::maxSize, 'a'));
    for (Stream* stream : {&sized, &marked}) {
        EXPECT_THAT(stream->Read(), ElementsAre());
        EXPECT_EQ(stream->framing, Framing::TooLong);
        EXPECT_EQ(stream->received.length, 0u);
    }
}

}  // namespace

}  // namespace Communication::Base
