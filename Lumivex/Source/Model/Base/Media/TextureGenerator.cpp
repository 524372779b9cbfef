/*
 * Draws DMX levels into a picture, as a grid of cells or as scattered LEDs. Levels arrive through
 * the patch: PullLevels copies them into the item and reports a difference, and Draw turns them
 * into one colour per cell and writes the pixels. A change of the layout, or attachment, goes
 * through Rebuild instead, which also renews the picture and the places of the LEDs. Personalities
 * tell how many channels a cell has and in what order. One VisitRecord serves reading, writing and
 * copying.
 */
#include "Model/Base/Media/TextureGenerator.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Types/Color.h"
#include "Core/Types/Random.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Document/ChangeIdentifier.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Core::Imaging::Image;
using Core::Types::Color;
using Core::Types::String;
using Core::Types::Uuid;
using PatchModes = TextureGenerator::PatchModes;

namespace {

constexpr uint32_t firstVersionWithDimmerCells = 240000010;
constexpr uint32_t firstVersionWithAllCellModes = 2020000020;
constexpr uint32_t firstVersionWithStarCloths = 2024000020;

constexpr uint32_t black = 0xFF000000;
constexpr uint32_t ledSeed = 978149092;
constexpr int32_t maxLEDCount = 1 << 20;     // all are drawn at every change of a level
constexpr double pixelsPerMetre = 785.3982;  // with LEDs of one millimetre

// The values index channelKinds, so both have to keep the same order.
enum Channel { Dimmer, Intensity, White, Red, Green, Blue };
constexpr struct {
    String name;
    int32_t function;
} channelKinds[] = {{U"Dimmer {0}", 1}, {U"Intensity {0}", 1}, {U"White {0}", 3},
                    {U"Red {0}", 4},    {U"Green {0}", 5},     {U"Blue {0}", 6}};

// The personalities are indexed by the value of PatchModes, so a new mode goes at the end of both.
// The order of the channels is that of the levels within a cell.
struct Personality {
    String identifier;
    String identifierInSnapshots;
    uint32_t channelCount;
    Channel channels[5];
};
// clang-format off
constexpr Personality personalities[] = {
    {U"5643BA0B-B9B8-441F-9A64-484E5B161372", U"D32CA1A7-F336-4235-8A09-F15B5815DDCF",
     1, {Dimmer}},
    {U"3602B375-EE6B-4F8A-94E5-9A6B8BD498D4", U"402EAC60-BF26-4F5E-AEAD-B827D49FB127",
     3, {Red, Green, Blue}},
    {U"F20EE4AF-174C-4106-8D93-7F5D64CAC7E9", U"44B5ABE7-9F3C-4B31-A5FF-38DE2227EC8D",
     4, {White, Red, Green, Blue}},
    {U"9B2E0C3F-EA65-4A26-8B78-978D2123DF91", U"013DA5F9-DF58-44CC-AE06-8845236B3480",
     4, {Red, Green, Blue, White}},
    {U"0F8B2849-9AE7-43E8-957C-E17C66D2A5AF", U"7D20C913-FBF8-4874-AE54-2D05EFA19926",
     4, {Intensity, Red, Green, Blue}},
    {U"B688D275-8BE2-4737-8909-0F2F2C0344EE", U"8B80054E-01FB-416F-A575-BA1458C6CDE8",
     5, {Intensity, Red, Green, Blue, White}},
};
// clang-format on

// Null for what a damaged file may hold.
const Personality* FindPersonality(PatchModes mode) {
    // As an unsigned number a negative mode becomes a huge index, so one comparison refuses both
    // ends.
    const auto index = static_cast<uint32_t>(mode);
    return index < std::size(personalities) ? &personalities[index] : nullptr;
}

// Older programs know fewer modes.
PatchModes GetStoredMode(PatchModes mode, uint32_t version) {
    if (version < firstVersionWithDimmerCells)
        return std::max(mode, PatchModes::RGB);
    if (version < firstVersionWithAllCellModes && mode >= PatchModes::RGBW)
        return PatchModes::Dimmer;
    return mode;
}

// Levels are in proportion to light; pixels are not.
const std::array<uint8_t, 256>& GetSrgbTable() {
    // Filled at the first call only. Adding a half rounds to the nearest value instead of cutting
    // off.
    static const auto table = [] {
        std::array<uint8_t, 256> values;
        for (int level = 0; level < 256; ++level)
            values[level] = uint8_t(Color::LinearToSrgb({level / 255.0f, 0, 0}).x * 255 + 0.5f);
        return values;
    }();
    return table;
}

// One pixel for each cell, from the levels of all of them.
void GetCellColors(const Personality& personality, const uint8_t* levels,
                   std::span<uint32_t> colors) {
    const std::span channels(personality.channels, personality.channelCount);
    // A channel that the personality lacks gives channels.size(), which the tests in mix take for
    // absent.
    const auto find = [&](Channel channel) {
        return size_t(std::ranges::find(channels, channel) - channels.begin());
    };
    const size_t white = find(White), intensity = find(Intensity);
    // A dimmer cell has a single channel, so all three colours read its level and the result is
    // grey.
    const bool isGrey = channels.front() == Dimmer;
    const size_t red = isGrey ? 0 : find(Red), green = isGrey ? 0 : find(Green),
                 blue = isGrey ? 0 : find(Blue);
    const std::array<uint8_t, 256>& srgb = GetSrgbTable();
    for (uint32_t& color : colors) {
        // White counts for half of each colour, and intensity scales the result. Level 200 with
        // white 100 and intensity 128 gives 100 + 50 = 150, then 150 * 128 / 256 = 75. Neither
        // step can exceed 255, so the result stays within the table.
        const auto mix = [&](uint32_t level) {
            if (white < channels.size())
                level = level / 2 + levels[white] / 2;
            if (intensity < channels.size())
                level = level * levels[intensity] / 256;
            return srgb[level];
        };
        color = Color{mix(levels[red]), mix(levels[green]), mix(levels[blue])}.ToArgb();
        levels += channels.size();
    }
}

}  // namespace

