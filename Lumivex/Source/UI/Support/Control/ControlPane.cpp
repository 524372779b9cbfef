/*
 * Groups the selected fixtures by what can be set on them, gives the groups to the window, and
 * carries the user's changes from its rows to the project or the console link. Triggers and
 * SetShown only mark the pane as dirty; Update does the work in a fixed order: rebuild, send
 * changes, read values back. Rebuilding comes first so that no row is used whose fixture has gone.
 */
#include "UI/Support/Control/ControlPane.h"

#include "Core/Resource.h"
#include "Model/Base/Dmx/DmxUniverseFeedbackBuffer.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Optics/FrameList.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"
#include "Model/Base/Optics/LightingFixtureWheel.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/SelectionQueries.h"
#include "UI/Support/Control/PaneWindow.h"
#include "UI/Support/Control/Row.h"
#include "UI/Support/Show/ConsoleLink.h"
#include "UI/Support/Show/ProjectCoordinator.h"

namespace UI::Support {

using namespace Model::Base;
using Core::Types::Ref;

namespace {

// What decides which fixtures have which rows, and how these read.
std::vector<DocumentPropertiesTrigger::Match> GetMatches() {
    std::vector<DocumentPropertiesTrigger::Match> matches;
    // A property that decides which rows there are, or how they read, has to be listed here;
    // otherwise a change to it does not mark the pane as dirty.
    for (const uint32_t id :
         {Fixture::selectedId, Fixture::makeId, Fixture::nameId, Fixture::channelId,
          FixtureController::activeModeId, LightingFixtureWheel::slotsId, FrameList::framesId,
          FrameList::Frame::filterId, FrameList::Frame::goboId,
          LightingFixture::internalAccessoryId, LightingFixture::externalAccessoryId,
          LightingFixtureLightSource::activeOpticsId, MotionFixture::xRangeId,
          MotionFixture::yRangeId, MotionFixture::zRangeId, MotionFixture::alphaRangeId,
          EffectFixture::panRangeId, EffectFixture::tiltRangeId})
        matches.push_back({NodeType::Any, id});
    return matches;
}

}  // namespace

ControlPane::ControlPane(GxUiSpace& space, Project& project, const ProjectCoordinator& coordinator,
                         ConsoleLink* link)
    : project(project),
      coordinator(coordinator),
      link(link),
      window(new PaneWindow(space, *this)),
      trigger(new DocumentPropertiesTrigger(*this, GetMatches())) {
    window->SetVisible(false);
    trigger->Attach(project);
}

ControlPane::~ControlPane() = default;

void ControlPane::SetShown(bool shown) {
    if (shown == isShown)
        return;
    isShown = shown;
    // Showing leaves the rebuild to the next Update. Hiding has to empty the window at once, since
    // Update returns early while the pane is hidden and the rows would keep their pointers to
    // fixtures.
    isDirty = true;
    window->SetContentVisible(true);
    window->Rebuild({});
}

bool ControlPane::IsVisible() const {
    return window->IsVisible();
}

Rect ControlPane::GetRect() const {
    return IsVisible() ? window->GetRect() : Rect();
}

void ControlPane::Layout(const Rect& room) {
    window->Layout(room);
}

// The flag is cleared before the rebuild, so a change that arrives during it sets the flag again
// and is picked up in the next frame.
void ControlPane::Update(int64_t now) {
    if (!isShown)
        return;
    // Undo takes selected fixtures away without deselecting them.
    if (isDirty.exchange(false) || project.FixtureListChangeCount != fixtureListChangeCount)
        Rebuild();
    window->SetPlaying(coordinator.SnapshotPlaybackActive);
    for (Row* row : window->GetRows()) {
        if (row->HasChange())
            SendChange(*row);
    }
    if (!window->IsContentVisible())
        return;
    // Taken only after the changes are sent, as SendChange takes a write lock on the same project.
    const DocumentReadTransactionLock lock(&project);
    for (Row* row : window->GetRows())
        row->RefreshValue(now);
}

void ControlPane::Rebuild() {
    const DocumentReadTransactionLock lock(&project);
    fixtureListChangeCount = project.FixtureListChangeCount;
    std::vector<FixtureWindow::Group> groups;
    for (Fixture* fixture : Model::Operations::GetSelectionFixturesOperation::Execute(project)) {
        const std::shared_ptr<const FixtureFeatures> features = cache.Get(*fixture);
        if (features->empty())
            continue;
        // Compares the pointers to the features and not their rows, so fixtures share a group only
        // if the cache gave them the same object. Two with equal make but different names stay
        // apart.
        const auto group = std::ranges::find_if(groups, [&](const FixtureWindow::Group& each) {
            const Fixture& first = *each.fixtures.front();
            return each.features == features && first.Make.Get() == fixture->Make.Get() &&
                   first.Name.Get() == fixture->Name.Get();
        });
        if (group == groups.end())
            groups.push_back({features, {fixture}});
        else
            group->fixtures.push_back(fixture);
    }
    window->Rebuild(std::move(groups));
}

// Each change on its own: a tilt must find the pan that was set before it in the same frame.
void ControlPane::SendChange(Row& row) {
    DmxUniverseFeedbackBuffer buffer;
    {
        // The inner block ends the write transaction before the buffer is sent or applied.
        const DocumentWriteTransactionLock lock(&project);
        row.ApplyChange(buffer);
    }
    if (link)
        link->SendDmxFeedback(buffer);
    else
        buffer.ApplyToUniverses();
}

Ref<Core::Imaging::Image> ControlPane::GetImage(const char* name) {
    // The map keeps a view of the name and no copy, so the text has to outlive the pane, as a
    // string literal does. An entry that is still null is loaded again on the next call.
    Ref<Core::Imaging::Image>& image = images[name];
    if (!image)
        image = Core::Resource::LoadImage(name, true);
    return image;
}

}  // namespace UI::Support
