/*
 * Ends or disrupts the current race on request, through a table that maps names to functions.
 * IsRaceAction looks a name up there, and PerformRaceAction calls the matching function while a
 * race is running. The finishing actions share EndRace, which sets the player's place and the
 * engine's state.
 */
#include "app/RaceActions.h"
#include "engine/core/Log.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/TriggerRaceEnd.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tools/BringToFinish.h"
#include "tools/LeaveRoad.h"

// place: from 1
static void EndRace(int place, ENGINESTATE result) {
  TriggerRaceEnd::FinishPlayer(place, /*playVictorySequence=*/true);
  GameEngine::PlayerCar()->FinishPosition = place - 1;  // from 0
  GameEngine::Instance()->SetEngineState(result);
}

static void FinishFirst() { EndRace(1, ENGINESTATE::wonLevel); }
static void FinishSecond() {
  // With requiredPlacement 3, second place wins; with 1, it loses.
  const bool isVictory = GameEngine::currentRace->requiredPlacement >= 2;
  EndRace(2, isVictory ? ENGINESTATE::wonLevel : ENGINESTATE::lostLevel);
}
// The number of cars doubles as the last place: with 4 cars, place 4 and FinishPosition 3. This
// counts as lost whatever requiredPlacement is.
static void FinishLast() { EndRace(GameEngine::Instance()->CarManager()->HowManyCars(), ENGINESTATE::lostLevel); }
static void WreckCar() { GameEngine::PlayerCar()->Crash(); }
static void ThrowCarOffRoad() { KovraEngine::LeaveRoad(*GameEngine::PlayerCar()); }

namespace {
struct RaceAction {
  std::string_view name;
  void (*perform)();
};
}  // namespace
static constexpr RaceAction raceActions[] = {
    {"win", &FinishFirst},
    {"second", &FinishSecond},
    {"lose", &FinishLast},
    {"wreck", &WreckCar},
    {"leave", &ThrowCarOffRoad},
    {"line", &BringToFinish},
};

bool IsRaceAction(std::string_view name) { return std::ranges::count(raceActions, name, &RaceAction::name) > 0; }

// IsInstantiated() comes first, so the state is only read once an engine exists.
bool IsRacing() { return GameEngine::IsInstantiated() && GameEngine::Instance()->EngineState() == ENGINESTATE::running; }

// During a race, an unknown name does nothing and logs nothing; IsRaceAction() tells beforehand.
void PerformRaceAction(std::string_view name) {
  if (!IsRacing()) return engine::LogError("No race is running");
  for (const RaceAction& action : raceActions)
    if (action.name == name) action.perform();
}
