/*
 * Defines the static data of the race controller and answers questions about its state. The
 * current race and the player's car are static, so other classes reach them without holding the
 * controller.
 */
#include "race/session/GameEngine.h"
#include "engine/core/Register.h"
#include "race/cameras/ScriptedSequence.h"
#include "race/session/StatsTrackingManager.h"
#include "vehicle/physics/DriftCar.h"

REGISTER(GameEngine);

engine::Static<Row<DRace>> GameEngine::currentRace;
engine::Static<engine::Ref<KovraEngine::DriftCar>> GameEngine::_playerCarStaticRef;

StatsTrackingManager& GameEngine::StatsTracking() {
  // Made at the first call and then shared by all callers, so the reference stays valid between
  // races.
  static StatsTrackingManager statistics;
  return statistics;
}

bool GameEngine::IsCarEngineEnabled() const {
  // The won and lost states count too, so cars keep driving after the finish. Loading and the race
  // intro don't.
  return _engineState == ENGINESTATE::running || _engineState == ENGINESTATE::cinematic || _engineState == ENGINESTATE::rollingStart ||
         _engineState == ENGINESTATE::wonLevel || _engineState == ENGINESTATE::lostLevel;
}
void GameEngine::SetEngineState(ENGINESTATE inState) {
  engine::NotBuilt("GameEngine::SetEngineState");
  _engineState = inState;
}
bool GameEngine::IsEndlessTakedownMode() const { return false; }
void GameEngine::PlayerDied() { engine::NotBuilt("GameEngine::PlayerDied"); }
void GameEngine::AddTakedownTime() { engine::NotBuilt("GameEngine::AddTakedownTime"); }
bool GameEngine::CurrentScriptedSequenceHasAIControl() const { return false; }
bool GameEngine::CurrentScriptedSequenceHasInvinciblePlayer() const { return false; }
void GameEngine::SetScriptedSequence(engine::Ref<KovraEngine::ScriptedSequence>, bool) { engine::NotBuilt("GameEngine::SetScriptedSequence"); }
void GameEngine::RemoveCurrentScriptedSequence() { engine::NotBuilt("GameEngine::RemoveCurrentScriptedSequence"); }
// Gives back the caller's own default whatever the material, so the caller decides which surface
// applies.
Kovra::RoadSurfaceType GameEngine::GetRoadSurfaceTypeByPhysicMaterial(engine::Ref<engine::PhysicMaterial>, Kovra::RoadSurfaceType defaultType) const { return defaultType; }
