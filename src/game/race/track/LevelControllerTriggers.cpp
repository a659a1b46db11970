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

// Starts one random sequence with the id, and triggers everything else that has it. A sequence for spectacular moments only takes
// part if slow motion is allowed now, for which HollywoodTime draws a random number.
void LevelController::TriggerEventByID(const std::string& inID, EventNode sourceNode) {
  std::vector<Ref<ScriptedSequence>> sequences;
  for (Ref<ScriptedSequence> sequence : _scriptedSequences) {
    if (!sequence || sequence->triggerID != inID) continue;
    Ref<KovraEngine::HollywoodTime> slowMotion = KovraEngine::HollywoodTime::InstanceOrDefault();
    if (!sequence->isHollywoodSequence || (slowMotion && slowMotion->TriggerCheck(*sequence))) sequences.push_back(sequence);
  }
  if (!sequences.empty()) {
    Ref<ScriptedSequence> chosen = DzTools::getRandomElementFromList(sequences);
    if (sourceNode && sourceNode->useTriggeredByAsSequenceTarget && sourceNode->TriggeredBy())
      chosen->customLookTarget = sourceNode->TriggeredBy()->object->Transform();
    GameEngine::Instance()->SetScriptedSequence(chosen);
  }
  for (auto& setPiece : _triggableSetPieces)
    if (setPiece && setPiece->triggerID == inID) setPiece->Trigger();
  for (auto& trigger : _nodeTriggers)
    if (trigger && trigger->NodeId() == inID) trigger->Trigger();
  DirectHelicopter(inID);
}

void LevelController::GenericNodeTrigger(GenericEventNode& node, const TriggerData& triggerData) {
  if (node.nodeType != NODE_TYPE::endpoint) return;
  const Ref<KovraEngine::DriftCar> car = triggerData.TriggeredBy;
  car->FinishLap(triggerData.PlacementNumber);  // also determines FinishPosition, the car's place in the ranking from 0
  if (car != GameEngine::PlayerCar()) return;
  const int place = car->FinishPosition + 1;
  LevelGoalCheck::ReachedNode(place);
}

void LevelController::PlayLevelTimeline() {
  if (levelTimeline) levelTimeline->Play();
}

void LevelController::PauseLevelTimeline() {
  if (levelTimeline) levelTimeline->Pause();
}

void LevelController::StopLevelTimeline() {
  if (levelTimeline) levelTimeline->Stop();
}

// Some events give orders to the level's helicopter. No level triggers them yet.
void LevelController::DirectHelicopter(const std::string& eventId) {
  if (eventId != "chopperOut" && eventId != "chopperFinalAttack" && eventId != "disableChopper") return;
  const Ref<KovraEngine::BlackHawk> helicopter = object->Get<KovraEngine::BlackHawk>(engine::Scope::Descendants);
  if (!helicopter) return;
  if (eventId == "chopperOut") helicopter->ExitScene();
  else if (eventId == "chopperFinalAttack") helicopter->GotoLastSequence();
  else helicopter->object->SetActive(false);
}

// ---- not called by the game yet

void LevelController::ResetByID(const std::string& inID) {
  for (auto& sequence : _scriptedSequences)
    if (sequence && sequence->triggerID == inID) sequence->Reset();
  for (auto& setPiece : _triggableSetPieces)
    if (setPiece && setPiece->triggerID == inID) setPiece->Reset();
}
