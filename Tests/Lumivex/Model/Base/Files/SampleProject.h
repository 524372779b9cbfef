/*
 * Fills a project with sample content of many kinds, for tests that write it and read it back.
 * FillSampleProject is the entry: it creates the logo, layer, universe, scenes and views, then
 * calls the helpers for scenery, media, drafting, fixtures and trusses, which link their objects
 * to what is already there. The project takes over what is added, and the pointers that come back
 * serve to set up links between objects. Nothing here is meant to leave undo steps. Tests refer to
 * some objects by index, so the order of the additions is part of what they rely on.
 */
#pragma once

#include <memory>
#include <string>

#include "Core/IO/BlockTree.h"
#include "Lumivex/Model/Base/Fixtures/SampleFixtures.h"
#include "Lumivex/Model/Plots/SamplePages.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Dmx/Snapshot.h"
#include "Model/Base/Drafting/Measure.h"
#include "Model/Base/Drafting/Snapper.h"
#include "Model/Base/Drafting/Symbol.h"
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Media/MappingRegion.h"
#include "Model/Base/Media/MediaPlayer.h"
#include "Model/Base/Media/TextureGenerator.h"
#include "Model/Base/Media/VideoCapture.h"
#include "Model/Base/Objects/Group.h"
#include "Model/Base/Optics/FrameList.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Scene.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Scenery/EnvironmentImage.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/RasterImage.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Scenery/ReportItem.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Scenery/Truss.h"
#include "Model/Base/Views/CameraPosition.h"
#include "Model/Base/Views/CameraPositionCatalog.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Wizards/Wizard.h"
#include "Support/BlockTreeBytes.h"

