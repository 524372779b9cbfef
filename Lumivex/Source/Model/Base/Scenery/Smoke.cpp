/*
 * Models haze as a box whose grid is rebuilt from its three sizes whenever one of them changes or
 * a record is read. With automatic sizing on, news from the observed project leads to a fit, which
 * measures the rig, then sets the placement and the sizes, and these in turn rebuild the grid.
 * Patch changes and incoming levels lead to ApplyDmx, which turns pairs of bytes into density and
 * variation. Changes that come from the project or the console are made without undo.
 */
#include "Model/Base/Scenery/Smoke.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Objects/Visitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Core::Types::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Channel = UniversePatchable::PatchChannel;

namespace {

constexpr uint32_t firstVersionWithEdgeSoftness = 230000022;
constexpr float oldEdgeSoftness = 0.3f;

constexpr uint32_t bodySeed = 0x612E716D;

// In metres, around what a fitted box holds. Beams go further up than down.
constexpr Vector3f marginBelow{4, 5, 4}, marginAbove{4, 10, 4};
constexpr float minFittedSize = 1, maxFittedSize = 1000;

constexpr int32_t intensityFunction = 1;
// The order is that of the bytes ApplyDmx reads: density at 0 and 1, variation at 2 and 3, coarse
// before fine. A channel added or moved here needs its offset changed there.
constexpr Channel smokeChannels[] = {
    {U"Density", Channel::Coarse, 1, intensityFunction},
    {U"Density Fine", Channel::Fine, 0, intensityFunction},
    {U"Variation", Channel::Coarse, 3},
    {U"Variation Fine", Channel::Fine, 2},
};

// Cells are 4 m wide, and ten times that when there would be too many.
void AddGrids(BodyModelBuilder& builder, float width, float height, float depth) {
    constexpr float maxCells = 100;
    // The longest side decides for all three. At 400 m, 400 / 4 = 100 cells still fit; at 404 m it
    // is 101, so cells become 40 m wide and 404 / 40 gives 10 of them. Between the two, the clamp
    // holds the count at 100.
    const bool isCoarse = std::max({width, height, depth}) / 4 >= maxCells + 1;
    const auto countCells = [&](float size) {
        // A side of 3 m still gets one cell, and so does one of zero or less.
        return size > 0 ? uint32_t(std::clamp(size / (isCoarse ? 40 : 4), 1.0f, maxCells)) : 1;
    };
    const uint32_t cellsX = countCells(width), cellsY = countCells(height),
                   cellsZ = countCells(depth);
    const float x = width / 2, y = height / 2, z = depth / 2;
    // In each call the first count belongs to the second edge and the second count to the first
    // edge, so here cellsX goes with the width.
    for (const float face : {z, -z})
        builder.AddGrid({-x, -y, face}, {0, height, 0}, {width, 0, 0}, cellsX, cellsY);
    for (const float face : {y, -y})
        builder.AddGrid({-x, face, z}, {0, 0, -depth}, {width, 0, 0}, cellsX, cellsZ);
    for (const float face : {-x, x})
        builder.AddGrid({face, -y, -z}, {0, height, 0}, {0, 0, depth}, cellsZ, cellsY);
}

BoundingBox MeasureRig(Project& project) {
    BoundingBox box;
    ObjectVisitor visitor([&](const Object& object) {
        const ObjectKind kind = object.Kind;
        // Smoke is not among these kinds, so its own box never adds to the size it is fitted to.
        // Marked objects are passed over.
        if (!object.Marked && (kind == ObjectKind::Fixture || kind == ObjectKind::Static ||
                               kind == ObjectKind::Truss || kind == ObjectKind::Wizard))
            box.Include(object.GetExtent({.View = ViewClass::Perspective, .PointsOnly = true}));
    });
    visitor.Walk(project);
    return box;
}

}  // namespace

Smoke::Smoke(Project* project)
    : RecordedObject(project, ObjectKind::Smoke, false, NodeType::Smoke),
      Patch(this, 0x420007, project) {
    // This reference is what brings the project's changes to NotifyReferencedNodeChanged.
    observedProject.Set(project, false);
    // BuildBody uses the body without a test, so it has to be set first.
    Body.Set(std::make_unique<Base::Body>(project), false);
    BuildBody();
}

void Smoke::Detach(bool replayed) {
    Patch.TellUniverses({.id = 0, .replayed = replayed}, true);
    Object::Detach(replayed);
}

void Smoke::NotifyPropertyChanged(PropertyChange change) {
    const bool isResized = change.IsOneOf(Width, Height, Depth);
    const bool isAutoSize = change.id == AutoSize.GetId();
    if (isResized) {
        // The grid is renewed before the base class passes the change on, so that the body already
        // has the new size by then.
        BuildBody();
    } else if (isAutoSize && AutoSize && IsAttached() && !change.replayed) {
        // The fit is recorded if the switch was. A replayed switch makes no fit, as the placement
        // and sizes recorded with it are replayed as changes of their own.
        FitToProject(change.recorded);
    } else if (change.id == Unit.GetId()) {
        Patch.TellUniverses(change);  // their lists show it
    } else if (change.id == Patch.GetId() || change.id == contentAttached) {
        Patch.TellUniverses(change);
        ApplyDmx();
    }
    Object::NotifyPropertyChanged(change);
    // This enters the method again under another id, so nothing is rebuilt a second time.
    if (IsAttached() && (isResized || isAutoSize))
        NotifyPropertyChanged(change.WithId(drawingChanged));
}

