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

void AIEscort::Foresee(float topSpeed) {
  const engine::Ref<AISteeringNode> here = Navigator ? Navigator->NearestNode() : nullptr;
  engine::Ref<AISteeringNode> start = here;
  while (start && start->prevNode && start->prevNode->trackProgressValue < start->trackProgressValue) start = start->prevNode;
  RoadPace road;
  road.Foresee(start, topSpeed, 0);
  if (road.IsForeseen()) _bends.Foresee(here, road);
}

// As fast as whoever drives well, or it would soon lead nobody.
void AIEscort::EachFrame() {
  constexpr float closesIn = .6f, faster = 25;  // m/s more than the player has for each m that it is behind its place; at most
  constexpr float gains = 45, brakes = 22;      // m/s²
  constexpr float foresees = .3f, rolls = 1;    // s; m/s
  const engine::Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!Car || !player || Car->DidCrash || !Car->Handling() || !player->Handling()) return;
  if (!_bends.IsForeseen()) Foresee(player->Handling()->TopSpeedBase());
  DriftHandling& own = *Car->Handling();
  const float speed = own.VelocityMagnitude(), delta = Timers::GameDT();
  if (!own.IsTouchingGround() || speed < rolls) return;
  const float keepsPlace = player->Handling()->VelocityMagnitude() + std::min(closesIn * (targetRelativeDist - Lead()), faster);
  const float wanted = std::max(std::min(keepsPlace, _bends.At(Car->TrackProgressVal() + foresees * speed)), rolls);
  own.SetVelocity(own.velocity() * (Clamp(wanted, speed - brakes * delta, speed + gains * delta) / speed));
}

// ---- how it comes

void EscortSpawner::Declare(engine::Declaration& d) {
  Spawner::Declare(d);
  FIELD(m_OpponentID);
  FIELD(m_Distance);
}
void EscortSpawner::EachFrame() {
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !GameEngine::PlayerCar() || race->Level()->EndNodeDistanceValue() <= 1) return;  // or nobody knows what "ahead" is
  SetEnabled(false);
  Spawn();
}

engine::Ref<engine::SceneObject> EscortSpawner::Spawn() {
  constexpr int lead = 25;  // m at the start
  const engine::Ref<GameEngine> race = GameEngine::Instance();
  const engine::Row<DOpponent> who = Data_Gameplay::Opponent().Item(m_OpponentID).Get();
  if (!who) {
    engine::LogError("There is no opponent " + m_OpponentID + " to escort the player", this);
    return nullptr;
  }
  const int pi = GameEngine::currentRace->GetIdealPI();
  const engine::Ref<DriftCar> car = race->CarManager()->CreateAIRaceRival(race->aiCar, nullptr, 0,
      RaceOpponent::BuildRaceOpponent(who, 0, pi, 0), pi, GameEngine::PlayerCar()->PI(), false, lead, 0, 0);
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
