// Project files on the disk:
//
//   u32      size of the whole file
//   tree     "Project" with its "SoftwareVersion", and in old files (see ProjectTree.cpp)
//   everything stream   in newer files (see ProjectStream.cpp) everything else
//
// Saving writes "~Name.tmp" beside the project and then moves it over the old file.

#include <algorithm>

#include "Core/IO/BlockTree.h"
#include "Core/IO/File.h"
#include "Core/IO/FileStreamReader.h"
#include "Core/IO/FileStreamWriter.h"
#include "Core/IO/Path.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

using Core::Types::Ref;
using Core::Types::String;
using DiskFile = Core::IO::File;

namespace {

bool OffersRecovery(Project::LoadCode code) {
    return code != Project::LoadCode::Foreign && code != Project::LoadCode::TooNew;
}

}  // namespace

String Project::GetTemporaryFileName(const String& path) {
    const String name = Core::IO::Path::GetFileName(path);
    const size_t length = name.GetLength();
    const String stem = name.Substring(0, length > 4 ? length - 4 : 0);
    return Core::IO::Path::Join(Core::IO::Path::GetDirectory(path),
                                String::FormatWithString(U"~{0}.tmp", stem).ToString());
}

std::unique_ptr<Project> Project::Open(ProjectDeserializationContext& context, const String& path,
                                       const std::function<bool()>& wantsRecovery,
                                       LoadResult& result) {
    const String temporary = GetTemporaryFileName(path);
    if (auto project = Load(context, path, result)) {
        DiskFile::DeleteUnused(temporary);  // another program may be saving
        return project;
    }
    if (!OffersRecovery(result.Code) || !DiskFile::Exists(temporary) || !wantsRecovery ||
        !wantsRecovery())
        return nullptr;
    ProjectDeserializationContext recovery;
    recovery.ImageLookup = context.ImageLookup;
    // A file that only cannot be opened now, as somebody else has it, may be sound.
    const bool replaces = result.Code != LoadCode::Locked;
    auto project = Load(recovery, temporary, result);
    if (project) {
        // The temporary file is no place to save to: it goes as soon as the project opens again.
        const bool replaced = replaces && DiskFile::Replace(temporary, path);
        project->File = replaced ? new DiskFile(path) : nullptr;
    }
    return project;
}

std::unique_ptr<Project> Project::Load(ProjectDeserializationContext& context, const String& path,
                                       LoadResult& result) {
    const auto fail = [&](LoadCode code) {
        result.Code = code;
        return nullptr;
    };
    result = {};
    if (!DiskFile::Exists(path))
        return fail(LoadCode::Missing);
    const Ref<DiskFile> file(new DiskFile(path));
    if (!file->OpenForReading())
        return fail(LoadCode::Locked);
    Core::IO::FileStreamReader reader(*file);
    const uint32_t size = reader.ReadUInt32();
    if (size == 0 || size != uint32_t(file->GetSize()))
        return fail(LoadCode::WrongSize);
    const auto tree = Core::IO::BlockTree::ReadFromStream(reader);
    if (!tree)
        return fail(LoadCode::Damaged);

    const std::u32string_view name = path.View();
    auto project = DeserializeBlockTree(context, *tree, name.ends_with(U"v9o"), result.Code);
    if (result.Code == LoadCode::ContentIsStream) {
        result.Code = LoadCode::Loaded;
        project = Deserialize(context, reader, result);
    }
    file->Close();
    if (project)
        project->File = file;
    return project;
}

bool Project::Save(ProjectSerializationContext& context, const String& path) {
    const String temporary = GetTemporaryFileName(path);
    DiskFile file(temporary);
    Core::IO::FileStreamWriter writer(file);
    const auto writeNode = [&](const String& name, uint32_t dataSize) {
        writer.WriteUcs1Text(name);
        writer.WriteUInt32(dataSize);
    };
    writer.WriteUInt32(0);  // the size, which is not known yet
    writeNode(U"Project", 0);
    writer.WriteUInt32(1);
    writeNode(U"SoftwareVersion", 4);
    writer.WriteUInt32(std::max(context.Version, firstVersionWithStream));
    writer.WriteUInt32(0);
    Serialize(context, writer);
    writer.Finish();
    const uint32_t size = writer.GetPosition();
    if (writer.HasFailed() || !file.Rewrite(0, &size, sizeof size))
        context.SetError();
    // A file that is not whole never takes the place of the old one.
    if (context.HasFailed()) {
        file.Discard();
        return false;
    }
    if (!file.CloseOver(path)) {
        context.SetError();
        return false;
    }
    File = new DiskFile(path);
    return true;
}

}  // namespace Model::Base
