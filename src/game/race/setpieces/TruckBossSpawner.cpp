#include "game/race/setpieces/TruckBossSpawner.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "game/data/sheets/gameplay/Opponent.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/TruckBossController.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, KovraEngine::DriftCar;

REGISTER(TruckBossSpawner);

void TruckBossSpawner::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(m_Controller);
  FIELD(m_OpponentId);
}

void TruckBossSpawner::AtCreation() { GameEvents::EngineStateChanged.Add<&TruckBossSpawner::OnEngineStateChanged>(this); }

void TruckBossSpawner::OnEngineStateChanged(const EngineStateEvent& event) {
  if (event.newState != ENGINESTATE::starting) return;
  if (!m_Controller) return engine::LogError("[TruckBossSpawner] No TruckBossController component assigned, cannot spawn boss.");
  const Ref<DriftCar> car = CreateCar();
  m_Controller->Bind(car);
  GameEngine::Instance()->SendHUDEvent({.eventType = HUD_EVENT_TYPE::racerSpawned, .eventObject = car});
}

Ref<DriftCar> TruckBossSpawner::CreateCar() {
  GameEngine& race = *GameEngine::Instance();
  Ref<GenericEventNode> node = object->Get<GenericEventNode>();  // CreateAIRaceRival takes the start position as an event node
  if (!node) node = object->Add<GenericEventNode>();
  // The negative index keeps this opponent apart from those of the race itself, whose indices start at 0.
  const auto opponent = RaceOpponent::BuildRaceOpponent(
      Data_Gameplay::Opponent().Item(m_OpponentId), {.index = -1, .racePI = 0, .seed = race.Level()->trackManager->MasterSeed()});
  return race.CarManager()->CreateAIRaceRival(race.aiCar, node, {.opponent = opponent, .isTakedown = true});
}
