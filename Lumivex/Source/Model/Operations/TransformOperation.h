#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Model/Base/Objects/Object.h"

namespace Model::Operations {

// Applies one matrix to objects. What a group holds stays together in every mode: it turns about
// the centre of the outermost group, or moves with it.
namespace TransformOperation {

struct Options {
    Base::TransformationTarget Target = Base::TransformationTarget::Scene;
    Base::TransformationMode Mode = Base::TransformationMode::World;
    Base::VisitorFilter Filter = Base::VisitorFilter::Selected;
    bool RecordUndo = true;  // a drag records only its first step
};

void Execute(Base::Project& project, const Core::Types::Composite::Matrix4f& matrix,
             const Options& options);
// To one object and what it holds, as far as they pass the filter. It need not be attached.
void ExecuteOn(Base::Object& object, const Core::Types::Composite::Matrix4f& matrix,
               const Options& options);

}  // namespace TransformOperation

namespace ResetTransformationOperation {
// Takes back what the user has adjusted of the selection in one kind of plot.
void Execute(Base::Project& project, Base::TransformationTarget plot);
}  // namespace ResetTransformationOperation

}  // namespace Model::Operations
