#include "game/race/opponents/AIEscort.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/races/RaceOpponent.h"
#include "game/data/sheets/gameplay/Opponent.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/EscortTuning.h"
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

static constexpr EscortTuning escortTuning;

void AIEscort::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(Car);
  FIELD(Navigator);
  FIELD(targetRelativeDist);
}

// Returns the speed modifier, see RivalLogic.h. With the usual place, 5 m ahead of the player, it is:
//   for a lead of less than 35 m: above .5, so the escort gets away from the player
//   for a lead of more than 35 m: -.4, falling to -1 at 60 m, so it waits
//   for a player who comes up much faster: 1
// So the escort settles 35 m ahead: close enough to follow, and too far to ram.
float AIEscort::SpeedAdjustFor(float playerSpeed) const {
  const float offset = Lead() - targetRelativeDist;  // m ahead of its place; negative behind it
  // Offsets at which the rules begin. The values are those for the usual place. From -20 to 20 m, the escort is slowed down and
  // sped up at the same time; the speed-up is stronger.
  const float slowdownStart = targetRelativeDist - escortTuning.tolerance;      // -20 m; further ahead, the escort slows down
  const float farSlowdownStart = targetRelativeDist + escortTuning.tolerance;   // 30 m; further ahead, it slows down more
  const float speedUpStart = -slowdownStart;                                    // 20 m; further back, it speeds up
  const float farSpeedUpStart = -farSlowdownStart;                              // -30 m; further back, it speeds up more
  const float fleeingEnd = slowdownStart + escortTuning.fleeingDistance;        // 55 m; further back, it flees from the player
  const float fastFleeingEnd = slowdownStart + escortTuning.collisionDistance;  // 255 m; the same for a much faster player
  const auto correction = [](float excess) { return Clamp01(excess / escortTuning.fullCorrectionDistance); };  // excess: m
  float sum = 0;

  const float slowdown = correction(offset - slowdownStart);
  sum -= escortTuning.aheadSlowdown * slowdown;
  if (offset > farSlowdownStart) sum -= escortTuning.farAheadSlowdown * slowdown;

  // The escort flees from the player, unless it has fallen far behind. Its speed-up for a much faster player is far above 1, so it
  // outweighs the slowdown.
  if (offset > -escortTuning.lostDistance) {
    const bool isPlayerMuchFaster = playerSpeed > escortTuning.collisionSpeedRatio * Car->Handling()->VelocityMagnitude();
    if (isPlayerMuchFaster && offset < fastFleeingEnd)
      sum += playerSpeed * escortTuning.fleeingPerSpeed * escortTuning.fleeingSpeedUp;
    else if (offset < fleeingEnd) sum += escortTuning.fleeingSpeedUp;
  }

  // These speed-ups grow with the distance from the escort's place, on both sides of it.
  if (offset < speedUpStart) sum += correction(std::abs(offset) - slowdownStart) * escortTuning.behindSpeedUp;
  if (offset < farSpeedUpStart) sum += correction(std::abs(offset) - farSlowdownStart) * escortTuning.farBehindSpeedUp;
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
  // Waits until the track's length is known, since the escort's position is measured along the track.
  if (!race || !GameEngine::PlayerCar() || race->Level()->EndNodeDistanceValue() <= 1) return;
  SetEnabled(false);
  Spawn();
}

engine::Ref<engine::SceneObject> EscortSpawner::Spawn() {
  constexpr int startLead = 25;  // m ahead on the grid, so that the escort doesn't stand in the player's way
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
  if (car->ROLogic) car->ROLogic->Destroy();  // replaced by AIEscort; otherwise both would set the car's speed
  const engine::Ref<AIEscort> escort = car->object->Add<AIEscort>();
  escort->Car = car;
  escort->Navigator = car->Navigator();
  escort->targetRelativeDist = m_Distance;
  car->EscortLogic = escort;
  return car->object;
}

}  // namespace KovraEngine
