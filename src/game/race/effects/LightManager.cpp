/*
 * Keeps a reference to the level's sun and passes shadow settings and rotation on to it. The
 * shadow fields reach the light only through UpdateLight, so a later change to them shows no
 * effect until that runs again. Without a light, turning or enabling it does nothing.
 */
#include "game/race/effects/LightManager.h"
#include "engine/core/Transform.h"

using engine::Vector3;

void LightManager::SetLight(engine::Ref<engine::Light> light, bool updateLight) {
  SunLight = light;
  if (updateLight) UpdateLight();
}
void LightManager::UpdateLight() {
  if (SunLight) {
    SunLight->shadowBias = ShadowBias;
    SunLight->shadowStrength = ShadowIntensity;
    SunLight->shadowNormalBias = ShadowNormalBias;
  }
}

void LightManager::SetLightRotation(engine::Quaternion rotation) {
  if (SunLight) SunLight->object->Transform()->SetRotation(rotation);
}

// ---- not called by the game yet

Vector3 LightManager::GetLightRotation() const {
  return SunLight ? SunLight->object->Transform()->LocalEulerAngles() : engine::Vector3Zero;
}
// Reads all three angles and writes them back with one replaced: 20 turns (50, 30, 0) into (20,
// 30, 0).
void LightManager::SetLightRotationX(float degrees) {
  const Vector3 angles = GetLightRotation();
  SetLightRotation(Vector3(degrees, angles.y, angles.z));
}
void LightManager::SetLightRotationY(float degrees) {
  const Vector3 angles = GetLightRotation();
  SetLightRotation(Vector3(angles.x, degrees, angles.z));
}
void LightManager::SetLightRotationZ(float degrees) {
  const Vector3 angles = GetLightRotation();
  SetLightRotation(Vector3(angles.x, angles.y, degrees));
}
void LightManager::EnableSunLight(bool enable) {
  if (SunLight) SunLight->SetEnabled(enable);
}
