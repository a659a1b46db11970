// What a car does in each frame: steering, statistics and close calls.
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/services/DAchievements.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

// Gates the statistics and close calls, so that nothing counts in an intro or after the end. It
// uses the engine without a null check, so one has to exist.
static bool IsRunning() { return GameEngine::Instance()->EngineState() == ENGINESTATE::running; }

void DriftCar::EachFrame() {
  // The calls below use the engine, _handling and vehicle without checks of their own, so the
  // frame is skipped until all three exist.
  if (!GameEngine::InstanceOrDefault() || !_handling || !vehicle) return;
  const float delta = Timers::GameDT();
  if (IsPlayer) UpdateCurrentTrackPiece();
  UpdateTimers(delta);
  SnapshotState(delta);
  if (IsPlayer) engine::ShaderGlobals().SetFloat("_CarY", object->Transform()->Position().y);  // fog settles at this height
  // A crashed opponent leaves here: it isn't steered, earns nothing and keeps its last
  // _distanceToPlayer. Its timers have already run. The player's crashed car continues, so the
  // functions in UpdateDriving have to test DidCrash where it matters, as CheckWrongWay does.
  if (!IsPlayer && DidCrash) {
    if (!_isAnimated) HandleAICrash(delta);
    return;
  }
  UpdateDriving(delta);
  if (GameEngine::PlayerCar()) _distanceToPlayer = engine::Distance(object->Transform()->Position(), GameEngine::CarPosition());
}

void DriftCar::AfterFrame() {
  if (!GameEngine::InstanceOrDefault() || !_handling || !vehicle) return;
  AlignBrakeLights();
  DrawSkidMarks();
}

void DriftCar::UpdateTimers(float delta) {
  // Counts up while the timers below count down. None of them is clamped here, so a cooldown that
  // has run out goes on below zero.
  _timeAtLastHit += delta;
  _damageCooldown -= delta;
  _bumpDamageBuffer -= delta;
  _bumpDamageSecondaryBuffer -= delta;
  _explosionShockwaveCooldown -= delta;
  // Stands still outside the race and during animations. With a multiplier of 2, a timer of 10 s
  // is used up in 5 s.
  if (isTakedownTarget && !_isAnimated && IsRunning()) takedownEvasionTimer -= delta * takedownEvasionTimerDepletionMultiplier;
}

void DriftCar::UpdateDriving(float delta) {
  UpdateElapsedTime();
  EmitSmoke();
  EmitSpray(delta);
  UpdateDistanceStats();
  // Comes before the exit for animated cars, so their time counts as drive time too.
  if (IsRunning()) AddToStatsAndBoost(Data_Gameplay::StatsTracking().DriveTime(), delta);

  // A car that a scripted animation moves isn't steered, and can't leave the road.
  if (_isAnimated) return CalculatePositionOnTrack({.useHighestProgress = true});

  InputSteering();
  CheckCloseCalls();
  CalculatePositionOnTrack();  // used by the following functions
  CheckIfCarLeftLevel(delta);
  UpdateTimeStats(delta);
  FindRespawnLocation();
  CheckWrongWay(delta);
  UpdateInvincibility(delta);
  UpdateHitFlash(delta);
}

void DriftCar::InputSteering() {
  const Ref<AISteering> navigator = Navigator();
  // Three cases follow from this: the player steers, the AI steers the player's car, or the car is
  // an opponent. The last two both end in ApplyAISteering, but only a taken over car reads its
  // steering from the navigator.
  const bool isTakenOver = IsPlayer && navigator && navigator->HasControl();  // the AI drives the player's car
  const bool isDrivenByPlayer = IsPlayer && !isTakenOver;
  if (IsPlayer) _handling->linkHandlingToCamera = isDrivenByPlayer;

  float steer = isTakenOver ? navigator->CurrentSteer() : _primaryInput->CurrentSteer();
  // In an intro, the cars steer as little as they drive, so that they don't turn on the spot.
  const Ref<GameEngine> race = GameEngine::Instance();
  // Applies only while a sequence plays in the intro. A steer of .5 at a global speed of .2
  // becomes .1, and at speed 0 the wheels stay straight.
  if (race->EngineState() == ENGINESTATE::raceIntro && race->CurrentScriptedSequence()) steer *= race->GlobalCarSpeed();
  if (isDrivenByPlayer) _handling->ApplyPlayerSteering(steer);
  else _handling->ApplyAISteering(steer);
}

// ---- statistics, which also fill the boost meter

// Returns by how much a statistic raises the car's refill rate towards the highest one: see BoostMeter::Feat::weight.
static float BoostWeightOf(Row<DStatsTracking> stat) {
  auto& rows = Data_Gameplay::StatsTracking();
  if (stat == rows.DriftTime()) return .1f;
  if (stat == rows.AirTime()) return .4f;
  if (stat == rows.CloseCalls() || stat == rows.Destruction()) return 1;
  // Drive time and distance end here. They still fill the meter through boostRefillMultiplier, but
  // don't raise the refill rate.
  return 0;
}

