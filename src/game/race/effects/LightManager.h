#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/Color.h"
#include "engine/core/Transform.h"
#include "engine/render/Light.h"

// Holds the sunlight of the level and its shadow settings. The sun is turned by ColorGradeManager when it applies a scheme, by
// GameEngine when the race starts, and by the level's surroundings during the race.
class LightManager : public MonoSingleton<LightManager>::Default {
 public:
  float ShadowIntensity = .87f;         // 0 to 1
  float ShadowBias = 0;                 // m by which shadows begin behind the surface that casts them
  float ShadowNormalBias = 0;           // m by which shadows begin behind the surface, along its normal
  engine::Ref<engine::Light> SunLight;  // null outside of levels

  void SetLight(engine::Ref<engine::Light> light, bool updateLight = true);  // updateLight: also applies the shadow settings
  void UpdateLight();                                                        // applies the shadow settings to the light
  void SetLightRotation(engine::Quaternion rotation);

  // ---- not called by the game yet
  void SetLightRotation(engine::Vector3 degrees) { SetLightRotation(engine::Euler(degrees)); }
  engine::Vector3 GetLightRotation() const;  // degrees, relative to the parent
  // Each of these functions sets one angle, and keeps the other two if the light's parent isn't rotated.
  void SetLightRotationX(float degrees);
  void SetLightRotationY(float degrees);
  void SetLightRotationZ(float degrees);
  void EnableSunLight(bool enable);

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}
};
