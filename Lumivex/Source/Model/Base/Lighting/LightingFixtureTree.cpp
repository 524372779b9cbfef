/*
 * Builds a fixture from a tree of tagged elements and brings older forms of the data up to the
 * present model. The type is read first, then the mechanics, fittings and lists, then the
 * settings, which need the light sources to be there. Where the file has neither light sources nor
 * parts, BuildOldLightSource and OldPartBuilder make them from the loose fields and bodies of the
 * fixture element. Older tags are read before the newer ones, so that a newer value replaces the
 * older one when both are present. FinishReading, shared with the binary reader, makes the final
 * checks.
 */
#include <algorithm>

#include "Core/IO/BlockTree.h"
#include "Model/Base/Fixtures/FixtureAnnotation.h"
#include "Model/Base/Lighting/AuxiliaryColors.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingFixturePart.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"
#include "Model/Base/Optics/LightingFixtureWheel.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

// Lighting fixtures in tagged files, the oldest of which know neither parts nor light sources.
namespace Model::Base {

using Core::IO::BlockTree;
using Core::Types::String;
using Core::Types::XyyColor;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Axes = LightingFixturePart::Axes;
using Context = ProjectDeserializationContext;
using Types = LightingFixture::Types;

namespace {

constexpr uint32_t firstVersionWithPlotRotations = 20003000;
constexpr uint32_t firstVersionWithPlacedPlotBlocks = 20007003;
constexpr uint32_t firstVersionWithNestedAccessories = 20009002;
// Counted separately from the versions above: it is compared with LibrarySchemeRevision, not with
// the version of the context.
constexpr uint32_t firstLibrarySchemeWithParts = 11;

// ReadType turns this number into Conventional, so the rest of the code does not have to know it.
constexpr Types formerConventional{11};
constexpr uint32_t amber = 0xFFFAD994;
// Has to agree with the order in which OldPartBuilder adds the parts, since light sources are
// given this index before those parts exist.
constexpr int32_t indexOfHead = 2;  // behind base and yoke

// The value passed in is the default and stays when the element has no such tag; ThrowsLight, for
// one, counts as true when it is missing.
template <typename T>
T Read(Context& context, const BlockTree& element, const String& tag, T value = {}) {
    RecordVisitor(context, element).Visit(value, tag);
    return value;
}

Types ReadType(Context& context, const BlockTree& element) {
    const auto type = Read<Types>(context, element, U"Type");
    return type == formerConventional ? Types::Conventional : type;
}

struct Grid {
    uint32_t columns, rows;

