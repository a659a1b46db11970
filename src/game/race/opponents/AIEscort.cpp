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
void AIEscort::EachFrame() {
  engine::Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!Car || !player || Car->DidCrash || !Car->Handling() || !player->Handling()) return;
  const float offset = Lead() - targetRelativeDist;  // m ahead of its target position
  const float nearLimit = targetRelativeDist - 25, farLimit = targetRelativeDist + 25;
  const float playerSpeed = player->Handling()->VelocityMagnitude();
  float sum = 0, excess = 1;
  if (offset > nearLimit) {  // ahead of its place
    excess = Clamp01((offset - nearLimit) / 75);
    sum -= .25f * excess;
  }
  if (offset > farLimit) sum -= .75f * excess * 2;  // far ahead
  if (offset > -120) {                              // not far behind
    // A player who comes up fast would run into the escort.
    if (offset < nearLimit + 275 && playerSpeed > 1.5f * Car->Handling()->VelocityMagnitude()) sum += playerSpeed * .35f * .75f;
    else if (offset < nearLimit + 75) sum += .75f;
  }
  if (offset < -nearLimit) sum += Clamp01((std::abs(offset) - nearLimit) / 75) * .33f;    // behind its place, or hardly ahead of it
  if (offset < -farLimit) sum += Clamp01((std::abs(offset) - farLimit) / 75) * .75f * 2;  // far behind
  _easedSpeedAdjust += (Clamp(sum, -1, 1) - _easedSpeedAdjust) * Timers::Frac5();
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
