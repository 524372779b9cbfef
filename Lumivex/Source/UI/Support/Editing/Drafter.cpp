/*
 * Turns mouse and key events into a chain of points and, on request, the finished chain into a
 * measure of the project. OnMouse and OnKey change the state at once, while PrepareFrame lets the
 * cursor point, the open end of the chain and the button follow the view in each frame. The chain
 * is either empty or has two points or more, and while `drawing` is set its last point is the
 * cursor. PlaceConvertButton and the drawing of the length index the last two points and depend on
 * that.
 */
#include "UI/Support/Editing/Drafter.h"

#include <span>

#include "Application/Settings/Configuration.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/Menu.h"
#include "Model/Base/Drafting/Measure.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/PropertyOperations.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Support/Actions/UserActionTable.h"
#include "UI/Support/Editing/EditorHandler.h"
#include "UI/Support/Snapping/SnapOrchestrator.h"

namespace UI::Support {

using namespace Model::Base;
using Core::Types::Color;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr uint32_t settingsVersion = 1;

constexpr Color white{255, 255, 255}, black{0, 0, 0};
constexpr Color darkVeil = Color::FromArgb(0xD2000000), lightVeil = Color::FromArgb(0xAAFFFFFF);

// Through two points or more.
void AddMeasure(Project& project, std::span<const Vector3f> points) {
    const DocumentWriteTransactionLock lock(&project);
    auto measure = std::make_unique<Measure>(&project, Measure::Types::Distance);
    measure->SetSceneTransformation(Matrix4f::FromTranslation(points.front()), false);
    measure->Cumulative.SetWithoutUndo(points.size() > 2);
    // Tops up whatever handles the measure already has until there is one for each point; each
    // added handle brings a segment label.
    while (measure->Handles.GetCount() < points.size()) {
        measure->Handles.AddWithoutUndo(std::make_unique<MeasureHandle>(*measure));
        measure->SegmentLabels.AddWithoutUndo(std::make_unique<MeasureAnnotation>(*measure));
    }
    for (uint32_t i = 0; i < points.size(); ++i)
        measure->Handles[i]->SetSceneTransformation(Matrix4f::FromTranslation(points[i]), false);
    Model::Operations::SetLayerOperation::ExecuteOn(*measure, project.CurrentDrawingLayer.Get());
    // Added last, when points and layer are set, so the project receives a complete measure.
    project.Objects.Add(std::move(measure));
}

}  // namespace

// A plot gets dark lines on a light veil, other spaces the reverse. The button starts hidden, as
// there is no chain yet.
Drafter::Drafter(GxUiSpace& space, const Application::Configuration& configuration,
                 UserActionTable& actions, EditorHandler& handler, SnapOrchestrator& snapping,
                 SimulatorView& view)
    : Editor(space, configuration, view),
      actions(actions),
      handler(handler),
      snapping(snapping),
      colors(view.GetModelSpace() == ModelSpace::Plot ? Colors{black, white, lightVeil}
                                                      : Colors{white, black, darkVeil}),
      convertButton(new NavigatorButton(*this, NavigatorButton::Behaviour::Click,
                                        space.resources.GetImage(Gx::UiImage::DrafterConvert),
                                        Color::FromArgb(configuration.NavigatorColor.GetValue()),
                                        *this)) {
    convertButton->layerOffset = drawingLayers;
    convertButton->SetVisible(false);
    LoadSettings();
}

// The snapping outlives the drafter and must not keep a snap of it.
Drafter::~Drafter() {
    snapping.Reset();
}

// Needed even when the mouse rests: panning or zooming changes which point lies below it, and
// where a finished chain ends on the screen.
void Drafter::PrepareFrame() {
    UpdateCursor();
    PlaceConvertButton();
}

bool Drafter::OnMouse(const GxUiMouseEvent& event) {
    // Runs before the test of the bounds, so that a pan also ends when the button is released
    // outside. The release that ends a pan sets no point.
    const bool endsPan = Navigate(event);
    // A view that loses the keyboard sends the release from nowhere.
    if (!Contains(GetLocalRect(), event.point))
        return true;
    mousePixel = event.point;
    snaps = !(event.modifiers & Core::Windows::CtrlKey);
    if (event.kind == MouseEvent::LeftUp && !endsPan)
        Click(event.modifiers & Core::Windows::ShiftKey);
    return event.kind == MouseEvent::Move || event.kind == MouseEvent::Wheel;
}

bool Drafter::OnKey(uint32_t key, bool down, uint32_t modifiers) {
    // The chain goes on release, not on press. Were it cleared on press, the release would find it
    // empty and fall through to the code below.
    if (key == Core::Windows::SpecialKeys::Escape && !chain.empty()) {
        if (!down)
            ClearChain();
        return true;
    }
    snaps = !(modifiers & Core::Windows::CtrlKey);
    const bool withShift = modifiers & Core::Windows::ShiftKey;
    // Without Shift the open end is dropped: A, B, cursor becomes the finished chain A, B. A chain
    // of A and the cursor goes on being drawn, since a single point would be left.
    if (drawing && !withShift && chain.size() > 2) {
        chain.pop_back();
        drawing = false;
    } else if (!drawing && withShift && !chain.empty()) {
        BeginSegment();
    }
    PlaceConvertButton();
    return false;
}

