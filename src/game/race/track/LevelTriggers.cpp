/*
 * Connects events on the track to what they set off. An id is compared with the triggerID of
 * sequences and set pieces and with the NodeId of node triggers, so one id can start several
 * things at once. The finish is handled apart, by node type instead of id. Calls for the timeline
 * are passed on if the level has one.
 */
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

// Starts one random sequence with the id, and triggers everything else that has it.
void LevelController::TriggerEventByID(const std::string& inID, Node sourceNode) {
  // Collects the candidates first, since just one of them may run.
  std::vector<Ref<ScriptedSequence>> sequences;
  for (Ref<ScriptedSequence> sequence : _scriptedSequences) {
    if (!sequence || sequence->triggerID != inID) continue;
    Ref<KovraEngine::HollywoodTime> slowMotion = KovraEngine::HollywoodTime::InstanceOrDefault();
    // Ordinary sequences always qualify. A Hollywood sequence also needs the slow motion object
    // and its consent, and it is asked about before the random choice, so it may be asked for a
    // sequence that then isn't chosen.
    if (!sequence->isHollywoodSequence || (slowMotion && slowMotion->TriggerCheck(*sequence))) sequences.push_back(sequence);
  }
  if (!sequences.empty()) {
    Ref<ScriptedSequence> chosen = DzTools::getRandomElementFromList(sequences);
    // The look target is set before the sequence is handed to the game. Callers may pass a null
    // sourceNode; the sequence then keeps the target it has.
    if (sourceNode && sourceNode->useTriggeredByAsSequenceTarget && sourceNode->TriggeredBy())
      chosen->customLookTarget = sourceNode->TriggeredBy()->object->Transform();
    GameEngine::Instance()->SetScriptedSequence(chosen);
  }
  for (auto& setPiece : _triggableSetPieces)
    if (setPiece && setPiece->triggerID == inID) setPiece->Trigger();
  for (auto& trigger : _nodeTriggers)
    if (trigger && trigger->NodeId() == inID) trigger->Trigger();

  // These three ids also control the helicopter, in addition to anything matched above. Returning
  // here spares other events the search through the level's objects.
  if (inID != "chopperOut" && inID != "chopperFinalAttack" && inID != "disableChopper") return;
  Ref<KovraEngine::BlackHawk> helicopter = object->Get<KovraEngine::BlackHawk>(engine::Scope::Descendants);
  if (!helicopter) return;
  if (inID == "chopperOut") helicopter->ExitScene();
  else if (inID == "chopperFinalAttack") helicopter->GotoLastSequence();
  else helicopter->object->SetActive(false);
}

// Resets all sequences with the id, not just one, because TriggerEventByID chooses at random and
// doesn't record its choice here.
void LevelController::ResetByID(const std::string& inID) {
  for (auto& sequence : _scriptedSequences)
    if (sequence && sequence->triggerID == inID) sequence->Reset();
  for (auto& setPiece : _triggableSetPieces)
    if (setPiece && setPiece->triggerID == inID) setPiece->Reset();
}

void LevelController::GenericNodeTrigger(GenericEventNode& node, const TriggerData& triggerData) {
  if (node.nodeType != NODE_TYPE::endpoint) return;
  // At an end node, TriggeredBy must not be null. FinishLap is called for any car, the goal check
  // just for the player's.
  triggerData.TriggeredBy->FinishLap(triggerData.PlacementNumber);
  // The goal check gets the finish position plus one, so a FinishPosition of 0 is passed as place
  // 1.
  if (triggerData.TriggeredBy == GameEngine::PlayerCar())
    LevelGoalCheck::ReachedNode(
        std::string(engine::EnumNames<NODE_ID>::Of(node.nodeID)), GameEngine::PlayerCar()->FinishPosition + 1);
}

void LevelController::ResetFinish(Ref<KovraEngine::DriftCar> car) {
  if (endNode) endNode->ResetCar(car);
}

// Does nothing in a level without a timeline. LevelTimeline::Play itself decides whether the game
// mode allows it.
void LevelController::PlayLevelTimeline() {
  if (levelTimeline) levelTimeline->Play();
}

void LevelController::PauseLevelTimeline() {
  if (levelTimeline) levelTimeline->Pause();
}

void LevelController::StopLevelTimeline() {
  if (levelTimeline) levelTimeline->Stop();
}
