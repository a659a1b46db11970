#include "game/vehicle/physics/CarCharacter.h"

using engine::Curve;

namespace KovraEngine {

const CarCharacter& CharacterOf(eCarType kind) {
  // A sofa: it floats, leans and takes its time, and then nothing stops it. Its slides go far out and are long caught.
  static constexpr CarCharacter classic{.late = .06f,
      .turns = .95f,
      .pulls = .2f,
      .wind = .45f,
      .leans = 1.7f,
      .slide = {.from = 12, .deepest = 38, .deepens = 25, .caught = 85, .radius = 88, .pays = 6}};
  // Loose and late: its tail comes round at once, further than any other's, and it storms out of the bend.
  static constexpr CarCharacter muscle{.late = .04f,
      .pulls = .1f,
      .wind = .55f,
      .leans = 1.4f,
      .slide = {.from = 10, .deepest = 43, .deepens = 50, .caught = 110, .radius = 80, .pays = 6.5f}};
  // Light on its feet: quick to turn in, in and out of a slide in a moment.
  static constexpr CarCharacter street{.turns = 1.12f,
      .grips = .03f,
      .pulls = .2f,
      .wind = .55f,
      .slide = {.from = 11, .deepest = 33, .deepens = 60, .caught = 140, .radius = 72, .pays = 5}};
  // Exact: it goes where it looks, and slides as little as needed.
  static constexpr CarCharacter sport{.turns = 1.08f,
      .grips = .04f,
      .pulls = -.05f,
      .leans = .7f,
      .slide = {.from = 12, .deepest = 27, .deepens = 35, .caught = 115, .radius = 76, .pays = 5}};
  // Calm: the faster, the steadier. A slide is one long sweep.
  static constexpr CarCharacter super{.late = .02f,
      .grips = .08f,
      .pulls = .1f,
      .wind = .4f,
      .leans = .6f,
      .slide = {.from = 12, .deepest = 31, .deepens = 20, .caught = 100, .radius = 84, .pays = 6}};
  // Planted: it hardly slides unless asked, and wants to be driven fast.
  static constexpr CarCharacter hyper{.turns = 1.08f,
      .grips = .12f,
      .pulls = -.15f,
      .wind = .4f,
      .leans = .35f,
      .slide = {.from = 11, .deepest = 25, .deepens = 30, .caught = 85, .radius = 92, .pays = 5}};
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
  tuning.rbAccelCurve = Changed(tuning.rbAccelCurve, [&](float time, float value) {
    return time <= 0 || time >= 1 ? value : value * (1 + (time < fast ? its.pulls : -its.pulls / 3));
  });
  return tuning;
}

}  // namespace KovraEngine
