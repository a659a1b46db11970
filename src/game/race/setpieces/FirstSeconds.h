#pragma once
#include "game/race/session/GameEngine.h"

namespace KovraEngine {

// Returns true just after the start. The player can't yet avoid what is already coming down on the road ahead, so it causes no
// damage. secondsFromNow: when something that is still in the air will hit.
inline bool IsInFirstSeconds(float secondsFromNow = 0) {
  constexpr float reactionTime = 3;  // s
  return GameEngine::IsInstantiated() && GameEngine::Instance()->TimeElapsed() + secondsFromNow < reactionTime;
}

}  // namespace KovraEngine
