#pragma once
#include <string>
#include "engine/core/Transform.h"

class AISteeringNode;

namespace KovraEngine {

// The vehicle that the player chases in one particular race. It drives ahead along the road, lets the player come closer and
// closer, and pulls over beyond the finish line, where the player catches up with it. It is only visual: cars drive through it.
class Runaway : public engine::Component {
 public:
  std::string race;  // id of the race; the vehicle doesn't exist in any other
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  // Progress is measured in m along the driving line, for the vehicle as for the player.
  float StopProgress() const;  // where the vehicle stops
  float TargetProgress(float playerProgress) const;
  void SetOff(engine::Ref<AISteeringNode> nearest, float playerProgress);
  void Drive(float playerProgress, float playerSpeed);  // playerSpeed: m/s

  float LateralOffset() const;
  void UpdateTransform();
  void UpdateHeight(float groundHeight);
  void ClearRoad() const;

  // ---- along the road
  engine::Ref<AISteeringNode> lastNode;  // the last node of the driving line that it has passed; null before it has set off
  float progress = 0;
  float finishProgress = 0;  // progress at the finish line
  float distanceMoved = 0;   // m in this frame

  // ---- up and down
  float height = 0;         // m
  float roadHeight = 0;     // height of the road below the vehicle, in m
  float verticalSpeed = 0;  // m/s
  float slope = 0;          // slope of the vehicle, in m of height per m of distance; above 0: its nose points up
};

}  // namespace KovraEngine
