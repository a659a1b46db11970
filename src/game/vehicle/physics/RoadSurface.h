#pragma once
#include "engine/core/EnumNames.h"

namespace Kovra {

// What a wheel rolls on, as smoke, spray and sounds tell it.
ENUM(RoadSurfaceType, None, Asphalt, Dirt, Water, Ice)

}  // namespace Kovra
