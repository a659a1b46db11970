#pragma once

namespace engine {

// How much the drawing may cost. The game picks it for the device, and changes it between menus and races.
struct DrawingQuality {
  int level = 3;               // 0: no clouds, no halo; up to 2: coarse shadows and edges; 3: smooth ones; 4, 5: finer shadows
  int samples = 0;             // for edges truly smooth: 0, 2, 4 or 8
  float shadowDistance = 150;  // metres
  float shadowNearOffset = 3;  // metres towards the sun from which things throw shadows
  int textureLimit = 0;        // how often the sides of textures are halved
  bool environmentShadows = true;  // false: only what has a shape of its own for it throws shadows: cars, roofs over roads
};
DrawingQuality& Quality();

}  // namespace engine
