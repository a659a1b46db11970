#include "core/DzTools.h"
#include "engine/physics/Collider.h"
#include "game/race/cinematics/HollywoodTime.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/setpieces/BlackHawk.h"
#include "game/race/setpieces/TriggerableSetPiece.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/Triggers.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, KovraEngine::ScriptedSequence;

// ---- events with an id

void LevelController::TriggerEventByID(const std::string& inID, EventNode sourceNode) {
  StartSequence(inID, sourceNode);
  for (const auto& setPiece : _triggableSetPieces)
    if (setPiece && setPiece->triggerID == inID) setPiece->Trigger();
  for (const auto& trigger : _nodeTriggers)
    if (trigger && trigger->NodeId() == inID) trigger->Trigger();
  DirectHelicopter(inID);
}

// Sequences for spectacular moments are shown only sometimes, which a random number decides.
static bool PassesRandomCheck(const ScriptedSequence& sequence) {
  if (!sequence.isHollywoodSequence) return true;
  const Ref<KovraEngine::HollywoodTime> slowMotion = KovraEngine::HollywoodTime::InstanceOrDefault();
  return slowMotion && slowMotion->TriggerCheck(sequence);
}

// Starts one of the sequences with the id, chosen at random.
void LevelController::StartSequence(const std::string& eventId, EventNode sourceNode) {
  std::vector<Ref<ScriptedSequence>> sequences;
  for (const Ref<ScriptedSequence>& sequence : _scriptedSequences)
    if (sequence && sequence->triggerID == eventId && PassesRandomCheck(*sequence)) sequences.push_back(sequence);
  if (sequences.empty()) return;

  const Ref<ScriptedSequence> chosen = DzTools::getRandomElementFromList(sequences);
  if (sourceNode && sourceNode->useTriggeredByAsSequenceTarget && sourceNode->TriggeredBy())
    chosen->customLookTarget = sourceNode->TriggeredBy()->object->Transform();
  GameEngine::Instance()->SetScriptedSequence(chosen);
}

// Some events give orders to the level's helicopter. No level triggers them yet.
void LevelController::DirectHelicopter(const std::string& eventId) {
  if (eventId != "chopperOut" && eventId != "chopperFinalAttack" && eventId != "disableChopper") return;
  const Ref<KovraEngine::BlackHawk> helicopter = object->Get<KovraEngine::BlackHawk>(engine::Scope::Descendants);
  if (!helicopter) return;
  if (eventId == "chopperOut") helicopter->ExitScene();
  if (eventId == "chopperFinalAttack") helicopter->GotoLastSequence();
  if (eventId == "disableChopper") helicopter->object->SetActive(false);
}

// ---- the finish

// Returns how many s ago the car's front crossed the line. That is one to two physics steps, since each step first looks for
// contacts, and then moves the cars.
static float TimeSinceCrossing(const GenericEventNode& line, const KovraEngine::DriftCar& car) {
  constexpr float minSpeed = 1;                                                     // m/s
  const float lineZ = line.object->Get<engine::Collider>()->WorldBounds().Min().z;  // all roads run along z
  const float frontZ = car.vehicle->MeshCollider->WorldBounds().Max().z;
  const float seconds = (frontZ - lineZ) / std::max(car.Handling()->velocity().z, minSpeed);
  return engine::Clamp(seconds, engine::Clock::step, 2 * engine::Clock::step);
}

void LevelController::GenericNodeTrigger(GenericEventNode& node, const TriggerData& triggerData) {
  if (node.nodeType != NODE_TYPE::endpoint) return;
  const Ref<KovraEngine::DriftCar> car = triggerData.TriggeredBy, player = GameEngine::PlayerCar();
  car->FinishLap(triggerData.PlacementNumber, TimeSinceCrossing(node, *car));  // also updates the ranking

  // Physics reports the cars of one step in any order, so a rival that was ahead of the player may come after them.
  const bool isRunning = GameEngine::Instance()->EngineState() == ENGINESTATE::running;
  const bool wasAhead = isRunning && player && player->HasCompletedLap() && car->FinishedLaptime() < player->FinishedLaptime();
  if (wasAhead) player->FinishPosition = player->CurrentRacePosition;  // from 0
  if (wasAhead || car == player) LevelGoalCheck::ReachedNode(/*place=*/player->FinishPosition + 1);
}

// ---- the timeline

void LevelController::PlayLevelTimeline() {
  if (levelTimeline) levelTimeline->Play();
}

void LevelController::PauseLevelTimeline() {
  if (levelTimeline) levelTimeline->Pause();
}

void LevelController::StopLevelTimeline() {
  if (levelTimeline) levelTimeline->Stop();
}

// ---- not called by the game yet

void LevelController::ResetByID(const std::string& inID) {
  for (auto& sequence : _scriptedSequences)
    if (sequence && sequence->triggerID == inID) sequence->Reset();
  for (auto& setPiece : _triggableSetPieces)
    if (setPiece && setPiece->triggerID == inID) setPiece->Reset();
}
