#pragma once
#include "data/DData.h"
#include "race/modes/DMission.h"

// The missions and goals of one version of the tutorial.
class DTutorialMissionSet : public DData {
 public:
  std::vector<Row<DMission>> tutorialMissions;
  std::vector<std::string> ftueObjectives, ftueOptionalObjectives, ftueRaces;
};
