// Writes the concert that the program opens when the user has no project yet, and beside it the
// file that its laser plays.
//
//   demo-show Demo.v9p
//   demo-show --empty Starter.v9p      only its views and universes

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string_view>

#include "DemoShow/Artwork.h"
#include "DemoShow/Show.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Views/RenderingSettings.h"

using namespace Model::Base;

namespace {

// Without a graphics card the adaptive quality would give up sharpness for a frame rate that it
// cannot reach anyway.
void SuitThisMachine(RenderingSettings& settings) {
    std::error_code error;
    for (const char* device : {"/dev/dri/renderD128", "/dev/nvidia0", "/dev/dxg"}) {
        if (std::filesystem::exists(device, error))
            return;
    }
    settings.AdaptiveQuality.SetWithoutUndo(false);
    settings.Priority.SetWithoutUndo(0);
    settings.ResolutionLimit.SetWithoutUndo(720);
}

bool WriteLaserFile(std::filesystem::path besideProject) {
    std::ofstream file(besideProject.replace_filename(DemoShow::laserFileName), std::ios::binary);
    return bool(file << DemoShow::MakeLaserFile() << std::flush);
}

}  // namespace

int main(int argc, char** argv) {
    const bool isEmpty = argc == 3 && argv[1] == std::string_view("--empty");
    if (argc != 2 && !isEmpty) {
        std::fprintf(stderr, "Usage: %s [--empty] FILE.v9p\n", argv[0]);
        return 2;
    }
    const char* const path = argv[argc - 1];
    Project project;
    if (isEmpty) {
        DemoShow::BuildEmptyStage(project);
    } else {
        DemoShow::BuildShow(project);
        SuitThisMachine(*project.RenderingSettings.Get());
    }
    ProjectSerializationContext context;
    if (project.Save(context, Core::Types::String::FromUtf8(path)) &&
        (isEmpty || WriteLaserFile(path)))
        return 0;
    std::fprintf(stderr, "%s: cannot be written\n", path);
    return 1;
}
