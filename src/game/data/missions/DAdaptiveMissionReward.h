#pragma once
#include "game/data/DData.h"
#include "game/data/Enums.h"

// The number of upgrade cards that a mission awards for a car, by the car's upgrade level.
class DAdaptiveMissionReward : public DData {
 public:
  int upgradeLevel = 0, cardsCommon = 0, cardsRare = 0, cardsEpic = 0, cardsLegendary = 0;

  int GetCardCount(eRarity rarity) const {
    switch (rarity) {
      case eRarity::Rare: return cardsRare;
      case eRarity::Epic: return cardsEpic;
      case eRarity::Legendary: return cardsLegendary;
      default: return cardsCommon;
    }
  }
};
