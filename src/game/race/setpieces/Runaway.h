#pragma once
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
  void Drive(float player, float speed);  // player: the player's position on the driving line in m; speed: m/s
  void Place();
  float HeightOver(float ground);
  engine::Ref<AISteeringNode> node;  // the last node that it has passed
  float progress = 0;                // m along the driving line
  float end = 0;                     // position of the finish on the line
  float step = 0;                    // m that it has moved in this frame
  float road = 0, height = 0;        // m: of the road below it; of the vehicle
  float rise = 0, slope = 0;         // m/s; upward slope of its nose, in m per m
};

}  // namespace KovraEngine
