/*
 * Holds ValBuffer to fixed expectations for capacity and to a std::vector for contents.
 * EditLikeAVector makes the same random edits to both and compares them in full after each step,
 * once with uint16_t and once with std::string. The generator has a fixed seed, so a step number
 * in a failure message leads to the same edit on the next run.
 */
#include "Core/Types/Collections/ValBuffer.h"

#include <gtest/gtest.h>

#include <random>
#include <string>
#include <vector>

using Core::Types::Collections::ValBuffer;

namespace {

template <typename T>
std::vector<T> Content(const ValBuffer<T>& buffer) {
    return {buffer.begin(), buffer.end()};
}

// Capacity counts elements, not bytes: eight bytes hold 8 uint8_t or 2 uint32_t, while one Twelve
// is already larger and gets room for exactly one. A range of 3 bytes gets 3, not 8.
TEST(ValBuffer, FirstElementsAllocateEightBytesAndRangesWhatTheyNeed) {
    struct Twelve {
        float x, y, z;
    };
    ValBuffer<uint8_t> bytes, range;
    ValBuffer<uint32_t> words;
    ValBuffer<Twelve> vectors;
    bytes.Append(1);
    range.AppendRange(std::vector<uint8_t>{1, 2, 3}.data(), 3);
    words.Append(1);
    vectors.Append({});
    EXPECT_EQ(8u, bytes.GetCapacity());
    EXPECT_EQ(3u, range.GetCapacity());
    EXPECT_EQ(2u, words.GetCapacity());
    EXPECT_EQ(1u, vectors.GetCapacity());
}

TEST(ValBuffer, GrowthPastTheLimitEndsTheProcess) {
    ValBuffer<uint8_t> buffer;
    buffer.Append(1);
    // The buffer holds one element, and 1 + 0xFFFFFFFE is 0xFFFFFFFF, which still fits in 32 bits.
    // The check has to refuse the size itself, as no sum wraps around here.
    EXPECT_DEATH(buffer.AppendRange(buffer.GetData(), 0xFFFFFFFE),
                 "additionalCapacity <= maxAdditionalCapacity");
}

// Random edits, with elements that own memory and with plain ones, must leave what the same edits
// leave in a std::vector.
template <typename T>
void EditLikeAVector(T (*make)(uint32_t)) {
    std::mt19937 random(1);
    ValBuffer<T> buffer;
    std::vector<T> expected;
    for (int step = 0; step < 2000; ++step) {
        const uint32_t count = buffer.GetCount();
        // An empty buffer takes 0 for both numbers, since a remainder by 0 is undefined.
        const uint32_t at = count ? random() % count : 0;
        // The range stays inside the buffer: with a count of 10 and at 3, the length is 0 to 6 and
        // the end at most 9.
        const uint32_t length = count ? random() % (count - at) : 0;
        switch (random() % 8) {
            case 0:
            case 1:
                buffer.Append(make(step));
                expected.push_back(make(step));
                break;
            case 2:  // an element of its own
                if (count) {
                    // The argument refers into the buffer itself, so growth must not release the
                    // old storage before the element is copied.
                    buffer.Append(buffer[at]);
                    expected.push_back(T(expected[at]));
                }
                break;
            case 3:  // a range of its own
                // Such a range can nearly double the buffer, so the bound keeps 2000 steps from
                // growing it without end.
                if (count < 1000) {
                    const T* const added = buffer.AppendRange(buffer.GetData() + at, length);
                    EXPECT_EQ(buffer.begin() + count, added);
                    // std::vector::insert may not take a range of the vector itself, hence the
                    // copy.
                    const std::vector<T> range(expected.begin() + at,
                                               expected.begin() + at + length);
                    expected.insert(expected.end(), range.begin(), range.end());
                }
                break;
            case 4:
                buffer.RemoveAt(at, length);
                expected.erase(expected.begin() + at, expected.begin() + at + length);
                break;
            case 5:
                buffer.ShrinkToFit();
                EXPECT_EQ(count, buffer.GetCapacity());
                break;
            case 6: {
                const ValBuffer<T> copy(buffer);
                // The copy keeps the full contents while the buffer drops to half. Assigning it
                // back must reuse the storage, so the capacity stays, and expected needs no edit.
                buffer.SetCount(count / 2);
                const uint32_t capacity = buffer.GetCapacity();
                buffer = copy;
                EXPECT_EQ(capacity, buffer.GetCapacity());
                break;
            }
            case 7:
                buffer.SetCount(at);
                expected.resize(at);
                break;
        }
        ASSERT_EQ(expected, Content(buffer)) << "step " << step;
    }
}

TEST(ValBuffer, EditsLikeAVector) {
    EditLikeAVector<uint16_t>([](uint32_t n) { return uint16_t(n); });
    // The strings have 1 to 40 characters, so that short ones, which common libraries keep inside
    // the object, mix with ones that own heap memory.
    EditLikeAVector<std::string>([](uint32_t n) { return std::string(n % 40, 'a') + "."; });
}

}  // namespace
