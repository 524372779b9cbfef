// Writes the concert that the program opens when the user has no project yet, and beside it the
// file that its laser plays.
//
//   demo-show Demo.v9p
//   demo-show --no-thumbnails Demo.v9p   without a graphics device
//   demo-show --empty Starter.v9p        only its views and universes

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string_view>

#include "Core/FreeTypeFace.h"
#include "Core/Resource.h"
#include "DemoShow/Artwork.h"
#include "DemoShow/Photographer.h"
#include "DemoShow/Show.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Views/RenderingSettings.h"
#include "Model/Base/Views/SimulatorView.h"
#include "UI/Gx/Device/D3D11Renderer.h"
#include "UI/Gx/Resources/RenderResources.h"

using namespace Model::Base;
using Core::Types::String;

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

bool Save(Project& project, const String& path) {
    ProjectSerializationContext context;
    return project.Save(context, path);
}

// From the file that the project has been saved to. False when nothing here can draw.
bool AddThumbnails(Project& project, const String& path) {
    if (!Core::Resource::Initialize() || !Core::FreeTypeFace::InitializeLibrary())
        return false;
    auto adapter = Core::Windows::Direct3D11::Adapter::Create();
    const auto renderer = adapter ? UI::Gx::D3D11Renderer::Create(std::move(adapter)) : nullptr;
    const auto resources = renderer ? UI::Gx::RenderResources::Create(*renderer, nullptr) : nullptr;
    if (!resources)
        return false;
    DemoShow::Photographer photographer(*resources);
    const Project* const opened = photographer.Open(path);
    for (uint32_t i = 0; opened && i < opened->Snapshots.GetCount(); ++i) {
        photographer.Play(*opened->Snapshots[i]);
        project.Snapshots[i]->Thumbnail.SetWithoutUndo(
            photographer.Take(*opened->SimulatorViews[0], 256, 144));
    }
    return opened != nullptr;
}

bool WriteShow(const char* file, bool withThumbnails) {
    const String path = String::FromUtf8(file);
    Project project;
    DemoShow::BuildShow(project);
    SuitThisMachine(*project.RenderingSettings.Get());
    if (!WriteLaserFile(file) || !Save(project, path))
        return false;
    const bool hasThumbnails = withThumbnails && AddThumbnails(project, path);
    return !hasThumbnails || Save(project, path);
}

bool WriteEmptyStage(const char* file) {
    Project project;
    DemoShow::BuildEmptyStage(project);
    return Save(project, String::FromUtf8(file));
}

}  // namespace

int main(int argc, char** argv) {
    const std::string_view option = argc == 3 ? argv[1] : "";
    if (argc != 2 && option != "--empty" && option != "--no-thumbnails") {
        std::fprintf(stderr, "Usage: %s [--empty | --no-thumbnails] FILE.v9p\n", argv[0]);
        return 2;
    }
    const char* const file = argv[argc - 1];
    if (option == "--empty" ? WriteEmptyStage(file) : WriteShow(file, option.empty()))
        return 0;
    std::fprintf(stderr, "%s: cannot be written\n", file);
    return 1;
}