// Opponents earn boost in the same way, but the statistics belong to the player, so only the
// player's feats are recorded. With a boostRefillMultiplier of .02, an increase of 10 passes .2 to
// the meter.
void DriftCar::AddToStatsAndBoost(Row<DStatsTracking> stat, float increaseAmount, StatsOptions options) {
  if (IsPlayer) GameEngine::StatsTracking().AddToStat(stat, increaseAmount, options.showInHUD);
  _handling->AddToBoostMeter(stat->boostRefillMultiplier * increaseAmount, BoostWeightOf(stat));
}

void DriftCar::UpdateDistanceStats() {
  // Only new road counts: if the furthest progress grows from 100 to 120, 20 are added. After
  // ClearWrongWay has lowered it to 80, the difference is negative and nothing is added until the
  // car passes 100 again.
  const float increase = _trackProgressMaxThisRace - _trackProgressPrevDistanceTracking;
  if (!IsRunning() || increase <= 0) return;
  _trackProgressPrevDistanceTracking = _trackProgressMaxThisRace;
  AddToStatsAndBoost(Data_Gameplay::StatsTracking().DistanceDriven(), increase);
  // Takes the total, not the increase.
  if (IsPlayer) LevelGoalCheck::SetDistance(_trackProgressMaxThisRace);
}

void DriftCar::UpdateTimeStats(float delta) {
  constexpr float airTimeForAchievement = 500;  // s
  auto& rows = Data_Gameplay::StatsTracking();
  if (!IsRunning()) return;
  // Air time and drift time are tested separately. IsJumping is false for opponents, so they gain
  // only drift time here.
  if (IsJumping()) {
    AddToStatsAndBoost(rows.AirTime(), delta, {.showInHUD = true});
    LevelGoalCheck::AddAirTime(delta);
    // Tested after this frame's time has been added. The check for IsUnlocked keeps the unlock
    // from being repeated in each later frame of a jump.
    if (GameEngine::StatsTracking().GetStat(rows.AirTime()) > airTimeForAchievement && !DAchievements::IsUnlocked("airtime500"))
      DAchievements::Unlock("airtime500");
  }
  // The test of the velocity keeps a standing car from collecting drift time.
  if (_handling->IsStatMeterDrifting() && _handling->velocity() != engine::Vector3Zero)
    AddToStatsAndBoost(rows.DriftTime(), delta, {.showInHUD = true});
}

void DriftCar::AddDestructionPoints(int points) {
  if (!IsRunning()) return;
  _destructionPoints += points;
  AddToStatsAndBoost(Data_Gameplay::StatsTracking().Destruction(), float(points), {.showInHUD = true});
}

bool DriftCar::IsJumping() const {
  constexpr float minHeight = 2;  // m
  // A car at a complete standstill isn't jumping, even if its wheels touch nothing.
  const bool isInAir = IsPlayer && _handling && !_handling->IsTouchingGround() && _handling->velocity() != engine::Vector3Zero;
  // The margin keeps bumps and kerbs from counting as jumps. Where no ground is found, height 0
  // stands in for it: a car at 5 m then counts as jumping, one at 1 m doesn't.
  return isInAir && object->Transform()->Position().y > GroundHeight().value_or(0) + minHeight;
}

// ---- close calls: passing traffic within 3 m without a scratch

CloseCalls::Times DriftCar::CloseCallTimes() const {
  return {
      .now = GameEngine::Instance()->TimeElapsed(), .lastDamage = _timeLastTookDamage, .lastCivilianHit = _timeOfLastCivilianHit};
}

void DriftCar::CheckCloseCalls() {
  if (!IsPlayer || !IsRunning()) return;
  // The search for traffic is passed as a function, so CloseCalls decides whether the rays are
  // needed in this frame.
  if (_closeCalls.Update(CloseCallTimes(), [this] { return IsTrafficBeside(); }))
    AddToStatsAndBoost(Data_Gameplay::StatsTracking().CloseCalls(), 1, {.showInHUD = true});
}

// "Beside" is as the player sees it, so the rays lead to the camera's left and right.
bool DriftCar::IsTrafficBeside() const {
  constexpr float maxDistance = 3;     // m
  constexpr float heightOfRays = .5f;  // m above the car's origin
  const engine::Transform& transform = *object->Transform();
  // Raised along the car's own up axis, so the start stays above the body's origin on slopes and
  // banked roads.
  const Vector3 from = transform.Position() + transform.Up() * heightOfRays;
  const Ref<CarCamera> camera = GameEngine::Instance()->Camera();
  // Without a camera, the car's own right side has to do.
  const Vector3 right = camera ? camera->object->Transform()->Right() : transform.Right();
  // Only traffic is on this layer mask, so passing a rival doesn't count. The second ray is cast
  // only if the first hits nothing.
  return engine::Physics::Raycast(from, right, maxDistance, LayerMasks::EngineCivilian) ||
      engine::Physics::Raycast(from, -right, maxDistance, LayerMasks::EngineCivilian);
}

// Only asks whether a close call could count now; it neither casts rays nor changes the state of
// _closeCalls.
bool DriftCar::AllowCloseCalls() const { return IsPlayer && IsRunning() && _closeCalls.IsUndisturbed(CloseCallTimes()); }

}  // namespace KovraEngine