bool Drafter::IsCursorShown() const {
    return mousePixel && space.HitTest(space.GetMousePosition()) == this;
}

void Drafter::UpdateCursor() {
    if (!IsCursorShown())
        return snapping.Reset();
    cursorPoint = GetPointAt(*mousePixel);
    // Leaves out the open end, or the cursor could snap to itself. The subtraction cannot wrap, as
    // a chain being drawn is never empty.
    const std::span<const Vector3f> clicked(chain.data(), chain.size() - (drawing ? 1 : 0));
    if (!snaps)
        snapping.Reset();
    else if (const std::optional<Matrix4f> snap = snapping.SnapPoint(cursorPoint, clicked))
        cursorPoint.Transform(*snap);
    if (drawing)
        chain.back() = cursorPoint;
}

// Updates the cursor first, because the last frame may have left it at an older mouse position. A
// beginning click stores its point twice, as the start and as the open end; a plain second click
// keeps the open end as the final point.
void Drafter::Click(bool goesOn) {
    UpdateCursor();
    const bool begins = !drawing;
    if (begins)
        chain = {cursorPoint};
    if (begins || goesOn)
        BeginSegment();
    else
        drawing = false;
    PlaceConvertButton();
}

void Drafter::BeginSegment() {
    chain.push_back(cursorPoint);
    drawing = true;
}

void Drafter::ClearChain() {
    chain.clear();
    drawing = false;
    PlaceConvertButton();
}

// Counts the open segment too. Points (0,0,0), (3,0,0) and (3,4,0) give 3 + 4 = 7; an empty chain
// gives 0.
float Drafter::GetLength() const {
    float length = 0;
    for (size_t i = 1; i < chain.size(); ++i)
        length += (chain[i] - chain[i - 1]).GetLength();
    return length;
}

// At the end of a finished chain, clear of its last segment and of the length.
void Drafter::PlaceConvertButton() {
    convertButton->SetVisible(!drawing && !chain.empty());
    if (!convertButton->IsVisible())
        return;
    const Point end = ToWholePixel(chain.back()), before = ToWholePixel(chain[chain.size() - 2]);
    const Size size = convertButton->GetPreferredSize();
    const int32_t margin = space.ToPixels(4);
    // The length label takes the other vertical side by the same test. With the end at (100, 200)
    // and the point before at (300, 100), the button goes above left and the label below left.
    const bool isLeft = end.x < before.x, isAbove = isLeft && before.y <= end.y;
    convertButton->SetRect(MakeRect({isLeft ? end.x - size.width - margin : end.x + margin,
                                     isAbove ? end.y - size.height - margin : end.y + margin},
                                    size));
}

void Drafter::OnButtonClicked(NavigatorButton&) {
    // Escape or Shift may have come while the button was held.
    if (!convertButton->IsVisible())
        return;
    AddMeasure(*view.GetProject(), chain);
    ClearChain();
}

void Drafter::UpdateActionStates() {
    actions.DimBackground.Available = true;
    actions.DimBackground.SetEnabled(true);
    actions.DimBackground.SetChecked(dimBackground);
}

bool Drafter::HandleUserAction(Core::Windows::UserAction& action) {
    if (&action != &actions.DimBackground)
        return false;
    dimBackground = !dimBackground;
    UpdateActionStates();
    space.RequestRedraw();
    return true;
}

void Drafter::ShowContextMenu() {
    UpdateActionStates();
    Core::Windows::Menu menu(true);
    menu.AppendAction(actions.DimBackground);
    // The drafter may be destroyed while the menu is open. The watch is taken before, and no
    // member is touched afterwards unless it is still alive.
    const Watch watch = GetWatch();
    Core::Windows::UserAction* const chosen = handler.ShowEditorMenu(menu);
    if (chosen && !watch.expired())
        HandleUserAction(*chosen);
}

// Settings are stored first, and nothing of the drafter is used after the handler has been told.
void Drafter::Close() {
    StoreSettings();
    handler.EditorClosed();
}

// Each view number has its own entry, such as Drafter[3].
String Drafter::GetSettingsName() const {
    return String::FormatWithUnsigned(U"Drafter[{0}]", uint32_t(view.ViewNumber)).ToString();
}

void Drafter::LoadSettings() {
    const UISettings::Bytes* bytes = view.GetProject()->WindowSettings.Find(GetSettingsName());
    if (!bytes)
        return;
    Core::IO::MemoryStreamReader reader(bytes->GetData(), bytes->GetCount());
    // Reads in the order in which StoreSettings writes: the version, then one byte. With another
    // version or no byte left, the background stays dimmed as by default.
    if (reader.ReadUInt32() == settingsVersion && reader.GetRemaining() > 0)
        dimBackground = reader.ReadUInt8() != 0;
}

void Drafter::StoreSettings() const {
    UISettings::Bytes bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    writer.WriteUInt32(settingsVersion);
    writer.WriteUInt8(dimBackground);
    view.GetProject()->WindowSettings.Set(GetSettingsName(), bytes);
}

}  // namespace UI::Support
