#pragma once
#include "game/data/DData.h"
#include "game/data/Enums.h"

// The number of upgrade cards that a mission awards for a car, by the car's upgrade level.
class DAdaptiveMissionReward : public DData {
 public:
  int upgradeLevel = 0;
  // Number of cards for a car of that rarity.
  int cardsCommon = 0;
  int cardsRare = 0;
  int cardsEpic = 0;
  int cardsLegendary = 0;

  int GetCardCount(eRarity rarity) const {  // uncommon cars count as common ones
    switch (rarity) {
      case eRarity::Rare: return cardsRare;
      case eRarity::Epic: return cardsEpic;
      case eRarity::Legendary: return cardsLegendary;
      default: return cardsCommon;
    }
  }
};
