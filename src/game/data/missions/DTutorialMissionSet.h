#pragma once
#include "game/data/DData.h"
#include "game/race/modes/DMission.h"

// The missions and goals of one version of the tutorial.
class DTutorialMissionSet : public DData {
 public:
  std::vector<Row<DMission>> tutorialMissions;
  // Steps that FTUETracker reports to analytics, and ids of races.
  std::vector<std::string> ftueObjectives, ftueOptionalObjectives, ftueRaces;
};
