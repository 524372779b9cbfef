/*
 * Checks measures and snappers through what they show and store: label texts, extents in a plan,
 * undo, layers, and records of several versions. The measure cases build their object with Add,
 * which hands it to the project without an undo step, so that a later Undo reaches the edits of
 * the case itself. Edits with true as their last argument are recorded for undo. Delete goes
 * through the selection of handles, and the snapper cases on extents and files use an object
 * outside the project's list.
 */
#include "Model/Base/Drafting/Measure.h"

#include "Drafting.h"
#include "Model/Base/Drafting/Snapper.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {
namespace {

using namespace Records;
using Core::Types::String;
using Core::Types::Composite::Vector3f;
using Types = Measure::Types;

class MeasureTest : public DraftingTest {
protected:
    // A new measure already has two handles and a label for the segment between them, so points 0
    // and 1 just place what is there. From the third point on, a handle and a label are added
    // first: three points give three handles and two labels. The project owns the result.
    Measure& Add(Types type, const std::vector<Vector3f>& points) {
        auto measure = std::make_unique<Measure>(&project, type);
        for (uint32_t index = 0; const Vector3f& point : points) {
            if (index >= 2) {
                measure->Handles.AddWithoutUndo(std::make_unique<MeasureHandle>(*measure));
                measure->SegmentLabels.AddWithoutUndo(
                    std::make_unique<MeasureAnnotation>(*measure));
            }
            measure->Handles[index++]->Transformation.Edit().SetTranslation(point);
        }
        return *project.Objects.AddWithoutUndo(std::move(measure));
    }
    static String GetText(const Measure& measure, uint32_t label = 0) {
        return measure.SegmentLabels[label]->GetText();
    }
    // Selects the handles first and removes them in one go, so the indices refer to the order
    // before the deletion: {1, 3} out of four handles leaves 0 and 2. The lock has to cover both
    // steps.
    static void Delete(Measure& measure, std::initializer_list<uint32_t> handles) {
        const DocumentWriteTransactionLock lock(measure.GetDocument());
        for (const uint32_t index : handles)
            measure.Handles[index]->SetSelected(true, false);
        measure.RemoveSelectedParts();
    }
};

TEST_F(MeasureTest, LabelsStateLengthsAndAngles) {
    // √(3² + 4² + 12²) = 13 for the first segment; the second is 13.234 - 12 = 1.234, shown with
    // two decimals. Cumulative adds what lies before it: 13 + 1.234 = 14.234.
    Measure& distance = Add(Types::Distance, {{}, {3, 4, 12}, {3, 4, 13.234f}});
    EXPECT_EQ(GetText(distance), U"13m");
    distance.Unit.Set(U"A", true);
    EXPECT_EQ(GetText(distance, 1), U"A 1.23m");
    distance.Cumulative.Set(true, true);
    EXPECT_EQ(GetText(distance, 1), U"A 14.23m");
    // The angle is taken at the measure's own origin, between the directions to the two handles:
    // their dot product is 1 and both lengths are √2, so the cosine is 1/2.
    EXPECT_EQ(GetText(Add(Types::Angle, {{1, 1, 0}, {1, 0, 1}})), U"60°");
    EXPECT_TRUE(GetText(Add(Types::Ruler, {{}, {1, 0, 0}})).IsEmpty());
}

TEST_F(MeasureTest, ACableIsRoundedUpToWhatCanBeOrdered) {
    // In float, 8.1 - 3.1 comes out a little above 5. Rounding up has to tolerate that, or the
    // label would ask for 6 metres.
    EXPECT_EQ(GetText(Add(Types::Cable, {{3.1f, 0, 0}, {8.1f, 0, 0}})), U"5m");
    EXPECT_EQ(GetText(Add(Types::Cable, {{}, {}})), U"0m");
    Measure& cable = Add(Types::Cable, {{}, {10, 0, 0}, {10, 0.2f, 0}});
    // Label 0 of a cable speaks for the whole run: 10 + 0.2 + 0.5 extra = 10.7, rounded up to 11.
    // A rounding of 0 shows the 10.7 itself.
    cable.CableExtra.Set(0.5f, true);
    cable.CableType.Set(U"DMX", true);
    cable.Unit.Set(U"7", true);
    EXPECT_EQ(GetText(cable), U"7, DMX, 11m");
    cable.ShowCableType.Set(false, true);
    cable.CableRounding.Set(0, true);
    EXPECT_EQ(GetText(cable), U"7, 10.7m");
}

TEST_F(MeasureTest, LabelsHearOfMovedAndDeletedHandles) {
    Measure& measure = Add(Types::Distance, {{}, {3, 0, 0}, {10, 0, 0}});
    // The counter listens to the label of the second segment, while handle 0 belongs to the first.
    // News must come all the same, since a cumulative text would change with it.
    NewsCounter news(*measure.SegmentLabels[1], MeasureAnnotation::textChanged);
    measure.Handles[0]->SetSceneTransformation(At(1), true);
    EXPECT_TRUE(news.Take());
    Delete(measure, {1});
    EXPECT_TRUE(news.Take());
    EXPECT_EQ(GetText(measure), U"9m");
    // Two handles are the least that a measure keeps, so this deletion changes nothing and leaves
    // no undo step. The Undo below therefore brings back handle 1, and the second segment runs
    // from 3 to 10 again.
    Delete(measure, {0});
    EXPECT_EQ(measure.Handles.GetCount(), 2u);
    project.GetUndo().Undo();
    EXPECT_TRUE(news.Take());
    EXPECT_EQ(GetText(measure, 1), U"7m");
}

TEST_F(MeasureTest, CopesWithTooManyAndTooFewLabels) {
    Measure& measure = Add(Types::Distance, {{}, {4, 0, 0}});
    // One label more than there are segments: it has no pair of handles to describe and must
    // answer with an empty text and a neutral orientation.
    auto* surplus = measure.SegmentLabels.Add(std::make_unique<MeasureAnnotation>(measure));
    EXPECT_TRUE(surplus->GetText().IsEmpty());
    EXPECT_EQ(surplus->GetLabelOrientation(ViewClass::Top, nullptr), At(0));

    Measure& cable = Add(Types::Cable, {{}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}});
    Object* old = project.Objects.Add(ReadObject(Write(cable, 2022000013), &project, 2022000013));
    auto& read = static_cast<Measure&>(*old);
    Delete(read, {1, 3});
    EXPECT_EQ(read.SegmentLabels.GetCount(), 1u);
    EXPECT_EQ(GetText(read), U"2m");
}

