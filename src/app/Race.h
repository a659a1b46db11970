#pragma once
#include "engine/core/Pointers.h"

namespace KovraEngine {
struct EngineTestProfile;
}

// Begins a race without menus. Without a window the computer drives, says how the race ended, and ends the program.
void BeginRace(engine::Shared<KovraEngine::EngineTestProfile> profile);
void BeginRaceByHand(engine::Shared<KovraEngine::EngineTestProfile> profile);  // also without a window
