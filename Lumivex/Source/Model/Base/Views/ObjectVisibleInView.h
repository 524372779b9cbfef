#pragma once

namespace Model::Base {

class Object;
class SimulatorView;

// False for what is hidden, unless the view shows that too, and for what its layer set leaves out.
bool ObjectVisibleInView(const Object& object, const SimulatorView& view);

}  // namespace Model::Base
