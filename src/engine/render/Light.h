#pragma once
#include <vector>
#include "engine/core/Color.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Scene.h"

namespace engine {

// Shines along its object's z axis. A camera's picture has one sun, which casts shadows, and the lamps and beams that are brightest
// at the camera (see maxLights): headlights, flames, explosions.
class Light : public Component {
 public:
  ENUM_IN_CLASS(Kind, Sun, Lamp, Beam);  // a lamp shines in all directions, a beam up to 30 degrees to each side
  Kind kind = Kind::Sun;
  Color color;
  float intensity = 1;
  float range = 10;              // m; for lamps and beams
  int cullingMask = -1;          // bits of layers; cameras that draw none of them ignore the light
  float shadowStrength = 0.87f;  // 0 to 1
  // The following two keep surfaces from shading themselves: they shift a point before it is looked up in the shadow map.
  float shadowBias = 0;        // m towards the sun
  float shadowNormalBias = 0;  // m along the surface's normal

  static const std::vector<Light*>& Running();  // all enabled lights, in the order in which they were enabled
  void Declare(Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override;
};

}  // namespace engine
