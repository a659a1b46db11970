#pragma once
#include "game/data/DData.h"

// Bonuses that a league adds to the contents of cases, each as a fraction: 0.1 adds 10%.
class DVersusBonus : public DData {
 public:
  int bonusSummary = 0;  // %, as players see it

  float totalBonusCash = 0;
  float totalBonusGold = 0;
  float totalBonusCards = 0;  // bonus on the number of cards
  // Added to the weight of the rarity when cards are drawn.
  float totalBonusRarityCommon = 0;
  float totalBonusRarityUncommon = 0;
  float totalBonusRarityRare = 0;
  float totalBonusRarityEpic = 0;
  float totalBonusRarityLegendary = 0;

  // Increase of the same bonuses over the league below. Unused.
  float levelBonusCash = 0;
  float levelBonusGold = 0;
  float levelBonusCards = 0;
  float levelBonusRarityCommon = 0;
  float levelBonusRarityUncommon = 0;
  float levelBonusRarityRare = 0;
  float levelBonusRarityEpic = 0;
  float levelBonusRarityLegendary = 0;

  static int ConvertBonusAmount(int amount, float bonus);  // the amount with the bonus, or without it if bonuses are disabled
  static Row<DVersusBonus> GetPlayerVersusBonus();         // bonus for the player's league
};
