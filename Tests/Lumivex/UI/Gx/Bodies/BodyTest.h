/*
 * Gives tests of bodies a small scene and the parts to fill it. MakeSheet and MakeSphere build a
 * mesh, Rig can add joints and animations to it, and AddModel finishes and stores it and puts it
 * into the project with a material. After rendering, GetHue and GetHues reduce pixels to letters
 * that a test can compare as text. Project, renderer and camera come from LightTest and are shared
 * by the helpers, so a test may change the camera or a material between two renderings.
 */
#pragma once

#include <functional>
#include <numbers>

#include "Lumivex/UI/Gx/Lights/Sources/LightTest.h"
#include "Model/Base/Media/ImageStoredImageData.h"
#include "UI/Gx/Bodies/BodyRenderer.h"
#include "UI/Gx/Scene/PickList.h"

namespace UI::Gx {

// A scene under an even light of 100 cd/m², seen along -z from 5 m.
class BodyTest : public LightTest {
protected:
    using BodyModel = Model::Base::BodyModel;
    using Static = Model::Base::Static;
    using MaterialNode = Model::Base::Material;
    using MaterialColor = Model::Base::MaterialColor;
    using Vector2f = Core::Types::Composite::Vector2f;
    template <typename T>
    using Ref = Core::Types::Ref<T>;

    BodyTest() {
        camera.ambientLevel = 1;
        LookAt({0, 0, 5}, {});
    }

    ProjectRenderer& GetScene() { return ProjectRenderer::Get(*project, *renderer, *resources); }
    // The slot must hold a material, as it does after AddModel; one that was cleared must not be
    // asked for.
    static MaterialNode& GetMaterial(const Static& object) {
        return *object.MaterialSlot.Material.Get();
    }

    // Calls the function with x and y for each pixel, row by row. The colours are written as
    // 0xAARRGGBB, which lies in memory as blue, green, red, alpha on a little-endian machine.
    static Ref<Core::Imaging::Image> Paint(
        uint32_t size, const std::function<uint32_t(uint32_t, uint32_t)>& argb) {
        const auto image =
            Core::Imaging::Image::Create(Core::Types::Uuid::CreateRandom(), size, size, true);
        for (uint32_t i = 0; i < size * size; ++i)
            image->GetBgraPixels()[i] = argb(i % size, i / size);
        return image;
    }
    static MaterialNode::Texture Store(const Ref<Core::Imaging::Image>& image) {
        return Model::Base::ImageStoredImageData::Create(image->GetImageData(), nullptr);
    }
    // Red and green above, blue and white below
    static MaterialNode::Texture MakeQuarters() {
        return Store(Paint(32, [](uint32_t x, uint32_t y) {
            constexpr uint32_t colors[] = {0xFFFF0000, 0xFF00FF00, 0xFF0000FF, 0xFFFFFFFF};
            // The halves of 16 pixels make the index: x = 20, y = 5 gives 0 * 2 + 1, the green.
            return colors[y / 16 * 2 + x / 16];
        }));
    }

    // Faces +z, about the origin; its texture coordinates are metres from the lower left corner.
    static Ref<BodyModel> MakeSheet(float width, float height) {
        const Ref<BodyModel> model = new BodyModel;
        using Corners = std::array<Vector2f, 3>;
        for (const Corners& corners : {Corners{{{0, 0}, {width, 0}, {width, height}}},
                                       Corners{{{width, height}, {0, height}, {0, 0}}}}) {
            // The corners are ordered so that in both triangles the first two edges lie on the
            // outline and the third is the diagonal. One value of the flags therefore serves both.
            Core::Types::Triangle triangle{.edgeFlags = 3};
            for (size_t i = 0; i < 3; ++i) {
                triangle.corners[i] = {corners[i].x - width / 2, corners[i].y - height / 2, 0};
                triangle.textureCoordinates[i] = corners[i];
            }
            // The corners run counterclockwise as seen from +z, which turns the normal that way.
            triangle.UpdateNormal();
            model->AddTriangle(triangle);
        }
        return model;
    }

    // The sphere is a grid of 2 * rings columns around and rings rows from the lower pole to the
    // upper, with two triangles in each cell. For 4 rings that is 32 cells, 64 triangles and steps
    // of 45°. At the poles one triangle of each cell shrinks to nothing.
    static Ref<BodyModel> MakeSphere(float radius, int rings = 24) {
        const Ref<BodyModel> model = new BodyModel;
        const float step = std::numbers::pi_v<float> / rings;
        using Corners = std::array<Vector2f, 3>;
        for (int i = 0; i < 2 * rings * rings; ++i) {
            // The division of whole numbers is meant: it gives the column, and the remainder gives
            // the row.
            const float u = i / rings, v = i % rings;
            for (const Corners& corners : {Corners{{{u, v}, {u + 1, v}, {u + 1, v + 1}}},
                                           Corners{{{u + 1, v + 1}, {u, v + 1}, {u, v}}}}) {
                Core::Types::Triangle triangle;
                for (size_t k = 0; k < 3; ++k) {
                    const auto [around, up] = corners[k] * step;
                    // On a sphere about the origin the direction to a corner is its normal too, so
                    // the shading is smooth across the triangles. At up = 0 it is (0, -1, 0).
                    triangle.normals[k] = {std::sin(up) * std::sin(around), -std::cos(up),
                                           std::sin(up) * std::cos(around)};
                    triangle.corners[k] = triangle.normals[k] * radius;
                    // Runs from 0 to 2 around and from 0 to 1 upwards.
                    triangle.textureCoordinates[k] = corners[k] / float(rings);
                }
                model->AddTriangle(triangle);
            }
        }
        return model;
    }

