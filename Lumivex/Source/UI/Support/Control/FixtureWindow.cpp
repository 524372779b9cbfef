/*
 * Shows one group of fixtures that share a feature list: a bold name, a faint line with count and
 * channels, then a well for each entry of the list. The constructor builds it all from a group
 * that stays const, so another group needs a new window.
 */
#include "UI/Support/Control/FixtureWindow.h"

#include <set>

#include "Application/Settings/Translator.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "UI/Support/Control/Well.h"

namespace UI::Support {

using Application::Translator;
using Core::Types::Ref;
using Core::Types::String;
using Model::Base::Fixture;

namespace {

// As "1-4, 7".
String FormatChannels(const std::set<int32_t>& channels) {
    std::u32string text;
    // Each pass takes one run from the sorted set. With 1, 2, 3, 4, 7, last moves on to 4 and
    // stops there, as 7 - 1 is not 4; that gives "1-4", and the next pass starts at 7.
    for (auto first = channels.begin(); first != channels.end();) {
        auto last = first, next = std::next(first);
        while (next != channels.end() && *next - 1 == *last)
            last = next++;
        text += text.empty() ? U"" : U", ";
        text += String::FormatWithInt(first == last ? String(U"{0}") : String(U"{0}-{1}"), *first)
                    .AppendInt(*last)
                    .ToString()
                    .View();
        first = next;
    }
    return String::FromUtf32(text);
}

String Describe(const std::vector<Fixture*>& fixtures) {
    std::set<int32_t> channels;
    for (const Fixture* fixture : fixtures) {
        if (fixture->Channel > 0)
            channels.insert(fixture->Channel);
    }
    const String count =
        fixtures.size() == 1
            ? Translator::Translate(U"ControlPane", U"OneFixture")
            : String::FormatWithUnsigned(Translator::Translate(U"ControlPane", U"Fixtures"),
                                         uint32_t(fixtures.size()))
                  .ToString();
    if (channels.empty())
        return count;
    // Fixtures on the same channel leave one entry in the set, so two of them on channel 5 still
    // get the singular text.
    const String format = channels.size() == 1
                              ? Translator::Translate(U"ControlPane", U"OnChannel")
                              : Translator::Translate(U"ControlPane", U"OnChannels");
    return String::FormatWithString(format, count).AddArgument(FormatChannels(channels)).ToString();
}

}  // namespace

// The labels read group because newGroup has been moved from by then, so group must stay declared
// before them.
ControlPane::FixtureWindow::FixtureWindow(GxUiWindow& parent, PaneWindow& paneWindow,
                                          Group newGroup)
    : GxUiWindow(parent, 0),
      paneWindow(paneWindow),
      group(std::move(newGroup)),
      name(new GxUiLabel(*this, group.fixtures.front()->FormatMakeAndName())),
      details(new GxUiLabel(*this, Describe(group.fixtures))) {
    name->isBold = true;
    details->isFaint = true;
    const Ref<GxUiLayout> column = new GxUiLayout(space, Orientation::Vertical);
    column->margin = 8;
    column->AddItem(*name);
    column->AddItem(*details);
    column->AddSpace(4);
    for (const FeatureWell& well : *group.features) {
        wells.push_back(new Well(*this, well));
        column->AddItem(*wells.back());
    }
    SetLayout(column);
}

ControlPane::FixtureWindow::~FixtureWindow() = default;

// Appends without clearing, so several windows can fill one list. The pointers don't own their
// rows and hold only while the wells live.
void ControlPane::FixtureWindow::CollectRows(std::vector<Row*>& rows) const {
    for (const Ref<Well>& well : wells) {
        for (const Ref<Row>& row : well->rows)
            rows.push_back(row.Get());
    }
}

}  // namespace UI::Support
