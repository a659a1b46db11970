#include "game/vehicle/physics/CarCharacter.h"

using engine::Curve;

namespace KovraEngine {

const CarCharacter& CharacterOf(eCarType kind) {
  // A sofa: it floats, leans, turns in last, and then nothing stops it. Its slides go far out and are long caught.
  static constexpr CarCharacter classic{.late = .1f,
      .turns = .92f,
      .pulls = .15f,
      .runs = .15f,
      .brakes = .85f,
      .heavy = 1.2f,
      .wind = .18f,
      .leans = 1.7f,
      .slide = {.from = 12, .deepest = 38, .deepens = 45, .caught = 70, .holds = 88, .pays = 36}};
  // Loose and late: first away, last to stop. Its tail comes round at once, further than any other's, and it storms out of the bend.
  static constexpr CarCharacter muscle{.late = .04f,
      .pulls = .15f,
      .runs = -.03f,
      .brakes = .8f,
      .wind = .22f,
      .leans = 1.4f,
      .slide = {.from = 10, .deepest = 46, .deepens = 95, .caught = 95, .holds = 101, .pays = 39}};
  // Light on its feet: first to turn in, in and out of a slide in a moment, and out of breath where it is fast.
  static constexpr CarCharacter street{.turns = 1.28f,
      .grips = .03f,
      .pulls = .2f,
      .runs = -.25f,
      .boosts = .85f,
      .heavy = .8f,
      .wind = .22f,
      .slide = {.from = 11, .deepest = 29, .deepens = 105, .caught = 220, .holds = 120, .pays = 30}};
  // Exact: it goes where it looks, slides as little as needed, brakes last of all, and keeps its speed. A boost does little for it.
  static constexpr CarCharacter sport{.turns = 1.15f,
      .grips = .04f,
      .pulls = .15f,
      .runs = .15f,
      .brakes = 1.6f,
      .boosts = .75f,
      .heavy = .9f,
      .leans = .7f,
      .slide = {.from = 12, .deepest = 23, .deepens = 40, .caught = 170, .holds = 116, .pays = 45}};
  // Calm: last away, and the faster, the steadier. A slide is one long sweep, a boost a blow.
  static constexpr CarCharacter super{.late = .02f,
      .turns = .97f,
      .grips = .08f,
      .pulls = -.25f,
      .runs = .15f,
      .boosts = 1.45f,
      .heavy = 1.1f,
      .wind = .16f,
      .leans = .6f,
      .slide = {.from = 12, .deepest = 34, .deepens = 32, .caught = 70, .holds = 92, .pays = 36}};
  // Planted: it hardly slides unless asked, and wants to be driven fast, where it still pulls as no other does.
  static constexpr CarCharacter hyper{.turns = 1.03f,
      .grips = .12f,
      .pulls = -.1f,
      .runs = .5f,
      .brakes = 1.2f,
      .heavy = .75f,
      .wind = .16f,
      .leans = .35f,
      .slide = {.from = 11, .deepest = 20, .deepens = 40, .caught = 160, .holds = 88, .pays = 30}};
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

HandlingTuning HandlingOf(eCarType kind) {
  const CarCharacter& its = CharacterOf(kind);
  struct Change {
    Curve HandlingTuning::*curve;
    float from, until;  // shares of a speed
    float more, times = 1;
  };
  const Change changes[]{
      {&HandlingTuning::LowSpeedFrictionFloor, .35f, 1, its.grips},
      {&HandlingTuning::LowSpeedFrictionFloorLight, .35f, 1, its.grips},
      {&HandlingTuning::LowSpeedFrictionFloorHeavy, .35f, 1, its.grips},
      {&HandlingTuning::rbAccelCurve, .1f, .6f, 0, 1 + its.pulls},
      {&HandlingTuning::rbAccelCurve, .6f, 1, 0, 1 + its.runs},
  };
  HandlingTuning tuning = HandlingOfPlayer();
  for (const auto& [curve, from, until, more, times] : changes) {
    std::vector<std::pair<float, float>> points;
    for (const Curve::Key& key : (tuning.*curve).Keys())
      points.push_back({key.time, key.time >= from && key.time < until ? key.value * times + more : key.value});
    tuning.*curve = Curve::Lines(points);
  }
  return tuning;
}

}  // namespace KovraEngine
