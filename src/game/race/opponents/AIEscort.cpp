#include "game/race/opponents/AIEscort.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/races/RaceOpponent.h"
#include "game/data/sheets/gameplay/Opponent.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/RaceOpponentLogic.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01;

namespace KovraEngine {

REGISTER(AIEscort);
REGISTER(EscortSpawner);

void AIEscort::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(Car);
  FIELD(Navigator);
  FIELD(targetRelativeDist);
}

// Adds up a speed modifier as described in RivalTuning.h: the escort slows down if it is too far ahead of the player, and speeds up
// if it is too close or behind.
float AIEscort::SpeedAdjustFor(float playerSpeed) const {
  constexpr float tolerance = 25;                    // m from its place
  constexpr float fullCorrectionDistance = 75;       // m over which a correction grows to its full amount
  constexpr float lostDistance = 120;                // m behind its place from which on it no longer flees from the player
  const float offset = Lead() - targetRelativeDist;  // m ahead of its place
  const float nearLimit = targetRelativeDist - tolerance;
  const float farLimit = targetRelativeDist + tolerance;
  const auto correction = [](float excess) { return Clamp01(excess / fullCorrectionDistance); };
  float sum = 0;

  constexpr float aheadSlowdown = .25f, farAheadSlowdown = 1.5f;
  if (offset > nearLimit) sum -= aheadSlowdown * correction(offset - nearLimit);
  if (offset > farLimit) sum -= farAheadSlowdown * correction(offset - nearLimit);

  // A player who comes up fast would run into the escort.
  constexpr float collisionDistance = 275;                        // m
  constexpr float collisionSpeedRatio = 1.5f;                     // of the player's speed to that of the escort
  constexpr float fleeingSpeedUp = .75f, fleeingPerSpeed = .35f;  // fleeingPerSpeed: per m/s of the player
  if (offset > -lostDistance) {
    const bool isPlayerFaster = playerSpeed > collisionSpeedRatio * Car->Handling()->VelocityMagnitude();
    if (offset < nearLimit + collisionDistance && isPlayerFaster) sum += playerSpeed * fleeingPerSpeed * fleeingSpeedUp;
    else if (offset < nearLimit + fullCorrectionDistance) sum += fleeingSpeedUp;
  }

  constexpr float behindSpeedUp = .33f, farBehindSpeedUp = 1.5f;
  if (offset < -nearLimit) sum += correction(std::abs(offset) - nearLimit) * behindSpeedUp;
  if (offset < -farLimit) sum += correction(std::abs(offset) - farLimit) * farBehindSpeedUp;
  return Clamp(sum, -1, 1);
}

void AIEscort::EachFrame() {
  const engine::Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!Car || !player || Car->DidCrash || !Car->Handling() || !player->Handling()) return;
  const float target = SpeedAdjustFor(player->Handling()->VelocityMagnitude());
  _easedSpeedAdjust += (target - _easedSpeedAdjust) * Timers::Frac5();
  Car->Handling()->ApplySpeedModifiers(_easedSpeedAdjust);
}

// ---- spawning

void EscortSpawner::Declare(engine::Declaration& d) {
  Spawner::Declare(d);
  FIELD(m_OpponentID);
  FIELD(m_Distance);
}
void EscortSpawner::EachFrame() {
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  // Without a known track length, "ahead" is undefined.
  if (!race || !GameEngine::PlayerCar() || race->Level()->EndNodeDistanceValue() <= 1) return;
  SetEnabled(false);
  Spawn();
}

engine::Ref<engine::SceneObject> EscortSpawner::Spawn() {
  constexpr int lead = 25;  // m at the start
  const engine::Ref<GameEngine> race = GameEngine::Instance();
  const engine::Row<DOpponent> opponent = Data_Gameplay::Opponent().Item(m_OpponentID).Get();
  if (!opponent) {
    engine::LogError("Unknown opponent: " + m_OpponentID + "; the player gets no escort", this);
    return nullptr;
  }
  const int pi = GameEngine::currentRace->GetIdealPI();
  const engine::Ref<DriftCar> car = race->CarManager()->CreateAIRaceRival(race->aiCar, /*spawnNode=*/nullptr,
      {.opponent = RaceOpponent::BuildRaceOpponent(opponent, {.index = 0, .racePI = pi, .seed = 0}),
          .racePI = pi,
          .playerPI = GameEngine::PlayerCar()->PI(),
          .headStartProgress = lead});
  if (!car) return nullptr;
  car->collectInitialSteeringNodes();
  if (car->ROLogic) car->ROLogic->Destroy();
  const engine::Ref<AIEscort> escort = car->object->Add<AIEscort>();
  escort->Car = car;
  escort->Navigator = car->Navigator();
  escort->targetRelativeDist = m_Distance;
  car->EscortLogic = escort;
  return car->object;
}

}  // namespace KovraEngine
