#pragma once
#include "engine/core/Transform.h"

// Makes its object hover: it moves up and down and sways, each object with its own phase.
class Hovering : public engine::Component {
 public:
  float hoverBobSpeed = 3, hoverHeight = .1f;      // up and down: in rad/s and m
  float hoverWobbleSpeed = 4.5f, hoverWobble = 4;  // swaying: in rad/s and degrees
  float rise = 0;                                  // m by which it rises at the start, ever more slowly
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void EachFrame() override;

 private:
  engine::Vector3 startingPosition{0};
  engine::Quaternion startingRotation{1, 0, 0, 0};
  float time = 0;         // s
  float currentRise = 0;  // m
};
