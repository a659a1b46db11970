#pragma once
#include <array>
#include <string>
#include <vector>
#include "game/race/modes/DMission.h"

namespace KovraEngine {

// Finds races in all sheets that contain some, so that developers can start any of them.
class DRaceUtil {
 public:
  using Races = std::array<std::vector<Row<DRace>>, 8>;
  struct Label {
    std::string text;
    std::string tooltip;
  };

  // Returns the first race with this id, in the order of the sheets; otherwise the race of the story mission with this id.
  static Row<DRace> FindRaceFromId(const std::string& raceId, bool allowStoryMissions = true);
  static Races GetTestableRaces();  // grouped by sheet
  static Races GetTestableRaces(std::array<Label, 8>& labels);
  static bool TryGetMissionsByRace(Row<DRace> race, std::vector<Row<DMission>>& missions);  // missions that use exactly this race
  // Searches the race's id, level and mode, and the missions' names.
  static bool SearchContains(Row<DRace> race, const std::vector<Row<DMission>>& missions, const std::string& searchText);
};

}  // namespace KovraEngine
