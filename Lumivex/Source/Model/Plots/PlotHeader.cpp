/*
 * Reads a plot header from either form of the record and replaces it by a title block of separate
 * texts. Read fills a plain PlotHeader with the fields that both forms share, and CreateTitleBlock
 * then lays out one PlotText per entry of the cell table, scaled to the header's position and
 * size.
 */
#include "Model/Plots/PlotHeader.h"

#include <memory>

#include "Application/Settings/Translator.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"
#include "Model/Plots/Plot.h"
#include "Model/Plots/PlotText.h"

namespace Model::Plots {

using Core::Types::String;

namespace {

// One field of the title block. What is left out in the table stays null, and CreateTitleBlock
// chooses the content by that.
struct Cell {
    float left, top, width, height;  // as shares of the header
    struct {
        String section, key;
    } label;       // none for the description
    String macro;  // none for the name of the document
};
// The cells cover the header without gaps: the left columns take 0.36 + 0.16 = 0.52 of the width
// and the right ones 0.24 + 0.24 = 0.48, in four rows of a quarter each. The large cell for the
// description spans three rows.
constexpr Cell cells[] = {
    {0, 0, 0.52f, 0.25f, {U"Project", U"ProjectName"}, U"$(ProjectName)"},
    {0, 0.25f, 0.36f, 0.25f, {U"Project", U"ProjectLocation"}, U"$(ProjectLocation)"},
    {0.36f, 0.25f, 0.16f, 0.25f, {U"Project", U"ProjectDate"}, U"$(ProjectDate)"},
    {0, 0.5f, 0.52f, 0.25f, {U"Project", U"ClientName"}, U"$(ClientName)"},
    {0, 0.75f, 0.36f, 0.25f, {U"Project", U"DrawingAuthor"}, U"$(DrawingAuthor)"},
    {0.36f, 0.75f, 0.16f, 0.25f, {U"Project", U"DrawingVersion"}, U"$(DrawingVersion)"},
    {0.52f, 0, 0.48f, 0.75f},
    {0.52f, 0.75f, 0.24f, 0.25f, {U"PlotItem", U"HeaderFileName"}, U"$(FileName)"},
    {0.76f, 0.75f, 0.24f, 0.25f, {U"PlotItem", U"HeaderDocumentName"}},
};

constexpr float cellMargin = 1.5f;  // points
// Of the height of a row within its margins, and of the whole header.
constexpr float labelShare = 0.2475f, valueShare = 0.7425f, descriptionShare = 0.13f;

// The order of the visits is the order of the fields in the untagged form. The border must be
// visited although its value is dropped, or the colours after it would be read from the wrong
// place.
PlotHeader Read(Base::RecordVisitor&& fields) {
    PlotHeader header;
    bool hasBorder = false;  // the cells have theirs anyway
    fields.VisitNumbers(header.Position, U"Position");
    fields.VisitNumbers(header.Size, U"Size");
    fields.Visit(header.ZOrder, U"ZOrder");
    fields.Visit(hasBorder, U"Border");
    fields.Visit(header.ForegroundColor, U"ForegroundColor");
    fields.Visit(header.BackgroundColor, U"BackgroundColor");
    fields.Visit(header.DocumentName, U"DocumentName");
    fields.Visit(header.Description, U"LargeDescription");
    return header;
}

}  // namespace

PlotHeader PlotHeader::Deserialize(Base::ProjectDeserializationContext& context,
                                   Core::IO::StreamReader& reader) {
    return Read(Base::RecordVisitor(context, reader));
}

PlotHeader PlotHeader::DeserializeBlockTree(Base::ProjectDeserializationContext& context,
                                            const Core::IO::BlockTree& element) {
    PlotHeader header = Read(Base::RecordVisitor(context, element));
    // Goes into the same field as LargeDescription in Read, and therefore has to come after it.
    Base::RecordVisitor(context, element).Visit(header.Description, U"Description");
    return header;
}

void PlotHeader::CreateTitleBlock(Plot& plot) const {
    // Sizes of text are in points while the header is in metres. A header 100 points high has rows
    // of 25, which leaves 22 within the margins: 5.445 for the label and 16.335 for the value,
    // together just under 22. The description gets 13.
    const float height = Size.y / PlotItem::metresOfPoint;
    const float rowHeight = height / 4 - 2 * cellMargin;
    for (const Cell& cell : cells) {
        const PlotItem::Placement placement{
            {Position.x + cell.left * Size.x, Position.y + cell.top * Size.y},
            {cell.width * Size.x, cell.height * Size.y},
            ZOrder};
        auto text = std::make_unique<PlotText>(plot, placement);
        // No label marks the cell of the description, whose text is sized by the whole header and
        // keeps the default margin.
        if (cell.label.key.IsNull()) {
            text->Text.Edit() = Description;
            text->TextSize.Edit() = height * descriptionShare;
        } else {
            // The label is translated now and stays in that language, whereas a macro is stored as
            // it stands, unexpanded. The cell without a macro gets the name of the document as
            // plain text.
            text->Text.Edit() = String::Formatter(U"#{0}\r\n{1}")
                                    .AddArgument(Application::Translator::Translate(
                                        cell.label.section, cell.label.key))
                                    .AddArgument(cell.macro.IsNull() ? DocumentName : cell.macro)
                                    .ToString();
            text->TextSize.Edit() = rowHeight * valueShare;
            text->MarginSize.Edit() = cellMargin;
        }
        text->HeadingSize.Edit() = rowHeight * labelShare;
        text->LineSpacing.Edit() = 1;
        text->ParagraphSpacing.Edit() = 0;
        text->BackgroundColor.Edit() = BackgroundColor;
        // One colour serves both the text and the border, since a header has a single foreground.
        text->BorderColor.Edit() = text->TextColor.Edit() = ForegroundColor;
        // All cells share the header's ZOrder and are added in the order of the table.
        plot.Items.AddWithoutUndo(std::move(text));
    }
}

}  // namespace Model::Plots
