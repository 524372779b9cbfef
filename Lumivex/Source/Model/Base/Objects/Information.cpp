/*
 * Collects facts about a selection and turns them into lines of text. The caller fills the public
 * totals and calls the Add methods as it goes through the objects; these drop repeats, or count
 * them in the case of filters. FormatSelectionInformation then sorts copies of what was gathered,
 * so it changes nothing and can be called again after more was added.
 */
#include "Model/Base/Objects/Information.h"

#include <algorithm>

#include "Application/Settings/Translator.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Types/Units.h"
#include "Model/Base/Dmx/DmxUniverse.h"
#include "Model/Base/Project/Layer.h"

namespace Model::Base {

using Application::Translator;
using Core::Types::String;
namespace Units = Core::Types::Units;

namespace {

String Join(const std::vector<String>& pieces) {
    std::u32string text;
    for (const String& piece : pieces) {
        if (!text.empty())
            text += U", ";
        text += piece.View();
    }
    return String::FromUtf32(text);
}

// 1, 2, 3 and 5 become "1-3" and "5".
std::vector<String> FormatRanges(const std::vector<uint16_t>& sorted) {
    // The input has to be ascending and free of repeats: 4, 4 would give "4" twice. The comparison
    // is made in int, so 65535 + 1 is 65536 and does not wrap round to 0.
    std::vector<String> pieces;
    for (size_t first = 0, next; first < sorted.size(); first = next) {
        next = first + 1;
        while (next < sorted.size() && sorted[next] == sorted[next - 1] + 1)
            ++next;
        // For a lone number next - 1 equals first; its pattern has no {1}, so the second argument
        // finds no place in the text.
        String::Formatter piece = String::FormatWithInt(
            next - first > 1 ? String(U"{0}-{1}") : String(U"{0}"), sorted[first]);
        pieces.push_back(piece.AppendInt(sorted[next - 1]).ToString());
    }
    return pieces;
}

}  // namespace

void Information::AddChannel(uint16_t channel) {
    if (channel != 0 && std::ranges::find(channels, channel) == channels.end())
        channels.push_back(channel);
}

void Information::AddPatchInfo(const DmxUniverse* universe, uint16_t channel) {
    // Fixtures may share an address, which is listed once. Unpatched ones all have a null
    // universe, yet count as the same only when the channel agrees too.
    const bool isKnown = std::ranges::any_of(patches, [&](const PatchInfo& info) {
        return info.universe == universe && info.channel == channel;
    });
    if (isKnown)
        return;
    // The channel counts from 0 and PatchBase from 1: with 512 channels to a universe, base 2 and
    // channel 0 give 1 * 512 + 0 + 1 = 513. Widening comes before the product, so that is computed
    // in 64 bits.
    const int64_t absolute =
        universe ? (int64_t{universe->PatchBase} - 1) * DmxUniverse::channelCount + channel + 1
                 : -1;
    patches.push_back({universe, channel, absolute});
}

void Information::AddFilterInfo(const String& code, const String& name) {
    const auto found = std::ranges::find(filters, code, &FilterInfo::code);
    if (found != filters.end())
        ++found->count;
    else
        filters.push_back({code, name, 1});
}

String Information::FormatSelectionInformation() const {
    std::u32string text;
    const auto addRow = [&](const String& label, const String& value) {
        if (!text.empty())
            text += U'\n';
        text += String::FormatWithString(U"{0}: {1}", label).AddArgument(value).ToString().View();
    };
    const String none = Translator::Translate(U"Common", U"No");
    if (FixtureCount != 0)
        addRow(Translator::Translate(U"Selection", U"Fixtures"),
               String::FormatWithInt(U"{0}", FixtureCount).ToString());
    if (!channels.empty()) {
        auto sorted = channels;
        std::ranges::sort(sorted);
        addRow(Translator::Translate(U"Selection", U"ChannelsUsed"), Join(FormatRanges(sorted)));
    }
    if (!patches.empty()) {
        auto sorted = patches;
        // The first half of the pair sends unpatched entries to the end; by their -1 alone they
        // would come first.
        std::ranges::stable_sort(sorted, {}, [](const PatchInfo& info) {
            return std::pair(info.universe == nullptr, info.absolute);
        });
        std::vector<String> pieces;
        for (const PatchInfo& info : sorted)
            pieces.push_back(DmxUniverse::FormatPatchAddress(info.universe, info.channel));
        addRow(Translator::Translate(U"Selection", U"PatchUsed"), Join(pieces));
    }
    // Layers is filled from outside, and repeats are not dropped here. Each entry is dereferenced
    // for its name, so none may be null.
    auto layers = Layers;
    std::ranges::stable_sort(layers,
                             [](auto* a, auto* b) { return a->Name->CompareNatural(b->Name) < 0; });
    std::vector<String> layerNames;
    for (const Layer* layer : layers)
        layerNames.push_back(layer->Name);
    // Layers, weight and rating get a row even when there is nothing to tell; the other rows are
    // left out then.
    addRow(Translator::Translate(U"Selection", U"LayersUsed"),
           layerNames.empty() ? none : Join(layerNames));
    if (!filters.empty()) {
        auto sorted = filters;
        std::ranges::stable_sort(sorted, [](const FilterInfo& a, const FilterInfo& b) {
            return a.name.CompareNatural(b.name) < 0;
        });
        std::vector<String> pieces;
        for (const FilterInfo& info : sorted)
            pieces.push_back(info.count > 1 ? String::FormatWithString(U"{0} x {1}", info.name)
                                                  .AppendUnsigned(info.count)
                                                  .ToString()
                                            : info.name);
        addRow(Translator::Translate(U"Selection", U"FiltersUsed"), Join(pieces));
    }
    addRow(Translator::Translate(U"Selection", U"TotalWeight"),
           TotalWeight != 0 ? Units::Format(TotalWeight, Units::Kind::Mass) : none);
    addRow(Translator::Translate(U"Selection", U"TotalRating"),
           TotalRating != 0 ? Units::Format(TotalRating, Units::Kind::Power) : none);
    return String::FromUtf32(text);
}

}  // namespace Model::Base
