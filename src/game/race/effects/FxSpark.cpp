#include "game/race/effects/FxSpark.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Camera.h"
#include "game/boot/DQuality.h"
#include "game/profile/UserSettingsData.h"
#include "game/vehicle/assembly/Vehicle.h"

using engine::MinMax, engine::Ref, engine::Vector3;

REGISTER(FxSpark);
REGISTER(FxCrashingSpark);
REGISTER(FxLandingSpark);

static constexpr float fadeOut = .1f;  // s, while the car drives
// Particles per second at full quality.
static constexpr float minRate = 700;
static constexpr float maxRate = 1000;

// ---- scraping

void FxSpark::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(particleScratchLines);
  FIELD(particleScratchTip);
  FIELD(particleScratchBurst);
  FIELD(alignToCorners);
}
void FxSpark::AtFirstFrame() {
  SetSparksQuality(UserSettingsData::Quality()->sparksMultiplier);
  Vehicle();
}
void FxSpark::EachFrame() {
  if (isTimeControlled) return;
  if (vehicle) {
    const Vector3 position = engine::PositionOf(*vehicle);
    lastMovement = position - previousPosition;
    previousPosition = position;
  }
  FxBase::EachFrame();
}
void FxSpark::SetSparksQuality(float qualityMultiplier) {
  currentMinMaxParticles = engine::Vector2(minRate, maxRate) * qualityMultiplier;
}

Ref<KovraEngine::Vehicles::Vehicle> FxSpark::Vehicle() {
  if (!vehicle) vehicle = object->Get<KovraEngine::Vehicles::Vehicle>(engine::Scope::Ancestors, engine::Inactive::Include);
  return vehicle;
}
bool FxSpark::IsVehicleCrashing() { return Vehicle() && Vehicle()->IsCrashed(); }

void FxSpark::SetAmount(Vector3 worldPosition, float p, float time) {
  if (!Vehicle()) return;
  const Vector3 localPosition = vehicle->object->Transform()->InverseTransformPoint(worldPosition);
  eDirection nearest = eDirection::corner0;
  float minDistance = engine::Infinity;
  for (size_t i = 0; i < 4; ++i) {
    const float distance = engine::Distance(vehicle->Data.collisionCorners[i], localPosition);
    if (distance > minDistance) continue;  // if two corners are equally near, the later one wins
    minDistance = distance;
    nearest = eDirection(i + 1);
  }
  SetAmount(nearest, p, time);
}
void FxSpark::SetAmount(eDirection direction, float p, float time) {
  directionLast = direction;
  const bool crashing = IsVehicleCrashing();  // sparks of a crash stay behind, others move with the car
  if (particleScratchLines && Vehicle()) {
    particleScratchLines->settings.space = crashing ? engine::ParticleSpace::World : engine::ParticleSpace::Custom;
    particleScratchLines->customSpace = vehicle->object->Transform();
  }
  SetAmountAndTime(p, time, crashing ? 0 : fadeOut);
}

// A timeline has its own time, and possibly another camera.
void FxSpark::AtControlTime(float time) {
  for (auto& system : {particleScratchLines, particleScratchTip, particleScratchBurst})
    if (system && (system == particleScratchBurst) == IsWallKnock) system->object->SetActive(true);
  SetSparksQuality(1);
  SetCacheCamera(nullptr);
  CacheCamera();
  SetTime(time);
}

static void SetPlaying(Ref<engine::ParticleSystem> system, bool on) {
  if (!system || system->IsPlaying() == on) return;
  if (on) system->Play();
  else system->Stop();
}

void FxSpark::UpdateAmount(float p) {
  if (p <= 0 || directionLast == eDirection::undefined) {
    for (auto& system : {particleScratchLines, particleScratchTip, particleScratchBurst}) SetPlaying(system, false);
    return;
  }
  if (!IsVehicleCrashing()) {
    // Sparks from the rear corners are smaller.
    const MinMax size = directionLast >= eDirection::corner2 ? MinMax(.05f, .3f) : MinMax(.1f, .5f);
    if (!IsWallKnock) {
      if (particleScratchLines) {
        particleScratchLines->strength = engine::Lerp(currentMinMaxParticles.x, currentMinMaxParticles.y, p);
        particleScratchLines->settings.size = size;
      }
      SetPlaying(particleScratchLines, true);
      SetPlaying(particleScratchTip, true);
    } else if (particleScratchBurst && !particleScratchBurst->IsPlaying()) {
      particleScratchBurst->settings.size = size;
      particleScratchBurst->Play();
    }
  }
  if (alignToCorners && Vehicle()) AlignToCorner(vehicle->Data.collisionCorners[size_t(directionLast) - 1]);
}

// The sparks fly backwards and towards the viewer, in equal parts.
void FxSpark::AlignToCorner(Vector3 corner) {
  engine::Transform& transform = *object->Transform();
  transform.SetPosition(vehicle->object->Transform()->TransformPoint(corner));
  if (!cachedCamera) return;
  const Vector3 toViewer = engine::Normalized(cachedCamera->object->Transform()->Position() - transform.Position());
  const Vector3 backwards = -engine::Normalized(lastMovement);
  const Vector3 direction = engine::Normalized(toViewer + backwards);
  transform.SetRotation(engine::LookRotation({direction.x, backwards.y, direction.z}));
}

// ---- bursts

void FxSparkBursts::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(_sparks);
}
void FxSparkBursts::AtFirstFrame() { quality = UserSettingsData::Quality()->sparksMultiplier; }
FxSparkBursts::Bursts FxSparkBursts::GetBursts(float amplitude) const {
  Bursts bursts = FullQualityBursts();
  for (auto& burst : bursts)
    for (uint16_t* count : {&burst.minCount, &burst.maxCount}) {
      const int countAtQuality = int(float(*count) * quality);
      *count = uint16_t(float(countAtQuality) * amplitude);
    }
  return bursts;
}

// In each burst: s after the start, and the smallest and largest number of sparks.
const FxSparkBursts::Bursts& FxCrashingSpark::FullQualityBursts() const {
  static const Bursts bursts{{0, 240, 270}, {.02f, 170, 190}, {.08f, 120, 140}};
  return bursts;
}
void FxCrashingSpark::Emit() {
  if (!_sparks) return;
  _sparks->settings.bursts = GetBursts(1);
  _sparks->Play();
}

const FxSparkBursts::Bursts& FxLandingSpark::FullQualityBursts() const {
  static const Bursts bursts{{0, 250, 300}, {.9f, 150, 180}, {.14f, 80, 95}, {.2f, 30, 50}};
  return bursts;
}
void FxLandingSpark::Declare(engine::Declaration& d) {
  FxSparkBursts::Declare(d);
  FIELD(_sideSparks);
  FIELD(defaultAmplitude);
}
void FxLandingSpark::Emit(float amplitude) {
  if (!_sparks || !_sideSparks || _sparks->IsPlaying()) return;
  _sparks->settings.bursts = GetBursts(amplitude);
  _sparks->Play();
  _sideSparks->Play();
}
