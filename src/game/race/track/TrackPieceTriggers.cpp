#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/TriggerableSetPiece.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TrackPiece.h"
#include "game/race/track/Triggers.h"

using engine::Scope, engine::Ref;

namespace KovraEngine {

void TrackPiece::PostProcess() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->Level()) return;
  LevelController& level = *race->Level();
  const std::string suffix = std::to_string(tpIndex);
  for (Ref<GenericEventNode> node : object->All<GenericEventNode>(Scope::Descendants)) {
    if (!node->targetID.empty() && node->GetUniqueTriggerIDAtRuntime) node->targetID += suffix;
    const bool dependsOnStory = node->nodeType == NODE_TYPE::eventTrigger || node->nodeType == NODE_TYPE::container;
    if (dependsOnStory && GameEngine::currentRace.Get())
      node->object->SetActive(GameEngine::currentRace->HasStoryID(node->nodeID) != node->disableWhenMatchingStoryID);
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

// If a car respawns before an event of this piece, the event and everything that it triggers are reset.
void TrackPiece::LinkResets() {
  for (Ref<GenericEventNode> event : object->All<GenericEventNode>(Scope::Descendants)) {
    if (event->nodeType != NODE_TYPE::eventTrigger || _aiNodes.empty()) continue;
    const auto distance = [&](Ref<AISteeringNode> node) {
      return node->isAltPath ? engine::Infinity : engine::SqrMagnitude(node->Position() - PositionOf(*event));
    };
    AISteeringNode& nearestNode = **std::ranges::min_element(_aiNodes, {}, distance);
    nearestNode.resetNodesOnRespawn.push_back(event);
    const auto addMatching = [&](auto& list, auto candidates) {
      for (const auto& candidate : candidates)
        if (candidate->triggerID == event->targetID) list.push_back(candidate);
    };
    addMatching(nearestNode.resetSequencesOnRespawn, object->All<ScriptedSequence>(Scope::Descendants));
    addMatching(nearestNode.resetAnimationsOnRespawn, object->All<TriggerableSetPiece>(Scope::Descendants));
  }
}

}  // namespace KovraEngine
