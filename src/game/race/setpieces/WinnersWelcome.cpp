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

void WinnersWelcome::OnStateChanged(const EngineStateEvent& event) {
  if (event.newState == ENGINESTATE::wonLevel && HasWonHere()) Begin();
  else if (event.newState != ENGINESTATE::suspended) party->SetActive(false);  // suspended: the party stays behind the results
}

// Returns true if the player has won at the finish line, and the line is on the same piece of road as this object. Some races are
// won far before the line, and several pieces behind it have such a celebration, too. All pieces lie along the z axis.
bool WinnersWelcome::HasWonHere() const {
  const Ref<TrackPiece> piece = object->Get<TrackPiece>(engine::Scope::Ancestors);
  if (!AtFinishCondition::IsPlayerAtFinish() || !piece) return false;
  const float finishZ = GameEngine::Instance()->Level()->GetFinishLine()->Position().z;
  return finishZ >= piece->Entrance->Position().z && finishZ < piece->Exit->Position().z;
}

void WinnersWelcome::Begin() {
  constexpr float maxDepth = 25;  // the ground is searched down to this many m below the finish line
  const Vector3 finishPosition = GameEngine::Instance()->Level()->GetFinishLine()->Position();
  const engine::RaycastHit ground = engine::Physics::RaycastDown(finishPosition + engine::Vector3Up, maxDepth);
  party->Transform()->SetPosition(ground ? ground.point : finishPosition);

  board->SetActive(GameEngine::Instance()->CarManager()->HowManyCars() > 1);
  for (size_t i = 0; i < places.size(); ++i) places[i]->SetActive(int(i) == GameEngine::PlayerCar()->FinishPosition);
  if (encore) encore->SetActive(false);
  party->SetActive(true);
  if (encore) StartRoutine(BeginEncore());
  DelayResults();
}

// Shows the results only after the car has stopped, unless the level has its own delay.
void WinnersWelcome::DelayResults() {
  constexpr float animationDelay = 2.6f, resultsDelay = 4.6f;  // s
  LevelEndDelay& delay = GameEngine::LevelEndDelay;
  if (!delay.isOverride) delay = {.isOverride = true, .victoryAnimation = animationDelay, .endScreenWin = resultsDelay};
}

engine::Routine WinnersWelcome::BeginEncore() {
  constexpr float delay = .4f;  // s
  co_await engine::Seconds(delay);
  if (party->IsActive()) encore->SetActive(true);
}

}  // namespace KovraEngine
