/*
 * Asks for a direction, a point and whether to duplicate, then mirrors in one write transaction.
 * The plane passes through the point, and GetNormal takes its normal from the camera, so
 * horizontal and vertical follow the view rather than the scene's axes.
 */
#include "UI/Dialogs/MirrorDialog.h"

#include <cmath>

#include "Application/Settings/Translator.h"
#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/Duplicate.h"
#include "Model/Operations/MirrorOperation.h"
#include "UI/Dialogs/PlacementFields.h"

namespace UI::Dialogs::MirrorDialog {

using namespace Model::Base;
using Application::Translator;
using Core::Types::Composite::Vector3f;

namespace {

// Exact in a view along an axis, or the adjustments for plots would not be mirrored.
Vector3f GetNormal(const Camera& camera, bool isVertical) {
    // Rounding turns (0.9999999, 0, 0.0000001) into (1, 0, 0). It is kept to aligned views, since
    // an oblique (0.7, 0.7, 0) would become (1, 1, 0), another direction.
    const Vector3f row = camera.GetSceneTransformation().GetRow(isVertical ? 1 : 0).Normalized();
    return camera.IsAxisAlignedView()
               ? Vector3f{std::round(row.x), std::round(row.y), std::round(row.z)}
               : row;
}

}  // namespace

void Show(Core::Windows::WindowHandle owner, SimulatorView& view, const Vector3f& pivot,
          bool duplicateAllowed) {
    Vector3f point = pivot;
    // The index of the choice: 0 is horizontal and 1 vertical, which GetNormal takes as a bool.
    int32_t isVertical = 0;
    bool duplicates = false;
    Form form(Translator::Translate(U"MirrorDialog", U"Title"));
    form.AddChoice(Translator::Translate(U"MirrorDialog", U"Direction"), isVertical,
                   {Translator::Translate(U"MirrorDialog", U"Horizontal"),
                    Translator::Translate(U"MirrorDialog", U"Vertical")});
    AddVectorFields(form, Translator::Translate(U"MirrorDialog", U"Point"), point,
                    Core::Types::Units::Kind::SignedLength);
    // When duplicates are not allowed, the disabled check leaves the variable at false.
    form.AddCheck(Translator::Translate(U"MirrorDialog", U"Duplicate"), duplicates).isEnabled =
        [&] { return duplicateAllowed; };
    if (!form.Show(owner))
        return;

    Project& project = *view.GetProject();
    const DocumentWriteTransactionLock lock(&project);
    // Must come before the mirroring, or the copy would be made of objects that are already
    // mirrored. Both share the lock.
    if (duplicates)
        Selection::Duplicate(project, {}, {}, {}, 1);
    Model::Operations::MirrorOperation::Execute(project, point,
                                                GetNormal(*view.Camera.Get(), isVertical));
}

}  // namespace UI::Dialogs::MirrorDialog
