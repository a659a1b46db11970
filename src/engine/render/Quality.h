#pragma once
#include "engine/core/Static.h"

namespace engine {

// The quality of drawing. The game selects it for the device, and changes it between menus and races.
struct DrawingQuality {
  int level = 3;    // 0 to 5. 0 has no clouds and no glow; below 3, shadows and edges are jagged; above 3, shadows are finer
  int samples = 0;  // for multisampling: 0, 2, 4 or 8
  float shadowDistance = 150;      // metres
  float shadowNearOffset = 3;      // metres by which the shadow map begins closer to the sun, for objects above the view
  int textureHalvings = 0;         // how often the width and height of textures are halved
  bool environmentShadows = true;  // false: only meshes with a shadow mesh cast shadows: cars, roofs over roads
};
inline DrawingQuality& Quality() {
  static Static<DrawingQuality> quality;
  return quality;
}

}  // namespace engine
