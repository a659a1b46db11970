#pragma once
#include "game/race/session/GameEngine.h"

namespace KovraEngine {

// Whoever has only just got the wheel can't avoid what comes down on the road ahead already: it hurts nobody.
inline bool IsInFirstSeconds(float later = 0) {  // s from now
  constexpr float timeToSeeIt = 3;               // s
  return GameEngine::IsInstantiated() && GameEngine::Instance()->TimeElapsed() + later < timeToSeeIt;
}

}  // namespace KovraEngine
