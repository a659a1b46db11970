// What a car shows and sounds like: smoke, spray, skid marks, lights, sparks and landings.
#include "core/Timers.h"
#include "engine/particles/ParticleSystem.h"
#include "game/audio/CarAudio.h"
#include "game/data/device/DPurpose.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/effects/CarEffects.h"
#include "game/race/effects/SkidLine.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp01, engine::Ref, engine::Vector3;

namespace KovraEngine {

// ---- smoke and spray

void DriftCar::CreateSurfaceSpray() {
  if (_surfaceSpray) _surfaceSpray->object->Destroy();  // left over from the last race if the car is pooled
  // IsWet doesn't know the weather yet, since cars are created before the race sets up its lighting.
  const bool willBeWet = GameEngine::Instance()->GetColorGradeEnvironment() == COLORGRADE_ENVIRONMENT::cgScheme_LAOvercast;
  if (!surfaceSprayTemplate || !willBeWet) return;
  _surfaceSpray = surfaceSprayTemplate->Copy(object)->Get<engine::ParticleSystem>();
}

// Emits smoke from the tyres while the car drifts or brakes on dry ground.
void DriftCar::EmitSmoke() {
  constexpr float minSmokingDrift = .25f;
  constexpr float smokePerBrakeTime = .5f;  // amount of smoke for each second of braking
  constexpr float opponentSmoke = .25f;     // density relative to the player's; _fxQualityModifier also reduces the number of puffs
  constexpr float fadeTime = .15f;          // s
  if (!_handling->IsTouchingGround() || GameEngine::Instance()->IsWet()) return;
  const float driftSmoke = std::max(0.f, (_handling->DriftP() - minSmokingDrift) / (1 - minSmokingDrift));
  const float brakeSmoke = Clamp01(_handling->ManualBrakeBuffer() * smokePerBrakeTime);
  const float amount = _handling->IsBraking() ? brakeSmoke : driftSmoke;
  if (amount <= 0) return;
  for (Ref<FxSmokeTyre> smoke : vehicle->TyreFx) {
    if (!smoke) continue;
    smoke->SetEmissionRateMultiplier(_fxQualityModifier);
    smoke->SetAmount(IsPlayer ? amount : amount * opponentSmoke, fadeTime);
  }
}

// Emits the water that a fast car throws up behind it.
void DriftCar::EmitSpray(float delta) {
  constexpr float interval = .016f;          // s; at most 60 drops per second
  constexpr float minSpeed = 20;             // m/s
  constexpr float distanceBehindCar = 1.5f;  // m
  _sprayTimer += delta;
  if (_sprayTimer <= interval) return;
  _sprayTimer = 0;
  if (!_surfaceSpray || _handling->VelocityMagnitude() <= minSpeed || !_handling->IsTouchingGround()) return;
  const engine::Transform& transform = *object->Transform();
  _surfaceSpray->object->Transform()->SetPosition(transform.Position() - transform.Forward() * distanceBehindCar);
  _surfaceSpray->Emit(1);
}

// ---- skid marks

bool DriftCar::IsSkidMarksActive() {
  const auto purpose = IsPlayer ? DPurpose::ePurpose::player : DPurpose::ePurpose::opponent;
  if (!isSkidMarksActive) isSkidMarksActive = UserSettingsData::Quality()->skidmarks->GetProperty(purpose);
  return *isSkidMarksActive;
}

void DriftCar::DisableSkids() {
  isSkidMarksActive = false;
  _tyreMarks.End();
}

// Returns the tyre of a wheel that slides if it touches the ground.
static TyreMarks::Tyre SlidingTyre(const DriftHandling& handling, int wheel) {
  constexpr float heightAboveRoad = .05f;  // m; keeps the marks from flickering
  const WheelData& contact = handling.WheelData()[wheel];
  if (!contact.HasContact || contact.SurfaceType == Kovra::RoadSurfaceType::Water) return {};
  const Vector3 wheelPosition = handling.wheelAnchors()[wheel]->Position();
  return {.isSliding = true, .position = {wheelPosition.x, contact.ContactPoint.y + heightAboveRoad, wheelPosition.z}};
}

void DriftCar::DrawSkidMarks() {
  constexpr float minSquaredSpeed = .5f;  // m²/s²
  constexpr float minDrift = .3f;
  if (!SkidLineTemplate || !IsSkidMarksActive() || engine::SqrMagnitude(_handling->velocity()) <= minSquaredSpeed) return;
  std::array<TyreMarks::Tyre, 2> rear;
  const bool isSliding = _handling->DriftP() > minDrift || _handling->IsBraking();
  if (isSliding) rear = {SlidingTyre(*_handling, rearLeft), SlidingTyre(*_handling, rearRight)};
  _tyreMarks.Draw(rear, [this] {
    Ref<engine::Transform> container = GameEngine::Instance()->skidLineContainer;
    Ref<SkidLine> mark = SkidLineTemplate->Copy(container ? container->object : nullptr)->Get<SkidLine>();
    mark->parentCar = object;
    return mark;
  });
}

// ---- lights

// Moves the glows a little towards the camera, so that the lamps never hide them.
void DriftCar::AlignBrakeLights() {
  const Ref<CarCamera> camera = GameEngine::Instance()->Camera();
  if (!camera) return;
  constexpr float offset = .2f;  // m
  for (size_t i = 0; i < brakeLights.size(); ++i) {
    engine::Transform& light = *brakeLights[i];
    if (!light.object->IsActive()) continue;
    light.SetLocalPosition(vehicle->BrakeLightPositions[i]);
    const Vector3 towardsCamera = engine::Normalized(PositionOf(*camera) - light.Position());
    light.SetPosition(light.Position() + towardsCamera * offset);
  }
}

// Lets the paint glow. Repeated changes make the car flash.
void DriftCar::SetGlow(float amount) {
  static const engine::PropertyId glow = "_InvincibleGlow";
  if (vehicle && vehicle->PaintMaterial) vehicle->PaintMaterial->SetFloat(glow, amount);
}

// ---- collisions and landings

void DriftCar::SparksCrash() {
  if (vehicle->SparkFront) vehicle->SparkFront->Emit();
}

void DriftCar::EmitSparks(float magnitude, Vector3 point, Sparks kind) {
  if (!vehicle->SparkPoint) return;
  vehicle->SparkPoint->IsWallKnock = kind == Sparks::Knock;
  vehicle->SparkPoint->SetAmount(point, magnitude, Timers::GameTime());
}

void DriftCar::EmitDamageSmoke(int hitsRemaining, int maxHits) {
  constexpr float normalLength = 5;  // m; the smoke of longer cars is larger
  if (vehicle->DamageSmoke) vehicle->DamageSmoke->EmitSmoke(hitsRemaining, maxHits, vehicle->WheelbaseLength() / normalLength);
}

void DriftCar::GroundReconnect(float landingForce, bool playCollisionSound) {
  if (_audio) _audio->Landing(landingForce, playCollisionSound);
  if (playCollisionSound)
    GameEngine::Instance()->SendHUDEvent({.eventType = HUD_EVENT_TYPE::land, .eventObject = std::pair(IsPlayer, landingForce)});
}

void DriftCar::SparksLanding(float amplitude) {
  if (vehicle->SparkRear) vehicle->SparkRear->Emit(amplitude);
}

}  // namespace KovraEngine