void Smoke::NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) {
    Object::NotifyReferencedNodeChanged(node, change);
    // News of levels ends here and does not cost a measurement of the whole project. The fit below
    // is left out of undo, since it only follows an edit made elsewhere.
    if (Patch.BringsLevels(change))
        ApplyDmx();
    else if (change.id == Project::contentChanged && AutoSize && IsAttached())
        FitToProject(false);
}

void Smoke::BuildBody() {
    // The key is made of the same three sizes that shape the grid. Anything else AddGrids comes to
    // depend on must be added to the key as well.
    Body->Build(BodyModelKey(bodySeed).Add(Width, Height, Depth),
                [&](BodyModelBuilder& builder) { AddGrids(builder, Width, Height, Depth); });
}

void Smoke::FitToProject(bool recordUndo) {
    Project* const project = GetProject();
    if (!project)
        return;
    const DocumentWriteTransactionLock lock(project);
    const BoundingBox rig = MeasureRig(*project);
    // A rig from (0, 0, 0) to (10, 6, 8) gives low (-4, -5, -4) and high (14, 16, 12): a box of 18
    // by 21 by 16 m with its centre at (5, 5.5, 4).
    const Vector3f low = rig.minimum - marginBelow, high = rig.maximum + marginAbove;
    // Most edits leave the extent as it is, and then cost no new body and no news.
    const Matrix4f placement = Matrix4f::FromTranslation(low * 0.5f + high * 0.5f);
    // With undo, the placement and all sizes are set even when they are equal.
    if (recordUndo || placement != GetSceneTransformation())
        SetSceneTransformation(placement, recordUndo);
    const auto resize = [&](DocumentProperty<float>& property, float size) {
        // The clamp limits the size only; the centre stays where the margins put it.
        size = std::clamp(size, minFittedSize, maxFittedSize);
        if (recordUndo || size != property)
            property.Set(size, recordUndo);
    };
    resize(Width, high.x - low.x);
    resize(Height, high.y - low.y);
    resize(Depth, high.z - low.z);
}

void Smoke::ApplyDmx() {
    uint8_t levels[std::size(smokeChannels)];
    // Without levels both properties keep what they have.
    if (!IsAttached() || !Patch.GetLevels(levels))
        return;
    const auto take = [&](DocumentProperty<float>& property, std::optional<uint16_t>& last,
                          uint32_t offset) {
        // Coarse is the high byte: 38 and 102 make 38 * 256 + 102 = 9830, and 9830 / 65535 is
        // about 0.15.
        const uint16_t level = levels[offset] << 8 | levels[offset + 1];
        // The last level starts out empty and so differs from any number, which makes the first
        // one received count.
        if (std::exchange(last, level) != level)
            property.SetWithoutUndo(level / 65535.0f);
    };
    take(Variation, variationLevel, 2);
    take(Density, densityLevel, 0);
}

void Smoke::VisitRecord(RecordVisitor& record) {
    record.VisitObject(*this);
    record.Visit(AutoSize);
    record.Visit(Width);
    record.Visit(Height);
    record.Visit(Depth);
    record.Visit(Density);
    record.Visit(Variation);
    // Files without the field get 0.3 and not the default of 0.5 that new smoke has.
    if (record.Has(firstVersionWithEdgeSoftness))
        record.Visit(EdgeSoftness);
    else if (record.SetsValues())
        EdgeSoftness.Edit() = oldEdgeSoftness;
    record.VisitPatch(Patch);
    // The record holds the sizes but not the grid, so the grid is made anew once they are read.
    if (record.SetsValues())
        BuildBody();
}

void Smoke::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitSmoke(*this))
        Object::Accept(visitor);
}

BoundingBox Smoke::GetExtent(const ExtentQuery& query) const {
    return Body->GetBoundingBox(GetSceneTransformation() * query.ViewMatrix);
}

Core::Types::Uuid Smoke::GetModeIdentifier() const {
    // One fixed identifier is enough, as the channels are the same for every smoke.
    return {{0x30, 0xC6, 0x09, 0xC2, 0xDB, 0xC7, 0x4D, 0x25, 0xAD, 0x56, 0x43, 0x9A, 0xE9, 0xA8,
             0xC6, 0xF9}};
}

uint16_t Smoke::GetChannelCount() const {
    return std::size(smokeChannels);
}

void Smoke::GetChannels(std::vector<PatchChannel>& channels) const {
    channels.insert(channels.end(), std::begin(smokeChannels), std::end(smokeChannels));
}

}  // namespace Model::Base
