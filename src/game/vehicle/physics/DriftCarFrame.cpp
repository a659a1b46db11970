// What a car does in each frame: steering, statistics, close calls, smoke and skid marks.
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/audio/CarAudio.h"
#include "game/data/device/DPurpose.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/effects/CarEffects.h"
#include "game/race/effects/SkidLine.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/services/DAchievements.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp01, engine::Ref, engine::Vector3;

namespace KovraEngine {

static bool IsRunning() { return GameEngine::Instance()->EngineState() == ENGINESTATE::running; }

void DriftCar::EachFrame() {
  if (!GameEngine::InstanceOrDefault() || !_handling || !vehicle) return;
  const float delta = Timers::GameDT();
  if (IsPlayer) UpdateCurrentTrackPiece();
  UpdateTimers(delta);
  SnapshotState(delta);
  if (IsPlayer) engine::ShaderGlobals().SetFloat("_CarY", object->Transform()->Position().y);  // fog settles at this height
  if (!IsPlayer && DidCrash) {
    if (!_isAnimated) HandleAICrash(delta);
    return;
  }
  UpdateDriving(delta);
  if (GameEngine::PlayerCar()) _distanceToPlayer = engine::Distance(object->Transform()->Position(), GameEngine::CarPosition());
}

void DriftCar::UpdateTimers(float delta) {
  _timeAtLastHit += delta;
  for (float* timer : {&_damageCooldown, &_bumpDamageBuffer, &_bumpDamageSecondaryBuffer, &_explosionShockwaveCooldown})
    *timer -= delta;
  if (isTakedownTarget && !_isAnimated && IsRunning()) takedownEvasionTimer -= delta * takedownEvasionTimerDepletionMultiplier;
}

// A car that a scripted animation moves isn't steered, and can't leave the road. The position on the track is calculated before the
// respawn position and the wrong-way check, which use it.
void DriftCar::UpdateDriving(float delta) {
  if (!_isAnimated) InputSteering();
  UpdateDistanceStats();
  if (IsRunning()) AddToStatsAndBoost(Data_Gameplay::StatsTracking().DriveTime(), delta);
  if (!_isAnimated) CheckCloseCalls();
  EmitSmoke();
  EmitSpray(delta);
  CalculatePositionOnTrack({.useHighestProgress = _isAnimated});
  if (!_isAnimated) {
    CheckIfCarLeftLevel(delta);
    UpdateTimeStats(delta);
  }
  UpdateElapsedTime();
  if (_isAnimated) return;
  FindRespawnLocation();
  CheckWrongWay(delta);
  UpdateInvincibility(delta);
  UpdateHitFlash(delta);
}

void DriftCar::InputSteering() {
  Ref<GameEngine> race = GameEngine::Instance();
  const bool navigatorHasControl = Navigator() && Navigator()->HasControl();
  float steer = _primaryInput->CurrentSteer();
  if (IsPlayer) {
    if (navigatorHasControl) steer = Navigator()->CurrentSteer();
    _handling->linkHandlingToCamera = !navigatorHasControl;
  }
  // In an intro, the cars steer as little as they drive, so that they don't turn on the spot.
  if (race->EngineState() == ENGINESTATE::raceIntro && race->CurrentScriptedSequence()) steer *= race->GlobalCarSpeed();
  if (!IsPlayer || navigatorHasControl) _handling->ApplyAISteering(steer);
  else _handling->ApplyPlayerSteering(steer);
}

// ---- statistics, which also fill the boost meter

// Returns by how much a statistic raises the car's refill rate towards the highest one: see BoostMeter::Feat::weight.
static float BoostWeightOf(Row<DStatsTracking> stat) {
  auto& rows = Data_Gameplay::StatsTracking();
  if (stat == rows.DriftTime()) return .1f;
  if (stat == rows.AirTime()) return .4f;
  if (stat == rows.CloseCalls() || stat == rows.Destruction()) return 1;
  return 0;
}

void DriftCar::AddToStatsAndBoost(Row<DStatsTracking> stat, float increaseAmount, StatsOptions options) {
  if (IsPlayer) GameEngine::StatsTracking().AddToStat(stat, increaseAmount, options.showInHUD);
  _handling->AddToBoostMeter(stat->boostRefillMultiplier * increaseAmount, BoostWeightOf(stat));
}

void DriftCar::UpdateDistanceStats() {
  const float increase = _trackProgressMaxThisRace - _trackProgressPrevDistanceTracking;
  if (!IsRunning() || increase <= 0) return;
  _trackProgressPrevDistanceTracking = _trackProgressMaxThisRace;
  AddToStatsAndBoost(Data_Gameplay::StatsTracking().DistanceDriven(), increase);
  if (IsPlayer) LevelGoalCheck::SetDistance(_trackProgressMaxThisRace);
}

void DriftCar::UpdateTimeStats(float delta) {
  constexpr float airTimeForAchievement = 500;  // s
  auto& rows = Data_Gameplay::StatsTracking();
  if (!IsRunning()) return;
  if (IsJumping()) {
    AddToStatsAndBoost(rows.AirTime(), delta, {.showInHUD = true});
    LevelGoalCheck::AddAirTime(delta);
    if (GameEngine::StatsTracking().GetStat(rows.AirTime()) > airTimeForAchievement && !DAchievements::IsUnlocked("airtime500"))
      DAchievements::Unlock("airtime500");
  }
  if (_handling->IsStatMeterDrifting() && _handling->velocity() != engine::Vector3Zero)
    AddToStatsAndBoost(rows.DriftTime(), delta, {.showInHUD = true});
}

void DriftCar::SetAllowBoost(bool isAllowed) {
  allowBoost = isAllowed;
  if (!isAllowed) _handling->EndBoost({.resetMeter = true});
}

void DriftCar::AddDestructionPoints(int points) {
  if (!IsRunning()) return;
  _destructionPoints += points;
  AddToStatsAndBoost(Data_Gameplay::StatsTracking().Destruction(), float(points), {.showInHUD = true});
}

bool DriftCar::IsJumping() const {
  constexpr float minHeight = 2;  // m
  const bool isInAir = IsPlayer && _handling && !_handling->IsTouchingGround() && _handling->velocity() != engine::Vector3Zero;
  return isInAir && object->Transform()->Position().y > GroundHeight().value_or(0) + minHeight;
}

// ---- close calls: passing traffic within 3 m without a scratch

CloseCalls::Times DriftCar::CloseCallTimes() const {
  return {GameEngine::Instance()->TimeElapsed(), _timeLastTookDamage, _timeOfLastCivilianHit};
}
bool DriftCar::AllowCloseCalls() const { return IsPlayer && IsRunning() && _closeCalls.IsUndisturbed(CloseCallTimes()); }

void DriftCar::CheckCloseCalls() {
  constexpr float maxDistance = 3;  // m
  if (!AllowCloseCalls()) return;
  // "Beside" is as the player sees it, so the rays lead to the camera's left and right.
  const auto isTrafficBeside = [this] {
    Ref<CarCamera> camera = GameEngine::Instance()->Camera();
    const Vector3 from = object->Transform()->Position() + object->Transform()->Up() * .5f;
    const engine::SceneObject& viewer = camera ? *camera->object : *object;
    const Vector3 right = viewer.Transform()->Right();
    return engine::Physics::Raycast(from, right, maxDistance, LayerMasks::EngineCivilian) ||
        engine::Physics::Raycast(from, -right, maxDistance, LayerMasks::EngineCivilian);
  };
  if (_closeCalls.Update(CloseCallTimes(), isTrafficBeside))
    AddToStatsAndBoost(Data_Gameplay::StatsTracking().CloseCalls(), 1, {.showInHUD = true});
}

// ---- smoke, spray and skid marks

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
  const float drift = _handling->DriftP(), brakeTime = _handling->ManualBrakeBuffer();
  float amount = std::max(0.f, (drift - minSmokingDrift) / (1 - minSmokingDrift));
  if (brakeTime > 0) amount = Clamp01(brakeTime * smokePerBrakeTime);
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

void DriftCar::AfterFrame() {
  if (!GameEngine::InstanceOrDefault() || !_handling || !vehicle) return;
  AlignBrakeLights();
  DrawSkidMarks();
}

bool DriftCar::IsSkidMarksActive() {
  if (!isSkidMarksActive)
    isSkidMarksActive =
        UserSettingsData::Quality()->skidmarks->GetProperty(IsPlayer ? DPurpose::ePurpose::player : DPurpose::ePurpose::opponent);
  return *isSkidMarksActive;
}
void DriftCar::DisableSkids() {
  isSkidMarksActive = false;
  _tyreMarks.End();
}

void DriftCar::DrawSkidMarks() {
  constexpr float minSquaredSpeed = .5f;  // m²/s²
  constexpr float minDrift = .3f;
  constexpr float heightAboveRoad = .05f;  // m; keeps the marks from flickering
  if (!SkidLineTemplate || !IsSkidMarksActive() || engine::SqrMagnitude(_handling->velocity()) <= minSquaredSpeed) return;
  std::array<TyreMarks::Tyre, 2> rear;
  const bool isSliding = _handling->DriftP() > minDrift || _handling->ManualBrakeBuffer() > 0;
  for (size_t i = 0; i < rear.size(); ++i) {
    const WheelData& contact = _handling->WheelData()[i + rearLeft];
    if (!isSliding || !contact.HasContact || contact.SurfaceType == Kovra::RoadSurfaceType::Water) continue;
    const Vector3 wheelPosition = _handling->wheelAnchors()[i + rearLeft]->Position();
    rear[i] = {.isSliding = true, .position = {wheelPosition.x, contact.ContactPoint.y + heightAboveRoad, wheelPosition.z}};
  }
  _tyreMarks.Draw(rear, [this] {
    Ref<engine::Transform> container = GameEngine::Instance()->skidLineContainer;
    Ref<SkidLine> mark = SkidLineTemplate->Copy(container ? container->object : nullptr)->Get<SkidLine>();
    mark->parentCar = object;
    return mark;
  });
}

// Moves the glows a little towards the camera, so that the lamps never hide them.
void DriftCar::AlignBrakeLights() {
  Ref<CarCamera> camera = GameEngine::Instance()->Camera();
  if (!camera) return;
  constexpr float offset = .2f;  // m
  for (size_t i = 0; i < brakeLights.size(); ++i) {
    engine::Transform& light = *brakeLights[i];
    if (!light.object->IsActive()) continue;
    light.SetLocalPosition(vehicle->BrakeLightPositions[i]);
    light.SetPosition(light.Position() + engine::Normalized(camera->object->Transform()->Position() - light.Position()) * offset);
  }
}

// ---- landings

void DriftCar::GroundReconnect(float landingForce, bool playCollisionSound) {
  if (_audio) _audio->Landing(landingForce, playCollisionSound);
  if (playCollisionSound)
    GameEngine::Instance()->SendHUDEvent({.eventType = HUD_EVENT_TYPE::land, .eventObject = std::pair(IsPlayer, landingForce)});
}
void DriftCar::SparksLanding(float amplitude) {
  if (vehicle->SparkRear) vehicle->SparkRear->Emit(amplitude);
}

}  // namespace KovraEngine
