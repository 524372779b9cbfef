#pragma once

#include "Model/Base/Objects/ProjectVisitor.h"
#include "UI/Gx/Bodies/BodyInstanceDescription.h"
#include "UI/Gx/Scene/ProjectRenderer.h"

namespace UI::Gx {

// Gives each object the render instances that it does not have yet. A new class of object needs one
// visit here.
class ProjectRenderer::SynchronizationVisitor final : public Model::Base::ProjectVisitor {
public:
    explicit SynchronizationVisitor(ProjectRenderer& scene) : scene(scene) {}

    bool VisitEffectFixture(Model::Base::EffectFixture& effect) override;
    bool VisitEnvironmentImage(Model::Base::EnvironmentImage& image) override;
    bool VisitFocusPlane(Model::Base::FocusPlane& plane) override;
    bool VisitLightingFixture(Model::Base::LightingFixture& fixture) override;
    bool VisitLightingShape(Model::Base::LightingShape& shape) override;
    bool VisitRasterImage(Model::Base::RasterImage& image) override;
    bool VisitReflectionPlane(Model::Base::ReflectionPlane& plane) override;
    bool VisitSmoke(Model::Base::Smoke& smoke) override;
    bool VisitStatic(Model::Base::Static& object) override;
    bool VisitTruss(Model::Base::Truss& truss) override;
    bool VisitWizard(Model::Wizards::Wizard& wizard) override;

private:
    void AddOnlyBody(const BodyInstanceDescription& description);  // unless the object has it
    void CreateLightingFixtureInstances(Model::Base::LightingFixture& fixture);

    ProjectRenderer& scene;
};

}  // namespace UI::Gx
