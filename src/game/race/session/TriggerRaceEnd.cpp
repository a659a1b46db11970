/*
 * Ends the race from a place in the level: the player's lap is finished, the goals are checked,
 * and then m_WinRace decides the final state. Without a race, the trigger does nothing.
 */
#include "game/race/session/TriggerRaceEnd.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/vehicle/physics/DriftCar.h"

REGISTER(TriggerRaceEnd);

void TriggerRaceEnd::Declare(engine::Declaration& d) {
  Triggerable::Declare(d);
  FIELD(m_WinRace);
  FIELD(PlayStandardVictorySequence);
  FIELD(FinishPlacement);
  FIELD(m_LevelEndDelay);
}

void TriggerRaceEnd::FinishPlayer(int placement, bool playVictorySequence) {
  // Set first, so that it already applies if one of the next calls ends the race.
  GameEngine::Instance()->DoVictorySequenceOnLevelWin = playVictorySequence;
  if (GameEngine::PlayerCar()) GameEngine::PlayerCar()->FinishLap(placement);
  LevelGoalCheck::ReachedNode(placement);
}

void TriggerRaceEnd::Trigger() {
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race) return;
  // A static value, replaced before the lap is finished for the same reason.
  if (m_LevelEndDelay.isOverride) GameEngine::LevelEndDelay = m_LevelEndDelay;
  FinishPlayer(FinishPlacement, PlayStandardVictorySequence);
  // The trigger's own result takes precedence over that of the goals.
  const ENGINESTATE end = m_WinRace ? ENGINESTATE::wonLevel : ENGINESTATE::lostLevel;
  // If the goals have already led to this state, it isn't entered a second time.
  if (race->EngineState() != end) race->SetEngineState(end);
}
