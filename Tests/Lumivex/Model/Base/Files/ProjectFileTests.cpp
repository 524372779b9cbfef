/*
 * Tests how whole projects are written, read, saved and recovered. The stream cases fill a sample
 * project, send it through the functions of ProjectBytes and then compare it, cut it short or flip
 * bits in it. The cases on disk share one project path and one temporary path, and move files
 * between them to imitate interrupted saves. The tree cases assemble an old file element by
 * element and check what the conversion makes of it.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <bit>
#include <functional>
#include <span>
#include <string>
#include <thread>
#include <vector>

#include "Core/IO/BlockTree.h"
#include "Core/IO/Buffer.h"
#include "Core/IO/File.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Process.h"
#include "Lumivex/Model/Base/Files/ProjectBytes.h"
#include "Lumivex/Model/Base/Files/SampleProject.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Views/RenderingSettings.h"
#include "Support/BlockTreeBytes.h"
#include "Support/PrintString.h"
#include "Support/TemporaryFolder.h"

namespace Model::Base {
namespace {

using Core::Imaging::Image;
using Core::IO::Buffer;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;
using DiskFile = Core::IO::File;
using LoadCode = Project::LoadCode;
using ProjectBytes::Read;
using ProjectBytes::Write;

TEST(ProjectFileTest, NewestVersionKeepsEverything) {
    Project project;
    FillSampleProject(project);
    const std::vector<uint8_t> written = Write(project, ProjectSerializationContext::newestVersion);
    Project::LoadResult result;
    const auto read = Read(written, result);
    ASSERT_TRUE(read) << testing::PrintToString(result.Message);
    EXPECT_EQ(read->ProjectName.Get(), project.ProjectName.Get());
    EXPECT_EQ(read->CurrentScene.Get(), read->Scenes[1]);
    EXPECT_EQ(read->CurrentDrawingLayer.Get(), read->Layers[0]);
    EXPECT_EQ(read->SimulatorViews[0]->LayerSet.Get(), read->LayerSets[0]);
    EXPECT_TRUE(read->SimulatorViews[0]->Camera->IsTopView());
    EXPECT_EQ(read->DmxUniverses[0]->GetEffectiveLevels()[7], 200);
    // The sample adds a group and a reflection plane before its camera, so the camera is object 2.
    // The cast relies on that order.
    const auto& camera = static_cast<const Camera&>(*read->Objects[2]);
    EXPECT_EQ(camera.Patch.Get(), read->DmxUniverses[0]);
    EXPECT_EQ(camera.Patch.Channel, 100);
    EXPECT_EQ(read->GetImageStore()->GetCount(), 1u);
    EXPECT_EQ(read->WindowSettings.Find(U"Drafter")->GetCount(), 1u);
    const Snapshot& snapshot = *read->Snapshots[0];
    EXPECT_EQ(snapshot.Name.Get(), U"Look");
    EXPECT_EQ(snapshot.FrameRate, 25u);
    EXPECT_EQ(snapshot.GetDuration(), 40u);
    EXPECT_TRUE(snapshot.UsesCameraRecords());
    // The numbers come from MakeSnapshot: "levels" gives 6 bytes, "picture" 7, and the second,
    // empty FCR element a record without levels. The sample states no exposure, which must read as
    // not recorded.
    const Snapshot::Frame& frame = snapshot.GetFrames().at(0);
    EXPECT_EQ(frame.TimeOffset, 40u);
    EXPECT_EQ(frame.CameraRecords.at(0).Exposure, Snapshot::CameraRecord::notRecorded);
    EXPECT_EQ(frame.DmxLevelsRecords.at(0).Levels.GetCount(), 6u);
    EXPECT_TRUE(frame.DmxLevelsRecords.at(1).Levels.IsEmpty());
    ASSERT_TRUE(frame.FindMediaStreamRecord(U"Key"));
    EXPECT_EQ(frame.FindMediaStreamRecord(U"Key")->VideoFrameData.GetCount(), 7u);
    EXPECT_FALSE(frame.FindMediaStreamRecord(nullptr));
}

TEST(ProjectFileTest, SettingsOfTheMachineStayOnIt) {
    Project project;
    project.RenderingSettings->Priority.SetWithoutUndo(4);
    project.RenderingSettings->HeatmapMax.SetWithoutUndo(99.0f);
    UISettings::Bytes state;
    state.Append(42);
    project.WindowSettings.StoreWindowState(U"Window", {}, state);
    // This is the last uncompressed version, so the serial number can be found and altered in the
    // plain bytes.
    std::vector<uint8_t> written = Write(project, 2019000002);  // without those of the renderer
    const auto getWindowState = [&] {
        Project::LoadResult result;
        return Read(written, result)->WindowSettings.LoadWindowState(U"Window", {});
    };
    ASSERT_TRUE(getWindowState());
    EXPECT_EQ((*getWindowState())[0], 42);
    const uint32_t machine = Core::Process::GetSystemVolumeSerialNumber();
    const auto leave = [&](std::span<uint8_t> bytes) {
        const auto* serial = reinterpret_cast<const uint8_t*>(&machine);
        *std::search(bytes.begin(), bytes.end(), serial, serial + sizeof machine) ^= 1;
    };
    leave(written);
    EXPECT_FALSE(getWindowState());

    Buffer record;
    Core::IO::MemoryStreamWriter writer(record);
    ProjectSerializationContext target;
    project.RenderingSettings->Serialize(target, writer);
    // The first pass reads the record with this machine's serial number, and the priority of 4
    // holds. In the second the number no longer matches: the priority becomes 2, while HeatmapMax
    // goes with the project and stays at 99.
    for (const int32_t expected : {4, 2}) {
        ProjectDeserializationContext context;
        context.Version = target.Version;
        Core::IO::MemoryStreamReader reader(record.data, record.length);
        RenderingSettings settings(nullptr);
        settings.Deserialize(context, reader);
        EXPECT_EQ(settings.Priority, expected);
        EXPECT_EQ(settings.HeatmapMax, 99.0f);
        leave({record.data, record.length});
    }
}

TEST(ProjectFileTest, CameraKeepsItsAmbientColorRedFirst) {
    Camera camera(nullptr);
    camera.AmbientLightingColor.SetWithoutUndo({10, 20, 30, 40});
    Buffer stream;
    Core::IO::MemoryStreamWriter writer(stream);
    ProjectSerializationContext context;
    camera.SerializeRecord(context, writer);
    const std::string_view bytes(reinterpret_cast<const char*>(stream.data), stream.length);
    EXPECT_NE(bytes.find("\x0A\x14\x1E\x28"), bytes.npos);
}

TEST(ProjectFileTest, RefusesWhatIsCutOrDamagedAnywhere) {
    Project project;
    FillSampleProject(project);
    for (const uint32_t version : {2023000013u, ProjectSerializationContext::newestVersion}) {
        const std::vector<uint8_t> written = Write(project, version);
        Project::LoadResult result;
        for (uint32_t length = 0; length < written.size() - 4; length += 97) {
            EXPECT_FALSE(Read(std::span(written).first(length), result)) << length;
            EXPECT_NE(result.Code, LoadCode::Loaded);
        }
    }
    std::vector<uint8_t> newer = Write(project, ProjectSerializationContext::newestVersion);
    // Begins behind the flag, the version and the empty text, which fill bytes 0 to 8 in the
    // layout that ProjectBytes unpacks. Repeating the XOR at the end of a round restores the byte,
    // so one bit is wrong at a time.
    for (uint32_t place = 9; place < newer.size() - 4; place += 89) {
        newer[place] ^= 0x10;
        Project::LoadResult result;
        EXPECT_FALSE(Read(newer, result)) << place;
        newer[place] ^= 0x10;
    }
    const uint32_t tooNew = ProjectSerializationContext::newestVersion + 1;
    // The version lies at offset 1, behind the flag byte and ahead of the checked part. A higher
    // number must therefore be reported as TooNew and not as damage.
    std::memcpy(newer.data() + 1, &tooNew, 4);
    Project::LoadResult result;
    EXPECT_FALSE(Read(newer, result));
    EXPECT_EQ(result.Code, LoadCode::TooNew);
}

class ProjectOnDiskTest : public testing::Test {
protected:
    bool Save(const String& name, const String& to) {
        Project project;
        project.ProjectName.SetWithoutUndo(name);
        ProjectSerializationContext context;
        return project.Save(context, to);
    }
    // The name of the project that opens, or null.
    String Open(bool recover) {
        // The callback answers whether an interrupted save may be used. By the time the test has
        // the name, the project is destroyed, and result keeps the outcome of the last call.
        ProjectDeserializationContext context;
        const auto project = Project::Open(
            context, path, [&] { return recover; }, result);
        return project ? project->ProjectName.Get() : String();
    }

    // Must be declared before the two paths, whose initialisers call it. The temporary name is the
    // one under which opening Show.v9p looks for an interrupted save.
    const TemporaryFolder folder;
    const String path = folder.Get("Show.v9p");
    const String temporary = folder.Get("~Show.tmp");
    Project::LoadResult result;
};

TEST_F(ProjectOnDiskTest, SavedProjectOpensAgain) {
    ASSERT_TRUE(Save(U"First", path));
    ASSERT_TRUE(Save(U"Second", path));
    EXPECT_EQ(Open(false), U"Second");
    EXPECT_FALSE(DiskFile::Exists(temporary));
    EXPECT_FALSE(Save(U"Third", folder.Get("no/Show.v9p")));
}

TEST_F(ProjectOnDiskTest, EveryFileHoldsItsPictures) {
    Project project;
    FillSampleProject(project);
    ProjectSerializationContext context;
    // The second round is the point: the same project has already written its pictures to one
    // file, and the next file must contain them again.
    for (int save = 0; save < 2; ++save) {
        ASSERT_TRUE(project.Save(context, path));
        ProjectDeserializationContext reading;
        const auto read = Project::Open(reading, path, nullptr, result);
        ASSERT_TRUE(read);
        EXPECT_TRUE(read->DrawingLogo.Get()) << save;
    }
}

TEST_F(ProjectOnDiskTest, InterruptedSaveIsOfferedWhenTheProjectIsDamaged) {
    // Imitates a save that was cut off: the complete content lies under the temporary name and the
    // project file is damaged. Declining recovery opens nothing and keeps the temporary file for a
    // later attempt. Accepting it puts the content back in place, so that the project then opens
    // without recovery.
    ASSERT_TRUE(Save(U"Saved", path));
    ASSERT_TRUE(DiskFile::Move(path, temporary));
    folder.Put("Show.v9p", "damaged");
    EXPECT_TRUE(Open(false).IsNull());
    EXPECT_TRUE(DiskFile::Exists(temporary));
    EXPECT_EQ(Open(true), U"Saved");
    EXPECT_FALSE(DiskFile::Exists(temporary));
    EXPECT_EQ(Open(false), U"Saved");

    ASSERT_TRUE(DiskFile::Copy(path, temporary));
    EXPECT_EQ(Open(true), U"Saved");
    EXPECT_FALSE(DiskFile::Exists(temporary)) << "no longer needed";
    ASSERT_TRUE(DiskFile::Move(path, temporary));
    EXPECT_EQ(Open(true), U"Saved") << "the project itself is missing";
}

TEST_F(ProjectOnDiskTest, RecoveryLeavesAProjectAloneThatIsInUse) {
    ASSERT_TRUE(Save(U"Saved", path));
    ASSERT_TRUE(DiskFile::Copy(path, temporary));
    // While this file is open for writing, recovery cannot replace it. The saved content still
    // opens, but the project has no file attached and the temporary file stays.
    DiskFile other(path);
    ASSERT_TRUE(other.OpenForWriting());
    ProjectDeserializationContext context;
    const auto project = Project::Open(
        context, path, [] { return true; }, result);
    ASSERT_TRUE(project);
    EXPECT_FALSE(project->File) << "the next opening would delete what is saved there";
    EXPECT_TRUE(DiskFile::Exists(temporary));
    other.Discard();
}

TEST_F(ProjectOnDiskTest, OpeningLeavesTheSaveOfAnotherProgramAlone) {
    ASSERT_TRUE(Save(U"Save", path));
    // Open fills the member result, so it must run on the other thread alone. Save works with
    // locals and stays on this one.
    std::atomic<bool> isDone = false;
    std::thread other([&] {
        while (!isDone)
            EXPECT_EQ(Open(false), U"Save");
    });
    // Failures are counted and checked after the join. A fatal assertion inside the loop would
    // leave the test with the thread still joinable, and its destructor would end the process.
    int failures = 0;
    for (int save = 0; save < 200; ++save)
        failures += !Save(U"Save", path);
    isDone = true;
    other.join();
    EXPECT_EQ(failures, 0);
}

// Copies the memory of the value as it is, so T must be trivially copyable, and its width decides
// the size of the element: Bytes(1) gives four bytes, uint16_t{9} two.
template <typename T>
std::string Bytes(const T& value) {
    return {reinterpret_cast<const char*>(&value), sizeof value};
}
// The terminating zero is included: "Old" takes 2 * (3 + 1) = 8 bytes.
std::string Text(const std::u16string& text) {
    return {reinterpret_cast<const char*>(text.c_str()), 2 * (text.size() + 1)};
}

std::unique_ptr<Project> ReadTree(const std::string& name, const std::vector<std::string>& children,
                                  LoadCode& code) {
    const std::string bytes = MakeBlockTree(name, {}, children);
    return ProjectBytes::ReadTree(bytes.data(), bytes.size(), code);
}

TEST(ProjectTreeTest, ConvertsOldFiles) {
    const std::string scene(16, '\x07'), universe(16, '\x05');
    const Matrix4f placement = Matrix4f::FromTranslation({0.0f, 3.0f, 0.0f});
    // Identifiers tie the elements together: sixteen bytes of 5 link the camera's patch to the
    // universe, sixteen bytes of 7 name the scene. The universe states no patch base, so the
    // conversion has to number it. The camera has one placement and IncludeInScenes set; it must
    // keep that placement and also gain a state for the scene.
    std::vector<std::string> content{
        MakeBlockTree("SoftwareVersion", Bytes(1080004)),
        MakeBlockTree("ProjectName", Text(u"Old")),
        MakeBlockTree("AuthorName", Text(u"First")),
        MakeBlockTree("DrawingAuthor", Text(u"Second")),
        MakeBlockTree("DMXUniverse", {},
                      {MakeBlockTree("Identifier", universe), MakeBlockTree("Name", Text(u"A"))}),
        MakeBlockTree("Scene", {}, {MakeBlockTree("Identifier", scene)}),
        MakeBlockTree("Selectable", {},
                      {MakeBlockTree("Camera", {},
                                     {MakeBlockTree("IncludeInScenes", Bytes(1)),
                                      MakeBlockTree("Transformation", Bytes(placement)),
                                      MakeBlockTree("DMXPatchChannel", Bytes(uint16_t{9})),
                                      MakeBlockTree("DMXPatchUniverse", universe)})}),
        MakeBlockTree("SimulatorView", {},
                      {MakeBlockTree("Name", Bytes(2)), MakeBlockTree("Type", Bytes(1)),
                       MakeBlockTree("Mode", Bytes(0)), MakeBlockTree("Camera")}),
        MakeBlockTree("CurrentSceneIdentifier", scene)};
    LoadCode code;
    const auto project = ReadTree("Project", content, code);
    ASSERT_TRUE(project);
    EXPECT_EQ(project->ProjectName.Get(), U"Old");
    EXPECT_EQ(project->DrawingAuthor.Get(), U"Second");
    EXPECT_EQ(project->DmxUniverses[0]->PatchBase, 1) << "universes get numbers";
    EXPECT_TRUE(project->SimulatorViews[0]->Camera->IsFrontView());
    const auto& camera = static_cast<const Camera&>(*project->Objects[0]);
    EXPECT_EQ(camera.Patch.Get(), project->DmxUniverses[0]);
    EXPECT_EQ(camera.GetSceneTransformation(), placement);
    EXPECT_TRUE(camera.FindSceneState(project->Scenes[0]));

    // The content was readable up to here, so Damaged can come from nothing but the added view. An
    // unknown root name counts as a foreign file instead.
    content.push_back(MakeBlockTree("SimulatorView"));
    EXPECT_FALSE(ReadTree("Project", content, code)) << "it has no camera";
    EXPECT_EQ(code, LoadCode::Damaged);
    EXPECT_FALSE(ReadTree("Projekt", {}, code));
    EXPECT_EQ(code, LoadCode::Foreign);
}

}  // namespace
}  // namespace Model::Base
