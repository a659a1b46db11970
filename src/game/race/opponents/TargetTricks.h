#pragma once
#include <optional>

class AISteeringNode;

namespace KovraEngine {

class DriftCar;

// How a car that is to be taken down fights for its life, a hunt's last ones most, and only with good drivers. As the player shoots up
// behind it, it swerves and brakes, so that he flies past. Then it comes up beside him, swings out, and shoves. Who evades that, or
// brakes as it does, finds it open for a moment: one blow is enough. The numbers: TakedownTargetTuning::tricks.
class TargetTricks {
 public:
  void Watch(const DriftCar& car, bool isNext, float delta);
  bool IsBusy() const { return _trick != Trick::None; }
  bool Brakes() const { return _brakes; }
  float MostSpeed() const { return _most; }                 // m/s: it keeps beside whom it shoves
  bool IsArmed() const { return _trick == Trick::Shoves; }  // whoever touches it now does it no harm
  bool IsOpen() const { return _open > 0 || _brakes; }
  std::optional<float> Lane() const { return IsBusy() ? std::optional(_lane) : std::nullopt; }  // m to the right of its line

 private:
  enum class Trick { None, LetsPast, SwingsOut, Shoves, ComesUp };
  struct Sight {
    float ahead, aside, closing;  // m before the player, and to his right; m/s
  };
  static Sight From(const DriftCar& car);
  Trick Next(const Sight& sight, bool isNext) const;
  float LaneFor(const Sight& sight, float here, const AISteeringNode& road) const;
  float MostSpeed(const Sight& sight) const;
  void Begin(Trick trick, const Sight& sight, float here, const AISteeringNode& road);

  Trick _trick = Trick::None;
  bool _brakes = false;
  float _lane = 0, _most = engine::Infinity;
  float _left = 0, _rest = 0, _open = 0;  // s
};

}  // namespace KovraEngine
