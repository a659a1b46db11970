#include "game/race/opponents/RaceOpponentLogic.h"
#include "core/DzMath.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Register.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/RaceRivalTuning.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(RaceOpponentLogic);

static constexpr RaceRivalTuning rivalTuning;  // RaceRivalTuning.h explains parity, gap and each weight

static float DrawRandom(float min, float range) { return RandomNorv::Value() * range + min; }

void RaceOpponentLogic::AtFirstFrame() {
  _initialBoostRandom = DrawRandom(rivalTuning.start.minRandomFactor, rivalTuning.start.randomFactorRange);
  _midRaceAccelRandom = DrawRandom(rivalTuning.midRace.minProgress, rivalTuning.midRace.progressRange);
  // Draws a random phase for the sine wave. A range of one full circle would be enough, but would change the course of races.
  _initialBuffParitySinOffset = RandomNorv::Value() * DzMath::R360 * 2;
}

RaceOpponentLogic::RaceStatus RaceOpponentLogic::CurrentStatus() const {
  return {.lead = Lead(), .progress = Car->TrackProgressP(), .parity = Car->AIParityValue};
}

bool RaceOpponentLogic::CanBoost() const {
  const RaceStatus status = CurrentStatus();
  if (status.progress > rivalTuning.boostMaxProgress) return false;
  if (!status.IsWeaker()) return status.lead <= rivalTuning.boostMaxLead;

  // Weaker cars boost only behind the player, and the weaker they are, the earlier they stop boosting.
  const float maxProgress = rivalTuning.weakerBoostMaxProgress - std::abs(rivalTuning.weakerBoostProgressPerParity * status.parity);
  return status.progress <= maxProgress && status.lead <= 0;
}

void RaceOpponentLogic::BoostAtStart() {
  if (_didTachoSimulationBoost || !GameEngine::Instance()->IsCarEngineEnabled()) return;
  _didTachoSimulationBoost = true;
  Boost(DrawRandom(rivalTuning.start.minBoostLevel, rivalTuning.start.boostLevelRange));
}

// Adds up the rules, each of which speeds the rival up or slows it down:
//   1. keeps the distance to the other cars (KeepPosition)
//   2. once per race, accelerates for some seconds, in place of a slowdown by rule 1
//   3. leaves the start quickly (LeaveStart), and matches the player's pace
//   4. drives faster after hits by the player
// The speed modifier follows this sum smoothly. Stronger cars slow down less than others.
void RaceOpponentLogic::EachFrame() {
  if (!Car || Car->DidCrash || !Car->Handling()) return;
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !GameEngine::PlayerCar()) return;
  BoostAtStart();

  RaceStatus status = CurrentStatus();
  status.parity = EarlyParity(status);
  StartOrEndMidRaceAcceleration(status);

  const float delta = Timers::GameDT();
  float sum = KeepPosition(status);
  if (_midRaceAccelSeconds > 0) {
    sum = Clamp01(sum) + rivalTuning.midRace.amount * Clamp01(_midRaceAccelSeconds);
    _midRaceAccelSeconds -= delta;
  }
  sum += LeaveStart(status) + MatchPlayersPace(status);

  const float maxAgitation = rivalTuning.maxAgitation;
  _agitationFromPlayerDamage = Clamp(_agitationFromPlayerDamage - delta, 0, maxAgitation);
  const float target = Clamp(sum + _agitationFromPlayerDamage / maxAgitation + rivalTuning.baseModifier, -1, 1);
  _easedSpeedAdjust += (target - _easedSpeedAdjust) * Timers::Frac5();

  // The speed-up of LeaveStart fades out.
  if (race->EngineState() == ENGINESTATE::running)
    _initialBoost = std::max(_initialBoost - delta * rivalTuning.start.fadingPerSecond, 0.f);

  if (status.IsStronger() && _easedSpeedAdjust < 0) {
    const float minModifier = status.parity * rivalTuning.strongerMinModifierPerParity + rivalTuning.strongerMinModifier;
    _easedSpeedAdjust = std::max(_easedSpeedAdjust, minModifier);
  }
  Car->Handling()->ApplySpeedModifiers(_easedSpeedAdjust);
}

