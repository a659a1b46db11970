#pragma once

namespace engine {

// How much the drawing may cost. The game picks it for the device, and changes it between menus and races.
struct DrawingQuality {
  int level = 3;                                       // 0: no clouds, no halo, coarse shadows; 5: all there is
  int samples = 0;                                     // for smooth edges: 0, 2, 4 or 8; with 0 a filter does what it can
  float shadowDistance = 150;                          // metres
  float shadowNearOffset = 3;                          // metres towards the sun from which things throw shadows
  int textureLimit = 0;                                // how often the sides of textures are halved
  bool verticalSync = true;
};
DrawingQuality& Quality();

}  // namespace engine
