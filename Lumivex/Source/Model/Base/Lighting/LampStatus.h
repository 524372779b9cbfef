#pragma once

namespace Model::Base {

// What views write beside a lamp. Only the shutter may be that of an accessory.
struct LampStatus {
    float dimmer = 0, iris = 0;
    bool isShutterOpen = true;
    bool usesBlades = false, mixesColors = false, usesFrost = false;
};

}  // namespace Model::Base
