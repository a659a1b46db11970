#include "game/vehicle/physics/CarCharacter.h"

using engine::Curve;

namespace KovraEngine {

static const CarCharacter& CharacterOf(eCarType kind) {
  // A sofa: it floats, leans and turns in last, and then nothing stops it. Traffic that it meets flies off like pillows.
  static constexpr CarCharacter classic{.late = .08f,
      .turns = .92f,
      .pulls = .15f,
      .runs = .15f,
      .brakes = .85f,
      .heavy = 2,
      .wind = .18f,
      .leans = 1.5f,
      .slide = {.from = 12, .deepest = 34, .deepens = 50, .caught = 80, .holds = 100, .pays = 36}};
  // Loose: first away, last to stop. Its tail comes round at once, further than any other's, and it storms out of the bend.
  static constexpr CarCharacter muscle{.late = .025f,
      .pulls = .15f,
      .runs = -.03f,
      .brakes = .8f,
      .heavy = 1.1f,
      .wind = .22f,
      .leans = 1.2f,
      .slide = {.from = 10, .deepest = 36, .deepens = 100, .caught = 110, .holds = 103, .pays = 39}};
  // Light on its feet, and always with a boost at hand: first to turn in, in and out of a slide in a moment. It is soon out of breath.
  static constexpr CarCharacter street{.late = .015f,
      .turns = 1.32f,
      .grips = .03f,
      .pulls = .2f,
      .runs = -.25f,
      .boosts = .85f,
      .fills = 1.8f,
      .heavy = .9f,
      .wind = .22f,
      .slide = {.from = 11, .deepest = 29, .deepens = 105, .caught = 220, .holds = 112, .pays = 30}};
  // Exact: it goes where it looks, brakes last of all, and holds the tightest bends. A boost does little for it.
  static constexpr CarCharacter sport{.late = .035f,
      .turns = 1.08f,
      .grips = .04f,
      .pulls = .15f,
      .runs = .15f,
      .brakes = 1.9f,
      .boosts = .75f,
      .heavy = .9f,
      .leans = .7f,
      .slide = {.from = 12, .deepest = 27, .deepens = 40, .caught = 170, .holds = 115, .pays = 45}};
  // Calm: last away, and the faster, the steadier. A slide is one long sweep, a boost a blow that one had better aim first.
  static constexpr CarCharacter super{.late = .045f,
      .turns = .97f,
      .grips = .08f,
      .pulls = -.25f,
      .runs = .15f,
      .boosts = 1.55f,
      .heavy = 1.1f,
      .wind = .16f,
      .leans = .6f,
      .slide = {.from = 12, .deepest = 34, .deepens = 32, .caught = 70, .holds = 103, .pays = 36}};
  // Planted: it wants to be driven fast, where it still pulls as no other does, and hates to be slowed down.
  static constexpr CarCharacter hyper{.late = .02f,
      .turns = 1.03f,
      .grips = .12f,
      .pulls = -.15f,
      .runs = .5f,
      .brakes = 1.2f,
      .heavy = .75f,
      .wind = .16f,
      .leans = .35f,
      .slide = {.from = 11, .deepest = 22, .deepens = 40, .caught = 140, .holds = 106, .pays = 30}};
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

// Of two cars of a kind the light one is sooner round and sooner straight again; the heavy one slides further, and shoves harder.
CarCharacter CharacterOf(const DCar& car) {
  constexpr float usual = 1.4f, least = .75f, most = 1.3f;  // t; shares of that, beyond which nobody could drive it
  const float weight = engine::Clamp(car.mass / usual, least, most);
  CarCharacter its = CharacterOf(car.carType);
  its.late *= weight;
  its.leans *= weight;
  its.heavy *= weight;
  its.slide.deepest *= weight;
  its.slide.deepens /= weight;
  its.slide.caught /= weight;
  return its;
}

HandlingTuning HandlingOf(const CarCharacter& its) {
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
