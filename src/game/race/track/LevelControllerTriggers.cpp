#include "core/DzTools.h"
#include "game/race/cinematics/HollywoodTime.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/setpieces/BlackHawk.h"
#include "game/race/setpieces/TriggerableSetPiece.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/Triggers.h"
#include "game/vehicle/physics/DriftCar.h"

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

void LevelController::GenericNodeTrigger(GenericEventNode& node, const TriggerData& triggerData) {
  if (node.nodeType != NODE_TYPE::endpoint) return;
  const Ref<KovraEngine::DriftCar> car = triggerData.TriggeredBy;
  car->FinishLap(triggerData.PlacementNumber);  // also sets FinishPosition, the car's place in the ranking from 0
  if (car == GameEngine::PlayerCar()) LevelGoalCheck::ReachedNode(/*place=*/car->FinishPosition + 1);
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
