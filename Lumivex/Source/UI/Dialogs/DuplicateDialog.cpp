/*
 * Asks for a number of copies, an offset and angles, starting from those stored in the project,
 * then duplicates the selection and stores the new ones for next time. Cancelling leaves the
 * project untouched.
 */
#include "UI/Dialogs/DuplicateDialog.h"

#include <algorithm>

#include "Application/Settings/Translator.h"
#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/Duplicate.h"
#include "UI/Dialogs/PlacementFields.h"

namespace UI::Dialogs::DuplicateDialog {

using namespace Model::Base;
using Application::Translator;
using Core::Types::Composite::Vector3f;
using Core::Types::Units::Kind;

constexpr uint32_t mostCopies = 1000;

void Show(Core::Windows::WindowHandle owner, SimulatorView& view, const Vector3f& pivot) {
    Project& project = *view.GetProject();
    // A stored 0 becomes 1 and 5000 becomes 1000, so the form starts within its own limits.
    auto count = static_cast<int32_t>(std::clamp(project.CloneCount.Get(), 1u, mostCopies));
    Vector3f offset = project.CloneOffset, angles = project.CloneAngle;
    const auto sight = GetLineOfSight(view);
    if (sight) {
        // Keeps only the turn about the line of sight, given a direction of length one: angles
        // (10, 20, 30) along (0, 0, -1) have a dot product of -30, which gives (0, 0, 30).
        const Vector3f direction = Model::Operations::GetDirection(*sight);
        angles = Vector3f() + direction * angles.Dot(direction);  // the sum has no negative zeros
    }
    Form form(Translator::Translate(U"DuplicateDialog", U"Title"));
    form.AddInteger(Translator::Translate(U"DuplicateDialog", U"Count"), count, 1, mostCopies);
    AddVectorFields(form, Translator::Translate(U"Common", U"Offset"), offset, Kind::SignedLength);
    AddVectorFields(form, Translator::Translate(U"Common", U"Rotation"), angles, Kind::Angle,
                    sight);
    if (!form.Show(owner))
        return;

    // Taken after the dialog has closed, so it is not held while the user types. The copies and
    // the stored values change under this one lock.
    const DocumentWriteTransactionLock lock(&project);
    Selection::Duplicate(project, offset, angles, pivot, count);
    project.CloneCount.Set(count, true);
    project.CloneOffset.Set(offset, true);
    project.CloneAngle.Set(angles, true);
}

}  // namespace UI::Dialogs::DuplicateDialog
