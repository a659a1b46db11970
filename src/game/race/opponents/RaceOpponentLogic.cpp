// How rivals boost, leave the start and drive against the player. Speed-ups and slowdowns are parts of the speed modifier, which
// RivalLogic.h explains. Their amounts are tuning values.
#include "game/race/opponents/RaceOpponentLogic.h"
#include "core/DzMath.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Register.h"
#include "game/race/opponents/Ramp.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Ref;

namespace KovraEngine {

REGISTER(RaceOpponentLogic);

// RandomNorv::Range would round the same numbers differently, which would change races.
static float DrawRandom(float min, float range) { return RandomNorv::Value() * range + min; }

void RaceOpponentLogic::AtFirstFrame() {
  _initialBoostRandom = DrawRandom(/*min=*/.1f, /*range=*/.2f);
  _midRaceAccelRandom = DrawRandom(/*min=*/.1f, /*range=*/.6f);
  // Draws a random phase for the sine wave. A range of one full circle would be enough, but would change the course of races.
  _parityWavePhase = RandomNorv::Value() * DzMath::R360 * 2;
}

RaceOpponentLogic::RaceStatus RaceOpponentLogic::CurrentStatus() const {
  return {.lead = Lead(), .progress = Car->TrackProgressP(), .parity = Car->AIParityValue};
}

// Adds up the rules, each of which speeds the rival up or slows it down. The speed modifier follows this sum smoothly.
void RaceOpponentLogic::EachFrame() {
  if (!Car || Car->DidCrash || !Car->Handling()) return;
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !GameEngine::PlayerCar()) return;
  BoostAtStart();

  RaceStatus status = CurrentStatus();
  status.parity = EarlyParity(status);
  float sum = KeepPosition(status);
  const float acceleration = AccelerateOnce(status);
  if (acceleration > 0) sum = Clamp01(sum) + acceleration;  // the acceleration cancels a slowdown
  sum += LeaveStart(status) + DriveWell(status);

  // Hits by the player make the rival faster for a while.
  constexpr float maxAgitation = 100;
  constexpr float baseModifier = -.05f;
  _agitationFromPlayerDamage = Clamp(_agitationFromPlayerDamage - Timers::GameDT(), 0, maxAgitation);
  const float target = Clamp(sum + _agitationFromPlayerDamage / maxAgitation + baseModifier, -1, 1);
  _easedSpeedAdjust += (target - _easedSpeedAdjust) * Timers::Frac5();

  // Stronger cars slow down less than others.
  if (status.IsStronger() && _easedSpeedAdjust < 0) _easedSpeedAdjust = std::max(_easedSpeedAdjust, status.parity * .9f - 1);
  Car->Handling()->ApplySpeedModifiers(_easedSpeedAdjust);

  // The speed-up of LeaveStart fades out over 12.5 s.
  constexpr float fadingPerSecond = .08f;
  if (race->EngineState() == ENGINESTATE::running)
    _initialBoost = std::max(_initialBoost - Timers::GameDT() * fadingPerSecond, 0.f);
}

// In the first half of the race, rivals drive as if their parity were closer to a value that rises and falls slowly between 0 and
// .25. So weaker cars keep up at first. Towards the middle of the race, the car's own parity returns.
float RaceOpponentLogic::EarlyParity(const RaceStatus& status) {
  constexpr float duration = .5f;    // share of the track
  constexpr float maxParity = .25f;  // cars with a higher parity drive as usual
  constexpr float waveRate = .025f;  // radians per second
  if (status.progress >= duration) return status.parity;
  _parityWavePhase += Timers::GameDT() * waveRate;
  if (status.parity >= maxParity) return status.parity;
  const float wave = std::abs(std::sin(_parityWavePhase)) * maxParity;
  return status.parity + (wave - status.parity) * (duration - status.progress) / duration;
}

// ---- boost

// Weaker cars stop boosting earlier, and never boost ahead of the player.
bool RaceOpponentLogic::CanBoost() const {
  const RaceStatus status = CurrentStatus();
  if (status.progress > .9f) return false;
  if (!status.IsWeaker()) return status.lead <= 200;
  const float maxProgress = .85f - .75f * status.ParityGap();
  return status.progress <= maxProgress && status.lead <= 0;
}

// All rivals begin the race with a boost, of half a tank or more.
void RaceOpponentLogic::BoostAtStart() {
  if (_didTachoSimulationBoost || !GameEngine::Instance()->IsCarEngineEnabled()) return;
  _didTachoSimulationBoost = true;
  Boost(DrawRandom(/*min=*/.5f, /*range=*/.5f));
}

// ---- speed-ups

