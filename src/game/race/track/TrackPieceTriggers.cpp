#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/TriggerableSetPiece.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TrackPiece.h"
#include "game/race/track/Triggers.h"

using engine::Scope, engine::Ref;

namespace KovraEngine {

// Activates or deactivates an event trigger or a container. They belong to a story, and are active only in races with this story;
// with disableWhenMatchingStoryID, they are active in all other races.
static void ApplyStory(GenericEventNode& node) {
  const bool belongsToStory = node.nodeType == NODE_TYPE::eventTrigger || node.nodeType == NODE_TYPE::container;
  if (!belongsToStory || !GameEngine::currentRace.Get()) return;
  const bool matchesStory = GameEngine::currentRace->HasStoryID(node.nodeID);
  node.object->SetActive(matchesStory != node.disableWhenMatchingStoryID);
}

// Several copies of a piece can be on a track, so the piece's number is appended to the ids of its triggers. The original ids
// must not end with a digit, or else "gate1" on piece 2 and "gate" on piece 12 would get the same id.
void TrackPiece::PostProcess() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->Level()) return;
  LevelController& level = *race->Level();
  const std::string suffix = std::to_string(tpIndex);

  for (Ref<GenericEventNode> node : object->All<GenericEventNode>(Scope::Descendants)) {
    const bool isTargetOnThisPiece = node->GetUniqueTriggerIDAtRuntime;
    if (!node->targetID.empty() && isTargetOnThisPiece) node->targetID += suffix;
    ApplyStory(*node);
  }
  for (Ref<ScriptedSequence> sequence : object->All<ScriptedSequence>(Scope::Descendants)) {
    sequence->triggerID += suffix;
    level.AddScriptedSequenceFromTrackpiece(sequence);
  }
  for (Ref<TriggerableSetPiece> setPiece : object->All<TriggerableSetPiece>(Scope::Descendants)) {
    setPiece->triggerID += suffix;
    level.AddTriggerableSetPieceFromTrackpiece(setPiece);
  }
  for (Ref<NodeTriggerer> trigger : object->All<NodeTriggerer>(Scope::Descendants)) {
    trigger->m_NodeId += suffix;
    level.AddNodeTriggerFromTrackpiece(trigger);
  }
  LinkResets();
}

// Returns the node that is nearest to the event, except on branches.
static AISteeringNode& NodeNearestTo(const GenericEventNode& event, const std::vector<Ref<AISteeringNode>>& nodes) {
  const auto distanceSqr = [&](const Ref<AISteeringNode>& node) {
    return node->isAltPath ? engine::Infinity : engine::SqrMagnitude(node->Position() - PositionOf(event));
  };
  return **std::ranges::min_element(nodes, {}, distanceSqr);
}

// Makes each event happen again for cars that respawn there: the nearest node of the driving line resets the event, and the
// sequences and set pieces that it triggers.
void TrackPiece::LinkResets() {
  if (_aiNodes.empty()) return;
  const auto sequences = object->All<ScriptedSequence>(Scope::Descendants);
  const auto setPieces = object->All<TriggerableSetPiece>(Scope::Descendants);
  for (const Ref<GenericEventNode>& event : object->All<GenericEventNode>(Scope::Descendants)) {
    if (event->nodeType != NODE_TYPE::eventTrigger) continue;
    AISteeringNode& node = NodeNearestTo(*event, _aiNodes);
    node.resetNodesOnRespawn.push_back(event);
    for (const Ref<ScriptedSequence>& sequence : sequences)
      if (sequence->triggerID == event->targetID) node.resetSequencesOnRespawn.push_back(sequence);
    for (const Ref<TriggerableSetPiece>& setPiece : setPieces)
      if (setPiece->triggerID == event->targetID) node.resetAnimationsOnRespawn.push_back(setPiece);
  }
}

}  // namespace KovraEngine
