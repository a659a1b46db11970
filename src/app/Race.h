#pragma once
#include "engine/core/Pointers.h"

namespace KovraEngine {
struct EngineTestProfile;
}

// Starts a race without menus. Without a window or with --watch, the computer drives, the result is logged, and the program ends.
void BeginRace(engine::Shared<KovraEngine::EngineTestProfile> profile);
// The same, but the player always drives, such as a demo that simulates the player's input.
void BeginRaceForPlayer(engine::Shared<KovraEngine::EngineTestProfile> profile);
