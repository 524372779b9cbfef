/*
 * Feeds channels, patches and filters to a selection summary in mixed order and compares the whole
 * formatted text.
 */
#include "Model/Base/Objects/Information.h"

#include <gtest/gtest.h>

#include "Model/Base/Project/Project.h"
#include "Support/PrintString.h"

namespace Model::Base {
namespace {

using Core::Types::String;

// Without a translator the labels are empty.
TEST(InformationTest, SaysWhatTheSelectionUses) {
    Project project;
    DmxUniverse universe(&project);
    universe.Name.Edit() = U"A";
    universe.PatchBase.Edit() = 1;
    Information information;
    // Sorted, without the repeated 10 and the 0, these read 10-12, 20.
    for (const uint16_t channel : {11, 10, 0, 12, 10, 20})
        information.AddChannel(channel);
    information.AddPatchInfo(nullptr, 0);
    // The patch base is added to the channel, so 1 becomes A.2 and 9 becomes A.10, and the
    // repeated 9 appears once.
    for (const uint16_t channel : {9, 1, 9})
        information.AddPatchInfo(&universe, channel);
    // Repeated filters are counted, giving L201 x 2.
    for (const String& code : {String(U"L201"), String(U"L106"), String(U"L201")})
        information.AddFilterInfo(code, code);
    information.FixtureCount = 6;
    EXPECT_EQ(information.FormatSelectionInformation(),
              U": 6\n: 10-12, 20\n: A.2, A.10, \n: \n: L106, L201 x 2\n: \n: ");
}

}  // namespace
}  // namespace Model::Base