TEST_F(MeasureTest, ExtentsHoldLabelsAndMarks) {
    Plots::PlotStyle style(nullptr);
    style.MeasurementTextSize.Edit() = 1;
    style.MeasurementSize.Edit() = 2;
    const ExtentQuery top{ViewClass::Top, {}, ModelSpace::Plot, false, &style, &metrics};
    Measure& distance = Add(Types::Distance, {{2, 0, 1}, {6, 0, 1}});
    ExpectBox(distance.GetExtent(top), {2, 0, 1}, {6, 0, 1});
    // The text "4m" is 1 wide here and centred between the handles, at x = 4; its height of 1 goes
    // from the line at z = 1 to z = 2.
    ExpectBox(distance.SegmentLabels[0]->GetExtent(top), {3.5f, 0, 1}, {4.5f, 0, 2});
    ExpectBox(distance.Handles[1]->GetExtent(top), {4, -1, 0}, {6, 1, 2});

    Measure& angle = Add(Types::Angle, {{5, 0, 0}, {0, 0, 5}});
    ExpectBox(angle.SegmentLabels[0]->GetExtent(top), {0, 0, 0}, {1.5f, 0, 1});
    ExpectBox(angle.Handles[0]->GetExtent(top), {3, -1, 0}, {5, 1, 2});

    Measure& cable = Add(Types::Cable, {{2, 0, 1}, {6, 0, 1}});
    cable.CableEnd.Set(U"Rack", true);
    // CableStart is empty, so its label takes no room. The end label begins 0.4 beyond the last
    // handle at x = 6.
    EXPECT_FALSE(cable.StartLabel->GetExtent(top).valid);
    ExpectBox(cable.EndLabel->GetExtent(top), {6.4f, 0, 0}, {8.4f, 0, 1});
    style.MeasurementAnnotations.Edit() = false;
    EXPECT_FALSE(cable.EndLabel->GetExtent(top).valid);
}

TEST_F(MeasureTest, HandlesFollowTheLayerOfTheirOwner) {
    Layer* layer = project.Layers.AddWithoutUndo(std::make_unique<Layer>(&project));
    Measure& measure = Add(Types::Line, {{}, {}});
    auto* snapper = project.Objects.Add(std::make_unique<Snapper>(&project, Snapper::Types::Line));
    measure.Layer.Set(layer, true);
    snapper->Layer.Set(layer, true);
    EXPECT_EQ(measure.Handles[1]->Layer.Get(), layer);
    EXPECT_EQ(snapper->HandleB->Layer.Get(), layer);
    project.GetUndo().Undo();
    EXPECT_FALSE(snapper->HandleB->Layer);
}

TEST_F(MeasureTest, HandlesOfOlderFilesGoWithTheirMeasureInOtherScenes) {
    Measure& measure = Add(Types::Distance, {{}, {1, 0, 0}});
    measure.IncludeInScenes.Set(true, true);
    // The handle gets its place at x = 2, and then the measure alone moves by 5 along y in the
    // second scene. A handle read with a fixed place for that scene would stay behind at y = 0.
    measure.Handles[1]->SetSceneTransformation(At(2), true);
    measure.SetSceneStateTransformation(*project.Scenes[1], At(0, 5), true);
    Core::IO::Buffer buffer;
    Core::IO::MemoryStreamWriter writer(buffer);
    ProjectSerializationContext writing;
    writing.Version = 2024000003;
    project.Serialize(writing, writer);

    Core::IO::MemoryStreamReader reader(buffer.data, buffer.length);
    ProjectDeserializationContext reading;
    Project::LoadResult result;
    const auto read = Project::Deserialize(reading, reader, result);
    const Handle& handle = *static_cast<Measure*>(read->Objects[0])->Handles[1];
    EXPECT_EQ(handle.GetPosition(), (Vector3f{2, 0, 0}));
    EXPECT_EQ(handle.GetPosition(read->Scenes[1]), (Vector3f{2, 5, 0}));
}