    // Widened before multiplying: 65536 columns by 65536 rows would wrap to 0 in 32 bits and slip
    // through the limit in ReadGrid.
    uint64_t GetCount() const { return uint64_t(columns) * rows; }
};

Grid ReadGrid(Context& context, const BlockTree& element) {
    const Grid grid{Read<uint32_t>(context, element, U"CellColumns"),
                    Read<uint32_t>(context, element, U"CellRows")};
    // A grid over the limit fails the whole reading and comes back empty, so that no caller loops
    // over it in the meantime.
    if (grid.GetCount() <= LightingFixture::maxCellCount)
        return grid;
    context.SetError();
    return {};
}

// Row by row, on a face whose longer side is the aperture of the housing.
void BuildApertureGrid(LightingFixtureLightSource& source, Grid grid, const Housing& housing) {
    const ApertureShape shape = GetApertureShape(source.ApertureType);
    const float longerSide = std::max(housing.BodyWidth, housing.BodyHeight);
    float width = housing.BodyApertureWidth, height = width;
    // A single cell that is not rectangular keeps equal sides. Otherwise the shorter side shrinks
    // in proportion: a housing of 0.4 by 0.2 with an aperture of 0.3 gives a face of 0.3 by 0.15.
    // The test for a positive side avoids a division by zero.
    if (longerSide > 0 && (shape == ApertureShape::Rectangular || grid.GetCount() > 1)) {
        width *= housing.BodyWidth / longerSide;
        height *= housing.BodyHeight / longerSide;
    }
    // With no columns or no rows the count is 0, so the divisions in the loop are never reached.
    for (uint32_t i = 0; i < grid.GetCount(); ++i) {
        // Cells are numbered from 1, while i counts from 0.
        Aperture cell{.Cell = int32_t(i + 1),
                      .Center = {},
                      .DimA = width / float(grid.columns),
                      .DimB = height / float(grid.rows)};
        // Centres are measured from the middle of the face. Two columns on a width of 0.3 are 0.15
        // wide each, with centres at -0.075 and 0.075.
        cell.Center = {(float(i % grid.columns) + 0.5f) * cell.DimA - width / 2,
                       (float(i / grid.columns) + 0.5f) * cell.DimB - height / 2};
        // Round cells take the shorter side as diameter. This comes after the centre is set,
        // because the spacing still follows the full cell.
        if (shape == ApertureShape::Circular)
            cell.DimA = cell.DimB = std::min(cell.DimA, cell.DimB);
        source.Apertures.Append(cell);
    }
}

std::unique_ptr<LightingFixtureLightSource> BuildOldLightSource(Context& context,
                                                                const BlockTree& element,
                                                                Project* project) {
    auto source = std::make_unique<LightingFixtureLightSource>(project);
    source->ApertureType = Read<ApertureType>(context, element, U"ApertureType");
    source->LampTechnology = Read<LampTechnology>(context, element, U"LampTechnology");
    // A missing or zero temperature leaves the white that the light source was made with.
    if (const auto kelvin = Read<float>(context, element, U"ColorTemperature"); kelvin != 0)
        source->WhiteColor = XyyColor::FromTemperature(kelvin);
    // The chromaticity and relative luminance of the red and blue primaries of sRGB.
    source->RedColor = {{0.64f, 0.33f}, 0.2126f};
    source->BlueColor = {{0.15f, 0.06f}, 0.0722f};
    // Video wins when both flags are set. With neither, the light source keeps the kind that it
    // was made with.
    if (Read<bool>(context, element, U"ProjectsVideo"))
        source->Kind = LightSourceKind::Video;
    else if (Read(context, element, U"ThrowsLight", true))
        source->Kind = LightSourceKind::Light;

    // Serves just to size the apertures; the bodies of the parts are read separately by
    // OldPartBuilder.
    Housing housing;
    if (const BlockTree* body = element.FindChild(U"Body")) {
        RecordVisitor fields(context, *body);
        fields.Visit(housing.BodyWidth, U"BodyWidth");
        fields.Visit(housing.BodyHeight, U"BodyHeight");
        fields.Visit(housing.BodyApertureWidth, U"BodyApertureWidth");
    }
    BuildApertureGrid(*source, ReadGrid(context, element), housing);
    return source;
}

LightingFixture::PlotSymbolSnaps ConvertSnapAngle(float degrees) {
    using enum LightingFixture::PlotSymbolSnaps;
    // Tagged files with the older tag hold a free angle, which is sorted into bands: 15 up to 37
    // becomes 30, up to 67 becomes 45 and up to 135 becomes 90. So 36 gives Every30 and 60 gives
    // Every45.
    if (degrees < 15 || degrees >= 135)
        return None;
    return degrees < 37 ? Every30 : degrees < 67 ? Every45 : Every90;
}

// Makes the parts of a fixture whose file has only their bodies.
class OldPartBuilder {
public:
    // Keeps references only, so the builder must not outlive the call that it is made in.
    OldPartBuilder(Context& context, const BlockTree& element, LightingFixture& fixture)
        : context(context), element(element), fixture(fixture) {}

