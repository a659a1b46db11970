#pragma once
#include "engine/core/Transform.h"

// A place to steer to, on a trigger, below an arrow that bounces high above it. It tells the race once that the player was there.
class TutorialSteeringWaypoint : public engine::Component {
 public:
  static constexpr float arrowHeight = 22;  // m above it, at the lowest

  engine::Ref<engine::Transform> arrowIndicator;
  std::vector<engine::Ref<engine::Transform>> numberList;  // of which one is shown

  void setActiveNumber(int number);  // from 0; the nearest there is
  void EachFrame() override;
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;
  void Declare(engine::Declaration& d) override;

 private:
  bool wasReached = false;
  float arrowBounce = 3, arrowBounceVel = 0;  // m; m a frame
};

// Sets its children down on the driving line, and shows them, as soon as the race runs.
class PlaceOnDrivingLine : public engine::Component {
 public:
  float distance = 0, aside = 0;  // m along the track; m to the right
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;
};
