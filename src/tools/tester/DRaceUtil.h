#pragma once
#include <string>
#include <vector>
#include "game/race/modes/DMission.h"

namespace KovraEngine {

// Finds races in all sheets that contain some, so that developers can start any of them.
class DRaceUtil {
 public:
  struct RaceGroup {      // the races of a sheet
    std::string label;    // "Daily Races"
    std::string tooltip;  // "ChallengeRaces (12)"
    std::vector<Row<DRace>> races;
  };

  // Returns the first race with this id, in the order of the sheets. If there is none, the id may also be that of a story mission,
  // whose race is then returned.
  static Row<DRace> FindRaceFromId(const std::string& raceId, bool allowStoryMissions = true);
  static std::vector<RaceGroup> GetTestableRaces();
  // Replaces the contents of `missions` by those that use exactly this race. Returns false if there are none.
  static bool TryGetMissionsByRace(Row<DRace> race, std::vector<Row<DMission>>& missions);
  // Returns whether the text occurs in the race's id, level or mode, or in a mission's name. missions: those of the race; the
  // caller keeps them, so that they aren't searched for after each keystroke
  static bool SearchContains(Row<DRace> race, const std::vector<Row<DMission>>& missions, const std::string& searchText);
};

}  // namespace KovraEngine
