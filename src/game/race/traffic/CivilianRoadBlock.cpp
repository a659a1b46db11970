/*
 * Links a road block to its traffic nodes at the first frame, so that code which holds only a node
 * can find the block through the node's RoadBlock.
 */
#include "game/race/traffic/CivilianRoadBlock.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "game/race/traffic/TrafficNode.h"

namespace KovraEngine {

REGISTER(CivilianRoadBlock);

void CivilianRoadBlock::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(slowdownRadius);
  FIELD(affectedNodes);
}

void CivilianRoadBlock::AtFirstFrame() {
  for (const engine::Ref<TrafficNode>& node : affectedNodes) {
    // A null entry is logged and skipped, and the other nodes are still linked.
    if (node) node->RoadBlock = this;
    else engine::LogWarning("### null entries in CivilianRoadBlock affectedNodes list - " + object->name);
  }
}

}  // namespace KovraEngine
