/*
 * Exercises a symbol together with its plot outline and its label: the texts and the news of the
 * label, the extents in different views, the link between copies of one outline, and records in
 * binary and tagged form. The fixture puts one symbol with a one-line outline into the project;
 * most cases change that symbol and then look at its label, its box or a copy. Edits with true as
 * their last argument can be undone.
 */
#include "Model/Base/Drafting/Symbol.h"

#include <cmath>

#include "Drafting.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {
namespace {

using namespace Records;
using Core::Types::String;
using Styles = Symbol::CoordinateStyles;

// Its outline is a line from (u, v) = (0, 0) to (1, 2).
class SymbolTest : public DraftingTest {
protected:
    // The outline stores its second coordinate with the opposite sign, so v = 2 is written as -2.
    // The member symbol below is initialised before this body runs and can be used here.
    SymbolTest() {
        auto outline = std::make_unique<PlotSymbol>(&project);
        std::vector<PlotSymbol::Shape> shapes(1);
        shapes[0].Points.Append({0, 0});
        shapes[0].Points.Append({1, -2});
        outline->SetShapes(std::move(shapes));
        symbol->PlotSymbol.Set(std::move(outline), false);
    }

    Symbol* symbol = project.Objects.AddWithoutUndo(std::make_unique<Symbol>(&project));
};

TEST_F(SymbolTest, SpellsItsCoordinates) {
    symbol->SetSceneTransformation(At(-1, 2, -3), true);
    // In the order of the style values, 0 to 9. Styles 2 and 3 replace the sign by letters: x = -1
    // becomes SR 1m or HL 1m, and z = -3 becomes US 3m.
    const String texts[] = {
        U"X -1m Y 2m Z -3m", U"X -1m Z-3m", U"SR 1m US 3m", U"HL 1m US 3m", U"X -1m Y2m",
        U"Y 2m Z -3m",       U"X -1m",      U"Y 2m",        U"Z -3m",       U"X -1m Y 2m Z -3m"};
    for (uint32_t style = 0; const String& text : texts) {
        symbol->CoordinateStyle.Set(Styles(style++), true);
        EXPECT_EQ(symbol->GetCoordinateText(), text);
    }
}

TEST_F(SymbolTest, TheLabelHasTheNumberThatTheOutlineDoesNotShow) {
    NewsCounter text(*symbol->Label.Get(), SymbolAnnotation::textChanged);
    NewsCounter coordinates(*symbol->Label.Get(), SymbolAnnotation::coordinateTextChanged);
    symbol->Unit.Set(U"7", true);
    EXPECT_TRUE(text.Take());
    symbol->Annotation.Set(U"1 t", true);
    EXPECT_TRUE(text.Take());
    EXPECT_EQ(symbol->Label->GetLabelText(), U"1 t");
    symbol->PlotSymbol->FixtureShowInstrumentNumber.Set(false, true);
    EXPECT_TRUE(text.Take());
    EXPECT_EQ(symbol->Label->GetLabelText(), U"7, 1 t");
    EXPECT_FALSE(coordinates.Take());
    symbol->CoordinateUnits.Set(LengthUnit::Feet, true);
    EXPECT_TRUE(coordinates.Take());
}

TEST_F(SymbolTest, FacesEachPlanWithItsLabelUnderIt) {
    Plots::PlotStyle style(nullptr);
    style.TextSize.Edit() = 1;
    style.SymbolScale.Edit() = 3;
    symbol->Scale.Set(0.5f, true);
    symbol->Annotation.Set(U"Ab", true);
    const auto in = [&](ViewClass view) {
        return ExtentQuery{view, {}, ModelSpace::Plot, false, &style, &metrics};
    };
    // The scales of symbol and style multiply to 0.5 * 3 = 1.5, which turns the outline of 1 by 2
    // into 1.5 by 3. The perspective view leaves both out. In the top view the label begins at z =
    // 3, where the outline ends.
    ExpectBox(symbol->GetExtent(in(ViewClass::Top)), {}, {1.5f, 0, 3});
    ExpectBox(symbol->GetExtent(in(ViewClass::Front)), {0, -3, 0}, {1.5f, 0, 0});
    ExpectBox(symbol->GetExtent(in(ViewClass::Section)), {0, -3, 0}, {0, 0, 1.5f});
    ExpectBox(symbol->GetExtent(in(ViewClass::Perspective)), {}, {1, 0, 2});
    ExpectBox(symbol->Label->GetExtent(in(ViewClass::Top)), {-0.73f, 0, 3}, {0.73f, 0, 4.22f});
    symbol->ShowCoordinate.Set(true, true);
    symbol->CoordinateStyle.Set(Styles::X, true);
    ExpectBox(symbol->Label->GetExtent(in(ViewClass::Top)), {-1.366f, 0, 3}, {1.366f, 0, 5.89f});
}

TEST_F(SymbolTest, UndoLetsADeletedCopyFollowAgain) {
    auto* copy = static_cast<Symbol*>(project.Objects.AddWithoutUndo(symbol->Clone(&project)));
    // The two Undo calls take back the scale first and then this removal. The copy must be linked
    // to the outline again by then, so that the change to 3 reaches it.
    project.Objects.RemoveAt(1);
    symbol->PlotSymbol->Scale.Set(2, true);
    project.GetUndo().Undo();
    project.GetUndo().Undo();
    symbol->PlotSymbol->Scale.Set(3, true);
    EXPECT_EQ(copy->PlotSymbol->Scale, 3);
}

TEST_F(SymbolTest, TheListOfTheProjectFollowsAndRecordsOnlyWhatTheEditDoes) {
    const PlotSymbol* listed =
        project.PlotSymbols.AddWithoutUndo(symbol->PlotSymbol->Clone(&project));
    symbol->PlotSymbol->Scale.Set(2, false);
    // The listed outline is a clone with the same identifier, and the edit is passed on to it.
    // Since the edit itself is not recorded, the change that follows from it must not leave an
    // undo step either.
    EXPECT_EQ(listed->Scale, 2);
    EXPECT_EQ(listed->Identifier, symbol->PlotSymbol->Identifier);
    EXPECT_EQ(project.GetUndo().GetUndoCount(), 0);
}

TEST_F(SymbolTest, DamagedOutlinesAreRefusedOrLeftOut) {
    const auto read = [&](const std::string& points) {
        const std::string whole = Bytes(16u, 0.0f, 0.0f, 1.0f, -2.0f);
        std::string record = Write(*symbol->PlotSymbol.Get());
        // The record holds the size in bytes before the points: 16 for two points of two floats.
        // 13 bytes are no whole number of points and are refused; a whole point with a NaN is
        // read, but its shape is left out.
        record.replace(record.find(whole), whole.size(), Bytes(uint32_t(points.size())) + points);
        return Read<PlotSymbol>(record, newest, nullptr);
    };
    EXPECT_FALSE(read(std::string(13, 0)));
    const auto withoutShape = read(Bytes(1.0f, NAN));
    ASSERT_TRUE(withoutShape);
    EXPECT_TRUE(withoutShape->GetShapes().empty());
}

TEST_F(SymbolTest, FilesAndCopiesKeepAllOfIt) {
    symbol->CoordinateStyle.Set(Styles::Y, true);
    symbol->InheritedText.Set(U"Bar 1", true);
    symbol->SecondNumber.Set(4, true);
    symbol->Label->Visible.Set(false, true);
    for (const uint32_t version : {220000000u, 240000009u, 2021000000u, 2023000011u, newest})
        ExpectLosslessCopy(*symbol, version);
    // Written for this version, the style Y does not survive and comes back as XYZ, while the
    // inherited text does.
    const auto old = ReadObject(Write(*symbol, 2021000000), &project, 2021000000);
    EXPECT_EQ(static_cast<Symbol&>(*old).CoordinateStyle, Styles::XYZ);
    EXPECT_EQ(old->InheritedText.Get(), U"Bar 1");
}

TEST_F(SymbolTest, OneWithoutAnOutlineKeepsItsLabel) {
    // Without an outline there is no extent, and nothing else shows the unit number, so the label
    // has to. A symbol nested in a symbol is refused.
    const auto bare = ReadTagged<Symbol>(Element("Symbol", {TextTag("Unit", "7")}));
    ASSERT_TRUE(bare);
    EXPECT_FALSE(bare->GetExtent({}).valid);
    const auto read = ReadObject(Write(*bare->Clone(nullptr)), nullptr);
    read->Unit.Edit() = U"7";
    EXPECT_EQ(static_cast<Symbol&>(*read).Label->GetLabelText(), U"7");
    EXPECT_FALSE(ReadTagged<Symbol>(Element("Symbol", {Element("Symbol")})));
}

}  // namespace
}  // namespace Model::Base
