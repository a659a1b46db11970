#pragma once
#include "data/DData.h"

// How many upgrade cards a mission pays for a car of an upgrade level.
class DAdaptiveMissionReward : public DData {
 public:
  int upgradeLevel = 0, cardsCommon = 0, cardsRare = 0, cardsEpic = 0, cardsLegendary = 0;
};
