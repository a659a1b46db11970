#pragma once
#include <string>
#include <vector>
#include "game/data/DData.h"
#include "game/race/modes/DMission.h"

// The missions and steps of one version of the tutorial, which is also called FTUE: first-time user experience.
class DTutorialMissionSet : public DData {
 public:
  std::vector<Row<DMission>> tutorialMissions;
  std::vector<std::string> ftueObjectives;          // names of the steps; each is reported once to analytics
  std::vector<std::string> ftueOptionalObjectives;  // names of steps that are reported each time that they are completed
  std::vector<std::string> ftueRaces;  // names from FTUETracker.cpp; analytics identify a race by its index in this list
};
