#pragma once
#include <vector>
#include "game/data/DData.h"
#include "game/race/modes/DMission.h"

// A chapter of a story arc (DMissionArc): its story missions in order, and filler missions between them.
class DMissionArcChapter : public DData {
 public:
  std::vector<Row<DMission>> storyMissions;
  std::vector<Row<DMission>> fillerMissions;
  int level = 0;                    // unused
  int totalMissionsToComplete = 0;  // unused
  Row<DMissionArc> missionArc;      // the arc that it belongs to
};
