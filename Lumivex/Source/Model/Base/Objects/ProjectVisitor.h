#pragma once

#include <cstdint>

#include "Model/Base/Objects/Selectable.h"

namespace Model::Wizards {
class Actor;
class Arch;
class BlackBox;
class Box;
class Curtain;
class Cylinder;
class CylinderHull;
class FlatScreen;
class Panel;
class Polygon;
class Proscenium;
class Speaker;
class SphereHull;
class StageDeck;
class Staircase;
class Triangle;
class Wizard;
}  // namespace Model::Wizards

namespace Model::Plots {
class Plot;
class PlotItem;
class PlotLayerKey;
class PlotSymbolKey;
class PlotView;
}  // namespace Model::Plots

namespace Model::Reports {
class Report;
}

namespace Model::Base {

class Annotation;
class Camera;
class EffectFixture;
class EnvironmentImage;
class Filter;
class Fixture;
class FocusPlane;
class FrameList;
class Gobo;
class Group;
class LightingFixture;
class LightingFixtureWheel;
class LightingShape;
class Material;
class Measure;
class MeasureHandle;
class MediaPlayer;
class MotionFixture;
class Object;
class PlotSymbol;
class RasterImage;
class ReflectionPlane;
class ReportItem;
class SimulatorView;
class Smoke;
class Snapper;
class SnapperHandle;
class Static;
class Symbol;
class TextureGenerator;
class Truss;
class VideoCapture;

// Does something of its own with each class of node in a project. The nodes call it, and offer
// themselves as what they are first:
//
//   void Triangle::Accept(ProjectVisitor& visitor) {
//       if (!visitor.VisitTriangle(*this))
//           Wizard::Accept(visitor);               VisitWizard, then VisitObject
//   }
//
// So a visit that answers true has dealt with the node, and one that answers false leaves it, or
// the rest of it, to the more general visit.
class ProjectVisitor {
public:
    // What a walk enters below the objects themselves.
    enum class Scope : int32_t {
        All,  // their materials, symbols and labels, the views' cameras, the project's lists
        Annotations,  // only labels and the views' cameras
        None
    };

    explicit ProjectVisitor(VisitorFilter filter = VisitorFilter::All, Scope scope = Scope::All)
        : WalkFilter(filter), WalkScope(scope) {}
    virtual ~ProjectVisitor() = default;

    // Around every object and its parts, whether the filter lets it through or not. Groups are
    // entered after BeginNode and left before EndNode.
    virtual void BeginNode(Object&) {}
    virtual void EndNode(Object&) {}
    virtual void EnterGroup(Group&) {}
    virtual void LeaveGroup(Group&) {}

    virtual void VisitObject(Object&) {}
    virtual bool VisitCamera(Camera&) { return false; }
    virtual bool VisitAnnotation(Annotation&) { return false; }
    virtual bool VisitEnvironmentImage(EnvironmentImage&) { return false; }
    virtual bool VisitFocusPlane(FocusPlane&) { return false; }
    virtual bool VisitGroup(Group&) { return false; }
    virtual bool VisitMeasure(Measure&) { return false; }
    virtual bool VisitMeasureHandle(MeasureHandle&) { return false; }
    virtual bool VisitRasterImage(RasterImage&) { return false; }
    virtual bool VisitReflectionPlane(ReflectionPlane&) { return false; }
    virtual bool VisitReportItem(ReportItem&) { return false; }
    virtual bool VisitSmoke(Smoke&) { return false; }
    virtual bool VisitSnapper(Snapper&) { return false; }
    virtual bool VisitSnapperHandle(SnapperHandle&) { return false; }
    virtual bool VisitStatic(Static&) { return false; }
    virtual bool VisitSymbol(Symbol&) { return false; }
    virtual bool VisitTruss(Truss&) { return false; }

    virtual bool VisitFixture(Fixture&) { return false; }
    virtual bool VisitEffectFixture(EffectFixture&) { return false; }
    virtual bool VisitLightingFixture(LightingFixture&) { return false; }
    virtual bool VisitLightingShape(LightingShape&) { return false; }
    virtual bool VisitMotionFixture(MotionFixture&) { return false; }

    virtual bool VisitWizard(Wizards::Wizard&) { return false; }
    virtual bool VisitActor(Wizards::Actor&) { return false; }
    virtual bool VisitArch(Wizards::Arch&) { return false; }
    virtual bool VisitBlackBox(Wizards::BlackBox&) { return false; }
    virtual bool VisitBox(Wizards::Box&) { return false; }
    virtual bool VisitCurtain(Wizards::Curtain&) { return false; }
    virtual bool VisitCylinder(Wizards::Cylinder&) { return false; }
    virtual bool VisitCylinderHull(Wizards::CylinderHull&) { return false; }
    virtual bool VisitFlatScreen(Wizards::FlatScreen&) { return false; }
    virtual bool VisitPanel(Wizards::Panel&) { return false; }
    virtual bool VisitPolygon(Wizards::Polygon&) { return false; }
    virtual bool VisitProscenium(Wizards::Proscenium&) { return false; }
    virtual bool VisitSpeaker(Wizards::Speaker&) { return false; }
    virtual bool VisitSphereHull(Wizards::SphereHull&) { return false; }
    virtual bool VisitStageDeck(Wizards::StageDeck&) { return false; }
    virtual bool VisitStaircase(Wizards::Staircase&) { return false; }
    virtual bool VisitTriangle(Wizards::Triangle&) { return false; }

    virtual void VisitPlotItem(Plots::PlotItem&) {}
    virtual bool VisitPlotLayerKey(Plots::PlotLayerKey&) { return false; }
    virtual bool VisitPlotSymbolKey(Plots::PlotSymbolKey&) { return false; }
    virtual bool VisitPlotView(Plots::PlotView&) { return false; }

    virtual void VisitFilter(Filter&) {}
    virtual void VisitFrameList(FrameList&) {}
    virtual void VisitGobo(Gobo&) {}
    virtual void VisitLightingFixtureWheel(LightingFixtureWheel&) {}
    virtual void VisitMaterial(Material&) {}
    virtual void VisitMediaPlayer(MediaPlayer&) {}
    virtual void VisitPlot(Plots::Plot&) {}
    virtual void VisitPlotSymbol(PlotSymbol&) {}
    virtual void VisitReport(Reports::Report&) {}
    virtual void VisitSimulatorView(SimulatorView&) {}
    virtual void VisitTextureGenerator(TextureGenerator&) {}
    virtual void VisitVideoCapture(VideoCapture&) {}

    const VisitorFilter WalkFilter;
    const Scope WalkScope;
};

}  // namespace Model::Base
