/*
 * Checks plot pages and their items: how they are stored in current and older formats, copied
 * between projects, hit, transformed, watched for changes and visited. Older data comes in two
 * forms, a binary stream whose layout depends on a version number and a tree of tagged elements,
 * and both end up as the same kind of page. Reading leaves references open until ResolveReferences
 * looks them up in the project, so the order of these steps matters. The last tests use a page
 * with one symbol key, whose entries are derived from the fixtures of the project.
 */
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "Application/Settings/Translator.h"
#include "Core/Resource.h"
#include "Lumivex/Model/Base/Drafting/Drafting.h"
#include "Lumivex/Model/Base/Files/SampleProject.h"
#include "Model/Base/Objects/ProjectVisitor.h"

namespace Model::Plots {
namespace {

using namespace Base;
using namespace Records;
using Core::Types::Color;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;

// The cast to a reference throws if the item is of another kind, so a wrong kind fails the test
// instead of being misread.
template <typename Item>
Item& Get(const Plot& plot, uint32_t index) {
    return dynamic_cast<Item&>(*plot.Items[index]);
}

class PlotTest : public testing::Test {
protected:
    static void SetUpTestSuite() { ASSERT_TRUE(Core::Resource::Initialize()); }
    static void TearDownTestSuite() { Core::Resource::Release(); }

    Plot& AddPlot() { return *project.Plots.AddWithoutUndo(std::make_unique<Plot>(&project)); }
    // Writes and reads with the same version number and the same project, so references can find
    // their targets again. The new page is not added to the project.
    std::unique_ptr<Plot> Reread(Plot& plot, uint32_t version) {
        return Read<Plot>(Write(plot, version), version, &project);
    }
    // A page of the oldest streams, around these records.
    std::unique_ptr<Plot> ReadItems(uint32_t count, const std::string& records) {
        // The count is passed apart from the records so that a test can make the two disagree.
        const Vector2f size;
        return Read<Plot>(Text("") + Bytes(0, 0, size, size, size, count) + records, 240000006,
                          &project);
    }
    std::unique_ptr<Plot> ReadTree(const std::vector<std::string>& children,
                                   uint32_t version = 210000000) {
        const std::string bytes = Element("Plot", children);
        // The version travels in the context because the reader converts some elements differently
        // for older files.
        ProjectDeserializationContext context;
        context.Version = version;
        return Plot::DeserializeBlockTree(
            context, *Core::IO::BlockTree::ReadFromMemory(bytes.data(), uint32_t(bytes.size())),
            &project);
    }

