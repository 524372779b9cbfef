/*
 * Reads and writes a text item, and turns the older form with its separate title into plain text
 * with a heading line.
 */
#include "Model/Plots/PlotText.h"

#include "Core/Types/StringFormatter.h"
#include "Model/Plots/PlotRecord.h"

namespace Model::Plots {

using Core::Types::String;

PlotText::PlotText(Plot& owner, const Placement& placement)
    : PlotItem(owner, Base::NodeType::PlotText, Kinds::Text, placement) {}

void PlotText::VisitRecord(PlotRecord& record) {
    if (!record.Has(PlotRecord::firstVersionWithTextLayout))
        return VisitOldRecord(record);
    record.Visit(Text);
    for (auto* size : {&TextSize, &HeadingSize, &LineSpacing, &ParagraphSpacing, &MarginSize})
        record.Visit(*size);
}

// It had one heading, apart from the text.
void PlotText::VisitOldRecord(PlotRecord& record) {
    String title = U"";
    record.Visit(title, U"Title");
    record.VisitTextSize(HeadingSize, U"TitleSize", 14);
    record.Visit(Text, U"Text");
    const float storedSize = record.VisitTextSize(TextSize, U"TextSize", 11);
    // What follows changes the item itself, which writing must not do.
    if (record.IsWriting())
        return;
    // A title "Plan" over the text "Hall" becomes "#Plan", a line break and "Hall".
    if (!title.IsEmpty())
        Text.Edit() = String::FormatWithString(U"#{0}\n{1}", title).AddArgument(Text).ToString();
    LineSpacing.Edit() = 1;
    // A stored size of 11 gives a margin of 5.5.
    MarginSize.Edit() = storedSize / 2;
}

}  // namespace Model::Plots
