/*
 * Checks materials that exist several times in one project: a listed one and copies in the slots
 * of objects, tied together by a shared identifier. An edit to one must reach the others, give
 * them a new common identifier and be undone in one step, and the same bond must hold for texture
 * generators and video streams. The remaining tests convert colors and compare records, written in
 * the current form, in older versions and in the tagged form. The Read, Write and Bytes helpers
 * build and parse those records.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "Lumivex/Model/Base/Optics/Records.h"
#include "Model/Base/Media/TextureGenerator.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Static.h"
#include "Support/PrintString.h"

namespace Model::Base {
namespace {

using namespace Records;
using Core::Imaging::Image;
using Core::Types::Color;
using Core::Types::Ref;
using Core::Types::Uuid;
using Kinds = MaterialColor::Kinds;

class MaterialTest : public testing::Test {
protected:
    Material& AddCopy() {
        // Added without undo, as is the material below, so that the undo steps in a test are its
        // own edits alone.
        Static* piece = project.Objects.AddWithoutUndo(std::make_unique<Static>(&project));
        // Cloning with false keeps the identifier, which makes this a copy that follows the listed
        // material. With true the clone would be a material of its own.
        return *piece->MaterialSlot.Material.Set(listed.Clone(&project, false), false);
    }
    Material::Texture MakeTexture(uint32_t width) {
        const Ref<Image> image = Image::Create(Uuid::CreateRandom(), width, 1);
        return ImageStoredImageData::Create(image->GetImageData(), project.GetImageStore());
    }
    std::unique_ptr<Material> RoundTrip(uint32_t version) {
        // Writes the listed material as the given version and reads it back under the same
        // version, so both directions are covered.
        return Read<Material>(Write(listed, version), version, &project);
    }

    Project project;
    // Owned by the project, which is therefore declared first.
    Material& listed = *project.Materials.AddWithoutUndo(std::make_unique<Material>(&project));
};

TEST(MaterialColorTest, ConvertsForTheScreenAndForLight) {
    // The parts are stored in thousandths: 127600 is 127.6 and rounds to 128, while 999 and -5 are
    // clamped to 255 and 0. An unknown kind gives black.
    const std::pair<MaterialColor, Color> cases[] = {
        {{Kinds::Srgb, {}, {255000, 127600, 0}}, {255, 128, 0}},
        {{Kinds::Srgb, {}, {999000, -5000, 0}}, {255, 0, 0}},
        {{Kinds::Lab, {}, {50000, 0, 0}}, {119, 119, 119}},
        {{Kinds::OtherLab, {}, {60000, -40000, 30000}}, {82, 161, 90}},
        {{Kinds(7), {}, {50000, 0, 0}}, {0, 0, 0}},
    };
    for (const auto& [color, expected] : cases)
        EXPECT_EQ(color.ToRgba8().ToArgb(), expected.ToArgb());
    using Vector3f = Color::Vector3f;
    const Vector3f white = MaterialColor::FromRgb({255, 255, 255}).ToColor3f();
    EXPECT_LT((white - Vector3f{0.9775f, 1.0028f, 1.0792f}).GetLength(), 5e-4f);
    const Vector3f red = MaterialColor::FromRgb({255, 0, 0}).ToColor3f();
    EXPECT_LT((red - Vector3f{0.6031f, 0.0700f, 0.0221f}).GetLength(), 5e-4f);
}

TEST_F(MaterialTest, EditReachesAllCopiesAndEndsTheLink) {
    // Set before the copies are made, so that they carry the link too.
    listed.Library.Edit() = {Uuid::CreateRandom(), 3, 1};
    Material &first = AddCopy(), &second = AddCopy();
    Material& stranger = *project.Materials.AddWithoutUndo(listed.Clone(&project, true));
    const Uuid before = listed.Identifier;
    // The edit starts at a copy, not at the listed material, to show that it travels both ways.
    first.Roughness.Set(0.1f, true);
    EXPECT_NE(first.Identifier, before);
    for (const Material* material : {&listed, &first, &second}) {
        EXPECT_EQ(material->Roughness, 0.1f);
        EXPECT_EQ(material->Identifier, first.Identifier);
        EXPECT_TRUE(material->Library->Identifier.IsNil());
    }
    // The clone with its own identifier keeps the default roughness.
    EXPECT_EQ(stranger.Roughness, 0.8f);

    project.GetUndo().Undo();
    for (const Material* material : {&listed, &first, &second}) {
        EXPECT_EQ(material->Roughness, 0.8f);
        EXPECT_EQ(material->Identifier, before);
        EXPECT_EQ(material->Library->Revision, 3u);
    }
}

TEST_F(MaterialTest, CopyThatWasDeletedDuringAnUndoneEditFollowsAgain) {
    Material& copy = AddCopy();
    // The removed object must survive in the undo history, as its material is used again below.
    project.Objects.RemoveAt(0);
    listed.Metallic.Set(1, true);
    // The first undo takes back the metallic value, the second brings back the object. The copy
    // was out of the project during the edit and must be tied to the listed material again.
    project.GetUndo().Undo();
    project.GetUndo().Undo();
    listed.Frost.Set(0.5f, true);
    EXPECT_EQ(copy.Frost, 0.5f);
}

TEST_F(MaterialTest, GeneratorIsSharedWithinItsProject) {
    Material& copy = AddCopy();
    TextureGenerator* generator = project.TextureGenerators.AddWithoutUndo(
        std::make_unique<TextureGenerator>(&project, TextureGenerator::Types::Matrix));
    listed.TextureGenerator.Set(generator, true);
    EXPECT_EQ(copy.TextureGenerator.Get(), generator);
    const Uuid before = listed.Identifier;
    generator->Rows.Set(2, true);
    // Changing the generator changes how its materials look, so they get a new identifier, and
    // again the same one.
    EXPECT_NE(listed.Identifier, before);
    EXPECT_EQ(copy.Identifier, listed.Identifier);
    EXPECT_EQ(RoundTrip(newest)->TextureGenerator.Get(), generator);

    Project other;
    // A clone in another project must not point to a generator of this one. It finds a generator
    // there only once one with the same identifier has been added.
    EXPECT_FALSE(listed.Clone(&other, false)->TextureGenerator);
    const auto* twin = other.TextureGenerators.AddWithoutUndo(generator->Clone(&other, false));
    EXPECT_EQ(listed.Clone(&other, false)->TextureGenerator.Get(), twin);

    project.TextureGenerators.RemoveAt(0);
    EXPECT_FALSE(copy.TextureGenerator);
    project.GetUndo().Undo();
    // Undoing the removal has to restore the reference in the listed material and in the copy, not
    // just the generator.
    EXPECT_EQ(copy.TextureGenerator.Get(), generator);
    EXPECT_EQ(listed.TextureGenerator.Get(), generator);
    EXPECT_EQ(copy.Identifier, listed.Identifier);
}

TEST_F(MaterialTest, ShowsItsStreamWhileItIsInAConnectedProject) {
    using namespace Communication::Base;
    CommunicationManager manager;
    MediaServer server(manager, U"Server", U"here");
    const Ref<MediaStream> stream(new MediaStream(server, {.Name = U"Wall", .Key = U"Key"}));
    stream->Conduit->SetImage(Image::Create({}, 1, 1));
    stream->Register();
    const Material& copy = AddCopy();
    // The material's reference matches the stream's key, not its display name Wall.
    listed.VideoStream.Set({{}, U"Key", {}}, true);
    EXPECT_FALSE(copy.Broker.GetImage());
    project.Network = &manager;
    // The broker has an image only after the streams have been recreated with a network set.
    project.RecreateVideoStreams();
    EXPECT_TRUE(copy.Broker.GetImage());
    project.Objects.RemoveAt(0);
    EXPECT_FALSE(copy.Broker.GetImage());
    project.GetUndo().Undo();
    EXPECT_TRUE(copy.Broker.GetImage());
    // The manager is a local and the project outlives it, so the pointer is cleared and the
    // streams are released before the test ends.
    project.Network = nullptr;
    project.RecreateVideoStreams();
    EXPECT_FALSE(listed.Broker.GetImage());
    stream->Unregister();
}

TEST_F(MaterialTest, RecordHasItsFieldsInOrder) {
    // A single byte, for a texture that is absent; a plain 0 would be an int.
    const uint8_t none = 0;
    const std::string head = std::string(16, 'i') + Bytes(uint16_t{0}),
                      link = Bytes(Uuid(), 0, 0, 1);
    // The numbers differ from field to field, so two that were read in the wrong order would show
    // in the comparison below.
    const std::string record =
        head + link + Text("Oak") + Bytes(1) + Text("Brown") + Bytes(2, 3, 4, none, Uuid()) +
        Text("Key") + Bytes(2, 0.1f, 2.0f, 3.0f, 0.2f, none, 0.3f, none, none, 4.0f, true, none) +
        Bytes(0.4f, 500.0f, 0, 0, 5, 6, 7, none, 0.5f, none, 0.6f, 0.7f, 0.8f, 0.9f, false, true);
    const auto read = Read<Material>(record, newest, &project);
    ASSERT_TRUE(read);
    // Checking a clone instead of the material itself also shows that Clone carries the fields
    // over.
    const auto copy = read->Clone(nullptr, false);
    EXPECT_EQ(copy->BaseColor.Get(), (MaterialColor{Kinds::Lab, U"Brown", {2, 3, 4}}));
    EXPECT_EQ(copy->VideoStream->Name, U"Key");
    EXPECT_EQ(copy->AlphaMode, Material::AlphaModes::Mask);
    const std::vector<float> numbers{copy->AlphaCutoff,
                                     copy->Width,
                                     copy->Height,
                                     copy->Roughness,
                                     copy->Metallic,
                                     copy->NormalScale,
                                     copy->OcclusionStrength,
                                     copy->Luminance,
                                     copy->Fluorescence,
                                     copy->Transparency,
                                     copy->Backprojection,
                                     copy->Tint,
                                     copy->Frost};
    EXPECT_EQ(numbers,
              (std::vector<float>{0.1, 2, 3, 0.2, 0.3, 4, 0.4, 500, 0.5, 0.6, 0.7, 0.8, 0.9}));
    EXPECT_EQ(Write(*copy), record);
    // A record that is one byte short is refused, not filled with defaults.
    EXPECT_FALSE(Read<Material>(record.substr(0, record.size() - 1), newest, &project));
}

TEST_F(MaterialTest, OlderVersionsKeepWhatTheyCan) {
    listed.BaseColor.Edit() = MaterialColor::FromRgb({10, 20, 30});
    listed.Roughness.Edit() = 0.75f;
    for (const uint32_t version : {220000020u, 220000021u, 230000014u, 2019000003u, 2019000004u,
                                   2019000011u, 2021000010u, 2021000011u, 2021000018u}) {
        const auto read = RoundTrip(version);
        ASSERT_TRUE(read) << version;
        EXPECT_EQ(read->BaseColor.Get(), listed.BaseColor.Get()) << version;
        EXPECT_EQ(read->Roughness, 0.75f) << version;
        // Versions before 2021000010 yield one color for both, so the emissive color comes back
        // equal to the base color.
        EXPECT_EQ(read->EmissiveColor.Get() == read->BaseColor.Get(), version < 2021000010);
    }
    // This version stores the color as four bytes: 10, 20, 30 and a full alpha.
    EXPECT_NE(Write(listed, 2019000003).find("\x0A\x14\x1E\xFF"), std::string::npos);

    listed.MetallicTexture.Edit() = MakeTexture(1);
    // Up to this version the metallic texture also serves as the roughness texture; from the next
    // on they are separate.
    EXPECT_TRUE(RoundTrip(2021000016)->RoughnessTexture.Get());
    EXPECT_FALSE(RoundTrip(2021000017)->RoughnessTexture.Get());
    listed.Luminance.Edit() = 5;
    listed.EmissiveTexture.Edit() = MakeTexture(2);
    // A glowing material without a base texture gets its emissive texture there too when read from
    // this version. Both fields then share one texture object, and the next version no longer does
    // this.
    const auto glowing = RoundTrip(2024000018);
    ASSERT_TRUE(glowing->BaseColorTexture.Get());
    EXPECT_EQ(glowing->BaseColorTexture.Get()->GetData(), listed.EmissiveTexture.Get()->GetData());
    EXPECT_EQ(glowing->EmissiveTexture.Get(), glowing->BaseColorTexture.Get());
    EXPECT_FALSE(RoundTrip(2024000019)->BaseColorTexture.Get());
}

TEST_F(MaterialTest, ReadsTheTaggedForm) {
    // Smoothness turns into roughness as 1 - 0.25 = 0.75, and a metallic value that is no number
    // becomes 0. The base color also becomes the emissive color, without its alpha of 40.
    const auto material = ReadTagged<Material>(
        Element("Material", {Tag("SelfIlluminated", 1), Tag("BaseColor", Color{10, 20, 30, 40}),
                             Tag("Smoothness", 0.25f), Tag("Metallic", NAN)}));
    EXPECT_EQ(material->Luminance, 3000);
    EXPECT_EQ(material->EmissiveColor->ToRgba8(), (Color{10, 20, 30}));
    EXPECT_EQ(material->Roughness, 0.75f);
    EXPECT_EQ(material->Metallic, 0);
    EXPECT_EQ(ReadTagged<Material>(Element("Material"))->Roughness, 0.8f);
    // An element of another name gives null, while an empty Material above gets the defaults.
    EXPECT_FALSE(ReadTagged<Material>(Element("Layer")));
}

}  // namespace
}  // namespace Model::Base
