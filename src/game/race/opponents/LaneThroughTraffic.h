#pragma once
#include <optional>
#include <vector>

namespace KovraEngine {

class DriftCar;

// How a computer driver gets round traffic. A few times a second it looks who will be on its road in the next seconds, thinks that all
// drive on as they do, and takes the nearest lane that stays free. How far it sees, and what it minds: DriverTrafficTuning.
class LaneThroughTraffic {
 public:
  // m to the right of the driving line. wish: where it would drive otherwise; none: wherever the line leads
  std::optional<float> Choose(const DriftCar& car, std::optional<float> wish);
  bool IsNeeded() const { return !things.empty(); }  // somebody is on its road

 private:
  struct Thing {
    float aside, reach;  // m: to the right of the line, when they meet; to its sides
    float time;          // s until then
  };
  void Look(const DriftCar& car);
  void LookBeside(const DriftCar& car);
  float Danger(float lane) const;

  std::vector<Thing> things;
  std::vector<float> beside;  // m to the right of the car: other racers
  float untilLook = 0;        // s
  float own = 0, chosen = 0;  // m to the right of the line: where the car is, where it goes
};

}  // namespace KovraEngine
