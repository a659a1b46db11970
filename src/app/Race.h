#pragma once
#include "engine/core/Pointers.h"

namespace KovraEngine {
struct EngineTestProfile;
}

// Starts a race without menus. Without a window, the computer drives, the result is logged, and the program ends.
void BeginRace(engine::Shared<KovraEngine::EngineTestProfile> profile);
void BeginRaceByHand(engine::Shared<KovraEngine::EngineTestProfile> profile);  // the player drives, even without a window
