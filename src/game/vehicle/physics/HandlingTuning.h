#pragma once
#include "engine/core/Curve.h"

namespace engine {
class Declaration;
}

namespace KovraEngine {

// Driving characteristics of a car, which templates can change by these names. Each comment begins with the axis of the curve;
// beyond its last point, a curve stays flat. "Speed" is relative to the top speed, from 0 to 1; "steering" ranges from 0 to 1 at
// full lock.
struct HandlingTuning {
  // Springs, for a mass of 1
  float suspensionForce = 15;  // m/s²
  float springDamp = .63f;     // factor of the damping; a car's own factor is in its sheet
  // Compression, 0 to 1 -> share of the force. It is steep where the car rests, so that the nose stays level at speed.
  engine::Curve suspensionForceCurve = engine::Curve::Lines({{0, 0}, {.3f, .02f}, {.5f, .165f}, {.65f, .4f}, {1, .7f}});

  engine::Curve rbAccelCurve;          // speed -> thrust; the last point softens the approach to the top speed
  engine::Curve gearSpeedCurve;        // gear speed, .1 to 1 -> factor of the thrust
  engine::Curve rbBoostCurve;          // speed as a share of up to 145 m/s, see DriftHandling::BoostThrust -> thrust of a boost
  engine::Curve TopEndBoostIncrease;   // boost stat, 0 to 1 -> additional thrust of a boost near the top speed
  engine::Curve SteerSpeedPowerCurve;  // speed -> factor of the turn rate

  // Tyres: the drift grip lets the car slide, the passive grip ends the slide. See DriftHandlingGrip.cpp.
  engine::Curve passiveFrictionTolerance;    // steering -> factor of the passive grip
  engine::Curve DriftSteeringFrictionCurve;  // steering -> factor of the drift grip
  engine::Curve LowSpeedFrictionFloor;       // speed as a share of 80 m/s -> minimum of the drift grip, at any speed
  engine::Curve LowSpeedFrictionFloorLight;  // the same for sport and hyper cars
  engine::Curve LowSpeedFrictionFloorHeavy;  // the same for classic and muscle cars
  engine::Curve HighSpeedFrictionCeiling;    // speed as a share of 80 m/s -> maximum of the drift grip, at any speed

  void Declare(engine::Declaration& d);
};

HandlingTuning HandlingOfPlayer();
HandlingTuning HandlingOfRival();
HandlingTuning HandlingOfTarget();  // rivals to be taken down
HandlingTuning HandlingOfLorry();   // lorries; the other opponents' handling is based on it

// Defaults of GameEngine's performance curves, here beside the other values that decide how cars drive. They map a car's stat to
// its share of the range in HandlingParameters, both from 0 to 1. All of them rise, so that players feel every upgrade.
struct PerformanceCurves {
  static inline const engine::Curve TopSpeed = engine::Curve::Lines({{0, .45f}, {.6f, .86f}, {1, 1}});
  static inline const engine::Curve Accel = engine::Curve::Lines({{0, 0}, {1, 1}});
  static inline const engine::Curve Handling = engine::Curve::Lines({{0, 0}, {1, .3f}});  // more would make the best cars spin
  static inline const engine::Curve TireGrip = engine::Curve::Lines({{0, 0}, {1, 1}});
  static inline const engine::Curve Boost = engine::Curve::Lines({{0, .55f}, {.25f, .8f}, {.65f, .98f}, {1, 1}});
  static inline const engine::Curve BoostRefillRate = engine::Curve::Lines({{0, .8f}, {.5f, .95f}, {1, 1}});
};

}  // namespace KovraEngine