TEST_F(MeasureTest, FilesAndCopiesKeepAllOfIt) {
    Measure& cable = Add(Types::Cable, {{1, 0, 0}, {2, 0, 0}, {3, 0, 0}});
    cable.CableStart.Set(U"Desk", true);
    cable.Alignment.Set(Measure::Alignments::Right, true);
    cable.EndLabel->Visible.Set(false, true);
    cable.SegmentLabels[1]->PlotTopTransformation.Set(At(1), true);
    for (const uint32_t version : {2022000012u, 2022000014u, newest})
        ExpectLosslessCopy(cable, version);
    // An empty record means that the version cannot hold the object. 2022000011 has no room for
    // this cable and 2022000013 none for a distance with a third handle, while one with two
    // handles fits even 220000000.
    EXPECT_EQ(Write(cable, 2022000011), "");
    EXPECT_EQ(Write(Add(Types::Distance, {{}, {}, {}}), 2022000013), "");
    ExpectLosslessCopy(Add(Types::Distance, {{}, {1, 2, 3}}), 220000000);
}

TEST_F(MeasureTest, ACountInAFileAllocatesNothingByItself) {
    Measure& measure = Add(Types::Distance, {{}, {}});
    std::string record = Write(measure);
    // The pattern begins with the handle count, so its first four bytes turn from 2 into -1 and
    // the rest of the record stays. If the layout changes, find misses and replace throws, which
    // fails the test instead of letting it pass for another reason.
    record.replace(record.find(Bytes(2, At(0), 0, At(0))), 4, Bytes(-1));
    EXPECT_FALSE(ReadObject(record, &project));
}

TEST_F(MeasureTest, ReadsTheTaggedForm) {
    const auto measure = ReadTagged<Measure>(
        Element("Measure", {Tag("Type", 10), Tag("EndHandleTransformation", At(3, 4)),
                            Tag("StartHandleTransformation", At(NAN))}));
    // The NaN placement has to be dropped, which leaves the start handle at the origin: √(3² + 4²)
    // = 5.
    EXPECT_EQ(GetText(*measure), U"5m");
}

using SnapperTest = DraftingTest;

TEST_F(SnapperTest, ExtentFollowsTheType) {
    Snapper snapper(&project, Snapper::Types::Directional);
    snapper.Transformation.Edit() = At(10);
    snapper.HandleB->Transformation.Edit() = At(1, 2, 3);
    // Handle B has no say here, and the box stays around the snapper's own place at x = 10. For a
    // line it is the reverse: the box spans the two handles and leaves x = 10 out.
    ExpectBox(snapper.GetExtent({}), {9.5f, -0.043f, -0.043f}, {10.043f, 0.2f, 0.043f});
    EXPECT_FALSE(snapper.HandleB->GetExtent({}).valid);
    snapper.Type = Snapper::Types::Line;
    ExpectBox(snapper.GetExtent({}), {}, {1, 2, 3});

    snapper.Type = Snapper::Types::Circular;
    snapper.Angle.Edit() = 90;
    // A quarter circle of radius 1 around x = 10 has the same box however finely it is cut, so one
    // section and the largest possible count must agree. With 0 sections, the centre alone
    // remains.
    for (const int32_t sections : {1, INT32_MAX}) {
        snapper.Sections.Edit() = sections;
        ExpectBox(snapper.GetExtent({.PointsOnly = true}), {10, 0, -1}, {11, 0, 0});
    }
    snapper.Sections.Edit() = 0;
    ExpectBox(snapper.GetExtent({.PointsOnly = true}), {10, 0, 0}, {10, 0, 0});
}

TEST_F(SnapperTest, FilesHoldItFromTheVersionThatKnowsItsType) {
    const std::pair<Snapper::Types, uint32_t> cases[] = {{Snapper::Types::Point, 2020000010},
                                                         {Snapper::Types::Line, 2022000001},
                                                         {Snapper::Types::Circular, 2024000023}};
    for (const auto& [type, first] : cases) {
        Snapper snapper(&project, type);
        snapper.HandleA->Transformation.Edit() = At(1);
        snapper.Radius.Edit() = 3;
        snapper.Match.Edit() = U"Pin";
        EXPECT_EQ(Write(snapper, first - 1), "");
        ExpectLosslessCopy(snapper, first);
        ExpectLosslessCopy(snapper);
    }
}

}  // namespace
}  // namespace Model::Base
