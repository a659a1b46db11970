#include "game/vehicle/physics/CarCharacter.h"

using engine::Curve;

namespace KovraEngine {

static const CarCharacter& CharacterOf(eCarType kind) {
  // A sofa: it leans first, then turns in, then floats out wide. Nothing stops it: it keeps what a boost gave it for long, and traffic
  // that it meets flies off like pillows.
  static constexpr CarCharacter classic{.wheel = 1.35f,
      .late = .1f,
      .turns = .9f,
      .bites = 1.2f,
      .pulls = .2f,
      .runs = .2f,
      .brakes = .9f,
      .heavy = 3,
      .wind = .2f,
      .leans = 2,
      .sets = .4f,
      .longGears = .4f,
      .slide = {.from = 9, .deepest = 32, .deepens = 45, .caught = 60, .gathers = .16f, .holds = 112, .pays = 15}};
  // Loose: first away, last to stop. For a moment its tail seems to hold, then it whips round, further than any other's.
  static constexpr CarCharacter muscle{.late = .04f,
      .pulls = .3f,
      .runs = -.1f,
      .brakes = .85f,
      .heavy = 1.1f,
      .wind = .55f,
      .leans = 1.4f,
      .sets = .7f,
      .longGears = .25f,
      .slide = {.from = 8, .deepest = 41, .deepens = 62, .caught = 130, .gathers = .06f, .holds = 106, .pays = 16}};
  // Light on its feet, and always with a boost at hand: its tail flicks out with the wheel, and back with it. It is soon out of breath.
  static constexpr CarCharacter street{.wheel = .7f,
      .late = .01f,
      .turns = 1.15f,
      .bites = .75f,
      .pulls = .2f,
      .runs = -.3f,
      .boosts = .8f,
      .fills = 2.4f,
      .heavy = .8f,
      .wind = .6f,
      .sets = 1.4f,
      .longGears = .12f,
      .slide = {.from = 9, .deepest = 32, .deepens = 80, .caught = 250, .gathers = .02f, .holds = 110, .pays = 13.5f}};
  // Exact: it goes where it looks, brakes last of all, and holds the tightest bends. A boost does little for it.
  static constexpr CarCharacter sport{.wheel = .6f,
      .late = .01f,
      .turns = 1.25f,
      .bites = 1.2f,
      .pulls = .25f,
      .runs = .2f,
      .brakes = 1.3f,
      .boosts = .75f,
      .heavy = .8f,
      .leans = .6f,
      .sets = 1.6f,
      .longGears = .11f,
      .slide = {.from = 8, .deepest = 24, .deepens = 70, .caught = 170, .gathers = .02f, .holds = 121, .pays = 20}};
  // Calm: last away, and the faster, the steadier. A slide is one long sweep, a boost a blow that one had better aim first.
  static constexpr CarCharacter super{.wheel = 1.15f,
      .late = .07f,
      .turns = .8f,
      .bites = 1.4f,
      .pulls = -.3f,
      .runs = .15f,
      .boosts = 1.9f,
      .heavy = 1.1f,
      .wind = .35f,
      .leans = .8f,
      .slide = {.from = 10, .deepest = 32, .deepens = 26, .caught = 60, .gathers = .1f, .holds = 103, .pays = 16}};
  // Planted: it bites at once, stays flat and hardly slides. It wants to be driven fast, where it pulls as no other does.
  static constexpr CarCharacter hyper{.wheel = .45f,
      .late = 0,
      .turns = .98f,
      .bites = 1.7f,
      .pulls = -.2f,
      .runs = .55f,
      .brakes = 1.05f,
      .heavy = .75f,
      .wind = .35f,
      .leans = .15f,
      .sets = 2.5f,
      .longGears = .08f,
      .slide = {.from = 7, .deepest = 20, .deepens = 38, .caught = 200, .gathers = .02f, .holds = 108, .pays = 17}};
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

// What upgrades do that can be felt, next to what they add to the car's figures. The first ones count most: each of them is a step.
static void Upgrade(CarCharacter& its, float upgraded) {
  constexpr float turns = .12f, pulls = .35f, brakes = .3f, pays = .4f, boosts = .3f, fills = .4f, heavy = .3f;  // all of them
  const float by = std::pow(upgraded, .4f);
  its.turns *= 1 + turns * by;
  its.pulls += pulls * by;
  its.brakes *= 1 + brakes * by;
  its.slide.pays *= 1 + pays * by;
  its.boosts *= 1 + boosts * by;
  its.fills *= 1 + fills * by;
  its.heavy *= 1 + heavy * by;
}

// A lorry leans, waits, and then swings round slowly, never far. It is as hard to stop as to turn: hits and wind take little of its
// speed, and whoever is in its way is thrown out of it.
static void Load(CarCharacter& its, float load) {
  constexpr float late = .1f, gathers = .1f, shallow = 26, slowly = .5f, heavy = 2.2f, wind = .25f, leans = .5f, pulls = -.6f,
                  pays = .6f;
  its.late += late * load;
  its.leans *= 1 + leans * load;
  its.heavy *= 1 + heavy * load;
  its.wind *= 1 - wind * load;
  its.pulls += pulls * load;
  its.slide.gathers += gathers * load;
  its.slide.deepest = engine::Lerp(its.slide.deepest, shallow, load);
  its.slide.deepens *= 1 - slowly * load;
  its.slide.caught *= 1 - slowly * load;
  its.slide.pays *= 1 - pays * load;
}

// Of two cars of a kind the light one is sooner round and sooner straight again; the heavy one slides further, and shoves harder.
CarCharacter CharacterOf(const DCar& car, float upgraded) {
  constexpr float usual = 1.4f, least = .75f, most = 1.3f;  // t; shares of that, beyond which nobody could drive it
  const float weight = engine::Clamp(car.mass / usual, least, most);
  CarCharacter its = CharacterOf(car.carType);
  its.late *= weight;
  its.leans *= weight;
  its.heavy *= weight;
  its.slide.deepest *= std::sqrt(weight);
  its.slide.deepens /= weight;
  its.slide.caught /= weight;
  constexpr float lorry = 2.5f, heaviest = 4.5f;  // t, between which a car becomes one
  Load(its, engine::Clamp01((car.mass - lorry) / (heaviest - lorry)));
  Upgrade(its, upgraded);
  return its;
}

HandlingTuning HandlingOf(const CarCharacter& its) {
  constexpr float runsFrom = .6f;  // of its top speed; that and how it leaves the line stay as they are
  HandlingTuning tuning = HandlingOfPlayer();
  std::vector<std::pair<float, float>> drive;
  for (const Curve::Key& key : tuning.rbAccelCurve.Keys()) {
    const bool isEnd = key.time == 0 || key.time == 1;
    drive.push_back({key.time, key.value * (1 + (isEnd ? 0 : key.time < runsFrom ? its.pulls : its.runs))});
  }
  tuning.rbAccelCurve = Curve::Lines(drive);
  return tuning;
}

}  // namespace KovraEngine
