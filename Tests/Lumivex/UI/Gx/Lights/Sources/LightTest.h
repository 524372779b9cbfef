/*
 * Gives the tests of lamps a common way to build a scene and to read light from it. AddLamp turns
 * a short description into a complete fixture, aimed from lens to target; bulbs, matt boxes and
 * haze are added to the same project. A test then renders a picture itself or asks MeasureColor
 * and MeasureLux, which look at one spot and convert its brightness to lux. The Add functions
 * return references into the project, through which a test edits or removes what it added before
 * it renders again.
 */
#pragma once

#include <numbers>
#include <vector>

#include "Lumivex/UI/Gx/SceneTest.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingFixturePart.h"
#include "Model/Base/Lighting/LightingShape.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"
#include "Model/Base/Scenery/Smoke.h"

namespace UI::Gx {

constexpr float pi = std::numbers::pi_v<float>;

// A dark scene for lamps, whose beams a test sets by hand.
class LightTest : public SceneTest {
protected:
    using ApertureType = Model::Base::ApertureType;
    using BeamState = Model::Base::LightBeamState;
    using LightingFixture = Model::Base::LightingFixture;
    using Kind = Model::Base::LightSourceKind;

    struct Lamp {
        ApertureType type = ApertureType::Profile;
        float angle = 20, lumen = 10'000;
        float narrowAngle = 0;  // of its zoom, if it has one
        Kind kind = Kind::Light;
        std::vector<Model::Base::Aperture> cells{{.Cell = 1, .DimA = 0.1f, .DimB = 0.1f}};
        Core::Types::Ref<Model::Base::IesData> web;
        Model::Base::Housing housing{.BodyModel = Model::Base::HousingType::Cylinder,
                                     .BodyWidth = 0.14f,
                                     .BodyHeight = 0.14f,
                                     .BodyLength = 0.3f,
                                     .BodyApertureWidth = 0.1f};
    };

    // White and at full, without its faint tail. Upwards in its image is towards the sky, or -z.
    LightingFixture& AddLamp(const Lamp& lamp, const Vector3f& lens, const Vector3f& target) {
        using namespace Model::Base;
        auto fixture =
            std::make_unique<LightingFixture>(project.get(), LightingFixture::Types::Plain);
        // Has to agree with the number of apertures appended below; the colours set at the end are
        // counted by it.
        fixture->CellCount = uint32_t(lamp.cells.size());
        fixture->Parts.AddWithoutUndo(std::make_unique<LightingFixturePart>(
            project.get(), std::make_unique<LightingFixtureBody>(project.get(), lamp.housing)));
        auto& source = *fixture->LightSources.AddWithoutUndo(
            std::make_unique<LightingFixtureLightSource>(project.get()));
        source.Kind = lamp.kind;
        source.ApertureType = lamp.type;
        for (const Aperture& cell : lamp.cells)
            source.Apertures.Append(cell);
        auto& optics =
            *source.Optics.AddWithoutUndo(std::make_unique<LightingFixtureOptics>(project.get()));
        // Both ends of the zoom are the same unless a narrow angle is given, and then only the
        // angles of the narrow end change while its lumens stay.
        optics.MinField = optics.MaxField = {lamp.angle, lamp.angle, lamp.lumen, lamp.web};
        if (lamp.narrowAngle > 0)
            optics.MinField.HorizontalAngle = optics.MinField.VerticalAngle = lamp.narrowAngle;
        // Comes after the optics have been added, as it selects them by their index, and this
        // source has just one entry.
        source.InitializeActiveOptics(0);
        fixture->Photometry.SetWithoutUndo(false);
        fixture->Complete();

        // The fixture shines along its own -y, so its y axis runs from the target back to the
        // lens. Its x axis is level, at right angles to the sky. Within about 2.6° of the vertical
        // that cross product nearly vanishes, so a fixed x is used instead.
        const Vector3f y = (lens - target).Normalized();
        const Vector3f x =
            std::abs(y.y) > 0.999f ? Vector3f{1, 0, 0} : Vector3f{0, 1, 0}.Cross(y).Normalized();
        // Moves the origin back by the place of the aperture on the housing, so that the lens and
        // not the body's origin lies at the given point.
        const Vector3f z = x.Cross(y), origin = lens - y * lamp.housing.GetAperturePoint().y;
        fixture->SetSceneTransformation({{{x.x, x.y, x.z, 0},
                                          {y.x, y.y, y.z, 0},
                                          {z.x, z.y, z.z, 0},
                                          {origin.x, origin.y, origin.z, 1}}},
                                        false);
        LightingFixture& added = Add(std::move(fixture));
        // Jumps to the end of any movement, so that the first picture already shows the lamp where
        // it was aimed.
        added.GetMechanicalState().Advance(0, Model::RealTime::snapToTarget);
        Edit(added, [&](BeamState& state) {
            state.Parameters.CellColors.Count = added.CellCount;
            state.Parameters.CellColors.fill({1, 1, 1});
        });
        return added;
    }

