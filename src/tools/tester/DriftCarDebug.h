#pragma once

namespace KovraEngine {

class DriftCar;

// Marks over the cars of a race: how fast each is, and by how much a rival's performance index lies over the player's or below.
// Beside the player's, a bar grows up while the car gains speed, and down while it loses some.
class DriftCarDebug {
 public:
  void Draw();  // within a frame of ImGui, behind its windows
 private:
  void FeelSpeed(const DriftCar& player);
  float lastSpeed = 0, gain = 0;  // shares of the top speed; the second: in a second
};

}  // namespace KovraEngine
