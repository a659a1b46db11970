#pragma once
#include "engine/core/Curve.h"

namespace engine {
class Declaration;
}

namespace KovraEngine {

// Driving characteristics of a car. Templates can set each field. Comments on curves begin with the axis; beyond its last point, a
// curve stays flat. "Speed" is relative to the top speed, from 0 to 1. "Steering" ranges from 0 to 1 at full lock. "Gear speed"
// rises from .1 to 1 while a car drives fast and straight.
struct HandlingTuning {
  // Springs, for a mass of 1. Each car has its own factors for both values in cars/car.tsv.
  float suspensionForce = 15;  // m/s²
  float springDamp = .63f;     // factor of the damping
  // Compression, 0 to 1 -> share of the force. It is steep where the car rests, so that the nose stays level at speed.
  engine::Curve suspensionForceCurve = engine::Curve::Lines({{0, 0}, {.3f, .02f}, {.5f, .165f}, {.65f, .4f}, {1, .7f}});

  engine::Curve rbAccelCurve;          // speed -> thrust; the last point softens the approach to the top speed
  engine::Curve gearSpeedCurve;        // gear speed, .1 to 1 -> factor of the thrust
  engine::Curve rbBoostCurve;          // speed as a share of 103 m/s, or up to 145 m/s for stronger boosts -> thrust
  engine::Curve TopEndBoostIncrease;   // boost stat, 0 to 1 -> additional thrust of a boost near the top speed
  engine::Curve SteerSpeedPowerCurve;  // speed -> factor of the turn rate

  // Tyres: the drift grip lets the car slide, the passive grip ends the slide. See DriftHandlingGrip.cpp.
  engine::Curve passiveFrictionTolerance;    // steering -> factor of the passive grip
  engine::Curve DriftSteeringFrictionCurve;  // steering -> factor of the drift grip
  // Speed as a share of 80 m/s -> minimum of the drift grip. Despite its name, it also applies at high speed.
  engine::Curve LowSpeedFrictionFloor;
  engine::Curve LowSpeedFrictionFloorLight;  // the same for sport and hyper cars
  engine::Curve LowSpeedFrictionFloorHeavy;  // the same for classic and muscle cars
  // Speed as a share of 80 m/s -> maximum of the drift grip. Despite its name, it also applies at low speed.
  engine::Curve HighSpeedFrictionCeiling;

  void Declare(engine::Declaration& d);
};

HandlingTuning HandlingOfPlayer();
HandlingTuning HandlingOfRival();
HandlingTuning HandlingOfTarget();  // rivals to be taken down
HandlingTuning HandlingOfLorry();   // lorries; the other opponents' handling is based on it

// Map each of a car's stats to its share of the range in HandlingParameters, both from 0 to 1. RaceTemplates.cpp copies these
// curves into each race. All of them rise, so that players feel every upgrade.
struct PerformanceCurves {
  static inline const engine::Curve TopSpeed = engine::Curve::Lines({{0, .45f}, {.6f, .86f}, {1, 1}});
  static inline const engine::Curve Accel = engine::Curve::Lines({{0, 0}, {1, 1}});
  // A steeper curve would make the best cars spin.
  static inline const engine::Curve Handling = engine::Curve::Lines({{0, 0}, {1, .3f}});
  static inline const engine::Curve TireGrip = engine::Curve::Lines({{0, 0}, {1, 1}});
  static inline const engine::Curve Boost = engine::Curve::Lines({{0, .55f}, {.25f, .8f}, {.65f, .98f}, {1, 1}});
  static inline const engine::Curve BoostRefillRate = engine::Curve::Lines({{0, .8f}, {.5f, .95f}, {1, 1}});
};

}  // namespace KovraEngine
