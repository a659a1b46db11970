#pragma once
#include "data/races/DRace.h"
#include "engine/core/NotBuilt.h"

// Reports how new players get through the tutorial.
class FTUETracker {
 public:
  static void CompleteObjective(const std::string&, bool = true) { engine::NotBuilt("FTUETracker::CompleteObjective"); }
  static void StartFTUERace(Row<DRace>) { engine::NotBuilt("FTUETracker::StartFTUERace"); }
  static void UpdateFTUERaceComplete(Row<DRace>) { engine::NotBuilt("FTUETracker::UpdateFTUERaceComplete"); }
};