// Returns the sum of the rules that depend on the positions of the cars. Ahead of the player, a rival waits; behind, it catches up.
float RaceOpponentLogic::KeepPosition(const RaceStatus& status) const {
  const Ref<LevelController> level = GameEngine::Instance()->Level();
  const Ref<TrackManager> track = level ? level->trackManager : nullptr;
  const bool hasFinish = track && (track->useFixedTrackSet || track->useFiniteFixedRandomArrangement);
  float sum = SpacingFromRivals(status.progress);
  if (status.lead > 0) sum += WaitForPlayer(status, hasFinish);
  if (!hasFinish) return sum;
  const bool isFinalStretch = status.progress >= rivalTuning.finalStretch.progress.from;
  return isFinalStretch ? sum + FinalStretch(status) : CatchUp(status, sum);
}

// Returns the parity with which the rules calculate. In the first half of the race, it is moved towards a value that rises and
// falls slowly between 0 and .25, so that weaker cars keep up. Towards the middle of the race, the car's own parity returns.
float RaceOpponentLogic::EarlyParity(const RaceStatus& status) {
  const auto& tuning = rivalTuning.firstHalf;
  if (status.progress >= tuning.maxProgress) return status.parity;
  _initialBuffParitySinOffset += Timers::GameDT() * tuning.waveRate;
  if (status.parity >= tuning.maxParity) return status.parity;
  const float wave = std::abs(std::sin(_initialBuffParitySinOffset)) * tuning.parity;
  return status.parity + (wave - status.parity) * (tuning.maxProgress - status.progress) / tuning.maxProgress;
}

void RaceOpponentLogic::StartOrEndMidRaceAcceleration(const RaceStatus& status) {
  const auto& tuning = rivalTuning.midRace;
  if (_midRaceAccelUsed) {
    const float maxLead = status.IsStronger() ? tuning.strongerMaxLead : tuning.weakerMaxLead;
    if (status.lead > maxLead) _midRaceAccelSeconds = 0;
    return;
  }
  const float from = _midRaceAccelRandom;
  if (status.progress <= from || status.progress >= from + tuning.window || status.parity <= tuning.minParity) return;
  _midRaceAccelSeconds = SecondsOfAcceleration(status);
  _midRaceAccelUsed = _midRaceAccelSeconds > 0;
}

// Returns how many seconds a rival accelerates to catch up with the player, or 0 if it doesn't need to.
float RaceOpponentLogic::SecondsOfAcceleration(const RaceStatus& status) {
  const auto& tuning = rivalTuning.midRace;
  if (status.lead < tuning.equalLead && !status.IsStronger()) return tuning.equalSeconds;
  if (status.lead >= tuning.lead || status.parity >= tuning.maxParity) return 0;
  return status.lead < tuning.farLead ? tuning.farSeconds : tuning.seconds;
}

// Keeps rivals apart: a rival slows down right behind another rival, and speeds up right in front of another rival.
float RaceOpponentLogic::SpacingFromRivals(float progress) const {
  const auto& tuning = rivalTuning.spacing;
  const float distance = Car->TrackProgressVal();
  if (distance <= tuning.minDistance || progress >= tuning.maxProgress) return 0;
  float sum = 0;
  for (const Ref<DriftCar>& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) {
    if (!rival || rival == Car) continue;
    const float closeness = ClosenessTo(*rival, tuning.range);
    if (closeness > 0)
      sum += closeness * closeness * (rival->TrackProgressVal() > distance ? tuning.behindOther : tuning.aheadOfOther);
  }
  return sum;
}

// Slows a rival down that is ahead of the player. The further ahead it is and the weaker its car, the more it slows down.
float RaceOpponentLogic::WaitForPlayer(const RaceStatus& status, bool hasFinish) {
  const auto& tuning = rivalTuning.waiting;
  const float lead = status.lead, parityGap = status.ParityGap();
  float sum = 0;
  if (status.IsWeaker()) {
    const float slowdownByLead = parityGap * tuning.weakerLead.Evaluate(lead);
    sum -= slowdownByLead + tuning.weakerBase + tuning.weakerPerGap * parityGap + tuning.weakerExtra;
  }
  if (hasFinish) {
    sum -= tuning.late * tuning.lateProgress.Evaluate(status.progress) * tuning.lateLead.Evaluate(lead);
    sum -= tuning.last * tuning.lastProgress.Evaluate(status.progress) * tuning.lastLead.Evaluate(lead);
  }
  const auto& nearModifier = status.IsStronger() ? tuning.stronger : tuning.weaker;
  const auto& farModifier = status.IsStronger() ? tuning.strongerFar : tuning.weakerFar;
  sum -= nearModifier.Evaluate(lead, parityGap);
  sum -= farModifier.Evaluate(lead, parityGap);
  return sum;
}

