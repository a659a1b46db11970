#pragma once
#include <array>
#include "game/race/modes/DMission.h"

namespace KovraEngine {

// Finds races in all the sheets that hold some: for developers, who start any of them.
class DRaceUtil {
 public:
  using Races = std::array<std::vector<Row<DRace>>, 8>;
  struct Label {
    std::string text, tooltip;
  };

  // The first one with that id, in the order of the sheets; else the race of the story mission that is called so.
  static Row<DRace> FindRaceFromId(const std::string& raceId, bool allowStoryMissions = true);
  static Races GetTestableRaces();  // sheet by sheet
  static Races GetTestableRaces(std::array<Label, 8>& labels);
  static bool TryGetMissionsByRace(Row<DRace> race, std::vector<Row<DMission>>& missions);  // those that use this very race
  // By the id, level or mode of the race, or a name of one of the missions.
  static bool SearchContains(Row<DRace> race, const std::vector<Row<DMission>>& missions, const std::string& searchText);
};

}  // namespace KovraEngine
