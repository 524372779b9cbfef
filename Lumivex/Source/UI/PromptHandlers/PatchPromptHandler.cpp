/*
 * Lets the user edit a patch operation in a form, and asks how to go on when a universe is full.
 * Confirm works on local copies that the form edits, and writes them to the operation only after
 * the user accepts, so cancelling leaves it unchanged. AskOverflow turns the button pressed into
 * one of three outcomes, and offers to continue only if there is a next universe.
 */
#include "UI/PromptHandlers/PatchPromptHandler.h"

#include <algorithm>

#include "Application/Settings/Translator.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Dmx/DmxUniverse.h"
#include "Model/Base/Project/Project.h"
#include "UI/Dialogs/Form.h"
#include "UI/Support/Properties/PatchFormatter.h"

namespace UI::PromptHandlers {

using Application::Translator;
using Core::Types::String;
using Model::Base::DmxUniverse;
using Model::Operations::PatchOperation;

// Without any universe in the project the form still opens, with a note, and accepting it can
// return true with a null Universe.
bool PatchPromptHandler::Confirm(PatchOperation& operation) {
    const Model::Base::Project& project = operation.Project;
    DmxUniverse::PatchAddress start{operation.Universe, operation.Address};
    if (!start.Universe && !project.DmxUniverses.IsEmpty())
        start = {project.DmxUniverses[0], 0};
    const String shown =
        start.Universe ? DmxUniverse::FormatPatchAddress(start.Universe, start.Channel) : U"";
    String address = shown;
    // The form edits signed integers, so the unsigned count is clamped first: 0 becomes 1, and
    // 3000000000 becomes 2147483647.
    auto sharers =
        static_cast<int32_t>(std::clamp<uint32_t>(operation.FixturesPerChannel, 1, INT32_MAX));
    int32_t offset = std::min(operation.ChannelOffset, DmxUniverse::channelCount);
    // Captures by reference, so each call takes the values as they stand in the form at that
    // moment. The cast is lossless because the offset field is limited to 0 through channelCount.
    const auto takeSpacing = [&](PatchOperation& target) {
        target.FixturesPerChannel = sharers;
        target.ChannelOffset = static_cast<uint16_t>(offset);
    };

    Dialogs::Form form(Translator::Translate(U"PatchDialog", U"Title"));
    if (!start.Universe)
        form.AddNote({}, [] { return Translator::Translate(U"PatchDialog", U"NoUniverses"); });
    form.AddText(Translator::Translate(U"PatchDialog", U"Address"), address,
                 new Support::PatchFormatter(project));
    form.AddInteger(Translator::Translate(U"PatchDialog", U"FixturesPerChannel"), sharers, 1,
                    INT32_MAX);
    form.AddInteger(Translator::Translate(U"PatchDialog", U"ChannelOffset"), offset, 0,
                    DmxUniverse::channelCount);
    // The note computes on this copy, so the count can follow the fields while the operation
    // itself stays as it was.
    PatchOperation preview = operation;
    form.AddNote(Translator::Translate(U"PatchDialog", U"RequiredChannels"), [&] {
        takeSpacing(preview);
        return String::FormatWithUnsigned(U"{0}", preview.GetRequiredChannelCount()).ToString();
    });
    if (!form.Show(owner))
        return false;

    // Two universes may have one name, and then the text could mean the other.
    if (address != shown)
        DmxUniverse::ParsePatchAddress(address, project, start);
    operation.Universe = start.Universe;
    operation.Address = start.Channel;
    takeSpacing(operation);
    return true;
}

PatchPromptHandler::Overflow PatchPromptHandler::AskOverflow(const PatchOperation&,
                                                             const DmxUniverse& full,
                                                             const DmxUniverse* next) {
    using namespace Core::Windows::MessageBox;
    const String question = next ? Translator::Translate(U"PatchDialog", U"ContinueInNextUniverse")
                                 : Translator::Translate(U"PatchDialog", U"NoNextUniverse");
    const uint32_t answer =
        owner.ShowMessageBox(String::FormatWithString(question, full.Name)
                                 .AddArgument(next ? next->Name.Get() : U"")
                                 .ToString(),
                             Translator::Translate(U"PatchDialog", U"Title"),
                             next ? Yes | No | Cancel : Ok | Cancel, next ? Question : Warning);
    // Yes is offered only with a next universe. No, or Ok when there is none, stops at the full
    // one; anything else, such as Cancel, abandons the patch.
    if (answer == Yes)
        return Overflow::Continue;
    return answer == No || answer == Ok ? Overflow::Stop : Overflow::Abandon;
}

}  // namespace UI::PromptHandlers
