#pragma once
#include <string>
#include <vector>
#include "core/Timers.h"
#include "engine/storage/Resources.h"
#include "game/data/races/DLevel.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"
#include "tests/World.h"

// A level without cars, loaded by its name and set up for a race from start A to finish A.
struct LoadedLevel {
  DRace rules;
  engine::Ref<GameEngine> race = engine::Resources::Load<GameEngine>("GameEngine")->object->Copy()->Get<GameEngine>();
  engine::Ref<LevelController> level;
  explicit LoadedLevel(const std::string& name, int seed = 1) {
    rules.SpawnID = rules.EndID = "A";
    GameEngine::currentRace = &rules;
    const std::string path = "Tracks/" + DLevel::GetLevelLoadPath(name, DLevel::GetEnvironmentByName(name));
    level = engine::Resources::Load<LevelController>(path)->object->Copy(race->object)->Get<LevelController>();
    level->Setup(&rules, seed);
  }
  KovraEngine::TrackManager& Track() { return *level->trackManager; }
  std::vector<std::string> PieceNames() {
    std::vector<std::string> names;
    for (const engine::Ref<KovraEngine::TrackPiece>& piece : Track().ActiveTrackPieces()) names.push_back(piece->object->name);
    return names;
  }
};

// Sets up a race without rivals, from start A to finish A.
inline engine::Ref<GameEngine> SetUpLonelyRace(DRace& rules, int seed) {
  rules.SpawnID = rules.EndID = "A";
  engine::SceneObject::Create("timers")->Add<Timers>();
  const engine::Ref<GameEngine> race = engine::Resources::Load<GameEngine>("GameEngine")->object->Copy()->Get<GameEngine>();
  const auto driver = engine::MakeShared<DGhost>(0, "", KovraEngine::Vehicles::VehicleDescriptor("Car=gtx"), 600);
  EXPECT_TRUE(world::Finish(race->SetupRaceAsync(&rules, driver, {}, seed)));
  return race;
}
