/*
 * Checks filters, gobos, wheels and frame lists: their colour arithmetic, their binary and tagged
 * records in several versions, and how equal lists and gobos in a project follow each other's
 * edits. The record tests build the expected bytes by hand with the helpers from Records, read
 * them, and often write them again to compare. CopiesTest keeps two linked lists in one project;
 * an edit goes to one of them, and the other is then examined, also after undo and redo.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "Lumivex/Model/Base/Optics/Records.h"
#include "Model/Base/Optics/LightingFixtureWheel.h"
#include "Model/Base/Project/Project.h"
#include "Support/Near.h"
#include "Support/PrintString.h"

namespace Model::Base {
namespace {

using namespace Records;
using Core::Types::Color;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Vector3f;
using Frame = FrameList::Frame;

// The head shared by filter and gobo records. Its fields have to stay in the order in which the
// records store them, since the tests compare whole records byte by byte.
std::string MakeCatalogHead(int32_t recognizedScheme) {
    return std::string(16, 'i') + std::string(16, 'l') + Bytes(7, 1, recognizedScheme) +
           Text("Make") + Text("") + Text("Name") + Text("Part") + Text("Origin");
}

std::unique_ptr<Frame> MakeFilterFrame(Project* project, const String& code) {
    auto frame = std::make_unique<Frame>(project);
    // Set returns the filter now held by the frame, so its code can be filled in directly.
    frame->Filter.Set(std::make_unique<Filter>(project), false)->Code.Edit() = code;
    return frame;
}

TEST(FilterTest, PassesLightAsColourScienceSays) {
    ExpectNear(FilterColor().GetColorForLamp(6003), {0.999f, 1, 1.004f}, 0.001f);
    // This colour was measured under 3200 kelvin and is asked for under a lamp of 6003, so it has
    // to be converted between the two.
    ExpectNear(FilterColor{{{0.5f, 0.4f}, 0.45f}, 3200}.GetColorForLamp(6003),
               {0.5934f, 0.3836f, 0.2678f}, 2e-4f);
    EXPECT_EQ(FilterColor().GetDisplayColor(), (Color{250, 255, 251}));
    // The second colour has y = 0 with a luminance of 1. Turning xyY into XYZ divides by y, so
    // this case has to end as black and not as infinity.
    for (const FilterColor& black :
         {FilterColor::FromSrgb({0, 0, 0}), FilterColor{{{0.3f, 0}, 1}}}) {
        EXPECT_EQ(black.GetColorForLamp(3200), Vector3f());
        EXPECT_EQ(black.GetDisplayColor(), Color());
    }
}

TEST(FilterTest, RedGelsStayRedInEveryForm) {
    const std::string frost = Bytes(0.25f, 0.5f), red = Bytes(Color{255, 0, 0});
    const auto old = Read<Filter>(MakeCatalogHead(1) + red + frost, 230000005, nullptr);
    ASSERT_TRUE(old);
    // 0.64 is the x of the red primary of sRGB.
    EXPECT_NEAR(old->Color->x, 0.64f, 0.001f);
    EXPECT_EQ(old->GetDisplayName(), U"Name");
    // The scheme read as 1 is written as 2, while the red comes back to exactly the same bytes
    // after its way through xyY.
    EXPECT_EQ(Write(*old, 230000005), MakeCatalogHead(2) + red + frost);
    EXPECT_EQ(Write(*old), MakeCatalogHead(2) +
                               Bytes(old->Color->x, old->Color->y, old->Color->Y, 6504.0f) + frost);

    // The element carries both forms of the colour, which disagree on purpose, so the result shows
    // which one was used: Color for scheme 1, XyyColor for scheme 2.
    const auto readTagged = [&](int32_t scheme) {
        return ReadTagged<Filter>(
                   Element("Filter",
                           {Tag("LibrarySchemeRevision", scheme), MakeBlockTree("Color", red),
                            Tag("XyyColor", 0.2f, 0.3f, 0.4f), Tag("XyyColorRefTemp", 3200.0f)}))
            ->Color.Get();
    };
    EXPECT_EQ(readTagged(1), old->Color.Get());
    EXPECT_EQ(readTagged(2), (FilterColor{{{0.2f, 0.3f}, 0.4f}, 3200}));

    const auto black =
        Read<Filter>(MakeCatalogHead(2) + Bytes(NAN, NAN, 1.0f, 3200.0f) + frost, newest, nullptr);
    // Coordinates that are no numbers are replaced by those of D65 white, and the luminance drops
    // from 1 to 0. The reference temperature was valid and is kept.
    EXPECT_EQ(black->Color.Get(), (FilterColor{{{0.31271592f, 0.32900149f}, 0}, 3200}));
}

TEST(FilterTest, ACopyIsEqualAndHasItsOwnIdentifier) {
    Filter filter(nullptr);
    filter.Code.Edit() = U"201";
    filter.VerticalFrost.Edit() = 0.5f;
    const auto copy = filter.Clone(nullptr);
    // A different reference temperature alone leaves the two equal; the luminance changed below
    // does not.
    copy->Color.Edit().ReferenceTemperature = 3200;
    EXPECT_NE(copy->Identifier, filter.Identifier);
    EXPECT_TRUE(copy->Equals(filter));
    copy->Color.Edit().Y = 0.5f;
    EXPECT_FALSE(copy->Equals(filter));
}

TEST(GoboTest, OlderPrismsGetTheirFacetsFromTheType) {
    const auto tagged = ReadTagged<Gobo>(Element("Gobo", {Tag("Type", 15)}));
    const GoboSegments::Table& facets = tagged->Segments.Get()->Entries;
    ASSERT_EQ(facets.GetCount(), 5u);
    EXPECT_EQ(facets[0].Offset, 0);
    // The fourth facet is half a turn round.
    EXPECT_EQ(facets[3].Angle, std::numbers::pi_v<float>);

    // This version stores no facets, so they have to be derived from type 22.
    const auto old =
        Read<Gobo>(MakeCatalogHead(1) + Bytes(22, false) + Text(""), 2022000004, nullptr);
    EXPECT_FLOAT_EQ(old->Segments.Get()->GetExtentFactor(1), 3.8f);
    // One version later the record has a length for the facets. A stored length of zero means
    // none, and the type is not consulted.
    const auto empty =
        Read<Gobo>(MakeCatalogHead(1) + Bytes(18, 0, false) + Text(""), 2022000005, nullptr);
    EXPECT_FALSE(empty->Segments.Get());
    EXPECT_EQ(empty->ImageFactor, 0.765625f);
}

TEST(GoboTest, ReadsAndWritesItsRecord) {
    // The 12 is a length in bytes, enough for one segment of three floats.
    const std::string rest = Bytes(2, 12, 0.5f, 1.0f, 0.75f, false, 0.5f) + Text("Tags");
    const auto gobo = Read<Gobo>(MakeCatalogHead(5) + rest, newest, nullptr);
    ASSERT_TRUE(gobo);
    EXPECT_EQ(gobo->Segments.Get()->GetExtentFactor(2), 2.75f);
    // The copy has to keep the leading identifier bytes, or the records would differ. Only the
    // scheme changes, from 5 to 1.
    EXPECT_EQ(Write(*gobo->Clone(nullptr)), MakeCatalogHead(1) + rest);
    // A length of 13 is no whole number of segments. The bytes it asks for do follow, so the
    // record is refused for the length and not for ending early.
    EXPECT_FALSE(Read<Gobo>(MakeCatalogHead(1) + Bytes(2, 13) + std::string(14, 0) + Bytes(0.5f, 0),
                            newest, nullptr));
}

TEST(GoboTest, ItsPictureMovesIntoTheProjectOfACopy) {
    Project source, target;
    Gobo gobo(&source);
    gobo.Image.Edit() = ImageStoredImage::Create(
        Core::Imaging::Image::Create(Uuid::CreateRandom(), 4, 4), source.GetImageStore());
    const auto read = Read<Gobo>(Write(gobo), newest, &source);
    ASSERT_TRUE(read);
    // The picture lives in the store of the source project, so cloning into another project has to
    // bring it along.
    const auto copy = read->Clone(&target);
    EXPECT_EQ(target.GetImageStore()->GetCount(), 1u);
}

TEST(WheelTest, ReadsBothForms) {
    const std::string animation = Element("Gobo", {Tag("Type", 1)});
    const auto readTagged = [](const std::vector<std::string>& frames) {
        return ReadTagged<LightingFixtureWheel>(
            Element("FixtureWheel", {Tag("Type", 2), Element("FrameList", frames)}));
    };
    EXPECT_TRUE(readTagged({animation, animation})->HasOnlyTypeOneGobos());
    EXPECT_FALSE(readTagged({animation, Element("Gobo")})->HasOnlyTypeOneGobos());
    // A wheel without frames does not count as having only such gobos.
    EXPECT_FALSE(readTagged({})->HasOnlyTypeOneGobos());

    const auto wheel =
        readTagged({TextTag("Name", "String"), Element("OpenFrame"), animation, Element("Filter")});
    EXPECT_FALSE(wheel->HasOnlyTypeOneGobos());
    EXPECT_EQ(wheel->Name, U"String");
    EXPECT_EQ(wheel->Slots->OriginalFrameCount, 3);
    // The gobo frame is dropped, which leaves the open frame and the filter.
    const auto withoutGobos = wheel->Slots->Clone(nullptr, true, false);
    EXPECT_EQ(withoutGobos->Frames.GetCount(), 2u);
    EXPECT_FALSE(withoutGobos->HasGobos());

    wheel->Name = U"Scroller";
    const auto read = Read<LightingFixtureWheel>(Write(*wheel->Clone(nullptr)), newest, nullptr);
    EXPECT_EQ(read->Name, U"Scroller");
    EXPECT_TRUE(read->Slots->Frames[1]->Equals(*wheel->Slots->Frames[1]));
    EXPECT_TRUE(read->Slots->Frames[2]->Filter);

    const std::string head = Bytes(1, 0.1f, 2.0f, 3.0f, 4.0f, true) + std::string(32, 'i') +
                             Bytes(9) + Text("") + Text("List");
    // The name of the wheel is the second text of this record, and the byte 7 is the kind of its
    // only frame.
    const auto old = Read<LightingFixtureWheel>(head + Bytes(1) + '\7', 2024000004, nullptr);
    EXPECT_EQ(old->Name, U"List");
    EXPECT_EQ(old->MinFrameTime, 3);
    EXPECT_TRUE(old->Slots->Frames[0]->Equals(Frame(nullptr))) << "an unknown kind is open";
    // So large a count is refused even though as many bytes follow it.
    EXPECT_FALSE(Read<LightingFixtureWheel>(head + Bytes(100000) + std::string(100000, 2),
                                            2024000004, nullptr));
}

TEST(FrameListTest, StackedFiltersMultiply) {
    FrameList list(nullptr, true);
    // An open frame in the list must not change the product.
    list.Frames.AddWithoutUndo(std::make_unique<Frame>(nullptr));
    for (int count = 0; count < 2; ++count)
        list.Frames.AddWithoutUndo(MakeFilterFrame(nullptr, U"ND"))->Filter->Color.Edit().Y = 0.5f;
    const Vector3f clear = FilterColor().GetColorForLamp(6504);
    // Each filter passes half of the clear colour, so both together pass a quarter of its square,
    // and the factor of 4 undoes that.
    ExpectNear(list.GetCombinedFilterColor() * 4,
               {clear.x * clear.x, clear.y * clear.y, clear.z * clear.z}, 1e-5f);
}

// Two copies of a list of the filters A, B and C.
class CopiesTest : public testing::Test {
protected:
    CopiesTest() {
        auto list = std::make_unique<FrameList>(&project, false);
        for (const char32_t* code : {U"A", U"B", U"C"})
            list->Frames.AddWithoutUndo(MakeFilterFrame(&project, String::FromUtf32(code)));
        // The clone is added first, so the project lists the copy at index 0 and the edited list
        // at index 1. It also has to be made before the list is moved away.
        copy = project.FrameLists.AddWithoutUndo(list->Clone(&project));
        edited = project.FrameLists.AddWithoutUndo(std::move(list));
    }

    static std::string GetCodes(const FrameList& list) {
        std::string codes;
        // A filter shows as the first letter of its code, a gobo as * and an open frame as -.
        for (const Frame* frame : list.Frames)
            codes += frame->Filter ? char(frame->Filter->Code.Get()[0]) : frame->Gobo ? '*' : '-';
        return codes;
    }

    Project project;
    FrameList *edited, *copy;
};

TEST_F(CopiesTest, FollowEveryEditAndItsUndo) {
    const std::pair<std::function<void()>, std::string> edits[] = {
        {[&] { edited->Frames.RemoveAt(1); }, "AC"},
        {[&] { edited->Frames.InsertAt(MakeFilterFrame(&project, U"D"), 1); }, "ADBC"},
        {[&] { edited->Frames.MoveTo(0, edited->Frames, 2); }, "BCA"},
        {[&] { edited->Frames[2]->Filter.Set(edited->Frames[0]->Filter->Clone(&project), true); },
         "ABA"},
        {[&] {
             edited->Frames[0]->Filter.Clear(true);
             edited->Frames[0]->Gobo.Set(std::make_unique<Gobo>(&project), true);
         },
         "*BC"}};
    // Each round ends with an undo, so the next edit starts again from ABC.
    for (const auto& [edit, codes] : edits) {
        const Uuid before = edited->Identifier;
        {
            // The lock joins everything done in its scope into one undo step. The last edit makes
            // two changes, and a single Undo has to take back both; the scope closes before
            // anything is compared.
            const DocumentWriteTransactionLock lock(&project);
            edit();
        }
        const Uuid after = edited->Identifier;
        EXPECT_NE(after, before);
        EXPECT_EQ(GetCodes(*copy), codes);
        project.GetUndo().Undo();
        EXPECT_EQ(GetCodes(*edited) + GetCodes(*copy), "ABCABC");
        project.GetUndo().Redo();
        EXPECT_EQ(GetCodes(*edited) + GetCodes(*copy), codes + codes);
        project.GetUndo().Undo();
        // Undo brings back the frames but not the former identifier. Both lists keep the one given
        // by the edit, so they stay linked.
        EXPECT_EQ(edited->Identifier, after);
        EXPECT_EQ(copy->Identifier, after);
    }
}

TEST_F(CopiesTest, RecordOnlyWhatTheEditRecords) {
    edited->Name.SetWithoutUndo(U"Warm");
    edited->Frames.DeleteAt(0);
    edited->Frames.AddWithoutUndo(std::make_unique<Frame>(&project));
    EXPECT_EQ(copy->Name.Get(), U"Warm");
    EXPECT_EQ(GetCodes(*copy), "BC-");
    // The copy follows these edits as well, but following them must not add undo steps of its own.
    EXPECT_EQ(project.GetUndo().GetUndoCount(), 0);
}

TEST_F(CopiesTest, SlotsOfAFixtureKeepTheirEditsToThemselves) {
    auto list = std::make_unique<FrameList>(&project, true);
    // Sharing the identifier is what links lists, so this makes the empty slots look like a
    // further copy.
    list->Identifier = copy->Identifier;
    FrameList* slots = project.FrameLists.AddWithoutUndo(std::move(list));
    slots->Name.Set(U"Mine", true);
    EXPECT_EQ(copy->Name.Get(), U"");

    edited->Frames.RemoveAt(0);
    // The slots take over the new identifier and stay linked, although their frames are left
    // alone.
    EXPECT_EQ(slots->Identifier, edited->Identifier);
    EXPECT_EQ(GetCodes(*slots), "") << "it differs by more than a frame";
}

TEST_F(CopiesTest, GobosFollowInListsAndFrames) {
    Gobo* gobo = project.Gobos.AddWithoutUndo(std::make_unique<Gobo>(&project));
    edited->Frames.Add(std::make_unique<Frame>(&project))->Gobo.Set(gobo->Clone(&project), true);
    // The reference is held across the edits below, so a following gobo has to be changed in place
    // and not replaced.
    const Gobo& follower = *copy->Frames[3]->Gobo.Get();
    const Uuid before = gobo->Identifier;
    gobo->Tags.Set(U"Leaves", true);
    EXPECT_EQ(follower.Tags.Get(), U"");
    // Tags belong to one gobo alone: changing them reaches no copy and gives no new identifier,
    // unlike the name below.
    EXPECT_EQ(gobo->Identifier, before);

    gobo->Name.Set(U"Breakup", true);
    EXPECT_EQ(follower.Name.Get(), U"Breakup");
    EXPECT_NE(gobo->Identifier, before);
    project.GetUndo().Undo();
    EXPECT_EQ(follower.Name.Get(), U"");
    EXPECT_EQ(follower.Identifier, gobo->Identifier);
}

TEST_F(CopiesTest, StayInStepAfterSavingAndOpening) {
    project.Filters.AddWithoutUndo(std::make_unique<Filter>(&project));
    project.Gobos.AddWithoutUndo(std::make_unique<Gobo>(&project));
    const std::string bytes = Write(project);
    Core::IO::MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
    ProjectDeserializationContext context;
    Project::LoadResult result;
    const auto opened = Project::Deserialize(context, reader, result);
    ASSERT_TRUE(opened);
    EXPECT_EQ(Write(*opened), bytes);
    // The edit reaches the other list only if the link between them was restored on opening.
    opened->FrameLists[0]->Frames.RemoveAt(0);
    EXPECT_EQ(GetCodes(*opened->FrameLists[1]), "BC");
}

TEST(FrameListTest, TaggedProjectsBringTheirLists) {
    for (const int32_t version : {1080003, 1080004}) {
        const std::string bytes =
            Element("Project", {Tag("SoftwareVersion", version), Element("Filter"), Element("Gobo"),
                                Element("FrameList")});
        ProjectDeserializationContext context;
        Project::LoadCode code;
        const auto project = Project::DeserializeBlockTree(
            context, *Core::IO::BlockTree::ReadFromMemory(bytes.data(), uint32_t(bytes.size())),
            false, code);
        ASSERT_TRUE(project);
        EXPECT_EQ(project->Filters.GetCount() + project->Gobos.GetCount(), 2u);
        // The lists are taken over from version 1080004 on; one version earlier the same element
        // is passed over, while the filter and the gobo arrive in both.
        EXPECT_EQ(project->FrameLists.IsEmpty(), version == 1080003);
    }
}

}  // namespace
}  // namespace Model::Base
