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

static constexpr float fadeOut = .1f;   // s, while the car drives
static constexpr float minRate = 700;   // particles per second at full quality
static constexpr float maxRate = 1000;  // particles per second at full quality

void FxSpark::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(particleScratchLines);
  FIELD(particleScratchTip);
  FIELD(particleScratchBurst);
  FIELD(alignToCorners);
}
void FxSpark::AtFirstFrame() { SetSparksQuality(UserSettingsData::Quality()->sparksMultiplier); }

void FxSpark::EachFrame() {
  if (isTimeControlled) return;
  if (Vehicle()) {
    const Vector3 position = engine::PositionOf(*vehicle);
    lastMovement = position - previousPosition;
    previousPosition = position;
  }
  FxBase::EachFrame();
}

void FxSpark::SetSparksQuality(float qualityMultiplier) {
  currentMinMaxParticles = {minRate * qualityMultiplier, maxRate * qualityMultiplier};
}

Ref<KovraEngine::Vehicles::Vehicle> FxSpark::Vehicle() {
  if (!vehicle) vehicle = object->Get<KovraEngine::Vehicles::Vehicle>(engine::Scope::Ancestors, engine::Inactive::Include);
  return vehicle;
}
bool FxSpark::IsVehicleCrashing() { return Vehicle() && Vehicle()->IsCrashed(); }

// The first eDirection means no corner, so the corners begin at 1.
static FxSpark::eDirection ToDirection(size_t corner) { return FxSpark::eDirection(corner + 1); }
static size_t ToCornerIndex(FxSpark::eDirection direction) { return size_t(direction) - 1; }

void FxSpark::SetAmount(Vector3 worldPosition, float p, float time) {
  if (!Vehicle()) return;
  const Vector3 localPosition = vehicle->object->Transform()->InverseTransformPoint(worldPosition);
  eDirection nearest = eDirection::corner0;
  float minDistance = engine::Infinity;
  for (size_t corner = 0; corner < 4; ++corner) {
    const float distance = engine::Distance(vehicle->Data.collisionCorners[corner], localPosition);
    if (distance > minDistance) continue;  // if two corners are equally near, the later one wins
    minDistance = distance;
    nearest = ToDirection(corner);
  }
  SetAmount(nearest, p, time);
}
void FxSpark::SetAmount(eDirection direction, float p, float time) {
  directionLast = direction;
  // Sparks move with the car. When it crashes, they stay behind, and no more are added.
  const bool crashing = IsVehicleCrashing();
  if (particleScratchLines && Vehicle()) {
    particleScratchLines->settings.space = crashing ? engine::ParticleSpace::World : engine::ParticleSpace::Custom;
    particleScratchLines->customSpace = vehicle->object->Transform();
  }
  SetAmountAndTime(p, time, crashing ? 0 : fadeOut);
}

// Shows the sparks at a point in time of a timeline.
void FxSpark::AtControlTime(float time) {
  const auto activate = [](const Ref<engine::ParticleSystem>& system) {
    if (system) system->object->SetActive(true);
  };
  if (IsWallKnock) {
    activate(particleScratchBurst);
  } else {
    activate(particleScratchLines);
    activate(particleScratchTip);
  }
  SetSparksQuality(1);  // in films, all sparks are shown
  // The timeline may have switched to another camera, so the main camera is determined again.
  SetCacheCamera(nullptr);
  CacheCamera();
  SetTime(time);
}

void FxSpark::AtControlStop() {
  isTimeControlled = false;
  SetSparksQuality(UserSettingsData::Quality()->sparksMultiplier);
  SetAmountAndTime(/*amount=*/0, /*time=*/0, /*timeFadeOut=*/0);
  UpdateAmount(0);
}

static void SetPlaying(Ref<engine::ParticleSystem> system, bool on) {
  if (!system || system->IsPlaying() == on) return;
  if (on) system->Play();
  else system->Stop();
}

void FxSpark::Scrape(float p, MinMax size) {
  if (particleScratchLines) {
    particleScratchLines->strength = engine::Lerp(currentMinMaxParticles.low, currentMinMaxParticles.high, p);
    particleScratchLines->settings.size = size;
  }
  SetPlaying(particleScratchLines, true);
  SetPlaying(particleScratchTip, true);
}
void FxSpark::Burst(MinMax size) {
  if (!particleScratchBurst || particleScratchBurst->IsPlaying()) return;
  particleScratchBurst->settings.size = size;
  particleScratchBurst->Play();
}

void FxSpark::UpdateAmount(float p) {
  if (p <= 0 || directionLast == eDirection::undefined) {
    for (auto& system : {particleScratchLines, particleScratchTip, particleScratchBurst}) SetPlaying(system, false);
    return;
  }
  if (!IsVehicleCrashing()) {
    const MinMax frontSize(.1f, .5f), rearSize(.05f, .3f);     // m; rear corners are nearer to the camera
    const bool isRear = directionLast >= eDirection::corner2;  // corners 2 and 3 are the rear ones
    const MinMax size = isRear ? rearSize : frontSize;
    if (IsWallKnock) Burst(size);
    else Scrape(p, size);
  }
  if (alignToCorners && Vehicle()) AlignToCorner(vehicle->Data.collisionCorners[ToCornerIndex(directionLast)]);
}

// The sparks fly backwards and towards the viewer, in equal parts. They rise only if the car drives downhill ("backwards" then
// points up): otherwise they would fly up to the camera.
void FxSpark::AlignToCorner(Vector3 corner) {
  engine::Transform& transform = *object->Transform();
  transform.SetPosition(vehicle->object->Transform()->TransformPoint(corner));
  if (!cachedCamera) return;
  const Vector3 toViewer = engine::Normalized(cachedCamera->object->Transform()->Position() - transform.Position());
  const Vector3 backwards = -engine::Normalized(lastMovement);
  const Vector3 direction = engine::Normalized(toViewer + backwards);
  transform.SetRotation(engine::LookRotation({direction.x, backwards.y, direction.z}));
}
