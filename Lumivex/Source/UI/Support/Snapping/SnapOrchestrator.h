#pragma once

#include <array>
#include <optional>
#include <span>

#include "Core/Imaging/Image.h"
#include "UI/Support/Snapping/SnapSolver.h"

namespace Model::Base {
class SimulatorView;
class TextMetrics;
enum class VisitorFilter : int32_t;
}  // namespace Model::Base
namespace UI::Gx {
struct RenderView;
}

namespace UI::Support {

class PrimitiveBuffer;

// Makes what is dragged in one view snap to the other objects, and shows to what.
//
//   project -> ObjectsVisitor -> CandidateStore -> SnapSolver -> a matrix for the caller to apply
//
// A query answers with that matrix, in the world, or with none when nothing is in reach. It holds
// the project for reading and walks all of it: ask once a frame, not for every move of the pointer.
// Main thread only.
class SnapOrchestrator {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;

    // Both outlive it; the metrics may be null. The shape of the picture is the ViewAspectRatio of
    // the view's camera.
    SnapOrchestrator(const Model::Base::SimulatorView& view,
                     const Model::Base::TextMetrics* textMetrics);

    // For the selected or the marked objects. Their connectors may turn them.
    std::optional<Matrix4f> SnapObjects(Model::Base::VisitorFilter dragged);
    // For a pivot or a point of a measurement, which also lines up with the extra points.
    std::optional<Matrix4f> SnapPoint(const Vector3f& point,
                                      std::span<const Vector3f> extraPoints = {});

    // A snap holds, and is drawn, until the next query or until it is reset. Reset it when it is
    // withdrawn and when the drag ends.
    const std::optional<Matrix4f>& GetSnapMatrix() const { return snapMatrix; }
    void Reset() { snapMatrix.reset(); }

    // Lines or a magnet, above what the buffer has. The camera of the render view has been set.
    void Draw(PrimitiveBuffer& buffer, const Gx::RenderView& renderView, float dpiScale) const;

private:
    void Collect(std::optional<Model::Base::VisitorFilter> dragged);
    void Solve();
    void DrawLines(PrimitiveBuffer& buffer, const Gx::RenderView& renderView, float dpiScale) const;
    void DrawMagnet(PrimitiveBuffer& buffer, const Gx::RenderView& renderView,
                    float dpiScale) const;

    const Model::Base::SimulatorView& view;
    const Model::Base::TextMetrics* const textMetrics;
    const Core::Types::Ref<Core::Imaging::Image> magnetBend, magnetEdges, flash;

    CandidateStore store;
    SnapSolver solver;
    std::optional<Matrix4f> snapMatrix;
    // While there is a snap, in the world
    std::optional<Vector3f> targetPoint;             // of connectors
    std::vector<std::array<Vector3f, 2>> indicator;  // else one or two lines
};

}  // namespace UI::Support
