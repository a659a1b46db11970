#pragma once
#include "engine/core/Static.h"

namespace engine {

// The quality of drawing. The game selects it for the device, and changes it between menus and races.
struct DrawingQuality {
  int level = 3;                   // 0 to 5; engineQualityLevel in the data sheet common/Quality.tsv
  int samples = 0;                 // samples per pixel for smooth edges (multisampling): 0, 2, 4 or 8
  float shadowDistance = 150;      // m; shadows are drawn up to this distance from the camera
  float shadowNearOffset = 3;      // m by which the shadow map begins closer to the sun, so that it contains objects above the view
  int textureHalvings = 0;         // how often the width and height of textures are halved
  bool environmentShadows = true;  // false: only meshes with a shadow mesh cast shadows: cars, roofs over roads

  // The effects that the current quality level has. CameraDrawingShadows.cpp has the sizes of the shadow map.
  bool HasCloudsAndGlow() const { return level >= 1; }
  bool HasFineMeshes() const { return level >= 2; }  // meshes keep their details up to a greater distance
  bool IsSmooth() const { return level >= 3; }       // soft shadows, smooth edges, exact colours, a wide glow
};

inline DrawingQuality& Quality() {
  static Static<DrawingQuality> quality;
  return quality;
}

}  // namespace engine
