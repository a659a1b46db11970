#pragma once
#include <vector>
#include "engine/core/Transform.h"

// A trigger to which the player should steer, marked by an arrow that bounces high above it. Informs the race once when reached.
class TutorialSteeringWaypoint : public engine::Component {
 public:
  static constexpr float arrowHeight = 22;  // height in m above the waypoint at the lowest point of a bounce

  engine::Ref<engine::Transform> arrowIndicator;
  std::vector<engine::Ref<engine::Transform>> numberList;  // number models, of which one is shown

  void setActiveNumber(int number);  // from 0; clamped to the available numbers
  void EachFrame() override;
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;
  void Declare(engine::Declaration& d) override;

 private:
  void MoveBounce();
  void PlaceArrow(engine::Vector3 cameraPosition);
  bool wasReached = false;
  float arrowBounce = 0;     // m above arrowHeight
  float arrowBounceVel = 0;  // the arrow's upward speed, in m per frame of 1/60 s
};
