#pragma once
#include <string>
#include "engine/core/Transform.h"

class AISteeringNode;

namespace KovraEngine {

// The vehicle that the player chases in one particular race. It drives ahead along the road, lets the player come closer and
// closer, and pulls over behind the finish, where the player catches up with it. It is only visual: cars drive through it.
class Runaway : public engine::Component {
 public:
  std::string race;  // id of the race; the vehicle doesn't exist in any other
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  // playerProgress: m along the driving line. playerSpeed: m/s.
  float TargetProgress(float playerProgress) const;  // where the vehicle wants to be, in m along the driving line
  void SetOff(engine::Ref<AISteeringNode> nearest, float playerProgress);
  void Drive(float playerProgress, float playerSpeed);
  float LateralOffset() const;
  void UpdateTransform();
  float UpdateHeight(float groundHeight);  // returns the vehicle's height
  void ClearRoad() const;                  // removes traffic ahead of the vehicle

  engine::Ref<AISteeringNode> lastNode;  // the last node of the driving line that it has passed; null before it has set off
  float progress = 0;                    // m along the driving line
  float finishProgress = 0;              // m along the driving line
  float distanceMoved = 0;               // m in this frame
  float roadHeight = 0;                  // m
  float height = 0;                      // m
  float verticalSpeed = 0;               // m/s
  float slope = 0;                       // slope of the vehicle, in m of height per m of distance; above 0: its nose points up
};

}  // namespace KovraEngine
