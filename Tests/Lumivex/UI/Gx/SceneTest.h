#pragma once

#include "Application/Settings/Configuration.h"
#include "Lumivex/UI/Gx/GraphicsTest.h"
#include "Lumivex/UI/Gx/SceneSamples.h"
#include "Model/Base/Views/CameraPose.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/Viewport/ViewportRenderer.h"

namespace UI::Gx {

// Draws a project without a window. Link Rendering and ResourcePack.
//
//   AddBox({10, 0.1f, 10}, {0, -0.05f, 0});
//   LookAt({0, 2, 5}, {0, 0, 0});
//   EXPECT_NEAR(RenderLight(64, 64).GetCentre()[1], ...);     in cd/m²
//   RenderPicture(640, 360).Photograph("floor");              as the user sees it
//
// Sizes that are multiples of 8 and at most 720 high are drawn pixel for pixel.
class SceneTest : public GraphicsTest {
protected:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;

    SceneTest() {
        // Only what a test asks for
        camera.fillLevel = camera.bloomAmount = 0;
        camera.automaticExposure = false;
    }

    template <typename T>
    T& Add(std::unique_ptr<T> object, const Vector3f& position = {}) {
        T& added = *object;
        if (position != Vector3f())
            added.SetSceneTransformation(Matrix4f::FromTranslation(position), false);
        project->Objects.AddWithoutUndo(std::move(object));
        return added;
    }

    Model::Base::Static& AddBox(const Vector3f& size, const Vector3f& centre) {
        return Add(MakeBox(*project, size), centre);
    }

    void LookAt(const Vector3f& eye, const Vector3f& target) {
        Model::Base::CameraPose pose;
        pose.SetLookAt(eye, target);
        camera.transformation = pose.Transformation;
        camera.position = eye;
        camera.target = target;
        camera.up = pose.Transformation.GetRow(1);
    }

    // A live one
    RenderView MakeView(int width, int height) const {
        RenderView view({0, 0, width, height}, configuration);
        view.modelSpace = Model::Base::ModelSpace::Live;
        view.solidFaces = true;
        view.widgetsShown = false;
        view.timeStamp = 0;
        return view;
    }

    // One frame of the program, without a tick of the simulation
    Picture Render(RenderView view) {
        const auto [width, height] = view.GetPixelSize();
        const TextureHandle output =
            CreateTarget(width, height, view.hdrOutput ? Format::Rgba16Float : Format::Bgra8Srgb);
        RenderOptions limited = options;
        if (!limited.heightLimit)
            limited.heightLimit = height;
        ProjectRenderer& scene = ProjectRenderer::Get(*project, *renderer, *resources);
        scene.BeginRealTimeFrame(true);
        {
            const Model::Base::DocumentReadTransactionLock lock(project.get());
            EXPECT_TRUE(viewport.Render(output, view, camera, limited));
        }
        scene.EndRealTimeFrame();
        return ReadPicture(output);
    }
    Picture RenderPicture(int width, int height) { return Render(MakeView(width, height)); }
    // ACEScg in cd/m², before bloom and exposure
    Picture RenderLight(int width, int height) {
        RenderView view = MakeView(width, height);
        view.purpose = RenderPurpose::HdrImage;
        view.hdrOutput = true;
        view.multisampling = false;
        return Render(view);
    }

    const std::unique_ptr<Application::Translator> translator = Application::Translator::Create();
    Application::Configuration configuration{*translator};  // as delivered
    const std::unique_ptr<Model::Base::Project> project = std::make_unique<Model::Base::Project>();
    ViewportRenderer viewport{*project, *resources};
    RenderCamera camera;
    // Those of a still in one piece, whose light is exact; live presets round it to 6 bits.
    RenderOptions options{.qualityPreset = RenderOptions::offlinePreset,
                          .adaptiveQuality = false,
                          .offlineQualityLevel = RenderOptions::undividedQualityLevel};
};

}  // namespace UI::Gx
