#include "game/race/effects/RainController.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/race/cameras/CarCamera.h"

REGISTER(RainController);

void RainController::Declare(engine::Declaration& d) {
  WeatherController::Declare(d);
  FIELD(m_Intensity);
  OPTIONAL(m_Cone);
  FIELD(m_ConeMaxAngle);
  FIELD(m_ConePitchEaseSpeed);
  FIELD(m_ConeRainScale);
  FIELD(m_ConeRainSpeed);
  FIELD(m_ConeRainLength);
  FIELD(m_ConeYawEaseSpeed);
}
void RainController::AtCreation() {
  const engine::Ref<engine::Renderer> cone = m_Cone ? m_Cone->object->Get<engine::Renderer>() : nullptr;
  if (cone && cone->SharedMaterial()) materialIntensity = cone->SharedMaterial()->GetFloat("_Intensity");
}

void RainController::AtEnable() {
  if (!IsSetup()) return;
  lastPosition = Camera()->object->Transform()->Position();
  isGameCamera = bool(object->Get<CarCamera>(engine::Scope::Ancestors, engine::Inactive::Include));
  coneYaw = object->Transform()->EulerAngles().y;
  if (m_Cone) m_Cone->object->SetActive(true);
  ShowScreenParticles(true);
  SetEmitting(isActive);
  // Places the rain cone now, so that its position is already correct in the first frame.
  EachFrame();
  AfterFrame();
}
void RainController::AtDisable() {
  if (m_Cone) m_Cone->object->SetActive(false);
  ShowScreenParticles(false);
}
void RainController::SetActive(bool active) {
  isActive = active;
  SetEmitting(active);
}

// The eased speed (WeatherController::speed) is exactly 0 only for cameras that have never moved. They show rain as at full speed,
// since it would hardly be seen otherwise.
float RainController::ComputeSpeedFraction() const {
  const bool hasNeverMoved = engine::Approximately(speed, 0);
  return hasNeverMoved ? 1 : WeatherController::ComputeSpeedFraction();
}

void RainController::EachFrame() {
  if (!IsSetup()) return;
  static const engine::PropertyId puddles = "_RainIntensity";  // the shaders' name for the size of the puddles
  MeasureSpeed();
  UpdateScreenParticleEmitterSizes();
  RotateNewParticles();
  constexpr float fadeRate = 4;  // rate at which the streaks fade in or out: share of the remaining change per second
  coneIntensity = engine::Lerp(coneIntensity, isActive ? 1.f : 0.f, engine::Clock::delta * fadeRate);
  engine::ShaderGlobals().SetFloat(puddles, m_Intensity);
}

void RainController::AfterFrame() {
  if (!IsSetup() || !m_Cone) return;
  TiltCone();
  DrawStreaks();
}

void RainController::TiltCone() {
  constexpr float uprightPitch = -90;  // degrees; the cone's axis is z
  const float pitch = uprightPitch + ConeSpeedFraction() * m_ConeMaxAngle;
  conePitch = isGameCamera ? engine::Lerp(conePitch, pitch, engine::Clock::delta * m_ConePitchEaseSpeed) : pitch;
  coneYaw = engine::LerpAngle(coneYaw, object->Transform()->EulerAngles().y, engine::Clock::delta * m_ConeYawEaseSpeed);
  m_Cone->SetPositionAndRotation(
      Camera()->object->Transform()->Position(), engine::Euler(0, coneYaw, 0) * engine::Euler(conePitch, 0, 0));
}

void RainController::DrawStreaks() {
  // The distance that the streaks have fallen is accumulated: speed × total time would jump with each change of speed. The streaks
  // fall by this share of the cone's length per second: at least minFallRate, and more for each unit of m_ConeRainSpeed.
  constexpr float minFallRate = .8f, fallRatePerSpeed = .28f;
  const float fallRate = minFallRate + fallRatePerSpeed * m_ConeRainSpeed.Lerp(ConeSpeedFraction());
  fallProgress = std::fmod(fallProgress + engine::Clock::delta * fallRate, 1.f);

  static const engine::PropertyId scale = "_Scale", fallen = "_Fallen", length = "_Length", intensity = "_Intensity";
  engine::PropertyBlock block;
  block.SetFloat(scale, m_ConeRainScale.Lerp(ConeSpeedFraction()));
  block.SetFloat(fallen, fallProgress);
  block.SetFloat(length, m_ConeRainLength.Lerp(ConeSpeedFraction()));
  block.SetFloat(intensity, materialIntensity * coneIntensity);
  if (engine::Ref<engine::Renderer> cone = m_Cone->object->Get<engine::Renderer>()) cone->SetPropertyBlock(block);
}