    // Needs an empty list of parts, as host indices are counted from its size, and the ranges,
    // times and connector location already read into the fixture.
    void Build() {
        switch (fixture.Type) {
            case Types::Plain:
            case Types::Conventional:
            case Types::FrontMountAccessory:
                AddPart(U"Body");
                break;
            case Types::Mirror: {
                // A mirror has one part and no axis; just its placement is moved, by half the
                // height and half the length of the body.
                const Housing& housing = AddPart(U"Body").Body->Housing;
                MoveOrigin({0, housing.BodyHeight / 2, housing.BodyLength / 2});
                break;
            }
            case Types::MovingHead:
                // The yoke is passed on by reference. The list owns its parts through pointers, so
                // the reference stays valid while the head is added.
                AddHead(AddBaseAndYoke());
                break;
            case Types::YokeAccessory:
                AddBaseAndYoke();
                break;
        }
    }

private:
    // It hangs on the part before it, once it is given an axis.
    LightingFixturePart& AddPart(const String& name, const Vector3f& origin = {}) {
        // The connector location is taken from the fixture at the time of the call, so it has to
        // be final before the first part is added.
        Project* const project = fixture.GetProject();
        const ConnectorLocation connector = fixture.PowerConnectorLocation;
        std::unique_ptr<LightingFixtureBody> body;
        if (const BlockTree* child = element.FindChild(name))
            body = LightingFixtureBody::DeserializeBlockTree(context, *child, name, project, origin,
                                                             connector);
        // A missing or unreadable body becomes an empty one at the right origin, which keeps the
        // indices of the later parts correct.
        if (!body)
            body = std::make_unique<LightingFixtureBody>(project, Housing{.Origin = origin});
        auto part = std::make_unique<LightingFixturePart>(project, std::move(body));
        // Taken before the part is added: the first gets -1 and hangs on the fixture, the second
        // gets 0 and the third 1.
        part->HostPartIndex = int32_t(fixture.Parts.GetCount()) - 1;
        part->HostAxisOrigin = origin;
        return *fixture.Parts.AddWithoutUndo(std::move(part));
    }

    static void SetAxis(LightingFixturePart& part, Axes axis, const Vector3f& direction,
                        float range, float minTime) {
        part.HostAxis = axis;
        // These axes are all driven by the first simulated motion; 0 would mean none.
        part.HostAxisIndex = 1;
        part.HostAxisDirection = direction;
        part.HostAxisRange = range;
        part.HostAxisMinTime = minTime;
    }

    const LightingFixturePart& AddBaseAndYoke() {
        // Here the connector is described in the element of the base. It has to be read before
        // AddPart, which hands it to the bodies.
        if (const BlockTree* base = element.FindChild(U"YokeBaseBody"))
            RecordVisitor(context, *base)
                .Visit(fixture.PowerConnectorLocation, U"PowerConnectorLocation");
        const float baseLength = AddPart(U"YokeBaseBody").Body->Housing.BodyLength;
        // The yoke begins where the base ends, at its length below the origin.
        LightingFixturePart& yoke = AddPart(U"YokeBody", {0, -baseLength, 0});
        // A moving head with a pitch range gets a yoke that pitches about the negative z axis; any
        // other yoke pans about the negative y axis.
        const bool pitches = fixture.Type == Types::MovingHead && fixture.PitchRange > 0;
        SetAxis(yoke, pitches ? Axes::Pitch : Axes::Pan,
                pitches ? Vector3f{0, 0, -1} : Vector3f{0, -1, 0}, fixture.PanRange,
                fixture.PanMinTime);
        return yoke;
    }

    void AddHead(const LightingFixturePart& yoke) {
        const Housing& arms = yoke.Body->Housing;
        // Lies half the height of the arms above their lower end. A base 0.1 long with arms 0.5
        // long and 0.2 high puts it at y = -0.1 + 0.1 - 0.5 = -0.5, the same distance that
        // MountOnHost uses for a yoke.
        const Vector3f pivot =
            yoke.HostAxisOrigin + Vector3f{0, arms.BodyHeight / 2 - arms.BodyLength, 0};
        SetAxis(AddPart(U"Body", pivot), Axes::Tilt, {1, 0, 0}, fixture.TiltRange,
                fixture.TiltMinTime);
        // With a pivot at -0.5 the origin moves up by 0.5, so the head stays where the file had
        // placed it.
        MoveOrigin(-pivot);
    }

    // Such files placed the pivot, not the point that the fixture hangs from.
    void MoveOrigin(const Vector3f& offset) {
        // The offset is multiplied in from the fixture's side, so it follows the fixture's own
        // axes even when the fixture is rotated.
        const auto move = [&](Matrix4f& placement) {
            placement.PreMultiply(Matrix4f::FromTranslation(offset));
            placement.ResetIfInvalid();
        };
        move(fixture.Transformation.Edit());
        // Scenes hold placements of their own. Without the same shift, the fixture would jump when
        // a scene is recalled.
        for (Object::SceneState* state : fixture.SceneStates)
            move(state->Transformation.Edit());
    }

