/*
 * Lets an object through only if both hiding and layers permit it; without a layer set only hiding
 * counts.
 */
#include "Model/Base/Views/ObjectVisibleInView.h"

#include "Model/Base/Views/SimulatorView.h"

namespace Model::Base {

bool ObjectVisibleInView(const Object& object, const SimulatorView& view) {
    return (view.HiddenObjects || !object.IsHidden()) &&
           (!view.LayerSet || object.IsInLayerSet(*view.LayerSet.Get()));
}

}  // namespace Model::Base
