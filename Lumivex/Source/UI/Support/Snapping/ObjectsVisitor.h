#pragma once

#include <optional>

#include "Model/Base/Objects/Visitor.h"
#include "UI/Support/Snapping/CandidateStore.h"

namespace Model::Base {
class LightingFixture;
class Measure;
class SimulatorView;
class Snapper;
class Truss;
}  // namespace Model::Base

namespace UI::Support {

// Fills a store with what a view shows. Each object is either dragged, and widens the dragged
// rectangle, or fixed, and gives lines. Some bring more:
//
//                      dragged        fixed
//   lighting fixture   its clamp
//   truss              its ends       its ends, and its tubes for clamps
//   snapper            its point      its point, line or arc
class ObjectsVisitor final : public Model::Base::Visitor {
public:
    // Without a dragged set there are only lines, and the caller gives the dragged rectangle.
    ObjectsVisitor(const Model::Base::SimulatorView& view,
                   const Model::Base::TextMetrics* textMetrics,
                   std::optional<Model::Base::VisitorFilter> draggedSet, CandidateStore& store);

    void Visit(Model::Base::Object& object) override;

private:
    using Vector3f = Core::Types::Composite::Vector3f;

    bool IsDragged(const Model::Base::Object& object) const;
    Core::Types::Composite::Vector2f ToView(const Vector3f& point) const;

    void AddObjectBox(const Model::Base::Object& object);
    void AddFixture(const Model::Base::LightingFixture& fixture);
    void AddTruss(const Model::Base::Truss& truss);
    void AddMeasure(const Model::Base::Measure& measure);
    void AddSnapper(const Model::Base::Snapper& snapper);
    void AddSnapperShape(const Model::Base::Snapper& snapper);
    void AddConnector(const Model::Base::Object& owner, const ConnectorId& id,
                      const Vector3f& point, const Vector3f& direction = {},
                      const Vector3f& secondary = {});
    void AddSegment(const ConnectorId& id, const Vector3f& start, const Vector3f& end);

    const Model::Base::SimulatorView& view;
    const Model::Base::ExtentQuery query;
    const std::optional<Model::Base::VisitorFilter> draggedSet;
    CandidateStore& store;
};

}  // namespace UI::Support
