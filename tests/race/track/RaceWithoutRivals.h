#pragma once
#include "core/Timers.h"
#include "engine/storage/Resources.h"
#include "game/data/races/DRace.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"
#include "tests/World.h"

// Sets up a race of the player alone. rules: gets start and finish A, and must exist as long as the race. trackSeed: below 0 for a
// random track
inline engine::Ref<GameEngine> SetUpRaceWithoutRivals(DRace& rules, int trackSeed) {
  rules.SpawnID = rules.EndID = "A";
  world::Make<Timers>();
  const engine::Ref<GameEngine> race = engine::Resources::Load<GameEngine>("GameEngine")->object->Copy()->Get<GameEngine>();
  const KovraEngine::Vehicles::VehicleDescriptor car("Car=gtx");
  const auto driver = engine::MakeShared<DGhost>(/*userID=*/0, /*userName=*/"", car, /*pi=*/600);
  EXPECT_TRUE(world::Finish(race->SetupRaceAsync(&rules, driver, /*ghosts=*/{}, trackSeed)));
  return race;
}
