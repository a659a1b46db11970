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
  for (auto& flame : {m_NitroLowPower, m_NitroMidPower, m_NitroHighPower})
    if (flame) flame->object->SetActive(false);
  ResetNitroAngle();
}

void FxExhaust::SetNitroAngle(float degrees) {
  for (auto& flame : {m_NitroLowPower, m_NitroMidPower, m_NitroHighPower})
    if (flame) flame->object->Transform()->SetLocalEulerAngles({degrees, 0, 0});
}
void FxExhaust::ResetNitroAngle() {
  constexpr float DEFAULT_ANGLE = 8;  // degrees
  SetNitroAngle(DEFAULT_ANGLE);
}
void FxExhaust::SetNitroAngleOffset(const DCar& car, bool leftSide) {
  const float angle = car.boostFlameAngle;
  const bool pointsUp = &car == Data_Cars::car().vexlander().Get();  // this car's pipes end below its rear
  engine::Vector3 angles(-180, leftSide ? angle : -angle, 0);
  if (pointsUp) angles = engine::Vector3(angle - 180, 0, 0);
  object->Transform()->SetLocalEulerAngles(angles);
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
void FxExhaust::InternalStopNitro(Flame flame) {
  if (mActiveNitroFx) mActiveNitroFx->Stop();
  mActiveNitroFx = nullptr;
  if (flame == Flame::Vanishes && mActiveNitroSceneObject) {
    mActiveNitroSceneObject->SetActive(false);
    mActiveNitroSceneObject = nullptr;
  }
  mActiveNitroStrength = FxNitroStrength::None;
}
