#pragma once

#include <cstdint>

namespace Model::Base {

// What a document node is: the code of its class in the upper half. The ids of its properties are
// made of the same code, that of the class which declares them, and an index from 1.
enum class NodeType : uint32_t {
    Any = 0,  // in triggers
    Camera = 0x010000,
    Group = 0x020000,
    LightingFixtureLightSource = 0x030000,
    Object = 0x040000,  // abstract, as all that say so
    LightingFixture = 0x050000,
    Document = 0x060000,
    SimulatorView = 0x070000,
    Static = 0x080000,
    EffectFixture = 0x090000,
    Truss = 0x0A0000,
    DmxUniverse = 0x0B0000,
    Symbol = 0x0C0000,
    Fixture = 0x0D0000,  // abstract
    FrameList = 0x0E0000,
    FrameListFrame = 0x0F0000,
    Filter = 0x100000,
    Gobo = 0x110000,
    LightingFixtureWheel = 0x120000,
    Layer = 0x130000,
    FilterSet = 0x140000,
    Scene = 0x150000,
    Plot = 0x160000,
    PlotItem = 0x170000,  // abstract
    PlotImage = 0x190000,
    PlotLayerKey = 0x1A0000,
    PlotText = 0x1B0000,
    PlotView = 0x1C0000,
    PlotSymbolKey = 0x1D0000,
    Wizard = 0x1E0000,  // abstract
    Actor = 0x1F0000,
    Arch = 0x200000,
    BlackBox = 0x210000,
    Box = 0x220000,
    Curtain = 0x230000,
    Cylinder = 0x240000,
    CylinderHull = 0x250000,
    FlatScreen = 0x260000,
    Panel = 0x270000,
    Proscenium = 0x280000,
    Speaker = 0x290000,
    SphereHull = 0x2A0000,
    StageDeck = 0x2B0000,
    Staircase = 0x2C0000,
    Triangle = 0x2D0000,
    Material = 0x2E0000,
    Selectable = 0x2F0000,  // abstract
    Report = 0x300000,
    PlotReport = 0x310000,
    MediaPlayer = 0x330000,
    FixtureController = 0x340000,
    LightingFixtureOptics = 0x350000,
    FilterSetItemRecord = 0x370000,
    PlotSymbolKeyConfiguration = 0x380000,
    Measure = 0x390000,
    MeasureHandle = 0x3A0000,
    SnapperHandle = 0x3A0000,  // files and triggers do not tell the two handles apart
    Annotation = 0x3B0000,     // abstract
    MotionFixture = 0x3C0000,
    MediaPlayerPlaylistEntry = 0x3D0000,
    RenderingSettings = 0x3E0000,
    Snapshot = 0x3F0000,
    Body = 0x400000,
    LightingFixturePart = 0x410000,
    Smoke = 0x420000,
    PlotStyle = 0x430000,
    LightingShape = 0x440000,
    CameraPosition = 0x450000,
    VideoCapture = 0x460000,
    TextureGenerator = 0x470000,
    ReportItem = 0x480000,
    FixtureGroup = 0x490000,
    WizardPart = 0x490000,  // nor these two
    FixtureGroupEntry = 0x4A0000,
    ReportTable = 0x4B0000,
    FocusPlane = 0x4C0000,
    Snapper = 0x4D0000,
    MappingRegion = 0x4E0000,
    ReflectionPlane = 0x4F0000,
    PlotFrame = 0x500000,
    Polygon = 0x510000,
    ReportColumn = 0x520000,
    ReportSortingColumn = 0x530000,
    PlotSymbol = 0x540000,
    CameraPositionCatalog = 0x550000,
    EnvironmentImage = 0x560000,
    RasterImage = 0x570000,
    ObjectSceneState = 0x580000,
    TrussAnnotation = 0x590000,
    MeasureAnnotation = 0x5A0000,
    WizardAnnotation = 0x5B0000,
    SymbolAnnotation = 0x5C0000,
    StaticAnnotation = 0x5D0000,
    GroupAnnotation = 0x5E0000,
    FixtureAnnotation = 0x5F0000,
    PlotReferenceGrid = 0x600000,
};

}  // namespace Model::Base
