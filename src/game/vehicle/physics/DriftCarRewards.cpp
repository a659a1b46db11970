/*
 * Turns what a car does into statistics, goal progress and boost, and lets the player see, hear
 * and feel the better feats. The feats go through AddToStatsAndBoost, which records them for the
 * player alone but fills the meter of whichever car earned them. Close calls and takedowns then
 * add a bonus straight to the meter. Distance is taken from the growth of
 * _trackProgressMaxThisRace, so it depends on the progress being calculated elsewhere.
 * CheckCloseCalls and RewardTakedown also act on the handling, so they do more than count.
 */
#include "core/Layers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/audio/AudioManager.h"
#include "game/audio/CarAudio.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/effects/CarEffects.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/services/DAchievements.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp01, engine::Ref, engine::Vector3;

namespace KovraEngine {

// ---- statistics; most of them fill the boost meter

void DriftCar::AddToStatsAndBoost(Row<DStatsTracking> stat, float increaseAmount, bool showInHUD) {
  if (IsPlayer) GameEngine::StatsTracking().AddToStat(stat, increaseAmount, showInHUD);
  auto& rows = Data_Gameplay::StatsTracking();
  // Passed to the meter beside the amount. Distance, slipstream and takedowns get 0 here, yet
  // still fill the meter through boostRefillMultiplier.
  const float worth = stat == rows.DriftTime()                  ? .1f
      : stat == rows.AirTime()                                  ? .4f
      : stat == rows.CloseCalls() || stat == rows.Destruction() ? 1.f
                                                                : 0.f;
  _handling->AddToBoostMeter(stat->boostRefillMultiplier * increaseAmount, worth);
}

void DriftCar::TrackDistance() {
  const float increase = _trackProgressMaxThisRace - _trackProgressPrevDistanceTracking;
  // Leaves before the mark is moved, so progress made while the race isn't running is added in the
  // first running frame that brings an increase.
  if (!IsRunning() || increase <= 0) return;
  _trackProgressPrevDistanceTracking = _trackProgressMaxThisRace;
  AddToStatsAndBoost(Data_Gameplay::StatsTracking().DistanceDriven(), increase, false);
  if (IsPlayer) LevelGoalCheck::SetDistance(_trackProgressMaxThisRace);
}

void DriftCar::TrackTime(float delta) {
  auto& rows = Data_Gameplay::StatsTracking();
  if (!IsRunning()) return;
  // Both tests can pass in one frame, so a sliding car that takes off may earn air time and drift
  // time together.
  if (IsJumping()) {
    AddToStatsAndBoost(rows.AirTime(), delta, true);
    LevelGoalCheck::AddAirTime(delta);
    if (GameEngine::StatsTracking().GetStat(rows.AirTime(), 0) > 500 && !DAchievements::IsUnlocked("airtime500"))
      DAchievements::Unlock("airtime500");
  }
  if (_handling->IsStatMeterDrifting() && _handling->velocity() != engine::Vector3Zero)
    AddToStatsAndBoost(rows.DriftTime(), delta, true);
}

void DriftCar::AddDestructionPoints(int points) {
  if (!IsRunning()) return;
  _destructionPoints += points;
  AddToStatsAndBoost(Data_Gameplay::StatsTracking().Destruction(), float(points), true);
}

bool DriftCar::IsJumping() const {
  const bool isInAir = IsPlayer && _handling && !_handling->IsTouchingGround() && _handling->velocity() != engine::Vector3Zero;
  // Without ground below, the height is measured from 0, so a car over a gap counts as jumping
  // above 2 m.
  return isInAir && object->Transform()->Position().y > GroundHeight().value_or(0) + 2;
}

// ---- close calls: passing traffic within 3 m without a scratch

CloseCalls::Times DriftCar::CloseCallTimes() const {
  // Filled by position, so the order has to match the struct: now, last damage, last hit on
  // traffic.
  return {GameEngine::Instance()->TimeElapsed(), _timeLastTookDamage, _timeOfLastCivilianHit};
}
bool DriftCar::AllowCloseCalls() const { return IsPlayer && IsRunning() && _closeCalls.CanCount(CloseCallTimes()); }

Ref<CivilianCar> DriftCar::FindTrafficBeside() const {
  constexpr float reach = 3;  // m
  Ref<CarCamera> camera = GameEngine::Instance()->Camera();
  const Vector3 from = object->Transform()->Position() + object->Transform()->Up() * .5f;
  const Vector3 right = (camera ? camera->object : object)->Transform()->Right();
  // The right side is searched first, and the first suitable car ends the search.
  for (const Vector3& aside : {right, -right})
    if (const engine::RaycastHit hit = engine::Physics::Raycast(from, aside, reach, LayerMasks::EngineCivilian)) {
      // The ray may hit a part of the car, so the CivilianCar is looked up from there through the
      // objects above it.
      const Ref<CivilianCar> other = hit.Object()->Get<CivilianCar>(engine::Reach::Above);
      // A car that has been hit before can't be passed closely any more; the search then goes on
      // to the other side. The time in "when" is required by the call but not used.
      if (float when = 0; other && !HasHitCivilianBefore(other, when)) return other;
    }
  return nullptr;
}

void DriftCar::CheckCloseCalls(float delta) {
  constexpr float rushes = 40;  // m/s from which on the other's air is heard
  // Comes before the exit below, so that what DrawAlong gives is added even in frames in which no
  // close call may count.
  _handling->AddVelocity(_handling->VelocityNormal() * _closeCalls.DrawAlong(delta));
  if (!AllowCloseCalls()) return;
  const CloseCalls::Pass pass = _closeCalls.Watch(CloseCallTimes(), [this] { return FindTrafficBeside(); });
  Ref<CarCamera> camera = GameEngine::Instance()->Camera();
  // The beginning of a pass and its success are separate: sound and buffeting follow at once,
  // while the reward waits for pass.counts.
  if (pass.begins && _handling->VelocityMagnitude() > rushes) {
    KovraAudio::AudioManager::Play("carMisc/passBy", pass.whom->object);
    if (camera) camera->Buffet(engine::PlaceOf(*pass.whom));
  }
  if (!pass.counts) return;
  if (_audio) _audio->CloseCall(pass.inRow);
  const Row<DStatsTracking> closeCalls = Data_Gameplay::StatsTracking().CloseCalls();
  AddToStatsAndBoost(closeCalls, 1, true);
  // The call above has already added one share, so only the rest follows. With boosts at 3, the
  // meter gets 1 + 2 shares, but the statistic rises by 1. With boosts at 1, this adds 0.
  _handling->AddToBoostMeter(closeCalls->boostRefillMultiplier * (pass.boosts - 1), 1);
  if (camera) camera->RushPast();
}

void DriftCar::FeelSlipstream(float delta) {
  // Called even while the slipstream can't be used, with the second argument saying so, instead of
  // being skipped.
  _slipstream.Feel(*this, IsRunning() && !_isAnimated, delta);
  if (_slipstream.IsIn()) AddToStatsAndBoost(Data_Gameplay::StatsTracking().SlipstreamTime(), delta, false);
}

// ---- what good driving looks like

// It barks, spits fire and leaps on: whoever ends a good slide shall know that it was one. In a boost that goes without saying.
void DriftCar::ShowSlideEnd(float paid) {
  // Below .1 nothing is shown, and from .5 on the effects are at full strength. A value of .25
  // gives .5.
  constexpr float little = .1f, much = .5f;
  if (!IsPlayer || paid < little || _handling->IsBoosting()) return;
  for (Ref<FxExhaust> exhaust : vehicle->ExhaustFx) exhaust->Backfire(Clamp01(paid / much));
  if (_audio) _audio->SlidePays(Clamp01(paid / much));
  if (Ref<CarCamera> camera = GameEngine::Instance()->Camera()) camera->RushPast();
}

// A masterly one fills the boost further, and a boost lit then kicks, as after a good slide.
void DriftCar::RewardTakedown(float skill) {
  const Row<DStatsTracking> takedowns = Data_Gameplay::StatsTracking().Takedowns();
  AddToStatsAndBoost(takedowns, 1, false);
  // Added to the share from the line above, so a skill of .5 fills the meter by 1.5 shares in all.
  // The weight of 0 leaves the refill rate alone.
  _handling->AddToBoostMeter(takedowns->boostRefillMultiplier * skill, 0);
  _handling->OfferBoostMoment(skill);
  // Uses the same scale as a slide, so a takedown with a skill below .1 has no show.
  ShowSlideEnd(skill);
}

// Whoever slides well sees it: the more that has earned, the more embers fly.
void DriftCar::ShowEarned() {
  constexpr float much = .5f;  // of what can be earned
  // Earning .2 gives a strength of .4. In the air it is 0, and since the value is set in each
  // call, the embers stop when the wheels leave the ground.
  const float shown = _handling->IsTouchingGround() ? Clamp01(_handling->SlideEarned() / much) : 0;
  for (Ref<FxSmokeTyre> tyre : vehicle->TyreFx)
    if (tyre && tyre->WheelIndex >= 2) tyre->SetEarned(shown);
}

}  // namespace KovraEngine