    // All that lies above y = 0 hangs on a joint, which each animation holds at one of the offsets.
    static Ref<BodyModel> Rig(const Ref<BodyModel>& model,
                              std::initializer_list<Vector3f> offsets) {
        // Each vertex hangs with full weight on one joint: 1 above zero, else 0, the root. On a
        // sheet the two upper corners move and the lower ones stay, so an offset in x slants it.
        // The model must have its triangles by now.
        for (const Vector3f& position : model->Positions)
            model->SkinWeights.Append({{uint16_t(position.y > 0)}, {1}});
        model->Rig.emplace().Root.IsJoint = true;
        model->Rig->Root.Children.push_back({.Identifier = 1, .IsJoint = true, .JointIndex = 1});
        for (const Vector3f& offset : offsets) {
            Model::Base::BodyAnimation& animation = model->Animations.emplace_back();
            animation.Channels.push_back({0, 1, Model::Base::BodyAnimation::Paths::Translation});
            // A single key at time 0, so the joint stays at the offset whatever the time. No
            // offsets leave a rig without animations.
            animation.Samplers.emplace_back().KeyTimes.Append(0);
            animation.Samplers[0].Values.Append({offset.x, offset.y, offset.z, 0});
        }
        return model;
    }

    Ref<Model::Base::StoredBodyModel> Store(const Ref<BodyModel>& model) {
        // Models are finished here, so the functions that make them return them open to changes
        // such as those of Rig.
        model->Finish();
        return Model::Base::StoredBodyModel::FindOrCreate(model, project.get());
    }

    // With a material of its own
    Static& AddModel(const Ref<BodyModel>& model, const Vector3f& position = {}) {
        auto object = std::make_unique<Static>(project.get());
        object->Body->Model.SetWithoutUndo(Store(model));
        // A new material for each body, so that a change to one does not show on the others.
        object->MaterialSlot.Material.Set(std::make_unique<MaterialNode>(project.get()), false);
        return Add(std::move(object), position);
    }

    // Has the renderer take a sheet for the face of an LED panel.
    Static& AddPanel(float size, const Vector3f& position,
                     LedPanel (*describe)(const Model::Base::Object&)) {
        Static& face = AddModel(MakeSheet(size, size), position);
        // The texture coordinates of the sheet run from 0 to its size in metres. With a material
        // of the same size, one picture covers the face exactly.
        GetMaterial(face).Width.Set(size, false);
        GetMaterial(face).Height.Set(size, false);
        GetScene().GetBodyRenderer().CreateInstance({.object = &face,
                                                     .kind = BodyInstanceKind::LedPanel,
                                                     .body = face.Body.Get(),
                                                     .materialSlot = &face.MaterialSlot,
                                                     .describePanel = describe});
        return face;
    }

    // Looks from the front, so a sheet facing +z is seen in full.
    RenderView MakePlan(int width, int height, Model::Base::ModelSpace space, bool solid) const {
        RenderView view = MakeView(width, height);
        view.viewClass = Model::Base::ViewClass::Front;
        view.modelSpace = space;
        view.solidFaces = solid;
        return view;
    }

    // 'r', 'g' or 'b' where one of them prevails, else 'w' or, in the dark, ' '.
    static char GetHue(const Picture::Pixel& pixel) {
        // Looks at the first three channels and leaves out alpha. On a tie the later of the
        // greatest counts, so equal red and green give 'g'.
        const auto [least, most] = std::minmax_element(pixel.begin(), pixel.begin() + 3);
        // A colour prevails when it has at least twice the least one: (0.2, 0.9, 0.3) is 'g',
        // while (0.8, 0.9, 0.7) is 'w', since 0.9 is less than 1.4. Darkness is tested first, as
        // black would pass for a colour otherwise.
        return *most < 0.01f ? ' ' : *most < 2 * *least ? 'w' : "rgb"[most - pixel.begin()];
    }
    // Around the middle: upper left, upper right, lower left, lower right
    static std::string GetHues(const Picture& picture, int reach = 6) {
        std::string hues;
        // Rows in the outer loop give the order of reading. In a picture of 32 pixels a reach of 6
        // takes the pixels at 10 and 22.
        for (const int y : {-reach, reach}) {
            for (const int x : {-reach, reach})
                hues += GetHue(picture.At(picture.width / 2 + x, picture.height / 2 + y));
        }
        return hues;
    }
};

}  // namespace UI::Gx
