/*
 * Asks for an offset and a rotation, starting from those last used in the project, and applies
 * them to the selection as one matrix about the pivot. The target is determined before the form
 * opens, and the document is locked for writing only once the user has confirmed.
 */
#include "UI/Dialogs/TransformDialog.h"

#include "Application/Settings/Translator.h"
#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/Duplicate.h"
#include "Model/Operations/TransformOperation.h"
#include "UI/Dialogs/PlacementFields.h"

namespace UI::Dialogs::TransformDialog {

using namespace Model::Base;
using Application::Translator;
using Core::Types::Composite::Vector3f;
using Core::Types::Units::Kind;

void Show(Core::Windows::WindowHandle owner, SimulatorView& view, const Vector3f& pivot,
          bool plotAdjustments) {
    Project& project = *view.GetProject();
    Vector3f offset = project.TransformOffset, angles = project.TransformAngle;
    const TransformationTarget target = GetTransformationTarget(view, plotAdjustments);
    Form form(Translator::Translate(U"TransformDialog", U"Title"));
    AddVectorFields(form, Translator::Translate(U"Common", U"Offset"), offset, Kind::SignedLength);
    AddVectorFields(form, Translator::Translate(U"Common", U"Rotation"), angles, Kind::Angle);
    if (!form.Show(owner))
        return;

    // Held to the end of the function, so the transformation and the remembered values change
    // under one lock. Taking it before the form would keep the document locked while the user
    // types.
    const DocumentWriteTransactionLock lock(&project);
    Model::Operations::TransformOperation::Execute(
        project, Selection::GetDuplicateMatrix(offset, angles, pivot), {.Target = target});
    project.TransformOffset.Set(offset, true);
    project.TransformAngle.Set(angles, true);
}

}  // namespace UI::Dialogs::TransformDialog
