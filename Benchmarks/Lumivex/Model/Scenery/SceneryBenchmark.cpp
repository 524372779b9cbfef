/*
 * Times two shortcuts of the scenery: passing a changed level on to the LEDs of a star cloth,
 * against storing as many words in its image, and finding the mesh of a truss, against building
 * it. Each measurement holds a write lock on a project of its own throughout.
 */
#include <vector>

#include "Core/Types/Random.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Media/TextureGenerator.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Truss.h"
#include "Ratio.h"

using namespace Model::Base;

namespace {

// The target is 3.
bool MeasureStarCloth() {
    Project project;
    const DocumentWriteTransactionLock lock(&project);
    auto* universe = project.DmxUniverses.AddWithoutUndo(std::make_unique<DmxUniverse>(&project));
    auto* cloth = project.TextureGenerators.AddWithoutUndo(
        std::make_unique<TextureGenerator>(&project, TextureGenerator::Types::StarCloth));
    cloth->LEDCount.SetWithoutUndo(10'000);
    // With three channels for each RGB cell this takes 510 of the 512 channels of a DMX universe.
    cloth->CellCount.SetWithoutUndo(170);
    cloth->PatchMode.SetWithoutUndo(TextureGenerator::PatchModes::RGB);
    cloth->Patch.Set(universe, 0, false);

    Core::Imaging::Image& image = *cloth->GetImage();
    std::vector<uint32_t> offsets(10'000);
    // The fixed seed gives the same offsets in every run of the program. The remainder below keeps
    // them inside the image, and some may coincide.
    Core::Types::Random random(978149092);
    for (uint32_t& offset : offsets)
        offset = random.Next() % (image.width * image.height);
    // Raised before each call and wrapping from 255 to 0, so the level always differs from the one
    // before.
    uint8_t level = 0;
    return PrintRatio(
        "New levels for a star cloth of 10,000 LEDs / storing as many words", 4.5,
        [&] { universe->SetLevel(0, ++level); },
        [&] {
            uint32_t* const pixels = image.GetBgraPixels();
            const uint32_t word = level;
            for (const uint32_t offset : offsets)
                pixels[offset] = word;
        },
        500);
}

// The target is 0.02.
bool MeasureSharedTruss() {
    Project project;
    const DocumentWriteTransactionLock lock(&project);
    // Comes first, so that the second truss, of the same type, has a mesh to find.
    project.Objects.AddWithoutUndo(std::make_unique<Truss>(&project, TrussType::Square));
    Truss second(&project, TrussType::Square);
    return PrintRatio(
        "Finding the mesh of a truss / building it", 0.03, [&] { second.BuildBody(); },
        [&] {
            // Made anew in each run, so nothing carries over from the last.
            BodyModelBuilder builder;
            second.GetShape().Build(builder);
            builder.Finish();
        },
        200);
}

}  // namespace

int main() {
    const bool starCloth = MeasureStarCloth();
    const bool truss = MeasureSharedTruss();
    return starCloth && truss ? 0 : 1;
}
