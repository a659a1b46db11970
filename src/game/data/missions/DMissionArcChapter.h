#pragma once
#include <vector>
#include "game/data/DData.h"
#include "game/race/modes/DMission.h"

// A chapter of a story arc (DMissionArc): its story missions in order, and filler missions between them.
class DMissionArcChapter : public DData {
 public:
  std::vector<Row<DMission>> storyMissions;
  std::vector<Row<DMission>> fillerMissions;
  Row<DMissionArc> missionArc;  // the arc that contains the chapter; set by the arc's Init

  // Unused columns
  int level = 0;
  int totalMissionsToComplete = 0;
};
