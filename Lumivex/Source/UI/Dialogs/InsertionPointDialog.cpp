/*
 * Asks for a new insertion point and, after OK, moves the selection by the difference to the old
 * point before it stores the new one, both in one write transaction. The fields edit a local copy,
 * so Cancel leaves the project as it was.
 */
#include "UI/Dialogs/InsertionPointDialog.h"

#include "Application/Settings/Translator.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/TransformOperation.h"
#include "UI/Dialogs/PlacementFields.h"

namespace UI::Dialogs::InsertionPointDialog {

using namespace Model::Base;
using Application::Translator;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

bool Show(Core::Windows::WindowHandle owner, SimulatorView& view) {
    Project& project = *view.GetProject();
    Vector3f point = project.InsertionPointOffset;
    Form form(Translator::Translate(U"InsertionPointDialog", U"Title"));
    AddVectorFields(form, Translator::Translate(U"InsertionPointDialog", U"Position"), point,
                    Core::Types::Units::Kind::SignedLength, GetLineOfSight(view));
    if (!form.Show(owner))
        return false;

    // The step is measured from the stored point, so that must be set last: from (1, 0, 0) to (1,
    // 2, 0) it is (0, 2, 0). An unchanged point opens no transaction.
    if (const Vector3f step = point - project.InsertionPointOffset; step != Vector3f()) {
        const DocumentWriteTransactionLock lock(&project);
        Model::Operations::TransformOperation::Execute(project, Matrix4f::FromTranslation(step),
                                                       {});
        project.InsertionPointOffset.Set(point, true);
    }
    return true;
}

}  // namespace UI::Dialogs::InsertionPointDialog