// At the start, rivals with the player beside or behind them are faster. Only the parts multiplied by _initialBoost fade out.
float RaceOpponentLogic::LeaveStart(const RaceStatus& status) const {
  constexpr float maxCosine = .5f;  // 60 degrees from the rival's forward direction
  const engine::Vector3 toPlayer = engine::Normalized(PositionOf(*GameEngine::PlayerCar()) - PositionOf(*Car));
  const bool isPlayerInFront = engine::Dot(Car->object->Transform()->Forward(), toPlayer) >= maxCosine;
  if (isPlayerInFront) return 0;
  if (status.IsWeaker()) return _initialBoostRandom * _initialBoost * (status.ParityGap() * .2f + .1f);
  return _initialBoost * .025f + (1 - status.parity) * .05f * _initialBoostRandom;
}

// Gives rivals the speed of a good driver, so that the player has to boost and to take bends well to stay ahead. The amount changes
// with the distance to the player, so the cars stay together, and the race is decided by the last boosts.
float RaceOpponentLogic::DriveWell(const RaceStatus& status) const {
  constexpr float range = 500;  // m from the player at which this rule ends
  constexpr float amountBesidePlayer = .11f;
  constexpr float amountPerMeter = .012f;  // for each m behind the player
  constexpr float amountAhead = .2f;       // makes up for WaitForPlayer, so that weaker rivals can leave the player behind
  constexpr float lossByHandling = .12f;   // a player whose car handles well drifts less, and so charges less boost
  constexpr Ramp finale{.from = .7f, .length = .2f};  // share of the track; rivals hardly boost there, but the player does
  constexpr float finaleAmount = .32f;

  const float carParity = Car->AIParityValue;  // not status.parity, which changes in waves early in the race
  float amount = amountBesidePlayer - amountPerMeter * status.lead;
  amount += std::min(carParity, 0.f);  // weaker cars stay further back
  if (status.lead > 0 && status.IsWeaker()) amount += amountAhead;
  amount -= lossByHandling * GameEngine::PlayerCar()->Handling()->Handling_statP();
  amount += finaleAmount * finale.Evaluate(status.progress);

  // Slow cars speed up, whatever their lead.
  constexpr float fullSpeedDeficit = 12;  // m/s below the minimum speed at which they speed up fully
  const float speed = Car->Handling()->VelocityMagnitude();
  const float minSpeed = .7f * Car->Handling()->TopSpeedBase();
  amount = std::max(amount, (minSpeed - speed) / fullSpeedDeficit);

  // Limits the speed at which rivals overtake, unless the player has lost speed after the start. Rivals far behind may still catch up
  // fast.
  constexpr Ramp start{.from = 0, .length = .08f};                    // share of the track; all cars are slow there
  const float maxSpeedDifference = 2 + .15f * std::abs(status.lead);  // m/s
  constexpr float lossPerSpeed = .2f;                                 // for each m/s above this difference
  const float playerSpeed =
      std::max(GameEngine::PlayerCar()->Handling()->VelocityMagnitude(), minSpeed * start.Evaluate(status.progress));
  amount -= lossPerSpeed * std::max(speed - playerSpeed - maxSpeedDifference, 0.f);
  return Clamp01(1 - std::abs(status.lead) / range) * Clamp(amount, -1, 1);
}

// Once per race, from a random point of the track on, a rival whose car is about as good as the player's speeds up for some
// seconds, unless it is well ahead.
float RaceOpponentLogic::AccelerateOnce(const RaceStatus& status) {
  constexpr float window = .05f;  // share of the track after the random point within which the speed-up has to start
  const float from = _midRaceAccelRandom;
  if (_midRaceAccelUsed) {
    const float maxLead = status.IsStronger() ? 50 : 25;  // m
    if (status.lead > maxLead) _midRaceAccelSeconds = 0;
  } else if (status.progress > from && status.progress < from + window && status.parity > -.25f) {
    _midRaceAccelSeconds = SecondsOfAcceleration(status);
    _midRaceAccelUsed = _midRaceAccelSeconds > 0;
  }
  if (_midRaceAccelSeconds <= 0) return 0;

  const float speedUp = .5f * Clamp01(_midRaceAccelSeconds);  // fades over the last second
  _midRaceAccelSeconds -= Timers::GameDT();
  return speedUp;
}

// Returns how long a rival accelerates to catch up with the player; 0 if it doesn't need to.
float RaceOpponentLogic::SecondsOfAcceleration(const RaceStatus& status) {
  if (!status.IsStronger() && status.lead < 25) return 4;
  const bool isWellBehind = status.lead < -25;
  const bool isSlightlyStronger = status.parity < .1f;
  if (!isWellBehind || !isSlightlyStronger) return 0;
  return status.lead < -100 ? 15 : 8;
}

}  // namespace KovraEngine
