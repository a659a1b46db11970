#include "game/race/opponents/AIEscort.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/races/RaceOpponent.h"
#include "game/data/sheets/gameplay/Opponent.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/RaceOpponentLogic.h"
#include "game/race/opponents/Ramp.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp;

namespace KovraEngine {

REGISTER(AIEscort);
REGISTER(EscortSpawner);

void AIEscort::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(Car);
  FIELD(Navigator);
  FIELD(targetRelativeDist);
}

static constexpr float placeTolerance = 25;  // m; see SpeedModifier

// The rules add up so that the escort settles 35 m ahead of the player: close enough to follow, and too far to ram. Nearer than
// that, the modifier is above .5, so the escort gets away; further ahead it is below -.4, so the escort waits.
//
// All rules depend on the offset from a place that is targetRelativeDist ahead of the player. For the game's escort, this place is
// 5 m ahead. The comments state when each rule applies to it, by its lead over the player.
float AIEscort::SpeedModifier(float playerSpeed) const {
  constexpr float fullCorrectionDistance = 75;  // m over which a correction grows to its full amount
  const float offset = Lead() - targetRelativeDist;
  const Ramp correction{.from = targetRelativeDist - placeTolerance, .length = fullCorrectionDistance};
  const Ramp farCorrection{.from = targetRelativeDist + placeTolerance, .length = fullCorrectionDistance};

  // Slows down, the further ahead the more.
  const float slowdown = correction.Evaluate(offset);
  float sum = -.25f * slowdown;                             // lead above -15 m
  if (offset > farCorrection.from) sum -= 1.5f * slowdown;  // lead above 35 m

  sum += FleeingSpeedUp(offset, playerSpeed);

  // Catches up, the further behind the more.
  const float distance = std::abs(offset);
  if (offset < -correction.from) sum += correction.Evaluate(distance) * .33f;        // lead below 25 m
  if (offset < -farCorrection.from) sum += farCorrection.Evaluate(distance) * 1.5f;  // lead below -25 m
  return Clamp(sum, -1, 1);
}

// The escort flees from a player who comes close, unless it has fallen far behind. From a much faster player, who could run into
// it, it flees so fast that no slowdown counts.
float AIEscort::FleeingSpeedUp(float offset, float playerSpeed) const {
  constexpr float speedUp = .75f;
  constexpr float perPlayerSpeed = .35f;  // factor on speedUp for each m/s of the player, if the player is much faster
  const float start = targetRelativeDist - placeTolerance;
  const bool isLost = offset <= -120;                 // lead below -115 m
  const bool isPlayerClose = offset < start + 75;     // lead below 60 m
  const bool isPlayerInReach = offset < start + 275;  // lead below 260 m
  if (isLost) return 0;
  const bool isPlayerMuchFaster = playerSpeed > 1.5f * Car->Handling()->VelocityMagnitude();
  if (isPlayerMuchFaster && isPlayerInReach) return playerSpeed * perPlayerSpeed * speedUp;
  return isPlayerClose ? speedUp : 0;
}

void AIEscort::EachFrame() {
  const engine::Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!Car || !player || Car->DidCrash || !Car->Handling() || !player->Handling()) return;
  const float target = SpeedModifier(player->Handling()->VelocityMagnitude());
  _easedSpeedAdjust += (target - _easedSpeedAdjust) * Timers::Frac5();
  Car->Handling()->ApplySpeedModifiers(_easedSpeedAdjust);
}

// ---- spawning

void EscortSpawner::Declare(engine::Declaration& d) {
  Spawner::Declare(d);
  FIELD(m_OpponentID);
}

void EscortSpawner::EachFrame() {
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !GameEngine::PlayerCar()) return;
  // The escort's position is measured along the track.
  const bool isTrackMeasured = race->Level()->EndNodeDistanceValue() > 1;  // 1 until the track is measured
  if (!isTrackMeasured) return;
  SetEnabled(false);
  Spawn();
}

engine::Ref<engine::SceneObject> EscortSpawner::Spawn() {
  constexpr int startLead = 25;      // m ahead on the grid, so that the escort doesn't stand in the player's way
  constexpr float relativeDist = 5;  // m; lets the escort drive 35 m ahead
  const engine::Row<DOpponent> opponent = Data_Gameplay::Opponent().Item(m_OpponentID).Get();
  if (!opponent) {
    engine::LogError("Unknown opponent: " + m_OpponentID + "; the player gets no escort", this);
    return nullptr;
  }

  const engine::Ref<GameEngine> race = GameEngine::Instance();
  const int pi = GameEngine::currentRace->GetIdealPI();
  const engine::Ref<DriftCar> car = race->CarManager()->CreateAIRaceRival(race->aiCar, /*spawnNode=*/nullptr,
      {.opponent = RaceOpponent::BuildRaceOpponent(opponent, {.index = 0, .racePI = pi, .seed = 0}),
          .racePI = pi,
          .playerPI = GameEngine::PlayerCar()->PI(),
          .headStartProgress = startLead});
  if (!car) return nullptr;
  car->collectInitialSteeringNodes();
  if (car->ROLogic) car->ROLogic->Destroy();  // replaced by AIEscort; otherwise both would set the car's speed

  const engine::Ref<AIEscort> escort = car->object->Add<AIEscort>();
  escort->Car = car;
  escort->Navigator = car->Navigator();
  escort->targetRelativeDist = relativeDist;
  car->EscortLogic = escort;
  return car->object;
}

}  // namespace KovraEngine
