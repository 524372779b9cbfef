/*
 * Builds scene objects for tests, a box and a sky, which the caller owns and still has to put to
 * use in the project.
 */
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <vector>

#include "Core/Imaging/ImageEXR.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/EnvironmentImage.h"
#include "Model/Base/Scenery/Static.h"
#include "Support/TemporaryFolder.h"

namespace UI::Gx {

// With a material of its own
inline std::unique_ptr<Model::Base::Static> MakeBox(Model::Base::Project& project,
                                                    const Core::Types::Composite::Vector3f& size) {
    auto box = std::make_unique<Model::Base::Static>(&project);
    // The key contains all three sizes, so boxes of different sizes have different keys.
    box->Body->Build(Model::Base::BodyModelKey(0).Add(size.x).Add(size.y).Add(size.z),
                     [&](Model::Base::BodyModelBuilder& builder) {
                         builder.AddBox(size);
                         // Has to follow AddBox, since edges are found from the geometry that is
                         // already there.
                         builder.DetectEdges();
                     });
    box->MaterialSlot.Material.Set(std::make_unique<Model::Base::Material>(&project), false);
    return box;
}

// A sky of 64 x 32 texels, whose channels are half floats
inline std::unique_ptr<Model::Base::EnvironmentImage> MakePanorama(
    Model::Base::Project& project,
    const std::function<uint16_t(int x, int y, int channel)>& getLight) {
    constexpr int width = 64, height = 32;
    std::vector<uint16_t> pixels;
    for (int i = 0; i < 4 * width * height; ++i)
        pixels.push_back(getLight(i / 4 % width, i / 4 / width, i % 4));
    // Must exist until the image has been loaded again from the file within it.
    const TemporaryFolder folder;
    const Core::Types::String path = folder.Get("Sky.exr");
    EXPECT_TRUE(Core::Imaging::ImageEXR::Encode(path, pixels.data(), width, height));
    auto sky = std::make_unique<Model::Base::EnvironmentImage>(&project);
    sky->PanoramicImage.Edit() = Model::Base::ImageStoredImageData::Create(
        Core::Imaging::ImageData::LoadFromFile(path), project.GetImageStore());
    return sky;
}

}  // namespace UI::Gx
