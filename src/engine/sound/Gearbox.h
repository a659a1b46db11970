#pragma once
#include <optional>

namespace engine {

// Computes the revolutions of an engine, so that its sound tells the car's speed. Call one of the first three functions each frame.
// Revolutions go from 0, idling, to 1, the maximum.
class Gearbox {
 public:
  // The car drives. speed: 0 to 1, the top speed; slip: 0 with full grip, 1 if the wheels only slide; effort: above 1, the engine
  // revs higher than the speed requires
  void Drive(float speed, float slip, float seconds, float effort = 1);
  void Rev(float target, float seconds);  // the car stands, and the driver plays with the throttle. target: revolutions
  void Coast(float seconds);              // the car is in the air, where nothing loads the engine

  struct State {
    float revolutions = 0;
    float load = 0;                 // 0 to 1: less than 1 while shifting, at the limiter and in the air
    bool startsShiftSound = false;  // true for one frame after shifting up, and at the end of a long drift
  };
  State Current() const { return current; }
  int Gear() const { return gear; }  // from 0

 private:
  enum class Mode { Driving, Neutral, Coasting };

  void ShiftByOneGear(float speed);
  float RevolutionsAt(float speed) const;            // in the current gear
  bool HasEndedDrift(float sliding, float seconds);  // sliding: audible share of the slip, 0 to 1

  State current;
  Mode mode = Mode::Neutral;
  std::optional<float> smoothRevolutions;  // without jitter and limiter; empty before the first frame
  float time = 0;                          // s, for irregular variations

  // ---- while driving
  int gear = 0;
  float shiftTimeLeft = 0;  // s
  float shiftDrop = 0;      // fraction by which the revolutions are still lower after shifting up
  float driftTime = 0;      // s

  float coastingTime = 0;  // s
};

}  // namespace engine
