/*
 * Puts an AI-driven truck into the race at the moment the engine state changes to starting. The
 * state handler checks for a controller, has the car built from the opponent row and the track's
 * seed, binds the controller to it, and then announces it to the HUD. The car therefore already
 * has its controller when the HUD event is sent.
 */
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
  // Checked before the car is created, so a spawner without a controller adds nothing to the race.
  if (!m_Controller) return engine::LogError("[TruckBossSpawner] No TruckBossController component assigned, cannot spawn boss.");
  const Ref<DriftCar> car = CreateCar();
  m_Controller->Bind(car);
  GameEngine::Instance()->SendHUDEvent({.eventType = HUD_EVENT_TYPE::racerSpawned, .eventObject = car});
}

Ref<DriftCar> TruckBossSpawner::CreateCar() {
  constexpr int laterOpponent = -1;  // see RaceOpponentOptions::index
  GameEngine& race = *GameEngine::Instance();
  const auto opponent = RaceOpponent::BuildRaceOpponent(
      Data_Gameplay::Opponent().Item(m_OpponentId), {.index = laterOpponent, .seed = race.Level()->trackManager->MasterSeed()});
  // An event node already on this object is reused, so a further call does not add a second one.
  Ref<GenericEventNode> start = object->Get<GenericEventNode>();
  if (!start) start = object->Add<GenericEventNode>();
  return race.CarManager()->CreateAIRaceRival(race.aiCar, start, {.opponent = opponent, .isTakedown = true});
}