TextureGenerator::TextureGenerator(Project* project, Types type)
    : ProjectItem(project, NodeType::TextureGenerator),
      Type(type),
      Patch(this, 0x470008, project),
      PatchMode(this, 0x470009, type == Types::StarCloth ? PatchModes::Dimmer : PatchModes::RGB) {}

void TextureGenerator::Detach(bool replayed) {
    Patch.TellUniverses({.id = 0, .replayed = replayed}, true);
    ProjectItem::Detach(replayed);
}

// A change of the layout rebuilds everything, and so does attachment, which makes up for edits
// made before it. A new patch only redraws, and only if it brings other levels.
void TextureGenerator::NotifyPropertyChanged(PropertyChange change) {
    const bool isLayout =
        change.IsOneOf(Columns, Rows, Width, Height, LEDDiameter, LEDCount, CellCount, PatchMode);
    if (IsAttached() && (isLayout || change.id == contentAttached)) {
        // Attachment and replayed edits keep the identifier. Otherwise the new one is recorded
        // just if the edit itself is.
        if (isLayout && !change.replayed)
            ChangeIdentifier(*this, Uuid::CreateRandom(), change.recorded);
        Patch.TellUniverses(change);
        Rebuild();
    } else if (IsAttached() && change.id == Patch.GetId()) {
        Patch.TellUniverses(change);
        if (PullLevels())
            Draw();
    }
    ProjectItem::NotifyPropertyChanged(change);
}

void TextureGenerator::NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) {
    ProjectItem::NotifyReferencedNodeChanged(node, change);
    // Equal levels leave the picture and its revision alone, so a universe that repeats itself
    // causes no drawing.
    if (Patch.BringsLevels(change) && PullLevels())
        Draw();
}

// Negative counts from a file or an edit become zero. The product is formed in 64 bits, where two
// 32-bit counts cannot overflow.
uint64_t TextureGenerator::GetCellCount() const {
    const auto count = [](int32_t stored) { return uint64_t(std::max(stored, 0)); };
    if (Type == Types::Matrix)
        return count(Columns) * count(Rows);
    return Type == Types::StarCloth ? count(CellCount) : 0;
}

Uuid TextureGenerator::GetModeIdentifier() const {
    const Personality* personality = FindPersonality(PatchMode);
    return personality ? Uuid::FromString(personality->identifier) : Uuid();
}

bool TextureGenerator::IsRecordedMode(const Uuid& mode) const {
    const Personality* personality = FindPersonality(PatchMode);
    return personality && (mode == Uuid::FromString(personality->identifier) ||
                           mode == Uuid::FromString(personality->identifierInSnapshots));
}

