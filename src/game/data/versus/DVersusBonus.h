#pragma once
#include "game/data/DData.h"

// What a league adds to the contents of cases: each value as a share.
class DVersusBonus : public DData {
 public:
  int bonusSummary = 0;  // %, as players see it
  float levelBonusCash = 0, levelBonusGold = 0, levelBonusCards = 0;
  float totalBonusCash = 0, totalBonusGold = 0, totalBonusCards = 0;
  float levelBonusRarityCommon = 0, levelBonusRarityUncommon = 0, levelBonusRarityRare = 0, levelBonusRarityEpic = 0,
        levelBonusRarityLegendary = 0;
  float totalBonusRarityCommon = 0, totalBonusRarityUncommon = 0, totalBonusRarityRare = 0, totalBonusRarityEpic = 0,
        totalBonusRarityLegendary = 0;

  static int ConvertBonusAmount(int amount, float bonus);  // with the share added, if leagues give any
  static Row<DVersusBonus> GetPlayerVersusBonus();         // that of the player's league
};