    // Members are built from top to bottom and destroyed in reverse, so declared here the
    // translator exists for the whole life of the project.
    const std::unique_ptr<Application::Translator> translator = Application::Translator::Create();
    Project project;
};

TEST_F(PlotTest, PageComesBackOnBothSidesOfEveryChangeOfARecord) {
    FillSampleProject(project);
    // A row names the first version with a new layout, the number of items that survive just
    // before it and the number from then on. An item whose kind a version cannot store is dropped:
    // the sample page has 8 items, but version 2024000014 keeps 7.
    const struct {
        uint32_t version, itemsBefore, items;
    } changes[] = {{230000017, 5, 5},  {240000007, 5, 5},  {240000013, 5, 5},  {2021000001, 5, 5},
                   {2021000003, 5, 5}, {2021000004, 5, 6}, {2021000005, 6, 6}, {2021000028, 6, 6},
                   {2023000004, 6, 6}, {2024000007, 6, 7}, {2024000011, 7, 7}, {2024000015, 7, 8}};
    for (const auto& change : changes) {
        for (const uint32_t version : {change.version - 1, change.version}) {
            const auto read = Reread(*project.Plots[0], version);
            ASSERT_TRUE(read) << version;
            EXPECT_TRUE(read->ResolveReferences());
            EXPECT_EQ(read->Items.GetCount(),
                      version < change.version ? change.itemsBefore : change.items);
            // Data may get lost on the way to an older version, but what was read must write the
            // same bytes again, so a second round loses nothing more.
            EXPECT_TRUE(Write(*read, version) == Write(*project.Plots[0], version)) << version;
        }
        // The bytes must differ across the step, or the row would not test a change. Version
        // 240000013 is exempt, as the sample may write the same there; the test of the display
        // options covers it with values above 3.
        EXPECT_TRUE(Write(*project.Plots[0], change.version - 1) !=
                        Write(*project.Plots[0], change.version) ||
                    change.version == 240000013)
            << change.version;
    }
}

TEST_F(PlotTest, ItemHasItsRecord) {
    auto& image = AddItem<PlotImage>(AddPlot(), {{1, 2}, {3, 4}});
    image.BorderSize.Edit() = 0.25f;
    image.CornerRadius.Edit() = 0.5f;
    // Four different channels reveal the byte order: red is 0x30 here and comes third in the
    // stream, after blue and green.
    image.TextColor.Edit() = {0x30, 0x20, 0x10, 0x40};
    const std::string head = Bytes(2, 1.0f, 2.0f, 3.0f, 4.0f, 1);
    const std::string colors = "\x10\x20\x30\x40" + Bytes(0x00FFFFFF);
    EXPECT_EQ(Write(image), head + Bytes(0.25f, 0.5f) + colors + Bytes(0, false, true, 4.0f));
    // The older record has a mere flag for the border and holds neither corner radius nor margin.
    EXPECT_EQ(Write(image, 2021000002), head + Bytes(true) + colors + Bytes(false, true));

    const auto old = Reread(image.Owner, 2021000002);
    const auto& read = Get<PlotImage>(*old, 0);
    // The width of 0.25 was reduced to a flag and returns as 1. The margin falls back to 0.5, and
    // the border takes the colour of the text.
    EXPECT_EQ(read.BorderSize, 1);
    EXPECT_EQ(read.MarginSize, 0.5f);
    EXPECT_EQ(read.BorderColor.Get(), image.TextColor.Get());
}

TEST_F(PlotTest, OldTextsGrowAndTakeTheirHeading) {
    const std::string common = Bytes(Vector2f(), Vector2f(), 5, true, 0, 0);
    // Heading and body are stored as two texts, each followed by its size. On reading they become
    // one text whose heading is a first line marked with '#'.
    const auto plot =
        ReadItems(2, Bytes(3) + common + Text("Lights") + Bytes(10.0f) + Text("Front wash") +
                         Bytes(10.0f) + Bytes(4) + common + Text("Layers") +
                         Bytes(20.0f, Uuid(), true) + Text("") + Bytes(10.0f));
    ASSERT_TRUE(plot);
    const auto& text = Get<PlotText>(*plot, 0);
    EXPECT_EQ(text.Text.Get(), U"#Lights\nFront wash");
    // Stored sizes grow by 1.3: 10 becomes 13 here, and the title of the layer key goes from 20 to
    // 26. The margin of 5 equals half the stored 10.
    EXPECT_FLOAT_EQ(text.TextSize, 13);
    EXPECT_FLOAT_EQ(text.HeadingSize, 13);
    EXPECT_EQ(text.LineSpacing, 1);
    EXPECT_EQ(text.MarginSize, 5);
    const auto& key = Get<PlotLayerKey>(*plot, 1);
    EXPECT_FLOAT_EQ(key.TitleSize, 26);
    EXPECT_TRUE(key.ShowSolidColor);
    EXPECT_EQ(key.MarginSize, 5);
}

TEST_F(PlotTest, RefusesDamagedPages) {
    EXPECT_FALSE(ReadItems(1, Bytes(9))) << "no such kind";
    // The count promises far more items than there are bytes, and reading must end in a refusal.
    EXPECT_FALSE(ReadItems(0xFFFFFFFF, Bytes(1)));

    Plot& plot = AddPlot();
    const std::string camera = Write<Object>(*AddItem<PlotView>(plot).Camera.Get());
    std::string bytes = Write(plot);
    // The view is the sole item and its camera is written last, so cutting off that many bytes
    // removes exactly the camera.
    ASSERT_TRUE(bytes.ends_with(camera));
    bytes.resize(bytes.size() - camera.size());
    // A group is a valid object in the stream, so the refusal must come from its kind and not from
    // unreadable bytes.
    Group group(&project);
    EXPECT_FALSE(Read<Plot>(bytes + Write<Object>(group), newest, &project)) << "no camera";
}

TEST_F(PlotTest, MissingReportLeavesTheOtherItemsTheirs) {
    FillSampleProject(project);
    Plot& plot = AddPlot();
    AddItem<PlotReport>(plot).Report.Set(&AddSampleReport(project), false);
    AddItem<PlotReport>(plot).Report.Set(project.Reports[0], false);
    const std::string page = Write(plot), report = Write(*project.Reports[0]);

    Project other;
    // The page is read before its report exists in the other project. This works because the
    // reference is looked up later, by ResolveReferences.
    const auto read = Read<Plot>(page, newest, &other);
    other.Reports.AddWithoutUndo(Read<Reports::Report>(report, newest, &other));
    // The result is false because one report was not found, but the search must go on and still
    // connect the second item.
    EXPECT_FALSE(read->ResolveReferences());
    EXPECT_FALSE(Get<PlotReport>(*read, 0).Report);
    EXPECT_EQ(Get<PlotReport>(*read, 1).Report.Get(), other.Reports[0]);
}

TEST_F(PlotTest, ReadsTaggedPages) {
    // The tag for the lower right margin is spelt with a T in the format itself and must be
    // matched that way. An element of unknown name is skipped without taking up an index, so the
    // image is item 2.
    const auto plot =
        ReadTree({TextTag("Name", "Old"), Tag("TottomRightMarginSize", 0.02f, 0.03f),
                  Element("PlotText",
                          {Tag("ZOrder", 7), Tag("Border", 0), Tag("ForegroundColor", 0x112233)}),
                  Element("PlotLayerKey"), Element("Unheard of"),
                  Element("PlotImage", {Tag("LockAspectRatio", 0x100)}),
                  Element("PlotView", {Element("Camera", {Tag("FocalDistance", 3.0f)}),
                                       Element("Camera", {Tag("FocalDistance", 4.0f)})}),
                  Element("PlotSymbolKey",
                          {Element("PlotSymbolConfiguration",
                                   {Element("PlotSymbol"), TextTag("NamesText", "Par")})})});
    ASSERT_TRUE(plot);
    EXPECT_EQ(plot->Name.Get(), U"Old");
    EXPECT_EQ(plot->BottomRightMarginSize.Get(), (Vector2f{0.02f, 0.03f}));
    const auto& text = Get<PlotText>(*plot, 0);
    EXPECT_EQ(text.BorderSize, 0);
    EXPECT_EQ(text.BorderColor.Get(), (Color{0x11, 0x22, 0x33, 0}));
    // Without stored sizes the same factor of 1.3 applies to the defaults: 11 gives 14.3, 14 gives
    // 18.2, and 8 gives 10.4 for the layer key.
    EXPECT_FLOAT_EQ(text.TextSize, 14.3f);
    EXPECT_FLOAT_EQ(text.HeadingSize, 18.2f);
    EXPECT_EQ(text.MarginSize, 5.5f);
    const auto& key = Get<PlotLayerKey>(*plot, 1);
    // An item without a stored order goes on top of those before it: 7 + 1.
    EXPECT_EQ(key.ZOrder, 8u);
    EXPECT_EQ(key.BorderSize, 1);
    EXPECT_FLOAT_EQ(key.TitleSize, 14.3f);
    EXPECT_FLOAT_EQ(key.TextSize, 10.4f);
    // The low byte of 0x100 is 0, so the value reads as false although the whole number is not
    // zero.
    EXPECT_FALSE(Get<PlotImage>(*plot, 2).LockAspectRatio);
    // When an element occurs twice, the later one wins.
    EXPECT_EQ(Get<PlotView>(*plot, 3).Camera->FocalDistance, 4);
    const auto& entry = *Get<PlotSymbolKey>(*plot, 4).SymbolConfigurations[0];
    EXPECT_EQ(entry.NamesText.Get(), U"Par");
    EXPECT_EQ(entry.DisplayOption, 1);

    // Unlike an unknown element, which is skipped, an unknown symbol makes the whole page
    // unreadable.
    EXPECT_FALSE(ReadTree({Element(
        "PlotSymbolKey", {Element("PlotSymbolConfiguration", {Tag("SymbolType", 4500)})})}))
        << "no library has that symbol";
}

TEST_F(PlotTest, ViewsOfTheOldestFilesShareStyles) {
    const std::string plain = Element("PlotView");
    const auto plot =
        ReadTree({plain, Element("PlotView", {Tag("ShowSymbolSlotFrames", 0)}), plain}, 199999999);
    // These files kept the settings in the view, so reading creates styles in the project. The
    // first and third view have equal settings and share a style; the second needs its own.
    ASSERT_EQ(project.PlotStyles.GetCount(), 2u);
    EXPECT_EQ(Get<PlotView>(*plot, 2).PlotStyle.Get(), project.PlotStyles[0]);
    const PlotStyle& style = *Get<PlotView>(*plot, 1).PlotStyle.Get();
    EXPECT_EQ(style.Name.Get(), U"New plot style (Converted)");
    EXPECT_FALSE(style.LightingFixtureFilters || style.LightingFixtureGobos);
    EXPECT_TRUE(style.LightingFixturePatch);
}

TEST_F(PlotTest, HeaderBecomesNineCellsThatFillIt) {
    // The same header is given in both old forms, and the loop below expects the same cells from
    // both.
    const Vector2f position{0.2f, 0.22f}, size{0.2f, 0.06f};
    const auto streamed =
        ReadItems(1, Bytes(1, position, size, 6, false, 0x102030, 0) + Text("LX 1") + Text("Plan"));
    const auto tagged = ReadTree({Element(
        "PlotHeader", {Tag("Position", position), Tag("Size", size), Tag("ZOrder", 6),
                       Tag("ForegroundColor", 0x102030), TextTag("DocumentName", "LX 1"),
                       TextTag("Description", "Plan"), TextTag("LargeDescription", "?")})});
    // The lines of the block lie on 25ths of its width: the date cell starts at 0.2 + 0.2 * 9 / 25
    // = 0.272. Points in the middle of such steps never fall on a line, so a hit count of 0 means
    // a gap and 2 an overlap.
    for (const Plot* plot : {streamed.get(), tagged.get()}) {
        ASSERT_EQ(plot->Items.GetCount(), 9u);
        // Points between the lines of the block lie in exactly one cell.
        for (int column = 0; column < 25; ++column) {
            for (int row = 0; row < 4; ++row) {
                const Vector2f point =
                    position + Vector2f{size.x * (column + 0.5f) / 25, size.y * (row + 0.5f) / 4};
                int hits = 0;
                for (const PlotItem* cell : plot->Items)
                    hits += cell->HitTest(point, point, false);
                EXPECT_EQ(hits, 1) << column << " " << row;
            }
        }
        const auto& date = Get<PlotText>(*plot, 2);
        // Header cells separate heading and text by \r\n, while converted texts use a plain \n.
        EXPECT_EQ(date.Text.Get(), U"#Project date\r\n$(ProjectDate)");
        EXPECT_NEAR(date.Position->x, 0.272, 1e-6);
        EXPECT_NEAR(date.HeadingSize, 9.781, 1e-3);
        EXPECT_NEAR(date.TextSize, 29.343, 1e-3);
        // The streamed header has its border flag off, yet its cells are drawn with a border.
        EXPECT_EQ(date.BorderSize, 1);
        EXPECT_EQ(date.ZOrder, 6u);
        EXPECT_EQ(date.BorderColor->red, 0x10);
        // The tagged form has a large description as well, which must not displace the plain one
        // here.
        EXPECT_EQ(Get<PlotText>(*plot, 6).Text.Get(), U"Plan");
        EXPECT_NEAR(Get<PlotText>(*plot, 6).TextSize, 22.110, 1e-3);
        EXPECT_EQ(Get<PlotText>(*plot, 8).Text.Get(), U"#Document name\r\nLX 1");
    }
}

TEST_F(PlotTest, CopiesHoldAllAndLieOnTop) {
    FillSampleProject(project);
    Plot& plot = *project.Plots[0];
    Project other;
    // The other project gets a layer set with the same identifier, which is how the copied view
    // finds it. Scene and report have no counterpart there.
    other.LayerSets.AddWithoutUndo(std::make_unique<FilterSet>(&other))->Identifier =
        project.LayerSets[0]->Identifier;
    Plot& foreign = *other.Plots.AddWithoutUndo(std::make_unique<Plot>(&other));
    for (PlotItem* item : plot.Items) {
        const auto copy = item->Clone(plot);
        // The copy is not added to the page, so the page keeps its 8 items and each copy gets 9.
        EXPECT_EQ(copy->ZOrder, 9u);
        // Order and camera identifier are the parts that a copy gets anew. They are set back here
        // so that the bytes can be compared.
        copy->ZOrder.Edit() = item->ZOrder;
        if (item->Kind == PlotItem::Kinds::View)
            static_cast<PlotView&>(*copy).Camera->Identifier =
                Get<PlotView>(plot, 0).Camera->Identifier;
        EXPECT_TRUE(Write(*copy) == Write(*item)) << int(item->Kind);
        foreign.Items.AddWithoutUndo(item->Clone(foreign));
    }
    EXPECT_EQ(Get<PlotView>(foreign, 0).LayerSet.Get(), other.LayerSets[0]);
    EXPECT_FALSE(Get<PlotView>(foreign, 0).Scene);
    EXPECT_EQ(other.GetImageStore()->GetCount(), 1u);
    EXPECT_EQ(Get<PlotSymbolKey>(foreign, 4).SymbolConfigurations.GetCount(), 1u);
    EXPECT_FALSE(Get<PlotReport>(foreign, 6).Report);
    // Links without a counterpart were cleared while copying, so nothing is left open that could
    // fail to resolve.
    EXPECT_TRUE(foreign.ResolveReferences());
    EXPECT_EQ(project.GetUndo().GetUndoCount() + other.GetUndo().GetUndoCount(), 0);
}

TEST_F(PlotTest, TransformSetsOnlyWhatChanges) {
    auto& frame = AddItem<PlotFrame>(AddPlot(), {{0.2f, 0.1f}, {0.04f, 0.03f}});
    // A transformation that changes nothing must not leave an empty step in the undo history.
    frame.Transform({}, true);
    EXPECT_EQ(project.GetUndo().GetUndoCount(), 0);
    Matrix4f matrix = Matrix4f::FromTranslation({0.1f, 0, 0});
    // The y position becomes 0.1 * 2 + 1 = 1.2 by the scale and the shift, while the height takes
    // the scale alone: 0.03 * 2 = 0.06. Position and size together make one undo step.
    matrix.m[1][1] = 2;
    matrix.m[2][1] = 1;
    frame.Transform(matrix, true);
    EXPECT_FLOAT_EQ(frame.Position->x, 0.3f);
    EXPECT_FLOAT_EQ(frame.Position->y, 1.2f);
    EXPECT_EQ(frame.Size.Get(), (Vector2f{0.04f, 0.06f}));
    EXPECT_EQ(project.GetUndo().GetUndoCount(), 1);
}

TEST_F(PlotTest, FramesAndGridsAreTouchedAtTheirRims) {
    Plot& plot = AddPlot();
    auto& text = AddItem<PlotText>(plot, {{0, 0}, {1, 1}});
    auto& frame = AddItem<PlotFrame>(plot, {{0, 0}, {1, 1}});
    // The negative size spans the same square as the other two items, from 0 to 1, and must be hit
    // the same way.
    auto& grid = AddItem<PlotReferenceGrid>(plot, {{1, 1}, {-1, -1}});
    // Hits have a slack between 0.00017 and 0.0002. An outer distance of 0.0001 therefore touches,
    // and 0.0002 does not. The grid is solid in a band of 0.00423 along its rim, so 0.0044 still
    // touches it and 0.0045 misses. The text is hit anywhere inside, the frame just at its lines.
    const struct {
        Vector2f minimum, maximum;
        bool text, frame, grid;
    } queries[] = {
        {{1.0002f, 0}, {2, 1}, false, false, false},
        {{1.0001f, 0}, {2, 1}, true, true, true},
        {{0.0001f, 0.4f}, {0.5f, 0.5f}, true, true, true},
        {{0.4f, 0.0044f}, {0.5f, 0.5f}, true, false, true},
        {{0.4f, 0.5f}, {0.5f, 0.9956f}, true, false, true},
        {{0.0045f, 0.0045f}, {0.9955f, 0.9955f}, true, false, false},
    };
    for (const auto& query : queries) {
        // The loop variable is a reference into the array, so the difference of the addresses is
        // the index of the failing row.
        SCOPED_TRACE(&query - queries);
        EXPECT_EQ(text.HitTest(query.minimum, query.maximum, false), query.text);
        EXPECT_EQ(frame.HitTest(query.minimum, query.maximum, false), query.frame);
        EXPECT_EQ(grid.HitTest(query.minimum, query.maximum, false), query.grid);
    }
    // With the last argument true, the rectangle must enclose the item together with its slack;
    // 0.0001 beyond the edge is not enough.
    EXPECT_TRUE(frame.HitTest({-0.0002f, -1}, {2, 2}, true));
    EXPECT_FALSE(frame.HitTest({-0.0001f, -1}, {2, 2}, true));

    constexpr float band = 0.0042333f;
    ExpectBox(grid.GetContentRectangle(), {band, band, 0}, {1 - band, 1 - band, 0});
    EXPECT_FALSE(frame.GetContentRectangle().valid);
    // The radius is limited by the width of the band, and for a narrow grid by a value just below
    // half its width of 0.002.
    EXPECT_NEAR(AddItem<PlotReferenceGrid>(plot).GetMaximumCornerRadius(), band, 1e-7);
    EXPECT_FLOAT_EQ(AddItem<PlotReferenceGrid>(plot, {{}, {0.002f, 0.1f}}).GetMaximumCornerRadius(),
                    0.000998f);
}

TEST_F(PlotTest, TellsWhatChangesItsLooks) {
    FillSampleProject(project);
    Plot& plot = *project.Plots[0];
    auto& view = Get<PlotView>(plot, 0);
    // Take also resets the counter, so each check below sees what happened since the one before.
    NewsCounter page(plot, Plot::pageChanged), viewNews(view, PlotItem::itemChanged),
        reportNews(*plot.Items[6], PlotItem::itemChanged);
    // Names, the selection and the field of view are changes to the document, but here they must
    // not cause the page or view to be drawn anew.
    plot.Name.Set(U"Section", true);
    view.Selected.Set(true, false);
    view.Camera->VerticalFieldOfView.Set(30, true);
    view.PlotStyle->Name.Set(U"Large", true);
    EXPECT_FALSE(page.Take() || viewNews.Take());
    plot.Underlay.Set(nullptr, true);
    EXPECT_TRUE(page.Take());
    view.BorderSize.Set(2, true);
    EXPECT_TRUE(viewNews.Take());
    view.ScaleSize.Set(2, true);
    EXPECT_TRUE(viewNews.Take());
    view.Camera->Transformation.Set({}, true);
    EXPECT_TRUE(viewNews.Take());
    view.PlotStyle->SymbolScale.Set(2, true);
    EXPECT_TRUE(viewNews.Take());
    // The news has to travel from the column title up to the item that shows the report.
    project.Reports[0]->Tables[0]->Columns[0]->Title.Set(U"Unit", true);
    EXPECT_TRUE(reportNews.Take());
    // Changes of items are announced by the items and must not reach the page as a whole.
    EXPECT_FALSE(page.Take());

    // The view was selected when it was removed. Undo returns the same object, so the reference
    // stays usable, but without the selection.
    plot.Items.RemoveAt(0);
    project.GetUndo().Undo();
    EXPECT_FALSE(view.Selected);
}

TEST_F(PlotTest, VisitorsMeetPagesAndReports) {
    struct Recorder final : ProjectVisitor {
        void VisitReport(Reports::Report&) override { met += 'R'; }
        void VisitPlot(Plot&) override { met += 'P'; }
        void VisitPlotItem(PlotItem&) override { met += '.'; }
        // The comma records the letter and then returns true, which lets the visitor go on into
        // the children; that is how the 's' of a symbol comes after its key.
        bool VisitPlotView(PlotView&) override { return met += 'v', true; }
        bool VisitPlotLayerKey(PlotLayerKey&) override { return met += 'l', true; }
        bool VisitPlotSymbolKey(PlotSymbolKey&) override { return met += 'k', true; }
        void VisitPlotSymbol(PlotSymbol&) override { met += 's'; }
        std::string met;
    } recorder;
    FillSampleProject(project);
    project.Accept(recorder);
    // The reports come before the pages. The first page shows its 8 items in order, with the
    // symbol inside its key, and the second page is empty.
    EXPECT_TRUE(recorder.met.ends_with("RPv..lks...P")) << recorder.met;
}

class SymbolKeyTest : public PlotTest {
protected:
    SymbolKeyTest() {
        // The base class has built the project and the members below have added their nodes by the
        // time this body runs.
        for (Layer* layer : {&red, &blue})
            all.AddItem(*layer, false);
        onlyRed.AddItem(red, false);
        red.PaperColor.Edit() = {255, 0, 0};
        blue.PaperColor.Edit() = {0, 0, 255};
    }
    template <typename Node>
    Node& Add(DocumentNodeList<Node>& list) {
        return *list.AddWithoutUndo(std::make_unique<Node>(&project));
    }
    // Both pointers may be null: without a layer the fixture has no layer colour, and without a
    // drawing it has no symbol to be counted by.
    void AddFixture(const String& name, Layer* layer, const PlotSymbol* drawing) {
        auto fixture = Samples::MakeBulb(&project);
        fixture->Name.Edit() = name;
        fixture->Layer.Set(layer, false);
        if (drawing)
            fixture->PlotSymbol.Set(drawing->Clone(&project), false);
        project.Objects.AddWithoutUndo(std::move(fixture));
    }
    // Puts count and label of the entries into one string, in their order, so that a single
    // comparison covers grouping, naming and sorting.
    std::string DescribeEntries() const {
        std::string text;
        for (const auto* entry : key.SymbolConfigurations)
            text += std::to_string(entry->Count) + " " + entry->CustomText->ToUtf8().get() + "; ";
        return text;
    }

