/*
 * Times saving and loading a project of 50,000 cameras against zlib compressing and inflating the
 * same kind of content in memory. Fill makes the cameras, GetContent serializes them once, and
 * main compares the two round trips. The worker pool runs from before the project is made until
 * the timing is over.
 */
#include <zlib.h>

#include <cstdlib>
#include <string>
#include <vector>

#include "Core/Concurrency/WorkerThread.h"
#include "Core/IO/Buffer.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Views/Camera.h"
#include "Ratio.h"
#include "Support/TemporaryFolder.h"

using namespace Model::Base;
using Core::Types::String;

namespace {

constexpr uint32_t lastUncompressedVersion = 2019000002;

void Fill(Project& project) {
    // Held until the function returns, so all the cameras are added under one lock.
    const DocumentWriteTransactionLock lock(&project);
    for (int32_t index = 0; index < 50000; ++index) {
        auto camera = std::make_unique<Camera>(&project);
        // A grid 100 wide and 500 deep: camera 250 stands at x = 50, z = 2.
        camera->Transformation.Edit().SetTranslation(
            {float(index % 100), 0.0f, float(index / 100)});
        camera->Unit.Edit() = String::FormatWithInt(U"{0}", index).ToString();
        project.Objects.AddWithoutUndo(std::move(camera));
    }
}

// What the program has to compress and inflate again.
std::vector<uint8_t> GetContent(Project& project) {
    Core::IO::Buffer buffer;
    Core::IO::MemoryStreamWriter writer(buffer);
    ProjectSerializationContext context;
    context.Version = lastUncompressedVersion;
    project.Serialize(context, writer);
    // Copies the bytes out, because buffer ends with this function.
    return {buffer.data, buffer.data + buffer.length};
}

}  // namespace

int main() {
    Core::Concurrency::WorkerThread::StartPool();
    const TemporaryFolder folder;
    const String path = folder.Get("Large.v9p");
    Project project;
    Fill(project);
    const std::vector<uint8_t> content = GetContent(project);
    const bool isFast = PrintRatio(
        "Saving and loading 50,000 objects / zlib alone", 2.5,
        [&] {
            ProjectSerializationContext writing;
            project.Save(writing, path);
            ProjectDeserializationContext reading;
            Project::LoadResult result;
            // A failed load ends the program, so its time cannot pass for a result.
            if (!Project::Load(reading, path, result))
                std::abort();
        },
        [&] {
            // compressBound gives the worst case, so compress2 has room for content of any kind.
            // size goes in as the capacity and comes back as the length written, which uncompress
            // needs as the length of its input.
            std::vector<uint8_t> compressed(compressBound(content.size()));
            uLongf size = compressed.size();
            compress2(compressed.data(), &size, content.data(), content.size(), 3);
            std::vector<uint8_t> inflated(content.size());
            uLongf inflatedSize = inflated.size();
            uncompress(inflated.data(), &inflatedSize, compressed.data(), size);
            Use(inflated);
        },
        5);
    Core::Concurrency::WorkerThread::StopPool();
    return isFast ? 0 : 1;
}
