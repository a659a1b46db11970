#pragma once
#include "engine/core/Curve.h"

namespace engine {
class Declaration;
}

namespace KovraEngine {

// What makes a car drive as it does. Curves by speed go from 0 to 1 at its top speed, those of grip from 0 to 80 m/s; curves by
// steering from 0 to 1 at full lock.
struct HandlingTuning {
  // Springs: force and damping for a mass of 1, the force by how far a spring is pressed (steep where the car rests, so
  // that the nose stays level at speed).
  float suspensionForce = 15, springDamp = .63f;
  engine::Curve suspensionForceCurve = engine::Curve::Lines({{0, 0}, {.3f, .02f}, {.5f, .165f}, {.65f, .4f}, {1, .7f}});

  engine::Curve rbAccelCurve;                       // push by speed; the last point softens the arrival at top speed
  engine::Curve gearSpeedCurve;                     // … by gears, which a knock or a brake takes: from .1 to 1
  engine::Curve rbBoostCurve, TopEndBoostIncrease;  // … of the boost, where 1 is 145 m/s; more near the top speed, by its stat
  engine::Curve SteerSpeedPowerCurve;               // turning by speed
  engine::Curve passiveFrictionTolerance;           // by steering: the grip that ends a slide
  engine::Curve DriftSteeringFrictionCurve;         // by steering: the grip of a drift
  engine::Curve LowSpeedFrictionFloor, LowSpeedFrictionFloorLight, LowSpeedFrictionFloorHeavy;  // by speed: the least of it
  engine::Curve HighSpeedFrictionCeiling;                                                       // … and the most

  void Declare(engine::Declaration& d);
};

HandlingTuning HandlingOfPlayer();
HandlingTuning HandlingOfRival();
HandlingTuning HandlingOfTarget();  // who is to be taken down
HandlingTuning HandlingOfLorry();

// From a stat to its share of the range; they stand on the race controller.
struct PerformanceCurves {
  static inline const engine::Curve TopSpeed = engine::Curve::Lines({{0, .45f}, {.6f, .86f}, {1, 1.15f}});
  static inline const engine::Curve Accel = engine::Curve::Lines({{0, 0}, {1, 1}});
  // calm, and hardly better for the best, who would spin round at their top speed
  static inline const engine::Curve Handling = engine::Curve::Lines({{0, .05f}, {1, -.16f}});
  static inline const engine::Curve TireGrip = engine::Curve::Lines({{0, 0}, {1, 1}});
  static inline const engine::Curve Boost = engine::Curve::Constant(1);
  static inline const engine::Curve BoostRefillRate = engine::Curve::Lines({{0, .9f}, {1, 1}});
};

}  // namespace KovraEngine
