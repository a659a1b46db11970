#pragma once
#include "game/data/DData.h"

// Bonuses that a league adds to the contents of cases, each as a fraction.
class DVersusBonus : public DData {
 public:
  int bonusSummary = 0;  // %, as players see it
  // levelBonus…: the increase over the league below, unused. totalBonus…: the bonus that applies. For a rarity, it is added to the
  // weight of its cards when these are drawn.
  float levelBonusCash = 0, levelBonusGold = 0, levelBonusCards = 0;
  float totalBonusCash = 0, totalBonusGold = 0, totalBonusCards = 0;
  float levelBonusRarityCommon = 0, levelBonusRarityUncommon = 0, levelBonusRarityRare = 0, levelBonusRarityEpic = 0,
        levelBonusRarityLegendary = 0;
  float totalBonusRarityCommon = 0, totalBonusRarityUncommon = 0, totalBonusRarityRare = 0, totalBonusRarityEpic = 0,
        totalBonusRarityLegendary = 0;

  static int ConvertBonusAmount(int amount, float bonus);  // adds the bonus, if bonuses are enabled
  static Row<DVersusBonus> GetPlayerVersusBonus();         // of the player's league
};
