#pragma once
#include "game/data/DData.h"

// What a league adds to the contents of cases.
class DVersusBonus : public DData {
 public:
  int bonusSummary = 0;  // %, as players see it

  // More cash, gold and cards: 0.1 adds 10%.
  float totalBonusCash = 0;
  float totalBonusGold = 0;
  float totalBonusCards = 0;
  static int ConvertBonusAmount(int amount, float bonus);  // adds the bonus, unless the game's settings disable all bonuses

  // Better cards: this is added to the weight of each car of that rarity when cards are drawn. See CaseRewardGenerator.
  float totalBonusRarityCommon = 0;
  float totalBonusRarityUncommon = 0;
  float totalBonusRarityRare = 0;
  float totalBonusRarityEpic = 0;
  float totalBonusRarityLegendary = 0;

  static Row<DVersusBonus> GetPlayerVersusBonus();  // the bonus of the player's league

  // Unused columns of the sheet: by how much each bonus exceeds that of the league below.
  float levelBonusCash = 0;
  float levelBonusGold = 0;
  float levelBonusCards = 0;
  float levelBonusRarityCommon = 0;
  float levelBonusRarityUncommon = 0;
  float levelBonusRarityRare = 0;
  float levelBonusRarityEpic = 0;
  float levelBonusRarityLegendary = 0;
};
