#pragma once
#include "engine/core/EnumNames.h"

namespace Kovra {

// Selects smoke, spray and sounds of the wheels. GroundSurfaceSampler determines their grip.
ENUM(RoadSurfaceType, None, Asphalt, Dirt, Water, Ice)

}  // namespace Kovra
