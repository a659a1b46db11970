#pragma once
#include <algorithm>
#include "engine/interface/Graphics.h"
#include "tests/World.h"

// Runs frames for this time in s, and returns the highest opacity that the image had. An inactive image counts as transparent.
inline float MaxAlphaWithin(double seconds, engine::Ref<engine::SceneObject> image) {
  float maxAlpha = 0;
  for (double time = 0; time < seconds; time += world::frameTime) {
    world::Frames();
    if (image->IsActive()) maxAlpha = std::max(maxAlpha, image->Get<engine::Image>()->Alpha());
  }
  return maxAlpha;
}
