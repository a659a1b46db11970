#pragma once
#include <string>
#include <vector>
#include "game/data/DData.h"
#include "game/race/modes/DMission.h"

// The missions and goals of one version of the tutorial.
class DTutorialMissionSet : public DData {
 public:
  std::vector<Row<DMission>> tutorialMissions;
  std::vector<std::string> ftueObjectives;          // steps of the tutorial, each reported once to analytics
  std::vector<std::string> ftueOptionalObjectives;  // reported each time that they are completed
  std::vector<std::string> ftueRaces;               // ids; analytics identify a race by its index
};
