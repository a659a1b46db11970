#pragma once
#include <string>
#include <vector>
#include "engine/core/Routine.h"
#include "game/data/races/DRace.h"

class DGhost;
namespace KovraEngine::Gameplay {
struct IGameplayLogic;
}

// Preloads the slow parts of a race in the background, so that the race finds them in the cache.
struct RacePreparation {
  static void Begin(Row<DRace> race);  // called as soon as the next race is known; returns at once
  // Returns the path of the race's level. For a time trial, it also contains the length of the road to generate.
  static std::string LevelPath(Row<DRace> race);
  static engine::Routine LoadRoad(Row<DRace> race);  // the level, and the track pieces of a fixed track
  // player, ghosts: the drivers whose cars are loaded, besides the race's own opponents. logic: the additional rules of the race's
  // mode. All may be null.
  static engine::Routine LoadCars(Row<DRace> race, engine::Shared<DGhost> player, std::vector<engine::Shared<DGhost>> ghosts,
      KovraEngine::Gameplay::IGameplayLogic* logic);
};
