#include "game/race/opponents/AIEscort.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/races/RaceOpponent.h"
#include "game/data/sheets/gameplay/Opponent.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/RaceOpponentLogic.h"
#include "game/race/opponents/RivalTuning.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01;

namespace KovraEngine {

REGISTER(AIEscort);
REGISTER(EscortSpawner);

static constexpr EscortTuning escortTuning;

void AIEscort::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(Car);
  FIELD(Navigator);
  FIELD(targetRelativeDist);
}

// Adds up a speed modifier as described in RivalTuning.h.
//
// The limits are distances from the player, but they are compared with the distance from the escort's place. So the escort doesn't
// settle at its place, but where the strong slowdown begins, at "farLimit" from it. With a place 5 m ahead of the player, that is a
// lead of 35 m: close enough to follow, and too far to ram.
float AIEscort::SpeedAdjustFor(float playerSpeed) const {
  const float offset = Lead() - targetRelativeDist;  // m ahead of its place
  const float nearLimit = targetRelativeDist - escortTuning.tolerance;
  const float farLimit = targetRelativeDist + escortTuning.tolerance;
  const auto correction = [](float excess) { return Clamp01(excess / escortTuning.fullCorrectionDistance); };
  float sum = 0;

  const float slowdown = correction(offset - nearLimit);
  sum -= escortTuning.aheadSlowdown * slowdown;
  if (offset > farLimit) sum -= escortTuning.farAheadSlowdown * slowdown;

  // Speeds the escort up while the player is close behind, so that a fast player doesn't run into it.
  if (offset > -escortTuning.lostDistance) {
    const bool isPlayerFaster = playerSpeed > escortTuning.collisionSpeedRatio * Car->Handling()->VelocityMagnitude();
    if (offset < nearLimit + escortTuning.collisionDistance && isPlayerFaster)
      sum += playerSpeed * escortTuning.fleeingPerSpeed * escortTuning.fleeingSpeedUp;
    else if (offset < nearLimit + escortTuning.fullCorrectionDistance) sum += escortTuning.fleeingSpeedUp;
  }

  if (offset < -nearLimit) sum += correction(std::abs(offset) - nearLimit) * escortTuning.behindSpeedUp;
  if (offset < -farLimit) sum += correction(std::abs(offset) - farLimit) * escortTuning.farBehindSpeedUp;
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
  constexpr int startLead = 25;  // m, so that the escort doesn't stand in the player's way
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
          .headStartProgress = startLead});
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
