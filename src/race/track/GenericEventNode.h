#pragma once
#include "engine/core/Transform.h"
#include "race/track/NodeID.h"

// A marker or trigger of a level: where cars start, where the race ends, what happens when one drives through.
class GenericEventNode : public engine::Component {
 public:
  NODE_ID nodeID = NODE_ID::A;
};
