#include "game/vehicle/physics/CarCharacter.h"

using engine::Curve;

namespace KovraEngine {

const CarCharacter& CharacterOf(eCarType kind) {
  // A sofa: it floats, leans and takes its time, and then nothing stops it.
  static constexpr CarCharacter classic{.late = .035f, .swings = .4f, .pulls = .2f, .leans = 1.7f};
  // Loose and late: its tail swings wide, and it storms out of the bend.
  static constexpr CarCharacter muscle{.late = .03f, .swings = .7f, .pulls = .1f, .leans = 1.4f};
  // Light on its feet: quick to turn in, quick to catch.
  static constexpr CarCharacter street{.turns = 1.12f, .grips = .03f, .pulls = .2f};
  // Exact: it goes where it looks.
  static constexpr CarCharacter sport{.turns = 1.04f, .grips = .04f, .pulls = -.05f, .leans = .7f};
  // Calm: the faster, the steadier.
  static constexpr CarCharacter super{.late = .02f, .grips = .08f, .swings = .2f, .pulls = .1f, .leans = .6f};
  // Planted: it hardly slides unless asked, and wants to be driven fast.
  static constexpr CarCharacter hyper{.turns = 1.04f, .grips = .12f, .pulls = -.15f, .leans = .35f};
  static constexpr CarCharacter usual;
  switch (kind) {
    case eCarType::Classic: return classic;
    case eCarType::Muscle: return muscle;
    case eCarType::Street: return street;
    case eCarType::Sport: return sport;
    case eCarType::Super: return super;
    case eCarType::Hyper: return hyper;
    default: return usual;
  }
}

static Curve Changed(const Curve& curve, const std::function<float(float time, float value)>& to) {
  std::vector<std::pair<float, float>> points;
  for (const Curve::Key& key : curve.Keys()) points.push_back({key.time, to(key.time, key.value)});
  return Curve::Lines(points);
}

HandlingTuning HandlingOf(eCarType kind) {
  constexpr float slow = .35f, fast = .6f;  // shares of a speed, between which a car is driven through bends
  const CarCharacter& its = CharacterOf(kind);
  HandlingTuning tuning = HandlingOfPlayer();
  for (Curve* least : {&tuning.LowSpeedFrictionFloor, &tuning.LowSpeedFrictionFloorLight, &tuning.LowSpeedFrictionFloorHeavy})
    *least = Changed(*least, [&](float time, float value) { return time < slow ? value : value + its.grips; });
  // With the wheel held over, this grip turns into its opposite.
  tuning.passiveFrictionTolerance =
      Changed(tuning.passiveFrictionTolerance, [&](float time, float value) { return time < fast ? value : value - its.swings; });
  tuning.rbAccelCurve = Changed(tuning.rbAccelCurve, [&](float time, float value) {
    return time <= 0 || time >= 1 ? value : value * (1 + (time < fast ? its.pulls : -its.pulls / 3));
  });
  return tuning;
}

}  // namespace KovraEngine