// The cells are limited before the multiplication, which could overflow otherwise, and the
// channels after it. In a universe of 512 channels, 200 cells of five channels would need 1000 and
// get 512. An unknown mode counts one channel per cell.
uint16_t TextureGenerator::GetChannelCount() const {
    constexpr uint64_t limit = DmxUniverse::channelCount;
    const Personality* personality = FindPersonality(PatchMode);
    const uint64_t perCell = personality ? personality->channelCount : 1;
    return uint16_t(std::min(std::min(GetCellCount(), limit) * perCell, limit));
}

void TextureGenerator::GetChannels(std::vector<PatchChannel>& channels) const {
    const Personality* personality = FindPersonality(PatchMode);
    for (uint32_t index = 0; index < GetChannelCount(); ++index) {
        // Nameless entries keep the list as long as GetChannelCount says, even for an unknown
        // mode.
        if (!personality) {
            channels.push_back({.Name = U""});
            continue;
        }
        // The remainder picks the channel within the cell and the quotient the cell, counted from
        // 1. For RGBW, index 7 gives 7 % 4 = 3 and 7 / 4 + 1 = 2, hence "White 2".
        const auto& kind = channelKinds[personality->channels[index % personality->channelCount]];
        const uint32_t cell = index / personality->channelCount + 1;
        channels.push_back({.Name = String::FormatWithUnsigned(kind.name, cell).ToString(),
                            .Function = kind.function});
    }
}

// Compares and copies only as many levels as the item has channels; those behind them keep older
// values that Draw does not read. Without levels from the patch the last ones stay, and the result
// is false.
bool TextureGenerator::PullLevels() {
    DmxUniverse::Levels buffer;
    const std::span received(buffer.data(), GetChannelCount());
    if (!Patch.GetLevels(received) || std::equal(received.begin(), received.end(), levels.begin()))
        return false;
    std::ranges::copy(received, levels.begin());
    return true;
}

void TextureGenerator::ResizeImage() {
    double width = 0, height = 0;
    if (Type == Types::Matrix) {
        width = 2.0 * Columns;
        height = 2.0 * Rows;
    } else if (Type == Types::StarCloth && LEDDiameter > 0) {
        // The larger the LEDs, the fewer pixels a metre takes, as each LED is one pixel. With the
        // defaults the density is 785.3982 / 6 = 130.9, so a cloth of 4 by 6 metres becomes 524 by
        // 785 pixels.
        const double density = pixelsPerMetre / LEDDiameter;
        width = std::floor(density * Width + 0.5);
        height = std::floor(density * Height + 0.5);
    }
    // Sizes are tested as doubles, before any conversion to an integer could overflow. NaN fails
    // the comparison too, and so does the zero left by a diameter that is not positive.
    const auto fits = [](double size) { return size >= 1 && size <= Core::Imaging::maxPixelCount; };
    if (!fits(width) || !fits(height))
        image = nullptr;
    else if (!image || image->width != width || image->height != height)
        image = Image::Create(Uuid::CreateRandom(), uint32_t(width), uint32_t(height));
}

void TextureGenerator::PlaceLEDs() {
    // Needs a picture, as its size is the divisor below, and a cell, as Draw steps through the
    // LEDs by the number of cells.
    const bool hasLEDs = Type == Types::StarCloth && image && CellCount > 0;
    ledPixels.resize(hasLEDs ? std::clamp(LEDCount.Get(), 0, maxLEDCount) : 0);
    // The fixed seed puts the LEDs at the same places whenever the size is the same, so a cloth
    // looks alike after loading. Two LEDs may share a pixel; the later one then covers the other.
    Core::Types::Random random(ledSeed);
    for (uint32_t& pixel : ledPixels)
        pixel = random.Next() % (image->width * image->height);
}

// The order matters: the places of the LEDs are indices into the picture, so its size comes first.
// The result of PullLevels is ignored, since a new layout needs drawing even with equal levels.
// Blackening removes LEDs from their former places, which Draw would not touch.
void TextureGenerator::Rebuild() {
    PullLevels();
    ResizeImage();
    PlaceLEDs();
    if (image)
        std::fill_n(image->GetBgraPixels(), image->width * image->height, black);
    Draw();
}

