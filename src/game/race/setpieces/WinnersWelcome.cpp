#include "game/race/setpieces/WinnersWelcome.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/AtFinishCondition.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackPiece.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(WinnersWelcome);

void WinnersWelcome::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(party);
  FIELD(board);
  FIELD(places);
  OPTIONAL(encore);
}

void WinnersWelcome::AtCreation() { GameEvents::EngineStateChanged.Add<&WinnersWelcome::OnStateChanged>(this); }

// Gives the car time to stop before the results cover it, unless the level has its own delay.
static void DelayResults() {
  LevelEndDelay& delay = GameEngine::LevelEndDelay;
  if (!delay.isOverride) delay = {.isOverride = true, .victoryAnimation = 2.6f, .endScreenWin = 4.6f};  // s
}

void WinnersWelcome::OnStateChanged(const EngineStateEvent& event) {
  const bool isBehindResults = event.newState == ENGINESTATE::suspended;
  if (event.newState == ENGINESTATE::wonLevel && HasWonHere()) {
    BeginParty();
    DelayResults();
  } else if (!isBehindResults) {
    party->SetActive(false);
  }
}

// Returns true if the player has won by crossing the finish line, and the line is on this object's piece of road. The pieces beyond
// the line have a WinnersWelcome, too.
bool WinnersWelcome::HasWonHere() const {
  const Ref<TrackPiece> piece = object->Get<TrackPiece>(engine::Scope::Ancestors);
  if (!AtFinishCondition::IsPlayerAtFinish() || !piece) return false;
  const float finishZ = GameEngine::Instance()->Level()->GetFinishLine()->Position().z;  // all roads run along z
  return finishZ >= piece->Entrance->Position().z && finishZ < piece->Exit->Position().z;
}

void WinnersWelcome::BeginParty() {
  constexpr float maxDepth = 25;  // the ground is searched down to this many m below the finish line
  const Vector3 finishPosition = GameEngine::Instance()->Level()->GetFinishLine()->Position();
  const engine::RaycastHit ground = engine::Physics::RaycastDown(finishPosition + engine::Vector3Up, maxDepth);
  party->Transform()->SetPosition(ground ? ground.point : finishPosition);
  ShowPlace();
  if (encore) StartRoutine(DelayEncore());  // deactivates the encore first, since activating the party starts all its effects
  party->SetActive(true);
}

void WinnersWelcome::ShowPlace() const {
  const bool isRaceAgainstOthers = GameEngine::Instance()->CarManager()->HowManyCars() > 1;
  const int place = GameEngine::PlayerCar()->FinishPosition;  // from 0
  board->SetActive(isRaceAgainstOthers);
  for (size_t i = 0; i < places.size(); ++i) places[i]->SetActive(int(i) == place);
}

engine::Routine WinnersWelcome::DelayEncore() {
  constexpr float delay = .4f;  // s of game time; the slow motion of the winner's film is over by then
  encore->SetActive(false);
  co_await engine::Seconds(delay);
  encore->SetActive(true);
}

}  // namespace KovraEngine
