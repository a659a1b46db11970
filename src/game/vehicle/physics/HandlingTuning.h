#pragma once
#include "engine/core/Curve.h"

namespace engine {
class Declaration;
}

namespace KovraEngine {

// Driving characteristics of a car. Templates can set each field. The comment of a curve tells its axis and its result; beyond its
// last point, a curve stays flat. Axes:
//   speed         share of the top speed, 0 to 1
//   gear speed    .1 to 1; rises while a car drives fast and straight
//   steering      0 to 1 at full lock
struct HandlingTuning {
  // Springs, for a mass of 1. Each car has its own factors for both values in cars/car.tsv.
  float suspensionForce = 15;  // m/s²
  float springDamp = .63f;     // factor of the damping
  // Compression, 0 to 1 -> share of the force. It is steep where the car rests, so that the nose stays level at speed.
  engine::Curve suspensionForceCurve = engine::Curve::Lines({{0, 0}, {.3f, .02f}, {.5f, .165f}, {.65f, .4f}, {1, .7f}});

  // Thrust
  engine::Curve rbAccelCurve;         // speed -> thrust; the last point softens the approach to the top speed
  engine::Curve gearSpeedCurve;       // gear speed -> factor of the thrust
  engine::Curve rbBoostCurve;         // speed as a share of 103 m/s, or up to 145 m/s for stronger boosts -> thrust of a boost
  engine::Curve TopEndBoostIncrease;  // boost stat, 0 to 1 -> additional thrust of a boost near the top speed

  // Steering
  engine::Curve SteerSpeedPowerCurve;  // speed -> factor of the turn rate

  // Tyres: the drift grip lets the car slide, the passive grip ends the slide. See DriftHandlingGrip.cpp.
  engine::Curve passiveFrictionTolerance;    // steering -> factor of the passive grip
  engine::Curve DriftSteeringFrictionCurve;  // steering -> factor of the drift grip

  // Limits of the drift grip. Axis: speed as a share of 80 m/s. Despite their names, both limits apply at every speed.
  engine::Curve LowSpeedFrictionFloor;       // minimum
  engine::Curve LowSpeedFrictionFloorLight;  // minimum for sport and hyper cars
  engine::Curve LowSpeedFrictionFloorHeavy;  // minimum for classic and muscle cars
  engine::Curve HighSpeedFrictionCeiling;    // maximum

  void Declare(engine::Declaration& d);
};

HandlingTuning HandlingOfPlayer();
HandlingTuning HandlingOfRival();
HandlingTuning HandlingOfTarget();  // rivals to be taken down
HandlingTuning HandlingOfLorry();   // lorries; the other opponents' handling is based on it

}  // namespace KovraEngine
