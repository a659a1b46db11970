#pragma once
#include "engine/core/Pointers.h"

namespace KovraEngine {
struct EngineTestProfile;
}

// Starts a race without menus. profile: the race, its cars and its road.
// Usually the player drives. Without a window or with --watch, the computer drives, the result is logged, and the program ends.
void BeginRace(engine::Shared<KovraEngine::EngineTestProfile> profile);
// Like BeginRace, but the player always drives. Also for demos that simulate the player's input.
void BeginRaceForPlayer(engine::Shared<KovraEngine::EngineTestProfile> profile);
