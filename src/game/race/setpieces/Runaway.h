#pragma once
#include "engine/core/Transform.h"

class AISteeringNode;

namespace KovraEngine {

// What the player chases in one race alone. It drives ahead along the road, comes ever nearer, and pulls over behind the finish,
// where it is caught up with. It is only seen: cars go through it.
class Runaway : public engine::Component {
 public:
  std::string race;  // its id; in all others there is none
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  void Drive(float player, float speed);  // where the player is on that line, in m; m/s
  void Place();
  float HeightOver(float ground);
  engine::Ref<AISteeringNode> node;  // the last one that it has passed
  float progress = 0;                // m along the driving line
  float end = 0;                     // where the race ends on it
  float step = 0;                    // m that it came on in this frame
  float road = 0, height = 0;        // m: of the road below it; its own
  float rise = 0, slope = 0;         // m/s; m for each metre of its way, by which its nose points up
};

}  // namespace KovraEngine
