/*
 * Writes objects, layers, filter sets and scenes in the forms of several file versions, reads them
 * back and checks what each version keeps and which defaults fill the gaps. Write and ReadAs set
 * the version on the context, which selects the form. ReadAs can also be given a shortened record,
 * and the tests use this to see that a cut-off record is refused. Scene places of older files take
 * a detour: reading the scene leaves them in the context, and the object picks them up later, so
 * both have to be read with the same context.
 */
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <limits>
#include <memory>
#include <string>
#include <tuple>
#include <vector>

#include "Core/IO/BlockTree.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Lumivex/Model/Base/Objects/TestObject.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Support/BlockTreeBytes.h"
#include "Support/PrintString.h"

namespace Model::Base {
namespace {

using Bytes = Core::Types::Collections::ValBuffer<uint8_t>;
using Core::IO::MemoryStreamReader;
using Core::Types::Color;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;

// The record is complete only after Finish, so the bytes are returned after that call.
template <typename T>
Bytes Write(T& item, uint32_t version) {
    Bytes bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    ProjectSerializationContext context;
    context.Version = version;
    item.Serialize(context, writer);
    writer.Finish();
    return bytes;
}

// Copies the memory of the value as it lies, so it suits plain types without pointers or padding,
// such as numbers, identifiers and matrices.
template <typename T>
std::string GetBytes(const T& value) {
    return {reinterpret_cast<const char*>(&value), sizeof value};
}

// Reads the first length bytes with the given function and returns its item, or null. A null item
// and a failed context have to come together, so a reader that gives up silently, or reports a
// failure but still returns something, is caught here.
template <typename Read>
auto ReadAs(uint32_t version, const Bytes& bytes, uint32_t length, Read read) {
    ProjectDeserializationContext context;
    context.Version = version;
    // In memory of its own, so that reading beyond the end is seen.
    const std::vector<uint8_t> copy(bytes.GetData(), bytes.GetData() + length);
    MemoryStreamReader reader(copy.data(), length);
    auto item = read(context, reader);
    EXPECT_EQ(item == nullptr, context.HasFailed()) << length;
    return item;
}

// Files drop groups without members.
struct EmptyGroup : Group {
    using Group::Group;
    // Without this the leaf, which has no members, would be missing from the record.
    bool CanSerialize(const ProjectSerializationContext&) const override { return true; }
};

// Gathers the compared properties in a tuple, so that one comparison covers them. The place is
// taken for each scene of the project, which makes a lost or misplaced scene state show up even
// when the general transformation is right.
auto Describe(const Object& object, const Project& project) {
    std::vector<Matrix4f> places;
    for (const Scene* scene : project.Scenes)
        places.push_back(object.GetSceneTransformation(scene));
    return std::tuple(object.Identifier, object.Kind, object.Layer.Get(), places,
                      object.GetSceneHidden(), object.IncludeInScenes.Get(),
                      object.AffectsLight.Get(), object.Unit.Get(), object.Note.Get(),
                      object.PlotFrontTransformation.Get(), object.PendingMotionFixture);
}

TEST(ObjectRecordTest, ReadsBackWhatEachVersionHolds) {
    TestProject project;
    Layer* layer = project.Layers.AddWithoutUndo(std::make_unique<Layer>(&project));
    Group* group = project.Objects.AddWithoutUndo(std::make_unique<Group>(&project));
    Group* inner = group->Members.AddWithoutUndo(std::make_unique<Group>(&project));
    // The properties are set on the innermost of three nested groups, so they have to survive two
    // levels of members.
    Group* leaf = inner->Members.AddWithoutUndo(std::make_unique<EmptyGroup>(&project));
    group->IncludeInScenes.Set(true, false);
    leaf->SetSceneTransformation(At(1, 2, 3), false);
    // One scene gets a place of its own, so the places no longer agree across scenes.
    leaf->SetSceneStateTransformation(*project.Scenes[1], At(4), false);
    leaf->SetSceneHidden(true, false);
    leaf->AffectsLight.Set(true, false);
    leaf->Layer.Set(layer, false);
    leaf->Unit.Edit() = U"\u00e9";
    leaf->Note.Edit() = U"";
    leaf->InheritedText.Edit() = U"text";
    leaf->PlotFrontTransformation.Edit() = At(0, 5);
    leaf->DrawingName.Edit() = U"drawing";
    leaf->Annotation->Visible.Edit() = false;

    // The versions lie on both sides of the changes checked below, and the first is the only one
    // that holds the drawing name.
    for (const uint32_t version :
         {2024000024u, 2024000004u, 2024000003u, 2022000019u, 2022000002u}) {
        const Bytes bytes = Write(*group, version);
        const auto read = [&](ProjectDeserializationContext& context, MemoryStreamReader& reader) {
            return context.DeserializeObject(reader, &project);
        };
        const DocumentWriteTransactionLock lock(&project);
        // The project owns the copy and keeps it for the rest of the test, so the copies of the
        // earlier rounds are still there in the later ones.
        const auto* copy = static_cast<Group*>(
            project.Objects.AddWithoutUndo(ReadAs(version, bytes, bytes.GetCount(), read)));
        ASSERT_EQ(copy->Members.GetCount(), 1u);
        const auto* leafCopy =
            static_cast<Group*>(static_cast<Group*>(copy->Members[0])->Members[0]);
        // From 2024000004 on, an object carries its own scene states. Older records keep only the
        // general place and the hidden flag, and SceneTest shows where the scene places went.
        if (version >= 2024000004) {
            EXPECT_EQ(Describe(*leafCopy, project), Describe(*leaf, project)) << version;
        } else {
            EXPECT_EQ(leafCopy->Transformation.Get(), At(1, 2, 3)) << version;
            EXPECT_TRUE(leafCopy->Hidden);
            EXPECT_TRUE(leafCopy->SceneStates.IsEmpty());
        }
        EXPECT_EQ(leafCopy->InheritedText->IsNull(), version <= 2022000019) << version;
        EXPECT_EQ(leafCopy->DrawingName->IsNull(), version < 2024000007) << version;

        // The leaf's annotation was made invisible. The oldest version here does not hold that, so
        // the copy falls back to visible.
        EXPECT_EQ(leafCopy->Annotation->Visible, version < 2022000013) << version;

        // Cuts the record at each possible length, including zero, so a missing check for the end
        // of the data shows up wherever it is.
        for (uint32_t length = 0; length < bytes.GetCount(); ++length)
            EXPECT_EQ(ReadAs(version, bytes, length, read), nullptr) << length;
    }
    // The oldest files hold nothing of a group but its members.
    const Bytes old = Write(*group, 2022000001);
    // These are three pairs of kind and number of members. The outer and inner groups are 1, 1 and
    // the leaf is 1, 0.
    EXPECT_EQ(std::string(old.begin(), old.end()),
              GetBytes(std::array<uint32_t, 6>{1, 1, 1, 1, 1, 0}));
}

TEST(ObjectRecordTest, RefusesUnknownKindsAndEndlessNesting) {
    // Builds a record from plain words. In this version a group is the kind 1 and its number of
    // members, so {1, 0} is an empty group that can be read.
    const auto read = [](const std::vector<uint32_t>& words) {
        ProjectDeserializationContext context;
        context.Version = 2022000001;
        MemoryStreamReader reader(reinterpret_cast<const uint8_t*>(words.data()),
                                  static_cast<uint32_t>(words.size() * 4));
        const auto object = context.DeserializeObject(reader, nullptr);
        EXPECT_EQ(object == nullptr, context.HasFailed());
        return object != nullptr;
    };
    EXPECT_TRUE(read({1, 0}));
    EXPECT_FALSE(read({0, 3, 0, 0}));
    EXPECT_FALSE(read({0, 99, 0, 0}));
    // The 2000 words are 1000 groups inside one another, and the last word closes the innermost
    // with no members. The record is complete, so only its depth can be the reason to refuse it.
    std::vector<uint32_t> nested(2000, 1);  // groups with one member, a group
    nested.back() = 0;
    EXPECT_FALSE(read(nested));
}

TEST(ObjectRecordTest, ReplacesMatricesThatPlaceNothing) {
    const float infinity = std::numeric_limits<float>::infinity();
    // A shift of 99999 is still accepted and 100001 is not. NaN, infinity and a matrix of zeros
    // are refused as well.
    for (const auto& [matrix, usable] :
         {std::pair(At(99999), true), std::pair(At(100001), false), std::pair(At(NAN), false),
          std::pair(At(infinity), false), std::pair(Matrix4f{{{0}}}, false)}) {
        Thing thing(nullptr);
        thing.Transformation.Edit() = thing.PlotTopTransformation.Edit() = matrix;
        ProjectSerializationContext target;
        Bytes bytes;
        Core::IO::MemoryStreamWriter writer(bytes);
        thing.SerializeRecord(target, writer);
        ProjectDeserializationContext context;
        // Reads with the version that the writing context uses by default, so both sides agree on
        // the form.
        context.Version = target.Version;
        MemoryStreamReader reader(bytes.GetData(), bytes.GetCount());
        Thing copy(nullptr);
        bool repaired = false;
        copy.Deserialize(context, reader, {}, &repaired);
        EXPECT_EQ(repaired, !usable);
        // An unusable matrix is compared with the default one and not with itself, since NaN never
        // equals NaN.
        EXPECT_EQ(copy.Transformation.Get(), usable ? matrix : Matrix4f());
        EXPECT_TRUE(std::isfinite(copy.PlotTopTransformation->GetTranslation().x));
    }
}

TEST(LayerTest, ReadsBackWhatEachVersionHolds) {
    Layer layer(nullptr);
    layer.Name.Edit() = U"Truss";
    layer.ScreenColor.Edit() = {10, 20, 30, 40};
    layer.PaperColor.Edit() = {1, 2, 3, 4};
    layer.PaperTextColor.Edit() = {5, 6, 7, 8};
    layer.PaperPriority.Edit() = -5;
    layer.Unselectable.Edit() = layer.Locked.Edit() = true;
    layer.IncludeInReports.Edit() = false;
    const auto read = [](ProjectDeserializationContext& context, MemoryStreamReader& reader) {
        return Layer::Deserialize(context, reader, nullptr);
    };
    // Each older version lacks something more. Up to 2020000010 there is no Unselectable, which
    // then reads as false, and 2019000012 has no text color for paper either, so the copy takes
    // the paper color 1, 2, 3, 4.
    for (const uint32_t version : {2024000024u, 2020000010u, 2019000012u}) {
        const Bytes bytes = Write(layer, version);
        const auto copy = ReadAs(version, bytes, bytes.GetCount(), read);
        EXPECT_EQ(copy->Identifier, layer.Identifier);
        EXPECT_EQ(copy->Name.Get(), layer.Name.Get());
        EXPECT_EQ(copy->ScreenColor.Get(), layer.ScreenColor.Get());
        EXPECT_EQ(copy->PaperTextColor.Get(),
                  version > 2019000012 ? Color(5, 6, 7, 8) : Color(1, 2, 3, 4));
        EXPECT_EQ(copy->Unselectable, version > 2020000010);
        EXPECT_EQ(copy->PaperPriority, -5);
        // FixtureSimulation was never set, so this also checks that it keeps its default.
        EXPECT_TRUE(copy->Locked && !copy->IncludeInReports && copy->FixtureSimulation);
        for (uint32_t length = 0; length < bytes.GetCount(); ++length)
            EXPECT_EQ(ReadAs(version, bytes, length, read), nullptr);
    }
    const Bytes bytes = Write(layer, 2024000024);
    // The name follows the 16 bytes of the identifier. Its length word is 6 for five letters, one
    // more than there are. The color comes as blue, green, red, alpha, so 10, 20, 30, 40 is stored
    // as 1E 14 0A 28. The text holds zeros, hence the explicit length of 4 + 5 + 4 = 13.
    EXPECT_EQ(std::string(bytes.begin() + 16, bytes.begin() + 29),
              std::string("\6\0\0\0Truss\x1E\x14\x0A\x28", 13));
}

// Comparing character by character would put "Truss 10" before "Truss 2".
TEST(LayerTest, SortsByNameAsPeopleCount) {
    Layer two(nullptr), ten(nullptr);
    two.Name.Edit() = U"Truss 2";
    ten.Name.Edit() = U"Truss 10";
    EXPECT_LT(Layer::NameComparer().Compare(&two, &ten), 0);
}

TEST(FilterSetTest, KnowsItsItemsByIdentifier) {
    TestProject project;
    const auto addSet = [&](bool includesNew) {
        auto set = std::make_unique<FilterSet>(&project);
        set->IncludeNewLayers.Edit() = includesNew;
        return project.LayerSets.AddWithoutUndo(std::move(set));
    };
    FilterSet* open = addSet(true);
    FilterSet* closed = addSet(false);
    Layer* layer = project.Layers.AddWithoutUndo(std::make_unique<Layer>(&project));
    Thing* thing = project.Add();
    thing->Layer.Set(layer, false);
    // The second round must not add the layer again, so the open set still has one item, and the
    // set without the flag gets none.
    for (int round = 0; round < 2; ++round)
        FilterSet::IncludeInFlaggedSets(project.LayerSets, *layer);
    EXPECT_EQ(open->Items.GetCount(), 1u);
    EXPECT_TRUE(thing->IsInLayerSet(*open));
    EXPECT_FALSE(thing->IsInLayerSet(*closed));
    // An object without a layer counts as part of a layer set, even of one that is empty.
    thing->Layer.Set(nullptr, false);
    EXPECT_TRUE(thing->IsInLayerSet(*closed));

    const auto read = [&](ProjectDeserializationContext& context, MemoryStreamReader& reader) {
        return FilterSet::Deserialize(context, reader, &project);
    };
    for (const uint32_t version : {2024000022u, 2024000021u}) {
        // The flag is written as false. Version 2024000021 does not hold it, so there the copy
        // reads true, which tells the default from a stored value.
        open->IncludeNewLayers.Edit() = false;
        const Bytes bytes = Write(*open, version);
        const auto copy = ReadAs(version, bytes, bytes.GetCount(), read);
        EXPECT_TRUE(copy->Contains(*layer));
        EXPECT_EQ(copy->IncludeNewLayers, version == 2024000021);
        for (uint32_t length = 0; length < bytes.GetCount(); ++length)
            EXPECT_EQ(ReadAs(version, bytes, length, read), nullptr);
    }
}

TEST(SceneTest, OlderFilesHoldThePlacesOfObjects) {
    TestProject project;
    Group* group = project.Objects.AddWithoutUndo(std::make_unique<Group>(&project));
    Thing* member = group->Members.AddWithoutUndo(std::make_unique<Thing>(&project));
    project.Add();  // the same in all scenes
    group->IncludeInScenes.Set(true, false);
    Scene* const scene = project.Scenes[1];
    scene->Name.Edit() = U"Act 2";
    scene->DMXControlSlot.Edit() = 7;
    // Hides the member and moves it in this scene only, which gives the older form something to
    // record.
    member->SetSceneStateHidden(*scene, true, At(6), false);
    for (const uint32_t version : {2024000004u, 2024000003u}) {
        const Bytes bytes = Write(*scene, version);
        const bool holdsPlaces = version < 2024000004;
        // The fixed part is the identifier, the name with 4 + 5 bytes and the slot. Older versions
        // add a count and 81 bytes for each of the two objects, the group and its member: 16 for
        // the identifier, 64 for the matrix and 1 for the hidden flag.
        EXPECT_EQ(bytes.GetCount(), 16 + 9 + 4 + (holdsPlaces ? 4 + 2 * 81 : 0));
        ProjectDeserializationContext context;
        context.Version = version;
        MemoryStreamReader reader(bytes.GetData(), bytes.GetCount());
        const auto copy = Scene::Deserialize(context, reader, nullptr);
        EXPECT_EQ(copy->Name.Get(), U"Act 2");
        EXPECT_EQ(copy->DMXControlSlot, 7);
        // The scene itself does not keep the places. They wait in the context under the
        // identifiers of scene and object until the objects are read.
        const auto* state = context.FindSceneData(scene->Identifier, member->Identifier);
        ASSERT_EQ(state != nullptr, holdsPlaces);
        if (state) {
            EXPECT_EQ(state->Transformation, At(6));
            EXPECT_TRUE(state->Hidden);
        }
    }
}

// The order of the steps matters, because the object refers to the layer by the identifier 1 and
// is itself named by the scene as 3. Layer and scene are therefore read first, with the same
// context.
TEST(BlockTreeTest, ReadsLayersScenesAndObjectsOfTaggedFiles) {
    TestProject project;
    ProjectDeserializationContext context;
    const auto parse = [](const std::string& bytes) {
        return Core::IO::BlockTree::ReadFromMemory(bytes.data(),
                                                   static_cast<uint32_t>(bytes.size()));
    };
    const std::string yes = GetBytes(uint32_t(1));
    const auto layerElement = parse(MakeBlockTree(
        "Layer", "",
        {MakeBlockTree("Identifier", GetBytes(Uuid{{1}})),
         MakeBlockTree("PaperColor", "\x03\x02\x01\x04"), MakeBlockTree("Locked", yes)}));
    Layer* layer = project.Layers.AddWithoutUndo(
        Layer::DeserializeBlockTree(context, *layerElement, &project));
    // The file gives a paper color but no text color, so the text takes the paper color. Its bytes
    // are stored as blue, green, red, alpha.
    EXPECT_EQ(layer->PaperTextColor.Get(), Color(1, 2, 3, 4));
    EXPECT_TRUE(layer->Locked && layer->FixtureInformation);

    // The hidden flag is a parameter so that the scene can be built once with a flag of one byte
    // and once with one of four.
    const auto makeScene = [&](const std::string& hidden) {
        return parse(MakeBlockTree("Scene", "",
                                   {MakeBlockTree("Identifier", GetBytes(Uuid{{2}})),
                                    MakeBlockTree("ObjectRecord", "",
                                                  {MakeBlockTree("Identifier", GetBytes(Uuid{{3}})),
                                                   MakeBlockTree("Transformation", GetBytes(At(8))),
                                                   MakeBlockTree("Hidden", hidden)})}));
    };
    Scene* scene = project.Scenes.AddWithoutUndo(
        Scene::DeserializeBlockTree(context, *makeScene("\1"), &project));
    const auto objectElement = parse(
        MakeBlockTree("Static", "",
                      {MakeBlockTree("Identifier", GetBytes(Uuid{{3}})),
                       MakeBlockTree("Layer", GetBytes(Uuid{{1}})),
                       MakeBlockTree("MotionFixture", GetBytes(Uuid{{9}})),
                       MakeBlockTree("IncludeInScenes", yes), MakeBlockTree("AffectsLight", yes)}));
    auto made = std::make_unique<Thing>(&project);
    made->DeserializeBlockTree(context, *objectElement);
    const Thing* thing = project.Objects.AddWithoutUndo(std::move(made));
    EXPECT_EQ(thing->Layer.Get(), layer);
    // No motion fixture with this identifier exists in the project, so the reference stays
    // pending.
    EXPECT_EQ(thing->PendingMotionFixture, (Uuid{{9}}));
    // This place was in the scene's element and not in the object's own, so it shows that the
    // context handed it over. The object is hidden in that scene alone.
    EXPECT_EQ(thing->GetSceneTransformation(scene), At(8));
    EXPECT_TRUE(thing->GetSceneHidden(scene) && thing->AffectsLight && !thing->Hidden);

    // Nested elements of this name become a group within a group.
    const auto group = parse(MakeBlockTree("Selectable", "", {MakeBlockTree("Selectable")}));
    const auto groups = context.DeserializeObjectBlockTree(*group, &project);
    ASSERT_TRUE(groups);
    EXPECT_EQ(static_cast<Group&>(*groups).Members.GetCount(), 1u);
    EXPECT_FALSE(context.HasFailed());

    // Here the flag is four bytes long, as for the layer and the object, but a scene's object
    // record takes one byte. The scene is refused and the context fails.
    EXPECT_EQ(Scene::DeserializeBlockTree(context, *makeScene(yes), &project), nullptr);
    EXPECT_TRUE(context.HasFailed());
    // Uses a new context, since the first has failed by now. An unknown element gives null without
    // a failure, so a caller has to ask the context to tell a skipped element from a broken one.
    ProjectDeserializationContext other;
    const auto unknown = parse(MakeBlockTree("Selectable", "", {MakeBlockTree("Unknown")}));
    EXPECT_EQ(other.DeserializeObjectBlockTree(*unknown, &project), nullptr);
    EXPECT_FALSE(other.HasFailed()) << "elements can be skipped";
}

}  // namespace
}  // namespace Model::Base
