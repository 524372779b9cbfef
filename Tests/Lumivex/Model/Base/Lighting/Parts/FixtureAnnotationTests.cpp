#include <gtest/gtest.h>

#include "Model/Base/Document/DocumentNodeExtension.h"
#include "Model/Base/Drafting/PlotSymbol.h"
#include "Model/Base/Drafting/TextMetrics.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Fixtures/FixtureAnnotation.h"
#include "Model/Base/Project/Project.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {
namespace {

using Core::Types::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Kinds = FixtureAnnotation::Kinds;

// With one label, and anchors and texts that the test knows.
class LabelledFixture final : public Fixture {
public:
    // The label is given the fixture itself, from which it gets its texts and anchors.
    LabelledFixture(Project* project, Kinds kind)
        : Fixture(project, FixtureKinds::Shape, NodeType::LightingShape) {
        Label.Set(std::make_unique<FixtureAnnotation>(*this, kind), false);
    }

    void SerializeRecord(ProjectSerializationContext&, Core::IO::StreamWriter&) override {}
    bool SetFeatureValue(Feature, uint32_t, float, DmxUniverseFeedbackBuffer*, bool) override {
        return false;
    }
    AnnotationFields GetAnnotationFields() const override { return Fields; }
    // The three anchors lie at -1, 0 and 1 on the y axis, so the position of a box shows which of
    // them a label used.
    Vector3f GetFirstAnnotationAnchor(ViewClass, const Scene*) const override { return {0, -1, 0}; }
    Vector3f GetSecondAnnotationAnchor(ViewClass, const Scene*) const override { return {}; }
    Vector3f GetPlotBlockAnchor(ViewClass, const Scene*) const override { return {0, 1, 0}; }

    // Returned as it stands on request, so a test changes the texts by writing here, without any
    // notification.
    AnnotationFields Fields;
    DocumentNodeProperty<FixtureAnnotation> Label{this, 0x440009};

private:
    void HandleMechanicalStateChanged(RealTime::MechanicalState&) override {}
    void ResetRealTimeState() override {}
};

// It is its own TextMetrics and passes itself along with the query in GetBox.
class FixtureAnnotationTest : public testing::Test, TextMetrics {
protected:
    FixtureAnnotationTest() { style.TextSize.Edit() = 0.1f; }

    float GetTextWidth(const Core::Types::String& text) const override {
        // A character counts as 1 wide. At the text size of 0.1 five characters take 0.5, and the
        // boxes below add a small margin to that.
        return float(text.GetLength());
    }
    LabelledFixture& Add(Kinds kind) {
        return *project.Objects.AddWithoutUndo(std::make_unique<LabelledFixture>(&project, kind));
    }
    BoundingBox GetBox(const LabelledFixture& fixture, ViewClass view = ViewClass::Top) const {
        const ExtentQuery query{view, {}, ModelSpace::Plot, false, &style, this};
        return fixture.Label->GetLabelBoundingBox(query, {});
    }
    // Only the width is checked across, not the position; along y both edges are absolute.
    static void ExpectBox(const BoundingBox& box, float width, float from, float to) {
        EXPECT_NEAR(box.maximum.x - box.minimum.x, width, 1e-5f);
        EXPECT_NEAR(box.minimum.y, from, 1e-5f);
        EXPECT_NEAR(box.maximum.y, to, 1e-5f);
    }

