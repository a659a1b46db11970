#pragma once
#include <string>
#include <vector>
#include "engine/core/Routine.h"
#include "game/data/races/DRace.h"

class DGhost;
namespace KovraEngine::Gameplay {
struct IGameplayLogic;
}

// What takes long about a race, made beside the game: the race then finds it at hand.
struct RacePreparation {
  static void Begin(Row<DRace> race);  // as soon as it is known which one comes; nobody need wait for it
  static std::string PathOfLevel(Row<DRace> race);
  static engine::Routine LoadRoad(Row<DRace> race);  // its level, and the pieces of a fixed track
  // logic: of the race's own way to play; may be none
  static engine::Routine LoadCars(Row<DRace> race, engine::Shared<DGhost> player, std::vector<engine::Shared<DGhost>> ghosts,
      KovraEngine::Gameplay::IGameplayLogic* logic);
};
