#pragma once

#include <optional>

#include "Core/Types/Composite/Vector3f.h"
#include "Model/Operations/AlignOperations.h"
#include "UI/Dialogs/Form.h"

namespace Model::Base {
class SimulatorView;
}

// What the dialogs that move objects share.
namespace UI::Dialogs {

// A heading above X, Y and Z. With an axis only that one is enabled.
void AddVectorFields(Form& form, const Core::Types::String& heading,
                     Core::Types::Composite::Vector3f& vector, Core::Types::Units::Kind kind,
                     std::optional<Model::Operations::Axis> only = {});

// Along which a plan looks; none for any other view.
std::optional<Model::Operations::Axis> GetLineOfSight(const Model::Base::SimulatorView& view);

Model::Base::TransformationTarget GetTransformationTarget(const Model::Base::SimulatorView& view,
                                                          bool plotAdjustments);

}  // namespace UI::Dialogs
