#pragma once
#include "engine/core/Curve.h"

namespace engine {
class Declaration;
}

namespace KovraEngine {

// What makes a car drive as it does, found by driving. Each curve runs straight between its [at, value] points.
struct HandlingTuning {
  // Springs: force and damping for a mass of 1, the force by how far a spring is pressed (steep where the car rests, so
  // that the nose stays level at speed).
  float suspensionForce = 15, springDamp = .63f;
  engine::Curve suspensionForceCurve = engine::Curve::Lines({{0, 0}, {.3f, .02f}, {.5f, .165f}, {.65f, .4f}, {1, .7f}});

  // Push by speed, by gear level after a knock or a brake, and of the boost; the last point softens the arrival at top speed.
  engine::Curve rbAccelCurve = engine::Curve::Lines({{0, 1}, {.3f, .52f}, {.8f, .27f}, {.95f, .26f}, {1, .05f}});
  engine::Curve gearSpeedCurve = engine::Curve::Lines({{.1f, .5f}, {.5f, .75f}, {1, 1}});
  engine::Curve rbBoostCurve = engine::Curve::Lines({{0, .15f}, {.5f, .18f}, {.65f, .38f}, {1, .5f}});
  engine::Curve TopEndBoostIncrease = engine::Curve::Constant(.4f);

  // Turning by speed: hardly at a standstill, most at a walk, to get clear of walls. At half the top speed, full lock slides
  // through a bend of 55 m.
  engine::Curve SteerSpeedPowerCurve = engine::Curve::Lines({{0, .1f}, {.05f, .2f}, {.15f, 1}, {.35f, .1f}});
  // By how far it is steered: the grip that ends a slide. Whoever lets go in the midst of one is still steered a little, as the
  // view catches up: so it lasts for a moment, to be taken up again, while a car that was only tapped follows at once.
  engine::Curve passiveFrictionTolerance = engine::Curve::Lines({{0, .7f}, {.03f, .6f}, {.07f, .05f}, {.4f, .03f}, {.6f, 0}});
  // By how far it is steered: the grip of a drift.
  engine::Curve DriftSteeringFrictionCurve = engine::Curve::Constant(1);
  // By speed: least and most grip of a drift. Cars drift where the least is low, from 30 to 70 % of their top speed.
  engine::Curve LowSpeedFrictionFloor = engine::Curve::Lines({{0, .5f}, {.35f, .05f}, {.67f, 0}, {.7f, .45f}, {.76f, .9f}});
  engine::Curve LowSpeedFrictionFloorLight = engine::Curve::Lines({{0, .5f}, {.35f, .07f}, {.67f, 0}, {.7f, .5f}, {.76f, 1}});
  engine::Curve LowSpeedFrictionFloorHeavy = engine::Curve::Lines({{0, .5f}, {.35f, .05f}, {.77f, 0}, {.9f, .8f}});
  engine::Curve HighSpeedFrictionCeiling = engine::Curve::Constant(1);

  void Declare(engine::Declaration& d);
};

// The player's car has curves of its own.
HandlingTuning HandlingOfPlayer();

// From a stat to its share of the range; they stand on the race controller.
struct PerformanceCurves {
  static inline const engine::Curve TopSpeed = engine::Curve::Lines({{0, .42f}, {.6f, .72f}, {1, .95f}});
  static inline const engine::Curve Accel = engine::Curve::Lines({{0, 0}, {1, 1}});
  static inline const engine::Curve Handling = engine::Curve::Lines({{0, .1f}, {1, .35f}});
  static inline const engine::Curve TireGrip = engine::Curve::Lines({{0, 0}, {1, 1}});
  static inline const engine::Curve Boost = engine::Curve::Lines({{0, .7f}, {1, 1}});
  static inline const engine::Curve BoostRefillRate = engine::Curve::Lines({{0, .8f}, {1, 1}});
};

}  // namespace KovraEngine
