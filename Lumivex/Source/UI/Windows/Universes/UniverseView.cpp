/*
 * Shows one universe in a scroll window, as channels or as fixtures, and keeps it in step with the
 * project, the playback and the console link. Changes set bits in `news`, and Render takes them
 * before it draws, either to build the display anew or to refresh a part of it. Only the removal
 * of the universe is acted on at once. Rebuild replaces the display, and Layout measures it and
 * passes its height to the scroll window. QueryDrop keeps the channel under the pointer, and Drop
 * patches to it.
 */
#include "UI/Windows/Universes/UniverseView.h"

#include <algorithm>

#include "Application/Lumivex.h"
#include "Core/Clock.h"
#include "Model/Base/Bodies/Material.h"
#include "Model/Base/Media/TextureGenerator.h"
#include "Model/Base/Objects/Selectable.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/SelectionQueries.h"
#include "UI/PromptHandlers/PatchPromptHandler.h"
#include "UI/Support/Editing/ItemDragAndDrop.h"
#include "UI/Support/Editing/SelectablesDragAndDrop.h"
#include "UI/Windows/Universes/ChannelsWindow.h"
#include "UI/Windows/Universes/FixturesWindow.h"

namespace UI::Windows {

using namespace Model::Base;
using Application::Lumivex;
using Core::Windows::DragAndDrop;
using Core::Windows::Controls::ScrollWindow;
using Support::MaterialDragAndDrop;
using Support::SelectablesDragAndDrop;

namespace {

constexpr int32_t scrollStep = 40;  // pixels for a notch of the wheel, or a key

// The kind is compared first because static_cast checks nothing. Null stands both for another kind
// of drag and for a material that has no generator.
TextureGenerator* FindDraggedGenerator(DragAndDrop& drag) {
    if (drag.Kind != MaterialDragAndDrop::kind)
        return nullptr;
    return static_cast<MaterialDragAndDrop&>(drag).Item.TextureGenerator.Get();
}

}  // namespace

UniverseView* UniverseView::Create(ScrollWindow& scrollWindow, const UniverseServices& services) {
    auto* view = new UniverseView(scrollWindow, services);
    if (!view->GxUiSpaceWindow::Create(scrollWindow, Lumivex::GetInstance()->Configuration,
                                       Core::Windows::WindowFlags::TabStop))
        return nullptr;
    scrollWindow.SetContent(view);
    // Registered only once the window exists. WindowDestroy takes each of these back, so whatever
    // is added here needs its counterpart there.
    view->selectionTrigger->Attach(services.project);
    services.coordinator.AddHandler(*view);
    services.consoleLink.AddHandler(*view);
    return view;
}

// The selection trigger watches the whole project from Create on. The other three are only made
// here, and SetUniverse moves them from one universe to the next.
UniverseView::UniverseView(ScrollWindow& scrollWindow, const UniverseServices& services)
    : GxUiSpaceWindow(*Lumivex::GetInstance()->RenderResources, U"Universe View",
                      Core::Types::Color::FromArgb(UniverseStyle::backgroundColor)),
      scrollWindow(scrollWindow),
      services(services),
      selectionTrigger(
          new DocumentPropertiesTrigger(*this, {{NodeType::Any, Selectable::selectedId}})),
      levelTrigger(new DocumentNodePropertiesTrigger(
          *this, {DmxUniverse::programLevelsChanged, DmxUniverse::networkLevelsChanged})),
      patchTrigger(new DocumentNodePropertiesTrigger(*this, {DmxUniverse::patchChanged})),
      removalTrigger(new DocumentNodePropertiesTrigger(*this, {DmxUniverse::attachmentChanged})) {}

UniverseView::~UniverseView() = default;

void UniverseView::WindowDestroy(Message& message) {
    services.consoleLink.RemoveHandler(*this);
    services.coordinator.RemoveHandler(*this);
    selectionTrigger->Detach(services.project);
    scrollWindow.SetContent(nullptr);
    // Takes the three triggers off the universe and releases the display. This also sets the
    // scroll range, so the scroll window has to be alive still.
    SetUniverse(nullptr);
    GxUiSpaceWindow::WindowDestroy(message);
}

void UniverseView::SetUniverse(DmxUniverse* universe) {
    // Without this, setting the same universe again would lose the scroll position.
    if (universe == content.universe)
        return;
    for (DocumentTrigger* trigger :
         {levelTrigger.Get(), patchTrigger.Get(), removalTrigger.Get()}) {
        if (content.universe)
            trigger->Detach(*content.universe);
        if (universe)
            trigger->Attach(*universe);
    }
    content.universe = universe;
    Rebuild(true);
}

void UniverseView::SetDisplayMode(DisplayMode mode) {
    // The mode can come from stored bytes that were cast to the enum. A number such as 7 is
    // ignored, and the mode stays as it was.
    if (mode == displayMode || (mode != DisplayMode::Channels && mode != DisplayMode::Fixtures))
        return;
    displayMode = mode;
    Rebuild(true);
}

void UniverseView::SetLevelsInDmx(bool inDmx) {
    content.levelsInDmx = inDmx;
    host.RequestRedraw();
}

bool UniverseView::CanEditLevels() const {
    return !services.coordinator.SnapshotPlaybackActive &&
           (!services.consoleLink.IsLinked() || services.consoleLink.CanSendDmxLevels());
}

// Triggers are told apart by their address. What is none of the three tested ones is the selection
// trigger.
void UniverseView::Fire(DocumentTrigger& trigger, bool) {
    if (removalTrigger == &trigger)
        SetUniverse(nullptr);  // at once: it may be freed before the next frame
    else
        Mark(patchTrigger == &trigger ? Patch : levelTrigger == &trigger ? Levels : Selection);
}

void UniverseView::Mark(uint32_t what) {
    // Marks add up until the next frame: Patch and Levels together give 5, and one frame deals
    // with both.
    news |= what;
    host.RequestRedraw();
}

void UniverseView::Render(bool flag) {
    TakeNews();
    GxUiSpaceWindow::Render(flag);
}

void UniverseView::TakeNews() {
    // Reads and clears in one step, so a mark that another thread sets meanwhile is kept for the
    // next frame.
    const uint32_t taken = news.exchange(0);
    // Outranks the other bits, which are dropped: Rebuild collects the groups afresh and sets by
    // itself whether levels can be edited.
    if (taken & Patch)
        return Rebuild(false);
    if (taken & Selection && content.universe)
        PatchableGroup::CountSelection(*content.universe, content.groups);
    // The channels need nothing more for Levels or Editable than the frame that Mark has
    // requested.
    if (!fixturesWindow)
        return;
    if (taken & Editable)
        fixturesWindow->SetEditable(CanEditLevels());
    // While UpdateLevels returns false the mark is set again, which requests one more frame. This
    // goes on until it returns true.
    if (taken & Levels && !fixturesWindow->UpdateLevels(Core::Clock::GetMilliseconds()))
        Mark(Levels);
}

void UniverseView::Rebuild(bool resetScroll) {
    // The old display goes before the groups that it was given are cleared.
    channelsWindow = nullptr;
    fixturesWindow = nullptr;
    content.groups.clear();
    if (content.universe) {
        content.groups = PatchableGroup::Collect(*content.universe);
        if (displayMode == DisplayMode::Channels) {
            channelsWindow = new ChannelsWindow(*space, content, [this] { BeginDrag(); });
        } else {
            fixturesWindow = new FixturesWindow(*space, content);
            fixturesWindow->SetEditable(CanEditLevels());
        }
    }
    Layout(resetScroll);
}

UniverseDisplay* UniverseView::GetDisplay() const {
    if (channelsWindow)
        return channelsWindow.Get();
    return fixturesWindow.Get();
}

void UniverseView::Layout(bool resetScroll) {
    // Without a display the height is 0, so the range is empty.
    contentHeight = GetDisplay() ? GetDisplay()->Layout(Width) : 0;
    scrollWindow.SetRange(contentHeight, Height, resetScroll);
}

void UniverseView::OnSize(Message& message, uint16_t width, uint16_t height) {
    GxUiSpaceWindow::OnSize(message, width, height);
    Layout(false);
}

void UniverseView::SetViewRect(const Core::Windows::Rect& visible) {
    // The window covers only the visible part of the content. SetScrollPosition shifts the display
    // inside it.
    Move(visible.Left, visible.Top, visible.GetWidth(), visible.GetHeight());
}

void UniverseView::SetScrollPosition(int32_t position) {
    content.top = position;
    // At position 120 and a height of 300, the visible part is 120 to 420, and the display starts
    // at -120 with its full height.
    content.bottom = position + Height;
    if (UniverseDisplay* display = GetDisplay())
        display->SetRect(Support::MakeRect({0, -position}, {Width, contentHeight}));
    host.RequestRedraw();
}

bool UniverseView::OnUnhandledMouse(const Support::GxUiMouseEvent& event) {
    if (event.kind != Support::MouseEvent::Wheel && event.kind != Support::twoAxisScroll)
        return false;
    // The sign is turned round, and a delta of 2 makes one full step: 2 * -40 / 2 = -40.
    scrollWindow.ScrollBy(int32_t(event.delta.y * -scrollStep / 2));
    return true;
}

// Home and End move by the whole height of the content, which reaches either end from any
// position. Keys with a modifier, and releases, go to the base class.
void UniverseView::OnKey(Message& message, uint32_t specialKey, bool down, uint32_t modifiers) {
    namespace Key = Core::Windows::SpecialKeys;
    const bool isPlain = down && modifiers == 0;
    if (isPlain && (specialKey == Key::Up || specialKey == Key::Down))
        scrollWindow.ScrollBy(specialKey == Key::Up ? -scrollStep : scrollStep);
    else if (isPlain && (specialKey == Key::Home || specialKey == Key::End))
        scrollWindow.ScrollBy(specialKey == Key::Home ? -contentHeight : contentHeight);
    else
        GxUiSpaceWindow::OnKey(message, specialKey, down, modifiers);
}

void UniverseView::BeginDrag() {
    DragAndDrop::Begin(*this,
                       SelectablesDragAndDrop::Create(
                           services.project, SelectablesDragAndDrop::Origins::UniverseView, false));
}

// A generator brings its own count. For dragged selectables it is the largest count in the
// project's present selection: devices with 4, 16 and 7 channels give 16. Those of another
// project, or an empty selection, give 0.
uint16_t UniverseView::GetFootprint(DragAndDrop& drag) const {
    const DocumentReadTransactionLock lock(&services.project);
    if (const TextureGenerator* generator = FindDraggedGenerator(drag))
        return generator->GetChannelCount();
    if (drag.Kind != SelectablesDragAndDrop::kind ||
        static_cast<SelectablesDragAndDrop&>(drag).Project != &services.project)
        return 0;
    uint16_t largest = 0;
    for (const UniversePatchable* device :
         Model::Operations::GetSelectionUniversePatchablesOperation::Execute(services.project))
        largest = std::max(largest, device->GetChannelCount());
    return largest;
}

int32_t UniverseView::QueryDrop(DragAndDrop& drag, Point point, uint32_t modifiers) {
    GxUiSpaceWindow::QueryDrop(drag, point, modifiers);
    // The fixtures take no drops, so their footprint counts as 0. On that path `dropChannel` keeps
    // its last value, and Drop asks for the footprint again.
    const uint16_t footprint = channelsWindow ? GetFootprint(drag) : 0;
    if (footprint == 0)
        return Core::Windows::NoTarget;
    dropChannel = channelsWindow->HighlightDrop(point, footprint);
    host.RequestRedraw();
    return dropChannel ? Core::Windows::CanDropHereA : Core::Windows::NotHere;
}

void UniverseView::Drop(DragAndDrop& drag, Point point, uint32_t modifiers) {
    GxUiSpaceWindow::Drop(drag, point, modifiers);
    // The channels window exists only while there is a universe, so `content.universe` is not null
    // below.
    if (!channelsWindow || !dropChannel || GetFootprint(drag) == 0)
        return;
    if (TextureGenerator* generator = FindDraggedGenerator(drag))
        return generator->Patch.Set(content.universe, *dropChannel, true);
    PromptHandlers::PatchPromptHandler prompt(*this);
    // The operation is given no devices, only the project, and so patches what is selected there,
    // as GetFootprint measured it.
    Model::Operations::PatchOperation(services.project)
        .Execute(prompt, content.universe, *dropChannel);
}

void UniverseView::DragLeave() {
    GxUiSpaceWindow::DragLeave();
    // Otherwise a later drop could use the channel of a drag that has already left.
    dropChannel.reset();
    if (channelsWindow)
        channelsWindow->ClearDropHighlight();
    host.RequestRedraw();
}

}  // namespace UI::Windows
