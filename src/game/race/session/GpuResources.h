#pragma once
#include "engine/core/Routine.h"

// Uploads all meshes of the scenes to the graphics card, and compiles their shaders, before they are first drawn. This includes
// inactive objects. Races don't wait for this, since uploading on first sight takes less than a millisecond. The race tester offers
// it for graphics cards that need longer.
engine::Routine Experimental_UploadGpuResources();
