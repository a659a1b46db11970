#pragma once

namespace KovraEngine {

class DriftCar;

// Draws markers above the cars of a race: their speed, and the difference between a rival's performance index and the player's. The
// bar beside the player's speed grows upwards during acceleration, and downwards during deceleration.
class DriftCarDebug {
 public:
  void Draw();  // within an ImGui frame; drawn behind the windows
 private:
  void UpdateAcceleration(const DriftCar& player);
  float lastSpeed = 0;     // fraction of the top speed
  float acceleration = 0;  // its change per second
};

}  // namespace KovraEngine
