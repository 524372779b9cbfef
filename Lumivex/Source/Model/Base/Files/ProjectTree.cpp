// Projects of versions before 220000000: a tree of named elements.

#include "Core/IO/BlockTree.h"
#include "Model/Base/Bodies/Material.h"
#include "Model/Base/Dmx/Snapshot.h"
#include "Model/Base/Media/MediaPlayer.h"
#include "Model/Base/Objects/Object.h"
#include "Model/Base/Optics/FrameList.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Scene.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Plots/Plot.h"
#include "Model/Plots/PlotStyle.h"
#include "Model/Reports/Report.h"

namespace Model::Base {

using Core::IO::BlockTree;
using Core::Types::Uuid;

namespace {

// Before, the frame lists of a project are not read.
constexpr uint32_t firstVersionWithFrameLists = 1080004;

// Adds the element to the list of its kind; false for an element of another.
template <typename Node>
bool Take(ProjectDeserializationContext& context, const BlockTree& element, Project& project,
          DocumentNodeList<Node>& list) {
    // The list determines Node, and that class decides by the element whether it is one of its
    // own. A null result leaves the list untouched, so the caller can offer the same element to
    // the next list.
    auto node = Node::DeserializeBlockTree(context, element, &project);
    if (!node)
        return false;
    list.AddWithoutUndo(std::move(node));
    return true;
}

// Such projects had haze everywhere.
std::unique_ptr<Smoke> CreateHazeOfOldProject(Project* project) {
    auto smoke = std::make_unique<Smoke>(project);
    smoke->AutoSize.SetWithoutUndo(true);
    smoke->Width.SetWithoutUndo(40);
    smoke->Height.SetWithoutUndo(20);
    smoke->Depth.SetWithoutUndo(30);
    smoke->Transformation.Edit().SetTranslation({0, 10, 0});
    return smoke;
}

}  // namespace

// Also decides which format a file has. For newer files it returns null with ContentIsStream,
// which is no error: Load then resets the code and reads on with Deserialize. On success the code
// is left as the caller set it.
std::unique_ptr<Project> Project::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                       const BlockTree& root, bool isObjectFile,
                                                       LoadCode& code) {
    if (root.GetName() != U"Project") {
        code = LoadCode::Foreign;
        return nullptr;
    }
    uint32_t version = 0;
    root.ReadUInt32(context, U"SoftwareVersion", version);
    // The tree of a newer file holds little more than this version, so nothing further is taken
    // from it.
    if (version >= firstVersionWithStream) {
        code = LoadCode::ContentIsStream;
        return nullptr;
    }
    // Set before the tree is read, because the visitors and the frame lists depend on it.
    context.Version = version;
    auto project = std::make_unique<Project>();
    project->FileVersion = version;
    project->ReadTree(context, root, isObjectFile);
    context.EndRead();
    if (!context.HasFailed())
        return project;
    code = LoadCode::Damaged;
    return nullptr;
}

void Project::ReadTree(ProjectDeserializationContext& context, const BlockTree& root,
                       bool isObjectFile) {
    const DocumentWriteTransactionLock lock(this);
    // Images and body models are read ahead of the rest, wherever they stand among the children,
    // so that what is read later, such as the logo, finds the image store filled.
    for (const auto& child : root.GetChildren())
        imageStore->DeserializeBlockTree(context, *child);
    if (const BlockTree* meshes = root.FindChild(U"BodyModelStore"))
        StoredBodyModel::ReadStoreElement(context, *meshes, this);

    VisitTitles(RecordVisitor(context, root));
    DrawingLogo.Edit() =
        ImageStoredImage::DeserializeBlockTree(context, root, U"DrawingLogo", GetImageStore());
    // Kept for the whole function: elements are found by name, so the fields at the end can be
    // visited after the children, whatever their place in the file.
    RecordVisitor fields(context, root);
    // Author and version may each appear under two names. Both go to the same property, and the
    // second name is visited last, so it prevails if an element has both.
    fields.Visit(DrawingAuthor, U"AuthorName");
    fields.Visit(DrawingAuthor, U"DrawingAuthor");
    fields.Visit(DrawingVersion, U"VersionName");
    fields.Visit(DrawingVersion, U"DrawingVersion");
    VisitInformation(RecordVisitor(context, root));
    if (const BlockTree* settings = root.FindChild(U"UISettings"))
        WindowSettings.Unstream(context, *settings);

    for (const auto& child : root.GetChildren()) {
        // An error in one child ends the whole reading; DeserializeBlockTree then drops the
        // project.
        if (context.HasFailed())
            return;
        if (child->GetName() == U"Selectable") {
            if (auto object = context.DeserializeObjectBlockTree(*child, this))
                Objects.AddWithoutUndo(std::move(object));
        } else if (child->GetName() == U"FrameList") {
            // An element of an older version is passed over here and is not offered to the other
            // lists: 1080003 skips it, 1080004 reads it.
            if (context.Version >= firstVersionWithFrameLists)
                Take(context, *child, *this, FrameLists);
        } else if (Take(context, *child, *this, DmxUniverses)) {
            // The universe just taken is the last in its list, so the index is valid.
            AddToLayerSets(*DmxUniverses[DmxUniverses.GetCount() - 1]);
        } else {
            // The chain stops at the first list that takes the element. The result is not needed:
            // an element that no list takes is simply left out.
            Take(context, *child, *this, SimulatorViews) || Take(context, *child, *this, Layers) ||
                Take(context, *child, *this, LayerSets) ||
                Take(context, *child, *this, PlotStyles) ||
                Take(context, *child, *this, MediaPlayers) ||
                Take(context, *child, *this, Materials) ||
                Take(context, *child, *this, Snapshots) || Take(context, *child, *this, Scenes) ||
                Take(context, *child, *this, Filters) || Take(context, *child, *this, Gobos) ||
                Take(context, *child, *this, Plots) || Take(context, *child, *this, Reports);
        }
    }
    // The check in the loop comes before each child, so a failure in the last one is noticed only
    // here.
    if (context.HasFailed())
        return;
    ResolveReferences(context);
    // No version check is needed as in ReadContent, since each tree is older than the universe
    // numbers.
    NumberDmxUniverses();
    // Has to come after the children, as only then is it known which images are in use.
    imageStore->ReleaseUnused();
    if (const BlockTree* address = root.FindChild(U"PatchStartAddress"))
        PatchStartAddress.DeserializeBlockTree(context, *address);
    fields.Visit(PatchFixtureOverlap, U"PatchFixtureOverlap");
    Uuid scene, layer;
    fields.Visit(scene, U"CurrentSceneIdentifier");
    fields.Visit(layer, U"CurrentDrawingLayerIdentifier");
    // Trees always have the states of their objects in the scenes, hence the fixed true.
    SetCurrent(scene, layer, context, true);
    // An object file without views gets default ones and no haze. Every other project gets the
    // haze.
    if (isObjectFile && SimulatorViews.IsEmpty())
        CreateDefaultSimulatorViews();
    else
        Objects.AddWithoutUndo(CreateHazeOfOldProject(this));
    context.Materials.RemoveSources(*this);
}

}  // namespace Model::Base