// Speeds a rival up that is far behind the player; a stronger car more. Returns the new sum, since the last rule replaces it.
float RaceOpponentLogic::CatchUp(const RaceStatus& status, float sum) {
  const auto& tuning = rivalTuning.catchingUp;
  const float behind = -status.lead, parityGap = status.ParityGap();
  const bool hasFallenBack = behind > tuning.fallenBack.from && status.parity > tuning.fallenBackMinParity;
  if (hasFallenBack) return tuning.fallenBack.Evaluate(behind);  // replaces the sum
  if (status.IsStronger()) sum += tuning.stronger.Evaluate(behind, parityGap);
  const auto& farModifier = status.IsStronger() ? tuning.strongerFar : tuning.weakerFar;
  return sum + farModifier.Evaluate(behind, parityGap);
}

// Slows a rival down more and more towards the finish, so that a close race ends with the player's victory.
float RaceOpponentLogic::FinalStretch(const RaceStatus& status) {
  const auto& tuning = rivalTuning.finalStretch;
  const float parityGap = status.ParityGap();
  const float stretch = (status.progress - tuning.progress.from) / tuning.progress.length;  // 0 where it begins, 1 at the finish
  if (status.IsStronger()) return -(tuning.strongerPerGap * parityGap + tuning.stronger) * stretch;
  if (status.lead <= 0) return -tuning.weakerBehind * parityGap * stretch;
  const float slowdownByProgress = tuning.weakerInFront * parityGap * stretch;
  const float slowdownByLead = tuning.weakerLead * parityGap * tuning.lead.Evaluate(status.lead);
  return -(slowdownByProgress + slowdownByLead);
}

// Keeps the rival near the player. At its own speed it would get out of sight in every bend, since players lose more time there and
// gain more afterwards.
float RaceOpponentLogic::MatchPlayersPace(const RaceStatus& status) {
  const auto& tuning = rivalTuning.pacing;
  const DriftHandling& handling = *Car->Handling();
  const float playerSpeed = GameEngine::PlayerCar()->Handling()->VelocityMagnitude();
  _easedPlayerSpeed += (playerSpeed - _easedPlayerSpeed) * Clamp01(Timers::GameDT() / tuning.delay);
  const float carParity = Car->AIParityValue;  // not status.parity, which changes in waves early in the race
  const float targetLead = tuning.lead + tuning.weakerLeadReduction * std::min(carParity, 0.f);
  const float speedCorrection = std::min((targetLead - status.lead) * tuning.pullPerMeter, tuning.maxPull);
  const float targetSpeed = std::max(_easedPlayerSpeed + speedCorrection, tuning.minSpeedRatio * handling.TopSpeedBase());

  const float closeness = Clamp01(1 - std::abs(status.lead) / tuning.range);
  return closeness * Clamp((targetSpeed - handling.VelocityMagnitude()) / tuning.fullSpeedDeficit, -1, 1);
}

// Returns the speed-up of a rival at the start, while the player is beside or behind it. Only the parts multiplied by _initialBoost
// fade out.
float RaceOpponentLogic::LeaveStart(const RaceStatus& status) const {
  const auto& tuning = rivalTuning.start;
  const Vector3 toPlayer = engine::Normalized(PositionOf(*GameEngine::PlayerCar()) - PositionOf(*Car));
  const bool isPlayerInFront = engine::Dot(Car->object->Transform()->Forward(), toPlayer) >= tuning.maxFacingCosine;
  if (isPlayerInFront) return 0;
  if (status.IsWeaker())
    return _initialBoostRandom * _initialBoost * (status.ParityGap() * tuning.weakerRandomAmountPerGap + tuning.weakerRandomAmount);
  return _initialBoost * tuning.equal + (1 - status.parity) * tuning.equalRandomAmount * _initialBoostRandom;
}

}  // namespace KovraEngine