// Cells without a full set of channels stay as black as Rebuild has left them.
void TextureGenerator::Draw() {
    if (!image)
        return;
    // Raised before the mode is looked at, because Rebuild may just have blackened the picture for
    // an unknown one.
    ++image->revision;
    const Personality* personality = FindPersonality(PatchMode);
    if (!personality)
        return;
    std::array<uint32_t, DmxUniverse::channelCount> buffer;
    // The division drops an incomplete last cell: 512 channels make 102 cells of five, and two
    // channels are left over.
    const std::span colors(buffer.data(), GetChannelCount() / personality->channelCount);
    GetCellColors(*personality, levels.data(), colors);

    uint32_t* const pixels = image->GetBgraPixels();
    if (Type == Types::Matrix) {
        const uint32_t width = image->width, columns = width / 2;
        for (uint32_t cell = 0; cell < colors.size(); ++cell) {
            // The top left pixel of the cell. With three columns the picture is 6 wide, and cell 4
            // gives 2 * (1 * 6 + 1) = 14, which is the third pixel of the third row.
            uint32_t* const block = pixels + 2 * (cell / columns * width + cell % columns);
            block[0] = block[1] = block[width] = block[width + 1] = colors[cell];
        }
        return;
    }
    const size_t cellCount = GetCellCount();
    // Each round gives the cells to the next run of LEDs. Eight LEDs with three cells start rounds
    // at 0, 3 and 6, and the last round has only two. The step is the full number of cells, even
    // if fewer have colours, so that LED k keeps to cell k modulo CellCount.
    for (size_t first = 0; first < ledPixels.size(); first += cellCount) {
        const size_t count = std::min(colors.size(), ledPixels.size() - first);
        for (size_t cell = 0; cell < count; ++cell)
            pixels[ledPixels[first + cell]] = colors[cell];
    }
}

// The order of the visits is the order in the file, so it has to stay as it is. A file holds only
// the fields of its own type, while a copy takes both sets.
void TextureGenerator::VisitRecord(RecordVisitor& record) {
    record.VisitItem(*this);
    if (Type == Types::Matrix || record.IsCopying()) {
        record.Visit(Columns);
        record.Visit(Rows);
    }
    if (Type == Types::StarCloth || record.IsCopying()) {
        record.Visit(Width);
        record.Visit(Height);
        record.Visit(LEDDiameter);
        record.Visit(LEDCount);
        record.Visit(CellCount);
    }
    record.VisitPatch(Patch);
    // Writing for an older program goes through a local value, so that saving does not change the
    // mode of the item itself. Reading sets the property directly.
    PatchModes stored = GetStoredMode(PatchMode, record.GetVersion());
    record.Visit(record.SetsValues() ? PatchMode.Edit() : stored);
}

std::unique_ptr<TextureGenerator> TextureGenerator::Clone(Project* target,
                                                          bool renewIdentity) const {
    auto copy = std::make_unique<TextureGenerator>(target, Type);
    if (!renewIdentity)
        copy->Identifier = Identifier;
    RecordVisitor record(*copy, *this);
    copy->VisitRecord(record);
    return copy;
}

bool TextureGenerator::CanSerialize(const ProjectSerializationContext& context) const {
    // Older files have no field for the type, and Deserialize takes what it finds there for a
    // matrix.
    return Type == Types::Matrix || context.Version >= firstVersionWithStarCloths;
}

void TextureGenerator::Serialize(ProjectSerializationContext& context,
                                 Core::IO::StreamWriter& writer) {
    if (context.Version >= firstVersionWithStarCloths)
        writer.WriteUInt32(static_cast<uint32_t>(Type));
    RecordVisitor record(context, writer);
    VisitRecord(record);
}

std::unique_ptr<TextureGenerator> TextureGenerator::Deserialize(
    ProjectDeserializationContext& context, Core::IO::StreamReader& reader, Project* project) {
    // Read ahead of the rest, as the type is fixed at construction and decides which fields
    // VisitRecord expects.
    const Types type =
        context.Version >= firstVersionWithStarCloths ? Types(reader.ReadUInt32()) : Types::Matrix;
    auto generator = std::make_unique<TextureGenerator>(project, type);
    RecordVisitor record(context, reader);
    generator->VisitRecord(record);
    return record.HasFailed() ? nullptr : std::move(generator);
}

}  // namespace Model::Base