namespace Model::Base {

// Only files bring snapshots.
inline std::unique_ptr<Snapshot> MakeSnapshot(Project& project) {
    // 40 as four little-endian bytes. The length is given because the literal contains zeros.
    const std::string number("\x28\0\0\0", 4), identifier(16, 'i');
    // The lengths 5 and 4 include the terminating zero of the two names, while "levels" and
    // "picture" go in without one and count as 6 and 7 bytes. The reader has to skip the element
    // Unknown, and the second, empty FCR must give a record without levels.
    const std::string bytes = MakeBlockTree(
        "Snapshot", {},
        {MakeBlockTree("Name", std::string("Look", 5)), MakeBlockTree("Duration", number),
         MakeBlockTree(
             "Frame", {},
             {MakeBlockTree("TimeOffset", number), MakeBlockTree("Unknown"),
              MakeBlockTree("CR", {}, {MakeBlockTree("CI", identifier)}),
              MakeBlockTree("FCR", {},
                            {MakeBlockTree("FI", identifier), MakeBlockTree("AMLI", identifier),
                             MakeBlockTree("LV", "levels")}),
              MakeBlockTree("FCR"),
              MakeBlockTree("MSFR", {},
                            {MakeBlockTree("MSRD", std::string("Key", 4)),
                             MakeBlockTree("VFD", "picture")})})});
    ProjectDeserializationContext context;
    // The bytes above must form a valid tree, for the result is dereferenced at once. The tree is
    // a temporary that ends with this statement, so the snapshot cannot keep references into it.
    return Snapshot::DeserializeBlockTree(
        context, *Core::IO::BlockTree::ReadFromMemory(bytes.data(), uint32_t(bytes.size())),
        &project);
}

inline void AddSampleMedia(Project& project, DmxUniverse* universe) {
    for (const auto type : {TextureGenerator::Types::Matrix, TextureGenerator::Types::StarCloth}) {
        auto* generator = project.TextureGenerators.AddWithoutUndo(
            std::make_unique<TextureGenerator>(&project, type));
        generator->LEDDiameter.Set(60, false);  // a small picture, for it is made at every reading
        generator->Patch.Set(universe, 200, false);
    }
    auto* player = project.MediaPlayers.AddWithoutUndo(std::make_unique<MediaPlayer>(&project));
    player->Playlist.AddWithoutUndo(
        std::make_unique<MediaPlayer::PlaylistEntry>(&project, U"Storm.mp4"));
    player->Patch.Set(universe, 300, false);
    project.VideoCaptures.AddWithoutUndo(std::make_unique<VideoCapture>(&project));
    project.MappingRegions.AddWithoutUndo(std::make_unique<MappingRegion>(&project));
    // Uses the first texture generator and so has to come after the loop above.
    project.Materials.AddWithoutUndo(std::make_unique<Material>(&project))
        ->TextureGenerator.Set(project.TextureGenerators[0], false);
}

inline void AddSampleDrafting(Project& project) {
    using Types = Measure::Types;
    for (const Types type : {Types::Distance, Types::Angle, Types::Ruler, Types::Cable}) {
        auto* measure = project.Objects.AddWithoutUndo(std::make_unique<Measure>(&project, type));
        // With the other handle left at the origin, the distance is √(9 + 16 + 144) = 13.
        measure->Handles[1]->SetSceneTransformation(
            Core::Types::Composite::Matrix4f::FromTranslation({3, 4, 12}), false);
        measure->IncludeInScenes.SetWithoutUndo(true);
    }
    for (const auto type : {Snapper::Types::Point, Snapper::Types::Line, Snapper::Types::Circular})
        project.Objects.AddWithoutUndo(std::make_unique<Snapper>(&project, type));
    project.Objects.AddWithoutUndo(std::make_unique<Symbol>(&project))
        ->PlotSymbol.Set(std::make_unique<PlotSymbol>(&project), false);
    project.PlotSymbols.AddWithoutUndo(std::make_unique<PlotSymbol>(&project));
    // Needs the first universe, and the raster image below needs the logo, so both must be set up
    // before this function is called.
    project.Objects.AddWithoutUndo(std::make_unique<ReportItem>(&project))
        ->Patch.Set(project.DmxUniverses[0], 500, false);
    project.Objects.AddWithoutUndo(std::make_unique<RasterImage>(&project))
        ->Image.SetWithoutUndo(ImageStoredImageData::Create(
            project.DrawingLogo.Get()->GetImage()->GetImageData(), project.GetImageStore()));
}

inline void AddSampleTrusses(Project& project) {
    project.Objects.AddWithoutUndo(std::make_unique<Truss>(&project, TrussType::Triangle))
        ->CircleAngle.SetWithoutUndo(20);
    auto junction = std::make_unique<Truss>(&project, TrussType::SquareT);
    // A T has three legs, at the indices 0, 1 and 3; the entry at 2 is left as it is.
    for (const int leg : {0, 1, 3})
        junction->LegLengths[leg].SetWithoutUndo(0.5f);
    project.Objects.AddWithoutUndo(std::move(junction));
}

// One triangle, which one joint moves.
inline Core::Types::Ref<BodyModel> MakeRiggedModel() {
    BodyModelBuilder builder;
    // Full weight on a single joint, and the same skin for the three corners, so the triangle
    // moves as a whole.
    const BodyModel::VertexSkin skin{{}, {1}}, skins[] = {skin, skin, skin};
    Core::Types::Triangle triangle;
    triangle.corners[1].x = triangle.corners[2].y = 1;
    builder.Model->AddTriangle(triangle, nullptr, skins);
    builder.Model->Rig.emplace().Root.Children.emplace_back().IsJoint = true;
    BodyAnimation& animation = builder.Model->Animations.emplace_back();
    animation.Channels.push_back({0, 0, BodyAnimation::Paths::Translation});
    BodyAnimationSampler& sampler = animation.Samplers.emplace_back();
    // Two keys, at 0 and 1, move x from 0 to 1. Values go in by fours although a translation uses
    // three of them, and times and values must be appended in step.
    for (const float key : {0.0f, 1.0f}) {
        sampler.KeyTimes.Append(key);
        sampler.Values.Append({key, 0, 0, 0});
    }
    return builder.Finish();
}

inline void AddSampleScenery(Project& project, const Material::Texture& texture) {
    Material* material = project.Materials.AddWithoutUndo(std::make_unique<Material>(&project));
    material->BaseColorTexture.SetWithoutUndo(texture);
    material->Roughness.SetWithoutUndo(0.25f);
    BodyModelBuilder flat;
    flat.AddFlatQuad({{{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}}, 15);
    // One plain and one rigged model. Both pieces get a clone of the material for their slot,
    // while the original stays in the project's list.
    for (const auto& model : {flat.Finish(), MakeRiggedModel()}) {
        Static* piece = project.Objects.AddWithoutUndo(std::make_unique<Static>(&project));
        piece->Body->Model.SetWithoutUndo(StoredBodyModel::FindOrCreate(model, &project));
        piece->MaterialSlot.Material.Set(material->Clone(&project, false), false);
    }
    Smoke* smoke = project.Objects.AddWithoutUndo(std::make_unique<Smoke>(&project));
    smoke->Patch.Set(project.DmxUniverses[0], 6, false);
    using Kinds = Wizards::Wizard::Kinds;
    // Counts through the values of the enum up to and including Polygon, so it depends on them
    // being consecutive. A kind numbered after Polygon would be left out.
    for (uint32_t kind = 0; kind <= uint32_t(Kinds::Polygon); ++kind)
        project.Objects.AddWithoutUndo(Wizards::Wizard::Create(Kinds(kind), &project));
}

inline void AddSampleFixtures(Project& project, DmxUniverse* universe) {
    using namespace Samples;
    auto* group = project.FixtureGroups.AddWithoutUndo(std::make_unique<FixtureGroup>(&project));
    // Patches the first controller, so what the Make functions return must have one, then hands
    // the fixture to the project and lists it in the group. The pointer comes from the project
    // because made is empty after the move.
    const auto add = [&](auto made) {
        made->Controllers[0]->Patch.Set(universe, 4, false);
        auto* fixture = project.Objects.AddWithoutUndo(std::move(made));
        group->Entries.AddWithoutUndo(
            std::make_unique<FixtureGroup::FixtureEntry>(&project, *fixture));
        return fixture;
    };
    LightingFixture* profile = add(MakeProfile(&project));
    // Yoke and scroller are handed to the profile and do not become objects of the project. The
    // hoist further down goes through add first, so the project owns it and the profile merely
    // refers to it.
    profile->Yoke.Set(MakeYoke(&project), false);
    profile->FrontMount.Set(MakeScroller(&project), false);
    profile->ExternalAccessory.SetWithoutUndo(LightingFixture::AccessoryTypes::Barndoors);
    profile->MotionFixture.Set(add(MakeHoist(&project)), false);
    add(MakeSpot(&project))->PlotSymbol.Set(std::make_unique<PlotSymbol>(&project), false);
    add(MakeMirror(&project, Types::Mirror));
    add(MakeBulb(&project));
    add(MakeJet(&project, EffectFixture::EffectKinds::Water));
}

// Adds one of everything that a project can hold.
inline void FillSampleProject(Project& project) {
    using Core::Imaging::Image;
    using Core::Types::Ref;
    using Core::Types::String;
    using Core::Types::Uuid;
    // Held to the end of the function and so during the helpers as well. The order of the steps
    // counts, because later ones pick up by index or pointer what earlier ones have added.
    const DocumentWriteTransactionLock lock(&project);
    project.ProjectName.SetWithoutUndo(U"Königin der Nacht");
    project.CloneOffset.SetWithoutUndo({1.0f, 2.0f, 3.0f});
    // The sky, the gobo, the raster image and the scenery material reuse this one small image, and
    // the test of the newest version expects a single picture in the store after reading.
    const Ref<Image> logo = Image::Create(Uuid::CreateRandom(), 8, 8);
    project.DrawingLogo.SetWithoutUndo(ImageStoredImage::Create(logo, project.GetImageStore()));

    Layer* layer = project.Layers.AddWithoutUndo(std::make_unique<Layer>(&project));
    layer->Name.SetWithoutUndo(U"Front of house");
    FilterSet* set = project.LayerSets.AddWithoutUndo(std::make_unique<FilterSet>(&project));
    set->Name.SetWithoutUndo(U"All");
    set->AddItem(*layer, false);
    DmxUniverse* universe =
        project.DmxUniverses.AddWithoutUndo(std::make_unique<DmxUniverse>(&project));
    universe->Name.SetWithoutUndo(U"Stage");
    universe->PatchBase.SetWithoutUndo(1);
    set->AddItem(*universe, false);
    universe->SetLevel(7, 200);
    // Two scenes, so that the current one can be the second; a reader that simply fell back to the
    // first would be noticed.
    for (const String& name : {String(U"Act 1"), String(U"Act 2")})
        project.Scenes.AddWithoutUndo(std::make_unique<Scene>(&project))->Name.SetWithoutUndo(name);
    project.CurrentScene.Set(project.Scenes[1], false);
    // Has to run before view 0 is used, here for the layer set and near the end for the plot
    // style.
    project.CreateDefaultSimulatorViews();
    project.SimulatorViews[0]->LayerSet.Set(set, false);
    project.CameraPositions.AddWithoutUndo(std::make_unique<CameraPosition>(&project));
    CameraPositionCatalog* catalog = project.CameraPositionCatalogs.AddWithoutUndo(
        std::make_unique<CameraPositionCatalog>(&project));
    catalog->Positions.AddWithoutUndo(std::make_unique<CameraPosition>(&project));

    // Group, reflection plane and camera become objects 0, 1 and 2. ProjectFileTests casts
    // Objects[2] to a camera, so nothing may be added to Objects ahead of them.
    auto group = std::make_unique<Group>(&project);
    group->Members.AddWithoutUndo(std::make_unique<FocusPlane>(&project));
    Object* members = project.Objects.AddWithoutUndo(std::move(group));
    members->IncludeInScenes.SetWithoutUndo(true);
    project.Objects.AddWithoutUndo(std::make_unique<ReflectionPlane>(&project));
    Camera* camera = project.Objects.AddWithoutUndo(std::make_unique<Camera>(&project));
    camera->Patch.Set(universe, 100, false);
    camera->Layer.Set(layer, false);
    EnvironmentImage* sky =
        project.Objects.AddWithoutUndo(std::make_unique<EnvironmentImage>(&project));
    sky->PanoramicImage.SetWithoutUndo(
        ImageStoredImageData::Create(logo->GetImageData(), project.GetImageStore()));
    AddSampleScenery(project, sky->PanoramicImage);
    project.Filters.AddWithoutUndo(std::make_unique<Filter>(&project))->Code.SetWithoutUndo(U"201");
    Gobo* gobo = project.Gobos.AddWithoutUndo(std::make_unique<Gobo>(&project));
    gobo->Image.SetWithoutUndo(project.DrawingLogo);
    gobo->Segments.SetWithoutUndo(Gobo::CreateBuiltInSegments(Gobo::Types::ThreeFacets));
    FrameList* frames =
        project.FrameLists.AddWithoutUndo(std::make_unique<FrameList>(&project, false));
    // The frame gets a clone of the gobo as its own; the original remains in the project's list.
    frames->Frames.AddWithoutUndo(std::make_unique<FrameList::Frame>(&project))
        ->Gobo.Set(gobo->Clone(&project), false);
    AddSampleMedia(project, universe);
    AddSampleDrafting(project);
    AddSampleFixtures(project, universe);
    AddSampleTrusses(project);
    Plots::AddSamplePages(project);
    project.SimulatorViews[0]->PlotStyle.Set(project.PlotStyles[0], false);
    project.PatchStartAddress.Set(universe, 400, false);
    project.Snapshots.AddWithoutUndo(MakeSnapshot(project));
    project.CurrentDrawingLayer.Set(layer, false);
    // A single arbitrary byte is enough to show that the settings of a window travel with the
    // file; the test looks for one byte under this name.
    UISettings::Bytes bytes;
    bytes.Append(42);
    project.WindowSettings.Set(U"Drafter", bytes);
}

}  // namespace Model::Base
