#pragma once
#include "engine/core/Transform.h"

// Makes its object hover: it moves up and down and sways, each object with its own phase.
class Hovering : public engine::Component {
 public:
  float hoverBobSpeed = 3;        // rad/s of the movement up and down
  float hoverHeight = .1f;        // m between the lowest and the highest point
  float hoverWobbleSpeed = 4.5f;  // rad/s of the swaying
  float hoverWobble = 4;          // degrees of the swaying
  float rise = 0;  // height in m that the object gains at the start: two thirds of it in 2.5 s, then ever more slowly
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void EachFrame() override;

 private:
  engine::Vector3 startingPosition{0};
  engine::Quaternion startingRotation{1, 0, 0, 0};
  float time = 0;         // s
  float currentRise = 0;  // m
};
