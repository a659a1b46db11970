#pragma once
#include "engine/core/Routine.h"

// Gives the graphics card all meshes and shaders that stand in the scenes, also those that are off, before anybody sees them. No
// race waits for it: what comes into sight while driving takes less than a millisecond. The race tester offers it, for other cards.
engine::Routine Experimental_UploadGpuResources();
