#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <sstream>
#include <string>

#include "Interoperability/WaveFront/LaserImageImportConveyor.h"
#include "Interoperability/WaveFront/MeshImportConveyor.h"
#include "Support/TemporaryFolder.h"

namespace Interoperability::WaveFront {
namespace {

using Core::Types::Color;
using testing::ElementsAre;
using testing::StartsWith;

// The x of each vertex is its index.
const std::string vertices =
    "v 1 0 0\nv 2 0 0  \r\n\tv +3 0 1\rv 4 nan 1e39\nv 5 0 0\nvn 0 1 0\nvt 1 1 0\n";

// Writes down all that an import gives and reports.
class Witness final : public ImportConveyor, public Importer {
public:
    // The cast picks the constructor that takes a conveyor; without it, Importer's copy
    // constructor would be a candidate too. ImportConveyor is the first base, so it already exists
    // when Importer receives it.
    Witness() : Importer(static_cast<ImportConveyor&>(*this)) {}

    void AddLine(const Material*, const Vector3f& start, const Vector3f& end) override {
        Log << "line " << start.x << end.x << ";";
    }
    void AddFace(const Material* material, std::span<const Corner> corners) override {
        // The only normal in the file has y = 1, so this tells a normal from the file apart from a
        // computed one.
        Log << (corners[0].Normal.y == 1 ? "smooth " : "flat ");
        for (const Corner& corner : corners)
            Log << corner.Position.x;
        if (material)
            Log << " " << material->Name.ToUtf8().get() << " " << corners[0].TextureCoordinate.y;
        Log << ";";
    }
    void ReportError(const String& text) override { Log << text.ToUtf8().get() << ";"; }
    void ReportWarning(const String& text) override { Warnings.push_back(text.ToUtf8().get()); }

    std::ostringstream Log;
    std::vector<std::string> Warnings;
};

TEST(WaveFrontTests, HandsOnSoundStatementsAndReportsTheOthers) {
    const std::pair<std::string, std::string> cases[] = {
        {"f 1 2/-1/-1 3", "flat 123;"},
        {"f 1//1 2//1 3/1/1 4//1", "smooth 1234;"},
        {"f 1//1 2//1 3//1 4//1 5", "flat 123;flat 134;flat 145;"},
        {"F 1 2 3\nf\t1 2 3\no name", ""},
        {"f -1 -2 -3", "Broken or unsupported vertex indexes in face 'f' statement on line 8.;"},
        {"f 1/2 2 3", "Broken or unsupported vertex indexes in face 'f' statement on line 8.;"},
        {"f 1 2", "Broken or unsupported face 'f' statement on line 8.;"},
        {"l 1 2 9",
         "line 12;Broken or unsupported vertex indexes in line 'l' statement on line 8.;"},
        {"\nv 1 2 3 4", "Broken vertex 'v' statement on line 9.;"},
        {"usemtl \"Old oak\"", "Missing material 'Old oak'.;"},
    };
    for (const auto& [text, expected] : cases) {
        Witness witness;
        EXPECT_TRUE(witness.ParseModel(ImportSource::File, vertices + text, nullptr));
        EXPECT_EQ(witness.Log.str(), expected) << text;
        EXPECT_THAT(witness.Warnings, ElementsAre(StartsWith("This file was exported")));
    }
    Witness witness;
    witness.ParseModel(ImportSource::File, "# A\n# CINEMA 4D\n" + vertices, nullptr);
    EXPECT_THAT(witness.Warnings, ElementsAre(StartsWith("Cinema 4D exported")));
}

TEST(WaveFrontTests, TakesMaterialsFromALibraryBesideTheModel) {
    const TemporaryFolder folder;
    // The statements below name these files in lower case, so the lookup must ignore case.
    folder.Put("Wood.png", "picture");
    folder.Put("Set.mtl",
               "Kd 0 0 0\nnewmtl oak\nKd 1.5 0.5 -1\nKa 0.2\nmap_Kd -s 2 3 wood.png\nnewmtl oak\n");
    Witness witness;
    witness.ParseModel(ImportSource::File,
                       vertices + "mtllib set.mtl\nusemtl oak\nf 1/1 2 3\ng next\nf 1 2 3",
                       folder.Get(""));
    // The 3 is the texture coordinate 1 times the scale 3 of the first oak, so the second oak has
    // not replaced it. The new group drops the material, hence the plain last face.
    EXPECT_EQ(witness.Log.str(),
              "Broken ambient reflection 'Ka' statement on line 4.;flat 123 oak 3;flat 123;");
    ASSERT_EQ(witness.Materials.size(), 2u);
    // The parts are clamped to 0 through 1, then cut to whole numbers: 0.5 * 255 = 127.5 gives
    // 127.
    EXPECT_EQ(witness.Materials[0].DiffuseColor, (Color{255, 127, 0}));
    EXPECT_TRUE(witness.Materials[0].DiffuseTexture);
}

TEST(WaveFrontTests, MakesTrianglesOfQuadsAndStrokesOfLines) {
    const std::string model = vertices + "f 1 2 3 4\nl 1 2\nl 2 3\ng next\nl 3 4\nl 1 5";
    MeshImportConveyor mesh;
    Importer(mesh).ParseModel(ImportSource::File, model, nullptr);
    ASSERT_EQ(mesh.Triangles.size(), 2u);
    // Vertex 4 was written with nan and 1e39, and both are read as 0.
    EXPECT_EQ(mesh.Triangles[1].Positions[2], (ImportConveyor::Vector3f{4, 0, 0}));

    LaserImageImportConveyor laser({255, 0, 0});
    Importer(laser).ParseModel(ImportSource::File, model, nullptr);
    std::ostringstream path;
    for (const auto& point : laser.Points)
        path << (point.red ? "-" : " ") << point.x;
    EXPECT_EQ(path.str(), " 1-2-3 3-4 1-5");
    // Vertex 3 has y = 0 and z = 1, so the image's y comes from the negated z.
    EXPECT_EQ(laser.Points[2].y, -1);
}

}  // namespace
}  // namespace Interoperability::WaveFront