    Context& context;
    const BlockTree& element;
    LightingFixture& fixture;
};

void ReadAccessory(Context& context, const BlockTree* holder, Project* project,
                   DocumentNodeProperty<LightingFixture>& property) {
    const BlockTree* element = holder ? holder->FindChild(U"LightingFixture") : nullptr;
    // An accessory that is already there is kept, so the first one found wins. A missing holder is
    // not an error.
    if (element && !property)
        property.Set(LightingFixture::DeserializeBlockTree(context, *element, project), false);
}

}  // namespace

// An element of another name gives null without failing the context, so a caller can try other
// readers on it. Damaged data gives null as well, but with the error set.
std::unique_ptr<LightingFixture> LightingFixture::DeserializeBlockTree(Context& context,
                                                                       const BlockTree& element,
                                                                       Project* project) {
    if (element.GetName() != U"LightingFixture")
        return nullptr;
    auto fixture = std::make_unique<LightingFixture>(project, ReadType(context, element));
    RecordVisitor record(context, element);
    // The qualified call reads just the fields of the base class; an unqualified one would run the
    // full sequence of the binary record.
    fixture->Fixture::VisitRecord(record);
    fixture->ReadTaggedType(context, element);
    fixture->ReadTaggedSettings(context, element);
    fixture->ReadTaggedPlotSettings(context, element);
    ReadAccessory(context, element.FindChild(U"FrontMount"), project, fixture->FrontMount);
    ReadAccessory(context, element.FindChild(U"Yoke"), project, fixture->Yoke);
    return fixture->FinishReading(context) ? std::move(fixture) : nullptr;
}

// For projects from before accessories were nested in the fixture. They stand in the second and
// third child of the parent, and their type decides which property they go to. Fixtures without a
// project are left alone.
void LightingFixture::ReadAccessoriesBeside(Context& context, const BlockTree& parent) {
    if (!GetProject() || context.Version >= firstVersionWithNestedAccessories)
        return;
    const auto& siblings = parent.GetChildren();
    for (size_t i = 1; i < std::min<size_t>(siblings.size(), 3); ++i) {
        const BlockTree* element = siblings[i]->FindChild(U"LightingFixture");
        const Types type = element ? ReadType(context, *element) : Types::Plain;
        if (type == Types::FrontMountAccessory)
            ReadAccessory(context, siblings[i].get(), GetProject(), FrontMount);
        else if (type == Types::YokeAccessory)
            ReadAccessory(context, siblings[i].get(), GetProject(), Yoke);
    }
}

void LightingFixture::ReadTaggedType(Context& context, const BlockTree& element) {
    // Older files give the grid instead of the count. This is set before VisitMechanics, which
    // leaves it alone when the tag is missing.
    if (!element.FindChild(U"CellCount"))
        CellCount = uint32_t(ReadGrid(context, element).GetCount());
    // Reads the older tag first; VisitFittings then replaces the value if the newer
    // FramingShutters is there.
    FramingShutters = Read<FramingShutterTypes>(context, element, U"HasFramingShutters");
    RecordVisitor record(context, element);
    VisitMechanics(record);
    VisitFittings(record);
    // Comes after the fittings, because the parts are given the connector location.
    ReadTaggedLists(context, element);
    // Runs after the lists, so parts that the file does hold are not doubled.
    if (LibrarySchemeRevision < firstLibrarySchemeWithParts && Parts.IsEmpty())
        OldPartBuilder(context, element, *this).Build();
}

void LightingFixture::ReadTaggedLists(Context& context, const BlockTree& element) {
    Core::Types::Collections::ValBuffer<uint32_t> words;
    words.Append(amber);
    element.ReadArray(U"AuxiliaryLightColors", words);
    const AuxiliaryColors colors = ConvertSrgbColors(words);
    // For a moving head this points at a part that OldPartBuilder may not add until later; the
    // light source holds an index, not a pointer, so that does no harm.
    const int32_t hostPart = Type == Types::MovingHead ? indexOfHead : 0;

    Project* const project = GetProject();
    // Each child is offered to the readers in turn and goes to the first that accepts it. Children
    // that none of them accepts are passed over.
    for (const auto& child : element.GetChildren()) {
        if (auto optics = LightingFixtureOptics::DeserializeBlockTree(context, *child, project)) {
            // Optics directly below the fixture come from files without light sources. The first
            // of them brings the light source into being, and the others join it.
            if (LightSources.IsEmpty()) {
                LightSources.AddWithoutUndo(BuildOldLightSource(context, element, project));
                LightSources[0]->HostPartIndex = hostPart;
                LightSources[0]->AuxiliaryColors = colors;
            }
            LightSources[0]->Optics.AddWithoutUndo(std::move(optics));
        } else if (auto part = LightingFixturePart::DeserializeBlockTree(context, *child, project,
                                                                         PowerConnectorLocation)) {
            Parts.AddWithoutUndo(std::move(part));
        } else if (auto source = LightingFixtureLightSource::DeserializeBlockTree(
                       context, *child, project, hostPart, {colors.GetData(), colors.GetCount()})) {
            LightSources.AddWithoutUndo(std::move(source));
        } else if (auto wheel =
                       LightingFixtureWheel::DeserializeBlockTree(context, *child, project)) {
            Wheels.AddWithoutUndo(std::move(wheel));
        } else if (auto frames = FrameList::DeserializeBlockTree(context, *child, project, true)) {
            SetSlotFrames(std::move(frames));
        }
    }
}

void LightingFixture::ReadTaggedSettings(Context& context, const BlockTree& element) {
    // The older tag holds degrees. VisitSettings comes later and overrides this with
    // PlotSymbolSnap_v2 where the file has it.
    if (element.FindChild(U"PlotSymbolSnap"))
        PlotSymbolSnap.Edit() = ConvertSnapAngle(Read<float>(context, element, U"PlotSymbolSnap"));
    element.ReadString(context, U"Circuit", Circuit.Edit());
    // The flag takes a single byte here, so it needs a visitor with that size of its own.
    RecordVisitor(context, element, {.flagSize = sizeof(uint8_t)})
        .Visit(DisplayTestCard, U"DisplayTestCard");
    RecordVisitor record(context, element);
    VisitSettings(record);
    VisitManualSettings(record);
    // The index of the active optics makes sense once the lists are read; without the tag, the
    // present value is passed back in.
    if (!LightSources.IsEmpty()) {
        LightingFixtureLightSource& first = *LightSources[0];
        first.InitializeActiveOptics(
            Read(context, element, U"ActiveOptics", first.ActiveOptics.Get()));
    }

    // Barn doors were measured across the beam, and are now in the half turn that they can make.
    if (const LightingFixtureOptics* optics = GetActiveOptics(); optics && HasBarndoors()) {
        // Needs the depths from VisitManualSettings and the active optics from above. With a mean
        // field of 60 degrees, a depth of 0.4 becomes 1 - 60 / 180 * 0.6 = 0.8, and a depth of 1
        // stays 1.
        for (float& depth : FramingShutterDepths)
            depth = 1 - optics->MaxField.GetMeanAngle() / 180 * (1 - depth);
    }
}

void LightingFixture::ReadTaggedPlotSettings(Context& context, const BlockTree& element) {
    // Tries the newest tag first. The third form wraps the symbol in a holder, while the second
    // stands directly in the element and is the last resort.
    if (!ReadPlotSymbol(context, element, U"PlotSymbol_v4")) {
        if (const BlockTree* holder = element.FindChild(U"PlotSymbol_v3"))
            ReadPlotSymbol(context, *holder, U"PlotSymbol");
        else
            ReadPlotSymbol(context, element, U"PlotSymbol_v2");
    }
    // Projects this old keep just the position of each plot symbol; whatever rotation the matrix
    // carries is dropped.
    if (GetProject() && context.Version < firstVersionWithPlotRotations) {
        for (auto* plot :
             {&PlotTopTransformation, &PlotFrontTransformation, &PlotSectionTransformation})
            plot->Edit() = Matrix4f::FromTranslation(plot->Get().GetTranslation());
    }
    // Tagged files are read without placements for the two labels, so both start from the reset
    // one.
    FirstAnnotation->ResetPlotTransformations(false);
    SecondAnnotation->ResetPlotTransformations(false);
    PlotBlock->DeserializeBlockTree(context, element, U"PlotBlock");
    // Has to follow the reading of the block, which could otherwise overwrite the reset placement.
    if (GetProject() && context.Version < firstVersionWithPlacedPlotBlocks)
        PlotBlock->ResetPlotTransformations(false);
}

}  // namespace Model::Base