    // The order of declaration is the order in the project: red is layer 0 and the set of both
    // layers is layer set 0, which a test below removes by its index.
    Layer &red = Add(project.Layers), &blue = Add(project.Layers);
    FilterSet &all = Add(project.LayerSets), &onlyRed = Add(project.LayerSets);
    // Two default symbols that still count as different. The fixtures carry clones, and clones of
    // one symbol must fall into the same entry.
    const PlotSymbol spot{nullptr}, wash{nullptr};
    PlotSymbolKey& key = AddItem<PlotSymbolKey>(AddPlot());
};

TEST_F(SymbolKeyTest, GroupsBySymbolAndColors) {
    AddFixture(U"Wash", &red, &wash);
    AddFixture(U"Blue spot", &blue, &spot);
    for (const String& name : {String(U"spot"), String(U"Spot B"), String(U"Spot B")})
        AddFixture(name, &red, &spot);
    AddFixture(U"Loose", nullptr, &spot);
    AddFixture(U"Undrawn", &red, nullptr);
    key.RefreshSymbolsFromProject(false);
    // Three spots on the red layer share an entry, with a repeated name listed once. The blue spot
    // has the same symbol but another colour, so it stands alone. The larger count leads although
    // the wash was added first, and the fixture without a symbol is left out.
    EXPECT_EQ(DescribeEntries(), "3 Spot B, spot; 1 Wash; 1 Blue spot; 1 Loose; ");
    EXPECT_EQ(key.SymbolConfigurations[2]->OutlineColor.Get(), blue.PaperColor.Get());
    // Without a layer the colour falls back to white.
    EXPECT_EQ(key.SymbolConfigurations[3]->SolidColor.Get(), (Color{255, 255, 255, 255}));
    // Setting the layer set is enough to derive the entries anew. The blue spot drops out, but a
    // fixture on no layer passes the filter.
    key.LayerSet.Set(&onlyRed, false);
    EXPECT_EQ(DescribeEntries(), "3 Spot B, spot; 1 Wash; 1 Loose; ");
    EXPECT_EQ(project.GetUndo().GetUndoCount(), 0);
}

TEST_F(SymbolKeyTest, KeepsChosenLabelsAndUndoesInOneStep) {
    AddFixture(U"Spot", &red, &spot);
    AddFixture(U"Wash", &blue, &wash);
    key.LayerSet.Set(&all, false);
    NewsCounter news(key, PlotItem::itemChanged);
    key.SymbolConfigurations[0]->Count.Set(1, false);
    EXPECT_FALSE(news.Take());
    key.SymbolConfigurations[0]->CustomText.Set(U"Hired", false);
    key.SymbolConfigurations[0]->DisplayOption.Set(3, false);
    EXPECT_TRUE(news.Take());

    // The entries are built again for the smaller set, and the one that remains must keep its
    // label and display option.
    key.LayerSet.Set(&onlyRed, true);
    EXPECT_EQ(DescribeEntries(), "1 Hired; ");
    EXPECT_EQ(key.SymbolConfigurations[0]->DisplayOption, 3);
    // A single Undo has to restore both the layer set and the entries that changed with it.
    project.GetUndo().Undo();
    EXPECT_EQ(key.LayerSet.Get(), &all);
    EXPECT_EQ(DescribeEntries(), "1 Hired; 1 Wash; ");

    AddFixture(U"New spot", &red, &spot);
    // Removing the set clears the key's link to it, so fixtures of both layers count. The new spot
    // joins the first entry, which gives up its own label and returns to option 0.
    project.LayerSets.RemoveAt(0);
    EXPECT_EQ(DescribeEntries(), "2 New spot, Spot; 1 Wash; ");
    EXPECT_EQ(key.SymbolConfigurations[0]->DisplayOption, 0);
    // Redo must reach the same entries as the first run, and the last Undo must bring back the
    // chosen label once more.
    project.GetUndo().Undo();
    project.GetUndo().Redo();
    EXPECT_EQ(DescribeEntries(), "2 New spot, Spot; 1 Wash; ");
    project.GetUndo().Undo();
    EXPECT_EQ(DescribeEntries(), "1 Hired; 1 Wash; ");
}

TEST_F(SymbolKeyTest, OlderFilesGetTheNearestDisplayOption) {
    AddFixture(U"Spot", &red, &spot);
    key.RefreshSymbolsFromProject(false);
    // The oldest layout has no option 0 and reads it as 1. Up to 240000012 the range ends at 3, so
    // 4 comes back as 3, and from 240000013 on the number is stored as it is, even 9.
    const struct {
        uint32_t version;
        int32_t option, read;
    } cases[] = {{230000016, 0, 1}, {230000016, 3, 3}, {240000012, 0, 0},
                 {240000012, 2, 2}, {240000012, 4, 3}, {240000013, 9, 9}};
    for (const auto& [version, option, read] : cases) {
        key.SymbolConfigurations[0]->DisplayOption.Edit() = option;
        EXPECT_EQ(Get<PlotSymbolKey>(*Reread(key.Owner, version), 0)
                      .SymbolConfigurations[0]
                      ->DisplayOption,
                  read)
            << version << " " << option;
    }
}

}  // namespace
}  // namespace Model::Plots
