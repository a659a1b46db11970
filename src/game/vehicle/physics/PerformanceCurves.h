#pragma once
#include "engine/core/Curve.h"

namespace KovraEngine {

// Map each of a car's stats to its share of the range in HandlingParameters, both from 0 to 1. RaceController.cpp copies these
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
