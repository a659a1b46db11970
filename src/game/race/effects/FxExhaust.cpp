#include "game/race/effects/FxExhaust.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Light.h"
#include "game/data/sheets/cars/car.h"

REGISTER(FXNitro);
REGISTER(FxExhaust);

void FXNitro::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(m_ParticleSystem);
  OPTIONAL(glow);
}
void FXNitro::AtCreation() {
  if (!m_ParticleSystem) m_ParticleSystem = object->Get<engine::ParticleSystem>();
  if (m_ParticleSystem) {
    m_ParticleSystem->Stop();
    m_ParticleSystem->Clear();
  }
  if (!glow) glow = object->Get<engine::Light>(engine::Scope::Descendants);
  if (glow) glow->SetEnabled(false);
}
void FXNitro::Play() {
  if (m_ParticleSystem) m_ParticleSystem->Play();
  if (glow) glow->SetEnabled(true);
}
void FXNitro::Stop() {
  if (m_ParticleSystem) m_ParticleSystem->Stop();
  if (glow) glow->SetEnabled(false);
}

void FxExhaust::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(m_NitroLowPower);
  OPTIONAL(m_NitroMidPower);
  OPTIONAL(m_NitroHighPower);
}
void FxExhaust::AtCreation() {
  for (auto& flame : Flames())
    if (flame) flame->object->SetActive(false);
  ResetNitroAngle();
}

void FxExhaust::SetNitroAngle(float degrees) {
  for (auto& flame : Flames())
    if (flame) flame->object->Transform()->SetLocalEulerAngles({degrees, 0, 0});
}
void FxExhaust::ResetNitroAngle() {
  constexpr float angleWhileDriving = 8;  // degrees
  SetNitroAngle(angleWhileDriving);
}
// Turns the whole pipe, while SetNitroAngle turns the flames in it.
void FxExhaust::SetNitroAngleOffset(const DCar& car, bool leftSide) {
  constexpr float backwards = -180;  // degrees; the model of a flame points forwards
  const float angle = car.boostFlameAngle;
  // The pipes of this car end below its rear, so its flames point up by this angle, and not outwards.
  const bool pointsUp = &car == Data_Cars::car().vexlander().Get();
  if (pointsUp) object->Transform()->SetLocalEulerAngles({backwards + angle, 0, 0});
  else object->Transform()->SetLocalEulerAngles({backwards, leftSide ? angle : -angle, 0});
}

engine::Ref<FXNitro> FxExhaust::GetNitroFx(FxNitroStrength strength) const {
  switch (strength) {
    case FxNitroStrength::Low: return m_NitroLowPower;
    case FxNitroStrength::Mid: return m_NitroMidPower;
    case FxNitroStrength::High: return m_NitroHighPower;
    default: return nullptr;
  }
}
void FxExhaust::PlayNitro(FxNitroStrength strength) {
  if (strength == mActiveNitroStrength) return;
  InternalStopNitro(Flame::Vanishes);
  mActiveNitroStrength = strength;
  mActiveNitroFx = GetNitroFx(strength);
  if (!mActiveNitroFx) return;
  mActiveNitroSceneObject = mActiveNitroFx->object;
  mActiveNitroSceneObject->SetActive(true);
  mActiveNitroFx->Play();
}
// Stops the flame. With Flame::Vanishes, its burning particles disappear, too.
void FxExhaust::InternalStopNitro(Flame flame) {
  if (mActiveNitroFx) mActiveNitroFx->Stop();
  mActiveNitroFx = nullptr;
  // A flame that burns out stays active until the next one replaces it.
  if (flame == Flame::Vanishes && mActiveNitroSceneObject) {
    mActiveNitroSceneObject->SetActive(false);
    mActiveNitroSceneObject = nullptr;
  }
  mActiveNitroStrength = FxNitroStrength::None;
}
