#pragma once
#include "engine/core/Routine.h"

// Uploads all meshes and shaders of the scenes to the graphics card before they are first drawn, including those of inactive
// objects. Races don't wait for this, since uploading on first sight takes less than a millisecond. The race tester offers it for
// graphics cards that need longer.
engine::Routine Experimental_UploadGpuResources();
