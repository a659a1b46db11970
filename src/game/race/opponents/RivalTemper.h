#pragma once
#include <string_view>

namespace KovraEngine {

// How somebody likes to race for a place. His name decides it, so that he does so each time.
struct RivalTemper {
  float foresees;       // s that he looks ahead for bends: he brakes late, or early
  float rests;          // s from one attack on the player to the next
  bool blocks = false;  // gets in the way of the player behind him

  static const RivalTemper& Of(std::string_view name);
};

}  // namespace KovraEngine
