#pragma once
#include "game/race/session/GameEngine.h"

namespace KovraEngine {

// Returns true just after the start of the race. Rocks and missiles cause no damage then, since the player can't avoid them yet.
// secondsFromNow: time in s until the impact
inline bool IsInFirstSeconds(float secondsFromNow = 0) {
  constexpr float reactionTime = 3;  // s
  return GameEngine::IsInstantiated() && GameEngine::Instance()->TimeElapsed() + secondsFromNow < reactionTime;
}

}  // namespace KovraEngine
