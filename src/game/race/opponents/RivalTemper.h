#pragma once
#include <array>
#include <string_view>

namespace KovraEngine {

// How somebody likes to race for a place. His name decides it, so that he does so each time one meets him.
struct RivalTemper {
  // Where he lies on his way to the end, where only what was earned counts: s before the player at each tenth of the track
  std::array<float, 11> course;
  float foresees;          // s that he looks ahead for bends: he brakes late, or early
  float rests, from = 0;   // s from one attack on the player to the next; share of the track before the first
  bool blocks = false;     // gets in the way of the player behind him
  bool follows = false;    // stays in the player's wake until he attacks
  bool squeezes = false;   // passes on the inner side of the next bend
  bool isNervous = false;  // errs with the player close behind him

  static const RivalTemper& Of(std::string_view name);
};

}  // namespace KovraEngine
