#pragma once
#include "engine/core/Object.h"
#include "engine/core/Pointers.h"

namespace KovraEngine {
class EngineTestController;
struct EngineTestProfile;
}  // namespace KovraEngine

// Races without menus, for the command line and for demos.

// Starts a race for the player. With --watch or without a window, the computer drives instead; then the result is logged, and the
// program ends. profile: the race, its cars and its road
void BeginRace(engine::Shared<KovraEngine::EngineTestProfile> profile);
// Starts a race that the player always drives, for demos that simulate the player's input.
void BeginRaceForPlayer(engine::Shared<KovraEngine::EngineTestProfile> profile);
// Creates the component that starts races, and opens the game's race screen for them.
engine::Ref<KovraEngine::EngineTestController> CreateRaceTester();
