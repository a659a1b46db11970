#include "game/race/effects/FxSmokeTyre.h"
#include <ranges>
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Material.h"
#include "game/boot/DQuality.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Scope, Kovra::RoadSurfaceType, KovraEngine::DriftHandling;

REGISTER(FxSmokeTyreParticles);
REGISTER(FxSmokeTyre);

static constexpr float outwardOffset = .12f;   // distance in m by which the smoke is moved to the outside of its wheel
static constexpr float frontThickness = .25f;  // share of the rear tyres' smoke; that of the front tyres would hide the car

// ---- particles

void FxSmokeTyreParticles::AtCreation() {
  for (Ref<engine::ParticleSystem> system : object->All<engine::ParticleSystem>(Scope::Descendants, engine::Inactive::Include))
    mParticleSetup.push_back({system, system->settings.maxParticles});
}
void FxSmokeTyreParticles::Play() {
  mIsPlaying = true;
  // The quality setting limits the number of particles. The tyre reduces the emission rate by the same factor; otherwise the smoke
  // would be interrupted whenever the limit is reached.
  const float quality = UserSettingsData::Quality()->smokeEmissionMultiplier;
  for (auto& [system, maxParticles] : mParticleSetup) {
    system->settings.maxParticles = int(std::ceil(quality * float(maxParticles)));
    system->Play(Scope::Self);
  }
}
void FxSmokeTyreParticles::Stop() {
  mIsPlaying = false;
  for (auto& setup : mParticleSetup) setup.system->Stop(Scope::Self);
}
void FxSmokeTyreParticles::SetEmissionRateModifier(float modifier) {
  for (auto& setup : mParticleSetup) setup.system->strength = modifier * thickness;
}

void FxSmokeTyreParticles::SetSide(bool toLeft) {
  if (toLeft == isLeft) return;
  isLeft = toLeft;
  for (auto& setup : mParticleSetup)
    for (engine::ValueOverLife* lateral : {&setup.system->settings.velocity[/*x=*/0], &setup.system->settings.force[/*x=*/0]})
      *lateral = lateral->Negated();
}

// ---- tyre

void FxSmokeTyre::SurfaceEffect::Declare(engine::Declaration& d) {
  FIELD(SurfaceType);
  FIELD(ParticleSystem);
  FIELD(CarSpeedRange);
}
void FxSmokeTyre::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_SurfaceEffects);
  FIELD(WheelIndex);
}

void FxSmokeTyre::AtFirstFrame() {
  mEmissionQualityMultiplier = UserSettingsData::Quality()->smokeEmissionMultiplier;
  mCarHandling = object->Get<DriftHandling>(Scope::Ancestors);
  const bool isLeft = object->Transform()->LocalPosition().x < 0;
  const bool isFront = WheelIndex < 2;  // the first two wheels
  for (SurfaceEffect& effect : m_SurfaceEffects) {
    if (!effect.ParticleSystem) continue;
    effect.ParticleSystem->object->SetActive(false);
    effect.ParticleSystem->SetSide(isLeft);
    if (isFront) effect.ParticleSystem->thickness = frontThickness;
    engine::Transform& transform = *effect.ParticleSystem->object->Transform();
    transform.SetLocalPosition(transform.LocalPosition() + engine::Vector3(isLeft ? -outwardOffset : outwardOffset, 0, 0));
  }
  if (mCarHandling && !mWheelData) SetWheelData(&mCarHandling->WheelData().at(size_t(WheelIndex)));
}

void FxSmokeTyre::SetWheelData(const KovraEngine::WheelData* to) {
  mWheelData = to;
  ActivateEffectForSurfaceType(to ? to->SurfaceType : RoadSurfaceType::None);
}

// Returns the surface whose effect fits the weather.
static RoadSurfaceType SurfaceInWeather(RoadSurfaceType type) {
  static const engine::PropertyId snowOnRoad = "_SnowOnRoad";
  constexpr float minSnow = .4f;  // share of the road's surface
  // On a snowy road, the tyre throws up snow, which is the effect for ice.
  if (type == RoadSurfaceType::Asphalt && engine::ShaderGlobals().GetFloat(snowOnRoad) > minSnow) return RoadSurfaceType::Ice;
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const bool isRaining = race && race->IsWet();
  // In rain, dirt splashes like water.
  return type == RoadSurfaceType::Dirt && isRaining ? RoadSurfaceType::Water : type;
}

void FxSmokeTyre::EachFrame() {
  const bool isInTheAir = mWheelData && !mWheelData->HasContact;
  if (isInTheAir) return Clear();  // the smoke resumes on landing
  FxBase::EachFrame();
  if (!mWheelData) return;
  if (HasSurfaceChanged(mWheelData->SurfaceType)) ActivateEffectForSurfaceType(mWheelData->SurfaceType);
}
void FxSmokeTyre::Clear() {
  if (CurrentParticles()) CurrentParticles()->Stop();
}

const FxSmokeTyre::SurfaceEffect* FxSmokeTyre::GetSurfaceEffectByType(RoadSurfaceType type) const {
  for (const SurfaceEffect& effect : std::views::reverse(m_SurfaceEffects))
    if (effect.SurfaceType == type) return &effect;
  return nullptr;
}

// Returns true if another surface, or the weather, requires another effect.
bool FxSmokeTyre::HasSurfaceChanged(RoadSurfaceType type) const {
  return type != mCurrentSurfaceType || SurfaceInWeather(type) != mEffectSurfaceType;
}

void FxSmokeTyre::ActivateEffectForSurfaceType(RoadSurfaceType type) {
  if (!HasSurfaceChanged(type) && CurrentParticles() && CurrentParticles()->IsPlaying()) return;

  Clear();
  mCurrentSurfaceType = type;
  mEffectSurfaceType = SurfaceInWeather(type);
  mCurrentEffect = type == RoadSurfaceType::None ? nullptr : GetSurfaceEffectByType(mEffectSurfaceType);
  if (!CurrentParticles()) return;
  CurrentParticles()->object->SetActive(true);
  CurrentParticles()->Play();
  CurrentParticles()->SetEmissionRateModifier(mEmissionRateModifier);
}

void FxSmokeTyre::UpdateAmount(float amount) {
  if (!CurrentParticles()) return;
  const FloatRange& speeds = mCurrentEffect->CarSpeedRange;
  // On loose ground, the wheel throws up dirt even without sliding.
  if (speeds.Delta() > 0 && mCarHandling) {
    const float amountAtSpeed = engine::Clamp01((mCarHandling->VelocityMagnitude() - speeds.Min()) / speeds.Delta());
    amount = std::max(amount, amountAtSpeed);
  }
  if (amount > 0 && !CurrentParticles()->IsPlaying()) CurrentParticles()->Play();
  else if (amount <= 0 && CurrentParticles()->IsPlaying()) CurrentParticles()->Stop();
  // The particles multiply this by their thickness.
  mEmissionRateModifier = std::max(amount, 0.f) * mEmissionQualityMultiplier * mEmissionRateMultiplier;
  CurrentParticles()->SetEmissionRateModifier(mEmissionRateModifier);
}