    Project project;
    Plots::PlotStyle style{nullptr};
};

TEST_F(FixtureAnnotationTest, TheFrontLabelHasALineForEachTextThatIsShown) {
    LabelledFixture& fixture = Add(Kinds::Front);
    // Without any text the box is not valid, rather than empty at the anchor.
    EXPECT_FALSE(GetBox(fixture).valid);
    fixture.Fields.Filters = {U"201", U""};
    fixture.Fields.Gobos = {U"Stars"};
    // Two lines of 0.1 and a margin of 0.011 hang down from the anchor at -1. The width comes from
    // the longer text, five characters and 0.023; the blank filter adds no line.
    ExpectBox(GetBox(fixture), 0.523f, -1.211f, -1);
    style.LightingFixtureGobos.Edit() = false;
    fixture.Fields.FrontOffset = 0.5f;
    // One line is left, three characters wide, and the offset of 0.5 moves its upper edge from -1
    // to -1.5.
    ExpectBox(GetBox(fixture), 0.323f, -1.611f, -1.5f);
}

TEST_F(FixtureAnnotationTest, TheCentreLabelSitsWhereTheSymbolWantsTheUnit) {
    LabelledFixture& fixture = Add(Kinds::Centre);
    EXPECT_FALSE(GetBox(fixture).valid);
    fixture.Fields.Unit = U"12";
    fixture.PlotSymbol.Set(std::make_unique<PlotSymbol>(&project), false)
        ->FixtureInstrumentNumberY.Edit() = 0.2f;
    // The symbol's 0.2 counts downwards: the box is centred on -0.2, with half of 0.111 to either
    // side.
    ExpectBox(GetBox(fixture), 0.223f, -0.2555f, -0.1445f);
}

TEST_F(FixtureAnnotationTest, TheTailStacksItsTextsFromTheScaledSymbol) {
    LabelledFixture& fixture = Add(Kinds::Tail);
    fixture.Fields.Channel = U"7";
    ExpectBox(GetBox(fixture), 0.146f, 1, 1.146f);
    fixture.Fields.Circuit = U"A12";
    fixture.Fields.Patch = U"1.1";
    fixture.Fields.SymbolUse = PlotSymbolUses::TopView;
    fixture.PlotSymbol.Set(std::make_unique<PlotSymbol>(&project), false);
    fixture.PlotSymbolScale.Edit() = 2;
    // The scale of 2 moves the foot of the stack from 1 to 2 but leaves the text at its size. The
    // symbol is used for the top view alone, so the front view below still starts at 1.
    ExpectBox(GetBox(fixture), 0.3732f, 2, 2.48f);
    ExpectBox(GetBox(fixture, ViewClass::Front), 0.3732f, 1, 1.48f);
}

TEST_F(FixtureAnnotationTest, OnlyTheTailStaysUpright) {
    Matrix4f turn;
    turn.SetRotationY(1);
    for (const Kinds kind : {Kinds::Front, Kinds::Tail}) {
        LabelledFixture& fixture = Add(kind);
        fixture.SetSceneTransformation(turn, false);
        // Both the scene and the plot are turned, so a label left upright cannot owe it to an
        // unturned fixture.
        fixture.PlotTopTransformation.SetWithoutUndo(turn);
        FixtureAnnotation& label = *fixture.Label.Get();
        label.ResetPlotTransformation(TransformationTarget::PlotTop, false);
        // Comparing two truth values covers both kinds: the tail must have the default matrix and
        // the front label must not.
        EXPECT_EQ(label.PlotTopTransformation.Get() == Matrix4f(), kind == Kinds::Tail);
        EXPECT_EQ(label.GetLabelOrientation(ViewClass::Top, nullptr) == Matrix4f(),
                  kind == Kinds::Tail);
        // The secondary orientation follows the turn for both kinds.
        EXPECT_NE(label.GetSecondaryOrientation(ViewClass::Top, nullptr), Matrix4f());
    }
}

TEST_F(FixtureAnnotationTest, TellsOfChangesToItsTexts) {
    struct Listener final : DocumentNodeExtension {
        Listener() : DocumentNodeExtension(1) {}
        void OnPropertyChanged(DocumentNode&, PropertyChange change) override {
            // Adds one for a change of text and nothing for other properties.
            count += change.id == FixtureAnnotation::textChanged;
        }
        int count = 0;
    } listener;
    LabelledFixture& fixture = Add(Kinds::Tail);
    fixture.Label->AddExtension(listener);
    // The weight is not among the texts of the tail, so it must not be reported; the circuit is.
    fixture.Weight.Set(20, true);
    EXPECT_EQ(listener.count, 0);
    fixture.Circuit.Set(U"A1", true);
    EXPECT_EQ(listener.count, 1);
    // The listener ends with this function while the label lives on in the project, so it has to
    // be detached first.
    fixture.Label->ClearExtensions();
}

}  // namespace
}  // namespace Model::Base