    // Changes the first beam only, which must exist; so the lamp has to be in the scene already.
    template <typename Function>
    static void Edit(LightingFixture& lamp, Function function) {
        lamp.GetBeams()[0]->EditState(function);
    }

    // Side by side along x
    static Lamp MakeBar(ApertureType type, int count, float pitch) {
        Lamp bar{.type = type, .cells = {}};
        // Cells count from 1 and lie evenly about the middle. For 12 cells at a pitch of 0.1 m the
        // centres run from -0.55 to 0.55, and the cells are 0.09 m wide, which leaves a gap of 1
        // cm.
        for (int cell = 0; cell < count; ++cell)
            bar.cells.push_back(
                {cell + 1, {(cell - (count - 1) / 2.0f) * pitch, 0}, 0.9f * pitch, 0.9f * pitch});
        bar.housing = {.BodyWidth = count * pitch,
                       .BodyHeight = pitch,
                       .BodyLength = 0.1f,
                       .BodyApertureWidth = count * pitch};
        return bar;
    }

    Model::Base::LightingShape& AddBulb(const Vector3f& position, float lumen,
                                        bool throwsLight = true) {
        auto& bulb = Add(std::make_unique<Model::Base::LightingShape>(project.get()), position);
        // The sphere takes its own transformation, so the position is given here as well as to the
        // object.
        bulb.Sphere->SetParameters(
            {throwsLight, Matrix4f::FromTranslation(position), {1, 1, 1}, lumen, 0.05f});
        return bulb;
    }

    // White, matt, and casting shadows
    Model::Base::Static& AddMattBox(const Vector3f& size, const Vector3f& centre) {
        Model::Base::Static& box = AddBox(size, centre);
        box.AffectsLight.SetWithoutUndo(true);
        box.MaterialSlot.Material->BaseColor.SetWithoutUndo(
            Model::Base::MaterialColor::FromRgb({255, 255, 255}));
        box.MaterialSlot.Material->Roughness.SetWithoutUndo(1);
        return box;
    }
    // The centre lies half the thickness below zero, which puts the top at y = 0, where the tests
    // measure.
    Model::Base::Static& AddFloor() { return AddMattBox({200, 0.1f, 200}, {0, -0.05f, 0}); }

    // Even, and of the usual density
    Model::Base::Smoke& AddHaze(const Vector3f& size = {200, 200, 200},
                                const Vector3f& centre = {}) {
        auto& smoke = Add(std::make_unique<Model::Base::Smoke>(project.get()), centre);
        smoke.Width.SetWithoutUndo(size.x);
        smoke.Height.SetWithoutUndo(size.y);
        smoke.Depth.SetWithoutUndo(size.z);
        smoke.Variation.SetWithoutUndo(0);
        // Without soft edges or variation, the path of a ray through the haze follows from the
        // size of the box, as the tests that compute a brightness need.
        smoke.EdgeSoftness.SetWithoutUndo(0);
        return smoke;
    }

    // Finds the object by its address. The tests do not touch their reference again after this
    // call.
    void Remove(Model::Base::Object& object) {
        project->Objects.DeleteAt(project->Objects.IndexOf(&object));
    }

    // Reads the matt surface with that normal at a point, from just above it.
    Vector3f MeasureColor(const Vector3f& point, const Vector3f& normal = {0, 1, 0}) {
        // Nothing may stand within 0.2 m above the point, or the eye would see that instead. The
        // shift of a millimetre keeps the view from running exactly along the normal, which for a
        // floor is also the direction of the sky.
        LookAt(point + normal * 0.2f + Vector3f{0.001f, 0.001f, 0.001f}, point);
        const Picture::Pixel pixel = RenderLight(16, 16).GetCentre();
        // A matt surface under E lux shows E × share ÷ π cd/m², and this is turned round: 100 lux
        // give about 32.1 cd/m², which comes back as 100.
        return Vector3f{pixel[0], pixel[1], pixel[2]} * (pi / reflectedShare);
    }
    // Reads green alone, which is enough for white light on a white surface.
    float MeasureLux(const Vector3f& point, const Vector3f& normal = {0, 1, 0}) {
        return MeasureColor(point, normal).y;
    }

    static constexpr float reflectedShare = 1.01f;  // of a matt box, with its faint gloss
};

}  // namespace UI::Gx
