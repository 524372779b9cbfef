/*
 * Checks how a mapping region turns its rectangle in pixels into fractions of its output, and
 * which bytes its record holds. A region without a usable rectangle answers with an empty
 * optional.
 */
#include "Model/Base/Media/MappingRegion.h"

#include <gtest/gtest.h>

#include "Lumivex/Model/Base/Optics/Records.h"

namespace Model::Base {
namespace {

using namespace Records;
using Rectangle = MappingRegion::Rectangle;

TEST(MappingRegionTests, HasARectangleOnlyWithinItsOutput) {
    EXPECT_EQ(MappingRegion(nullptr).GetNormalizedRectangle(), (Rectangle{0, 0, 1, 1}));
    // With a resolution of 1024, offset 256 gives 0.25, and 256 + 768 ends exactly at the edge,
    // which is 1. A size of 769 is one too many. Offset 1 plus INT32_MAX does not fit in 32 bits
    // and must still count as too large.
    const struct {
        int32_t resolution, offset, size;
        bool fits;
    } cases[] = {
        {1024, 256, 768, true}, {1024, 256, 769, false},     {1024, -1, 10, false},
        {1024, 0, 0, false},    {1024, 1, INT32_MAX, false}, {0, 0, 1, false},
    };
    for (const auto& [resolution, offset, size, fits] : cases) {
        // Each region sets one axis only, so its other axis keeps the full range from 0 to 1.
        MappingRegion across(nullptr), down(nullptr);
        across.ResolutionWidth.Edit() = down.ResolutionHeight.Edit() = resolution;
        across.XOffset.Edit() = down.YOffset.Edit() = offset;
        across.Width.Edit() = down.Height.Edit() = size;
        const auto ifItFits = [fits = fits](Rectangle part) {
            return fits ? std::optional(part) : std::nullopt;
        };
        EXPECT_EQ(across.GetNormalizedRectangle(), ifItFits({0.25f, 0, 1, 1})) << size;
        EXPECT_EQ(down.GetNormalizedRectangle(), ifItFits({0, 0.25f, 1, 1})) << size;
    }
}

TEST(MappingRegionTests, RecordHoldsTheNameAndSixNumbers) {
    // The record is 16 bytes of identifier, a two-byte zero, the name and six numbers.
    const std::string record = std::string(16, 'i') + Bytes(uint16_t(0)) + Text("Left") +
                               Bytes(3840, 2160, -5, 20, 300, 400);
    const auto region = Read<MappingRegion>(record, newest, nullptr);
    ASSERT_TRUE(region);
    EXPECT_EQ(region->ResolutionHeight, 2160);
    EXPECT_EQ(region->XOffset, -5);
    EXPECT_EQ(region->Width, 300);
    EXPECT_EQ(Write(*region), record);
    // A record that lacks its last byte is refused.
    EXPECT_FALSE(Read<MappingRegion>(record.substr(0, record.size() - 1), newest, nullptr));
}

}  // namespace
}  // namespace Model::Base
