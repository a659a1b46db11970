#pragma once
#include "engine/core/Maths.h"

namespace KovraEngine {

// The wall that a car touches, or did a moment ago, and what it does to whoever steers there. Walls hold nobody: whoever drives
// into one nose first is turned along it, and players who lean on one are slowed down.
class WallTouch {
 public:
  void Begin(engine::Vector3 wallNormal);  // at each touch
  void Pass(float step) { timeLeft -= step; }
  // Whether steering that way presses the car against it. right: of the car
  bool Resists(float steer, engine::Vector3 right) const { return timeLeft > 0 && steer * engine::Dot(right, normal) < 0; }

  // rad/s to the right; 0: it isn't held there. forward, right: of the car; onwards: the way the race goes
  float TurnAlong(engine::Vector3 forward, engine::Vector3 right, engine::Vector3 onwards) const;
  engine::Vector3 PushOff(float steer, engine::Vector3 right, engine::Vector3 velocity) const;  // m/s²
  float SpeedKept(float steer, engine::Vector3 right, float speed, float step);                 // share, of this step
  bool IsFree() const { return timeLeft <= 0 && leaningTime <= 0; }  // the player has steered clear of it
  void ForgetLeaning() { leaningTime = meanSteer = meanEffort = 0; }

 private:
  engine::Vector3 normal{0};
  float timeLeft = 0;                   // s until it is forgotten
  float leaningTime = 0;                // s at walls since the player last steered clear of them
  float meanSteer = 0, meanEffort = 0;  // over the last moment: -1 left to 1 right; 0 to 1, to whichever side
};

}  // namespace KovraEngine
