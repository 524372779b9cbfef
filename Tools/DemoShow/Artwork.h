#pragma once

#include <span>
#include <string>

#include "Core/Imaging/Image.h"
#include "DemoShow/Building.h"

// The pictures of the show, all computed.
namespace DemoShow {

struct GoboPicture {
    String Name;
    Core::Types::Ref<Core::Imaging::Image> Image;
};

std::span<const GoboPicture> GetGoboPictures();

constexpr const char* laserFileName = "Demo.ild";
std::string MakeLaserFile();  // a sheet of light that waves, in the format of ILDA

}  // namespace DemoShow
