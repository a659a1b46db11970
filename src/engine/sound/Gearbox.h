#pragma once
#include <optional>

namespace engine {

// Converts speed to the revolutions of an engine, which rise within each gear and drop when it shifts up.
class Gearbox {
 public:
  struct State {
    float revolutions;          // 0 idle to 1 top
    float load;                 // 0 to 1: less than 1 while shifting, at the limiter and in the air
    bool hasShiftedUp = false;  // also at the end of a long drift; the sound of shifting is heard then
  };
  // speed: 0 to 1, the top speed; slip: 0 with full grip, 1 if the wheels only slide; effort: above 1, it revs higher than the
  // speed requires
  State Drive(float speed, float slip, float seconds, float effort = 1);
  State Rev(float target, float seconds);  // revs in neutral, towards the target revolutions
  State Coast(float seconds);              // revs while the car is in the air, where nothing loads the engine
  State Current() const { return current; }
  int Gear() const { return gear; }  // from 0

 private:
  void SelectGear(float speed);
  // Returns true if a long drift has just ended. sliding: audible share of the slip, 0 to 1
  bool UpdateDrift(float sliding, float seconds);
  void Approach(float target, float rate, float seconds);  // rate: fraction of the difference per second
  float RevolutionsAt(float speed) const;                  // revolutions in the current gear
  State current{0, 0};
  int gear = 0;
  bool isInGear = false;  // false after Rev and Coast
  // The engine's revolutions before jitter and limiter are applied, 0 to 1; empty before the first call.
  std::optional<float> smoothRevolutions;
  float shiftTimeLeft = 0;  // s
  float shiftDrop = 0;      // fraction by which the revolutions are still lower after shifting up
  float time = 0;           // s
  float coastingTime = 0;   // s
  float driftTime = 0;      // s
};

}  // namespace engine
