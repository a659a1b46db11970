#pragma once
#include <string>
#include <vector>
#include "engine/storage/Resources.h"
#include "game/data/races/DLevel.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "tests/World.h"

// A level without cars, loaded by its name and set up for a race from start A to finish A. The level is removed when this object is
// destroyed. Quicker than a whole race (RaceWithoutRivals.h), since nothing drives.
struct LoadedLevel {
  DRace rules;
  engine::Ref<GameEngine> race = engine::Resources::Load<GameEngine>("GameEngine")->object->Copy()->Get<GameEngine>();
  engine::Ref<LevelController> level;

  explicit LoadedLevel(const std::string& name, int trackSeed = 1) {
    rules.SpawnID = rules.EndID = "A";
    GameEngine::currentRace = &rules;
    const std::string path = "Tracks/" + DLevel::GetLevelLoadPath(name, DLevel::GetEnvironmentByName(name));
    level = engine::Resources::Load<LevelController>(path)->object->Copy(race->object)->Get<LevelController>();
    level->Setup(&rules, trackSeed);
  }
  ~LoadedLevel() {
    race->object->Destroy();
    GameEngine::currentRace = nullptr;
  }
  LoadedLevel(const LoadedLevel&) = delete;
  LoadedLevel& operator=(const LoadedLevel&) = delete;

  KovraEngine::TrackManager& Track() { return *level->trackManager; }
  std::vector<std::string> PieceNames() {
    std::vector<std::string> names;
    for (const engine::Ref<KovraEngine::TrackPiece>& piece : Track().ActiveTrackPieces()) names.push_back(piece->object->name);
    return names;
  }
};

// Returns the template of a piece of road, such as "trackPiece_LA_DTN_straight_A".
inline engine::Ref<engine::SceneObject> LoadPiece(const std::string& name) {
  return engine::Resources::Load<engine::SceneObject>("Development/Trackpieces/" + name);
}
