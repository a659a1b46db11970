#pragma once
#include "engine/core/Pointers.h"

namespace KovraEngine {
struct EngineTestProfile;
}

// Starts a race without menus. Without a window or with --watch, the computer drives, the result is logged, and the program ends.
void BeginRace(engine::Shared<KovraEngine::EngineTestProfile> profile);
// Starts a race without menus in which the player always drives. Also for demos that simulate the player's input.
void BeginRaceForPlayer(engine::Shared<KovraEngine::EngineTestProfile> profile);
