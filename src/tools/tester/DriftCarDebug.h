#pragma once

namespace KovraEngine {

class DriftCar;

// Draws a marker above each car of a race. A bar shows the speed. Beside it, rivals have the difference between their performance
// index and the player's; the player has a bar for the acceleration, which grows upwards or downwards.
class DriftCarDebug {
 public:
  void Draw();  // within an ImGui frame; drawn behind the windows
 private:
  void UpdateAcceleration(const DriftCar& player);
  float lastSpeed = 0;     // fraction of the top speed
  float acceleration = 0;  // change of the speed per second
};

}  // namespace KovraEngine
