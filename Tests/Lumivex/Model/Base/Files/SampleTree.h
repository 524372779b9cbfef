/*
 * Builds a whole project as one string of nested tagged elements, for tests that read the tagged
 * form. Identifiers come first, then fragments of text that refer to them, then the list of
 * children, and last the Project element that wraps the list. A reference holds only if the
 * element that carries an identifier and the tag that names it use the same constant. The test
 * that reads this tree counts what comes out, so an added or removed element can change its
 * numbers.
 */
#pragma once

#include <string>
#include <vector>

#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/Uuid.h"
#include "Lumivex/Model/Base/Optics/Records.h"

namespace Model::Base {

// A file of the tagged form, with one of every element that such files have and of every reference.
inline std::string MakeSampleTree() {
    using namespace Records;
    using Core::Types::Uuid;
    using Core::Types::Composite::Vector3f;
    const Uuid layer{{1}}, layerSet{{2}}, universe{{3}}, scene{{4}}, style{{5}}, hoist{{6}},
        flown{{7}};
    // The one name serves twice, as the element's own and as its Name text, so a Layer made here
    // is also called Layer.
    const auto named = [](const std::string& name, const Uuid& identifier) {
        return Element(name, {Tag("Identifier", identifier), TextTag("Name", name)});
    };
    const auto object = [](const std::string& name, const std::vector<std::string>& tags = {}) {
        return Element("Selectable", {Element(name, tags)});
    };
    const std::string inSet = Tag("LayerSet", layerSet), styled = Tag("PlotStyle", style);
    const std::string patched = Tag("DMXPatchUniverse", universe);
    const std::string triangle =
        Element("Polygon", {Tag("V", Vector3f(), Vector3f{1, 0, 0}, Vector3f{0, 1, 0})});

    // Identifiers are defined before they are used, except hoist: the Truss names it, and the
    // MotionFixture that carries it comes next. A reader therefore has to resolve a reference to
    // an object that it has not met yet. Keep these two as the first objects, because the test
    // looks for them at places 0 and 1.
    std::vector<std::string> content{
        Tag("SoftwareVersion", 210000000),
        Element("ImageStore"),
        Element("BodyModelStore"),
        Element("UISettings", {Tag("Drafter", 42)}),
        named("Layer", layer),
        Element("LayerSet",
                {Tag("Identifier", layerSet), Element("LayerRecord", {Tag("Identifier", layer)})}),
        named("DMXUniverse", universe),
        named("PlotStyle", style),
        Element("SimulatorView", {inSet, styled, Element("Camera", {patched})}),
        named("Scene", scene),
        Element("VideoPlayer", {patched}),
        Element("Material"),
        Element("Filter"),
        Element("Gobo"),
        Element("FrameList", {Element("OpenFrame"), Element("Filter"), Element("Gobo")}),
        Element("Snapshot", {Element("Frame")}),
        object("Truss", {Tag("Identifier", flown), Tag("Layer", layer), Tag("IncludeInScenes", 1),
                         Tag("MotionFixture", hoist)}),
        object("MotionFixture", {Tag("Identifier", hoist)}),
        object("LightingFixture",
               {Tag("Type", 11), Element("Optics"), Element("PlotSymbol"),
                Element("Yoke", {Element("LightingFixture", {Tag("Type", 50)})})}),
        object("LightingShape"),
        object("WaterJetFixture"),
        Element("Selectable", {object("Static", {triangle}), object("Measure")}),
        object("Symbol", {Element("PlotSymbol")}),
        object("Hologram"),
        Element("Plot", {Element("PlotHeader"), Element("PlotImage"), Element("PlotText"),
                         Element("PlotLayerKey", {inSet}), Element("PlotView", {inSet, styled}),
                         Element("PlotSymbolKey", {inSet, Element("PlotSymbolConfiguration",
                                                                  {Element("PlotSymbol")})})}),
        Element("EquipmentReport", {Tag("Layers", layerSet)}),
        Element("FixturesReport"),
        Element("FrameListsReport"),
        Element("PatchStartAddress", {Tag("Universe", universe)}),
        Tag("CurrentSceneIdentifier", scene),
        Tag("CurrentDrawingLayerIdentifier", layer),
    };
    // Fifteen objects that consist of their name alone; the 15 in the object count that the test
    // expects stands for them.
    for (const char* wizard : {"Actor", "Arch", "BlackBox", "Box", "Curtain", "Cylinder",
                               "CylinderHull", "Panel", "FlatScreen", "Proscenium", "Speaker",
                               "Staircase", "StageDeck", "SphereHull", "Triangle"})
        content.push_back(object(wizard));
    return Element("Project", content);
}

}  // namespace Model::Base
