#pragma once
#include "engine/core/Curve.h"

namespace engine {
class Declaration;
}

namespace KovraEngine {

// Driving characteristics of a car. Curves by speed range from 0 to 1 at the top speed, those of grip from 0 to 80 m/s; curves by
// steering from 0 to 1 at full lock.
struct HandlingTuning {
  // Springs: force and damping for a mass of 1. The curve maps the compression of a spring to its force. It is steep where the car
  // rests, so that the nose stays level at speed.
  float suspensionForce = 15;
  float springDamp = .63f;

  engine::Curve suspensionForceCurve = engine::Curve::Lines({{0, 0}, {.3f, .02f}, {.5f, .165f}, {.65f, .4f}, {1, .7f}});

  engine::Curve rbAccelCurve;    // thrust by speed; the last point softens the approach to the top speed
  engine::Curve gearSpeedCurve;  // factor of the thrust by gear speed, from .1 to 1, which collisions and brakes reduce

  // Thrust of a boost by speed, where 1 is 145 m/s; extra thrust near the top speed, by the boost stat.
  engine::Curve rbBoostCurve;
  engine::Curve TopEndBoostIncrease;

  engine::Curve SteerSpeedPowerCurve;        // factor of the turn rate by speed
  engine::Curve passiveFrictionTolerance;    // by steering: the passive grip, which ends a drift
  engine::Curve DriftSteeringFrictionCurve;  // by steering: the grip of a drift

  // These map the speed to the minimum grip of a drifting car.
  engine::Curve LowSpeedFrictionFloor;
  engine::Curve LowSpeedFrictionFloorLight;
  engine::Curve LowSpeedFrictionFloorHeavy;

  engine::Curve HighSpeedFrictionCeiling;  // by speed: its maximum

  void Declare(engine::Declaration& d);
};

HandlingTuning HandlingOfPlayer();
HandlingTuning HandlingOfRival();
HandlingTuning HandlingOfTarget();  // rivals to be taken down
HandlingTuning HandlingOfLorry();

// Defaults of GameEngine's performance curves, which map a stat to its share of the range, both from 0 to 1. All of them rise, so
// that players feel every upgrade.
struct PerformanceCurves {
  static inline const engine::Curve TopSpeed = engine::Curve::Lines({{0, .45f}, {.6f, .86f}, {1, 1}});
  static inline const engine::Curve Accel = engine::Curve::Lines({{0, 0}, {1, 1}});
  static inline const engine::Curve Handling = engine::Curve::Lines({{0, 0}, {1, .3f}});  // more would make the best cars spin
  static inline const engine::Curve TireGrip = engine::Curve::Lines({{0, 0}, {1, 1}});
  static inline const engine::Curve Boost = engine::Curve::Lines({{0, .55f}, {.25f, .8f}, {.65f, .98f}, {1, 1}});
  static inline const engine::Curve BoostRefillRate = engine::Curve::Lines({{0, .8f}, {.5f, .95f}, {1, 1}});
};

}  // namespace KovraEngine
