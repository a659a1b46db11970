#pragma once
#include "engine/core/NotBuilt.h"
#include "engine/core/Transform.h"

// A point of the driving line: rivals steer along them, and every car reads its progress off them.
class AISteeringNode : public engine::Component {
 public:
  float trackProgressValue = 0;                        // m along the driving line
  engine::Ref<AISteeringNode> prevNode, altPrevNode, nextNode, altNextNode;
  engine::Vector3 segmentNormalForward{0, 0, 1}, segmentNormalRight{1, 0, 0};          // along and across the line here
  bool isAltPath = false;                              // on a side way
  bool wrongWayCorrectionEnabled = true, isInTunnel = false;

  void executeLinkedResets() { engine::NotBuilt("AISteeringNode::executeLinkedResets"); }
};
