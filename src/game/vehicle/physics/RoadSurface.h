#pragma once
#include "engine/core/EnumNames.h"

namespace Kovra {

// What a wheel is standing on. This determines its smoke, spray and sounds, but not its grip: see GroundSurfaceSampler.
ENUM(RoadSurfaceType, None, Asphalt, Dirt, Water, Ice)

}  // namespace Kovra
