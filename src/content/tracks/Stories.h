#pragma once
#include "engine/core/Scene.h"
#include "game/race/track/NodeID.h"

class GenericEventNode;

namespace content {

// Things along the road that only certain races have. A race names them by letters in its column `StoryID`. For the other letters,
// see Dangers.h (attacks) and ListFollowers in PieceFollowers.cpp (pieces of road).
struct Story {
  static constexpr NODE_ID flights = NODE_ID::C;       // pick-ups with boost float in the air behind ramps
  static constexpr NODE_ID truckBoss = NODE_ID::G;     // a boss truck takes part, and the race begins with a film about it
  static constexpr NODE_ID flypast = NODE_ID::H;       // a helicopter fires at the mountain, not at the player
  static constexpr NODE_ID inferno = NODE_ID::I;       // bowls of fire line the road
  static constexpr NODE_ID rockets = NODE_ID::K;       // the road leads to rockets
  static constexpr NODE_ID convoy = NODE_ID::L;        // the road leads to the army's convoy, through rings
  static constexpr NODE_ID bomb = NODE_ID::T;          // the road leads to a bomb
  static constexpr NODE_ID championship = NODE_ID::V;  // the army celebrates a race day
};

// Makes an object appear only in races with this story. Returns the node that does this.
engine::Ref<GenericEventNode> LimitToStory(engine::SceneObject& object, NODE_ID story);

}  // namespace content
