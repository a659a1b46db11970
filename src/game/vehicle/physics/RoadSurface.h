#pragma once
#include "engine/core/EnumNames.h"

namespace Kovra {

// Selects smoke, spray and sounds of the wheels.
ENUM(RoadSurfaceType, None, Asphalt, Dirt, Water, Ice)

}  // namespace Kovra
