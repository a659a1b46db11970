#pragma once
#include <optional>
#include "game/data/store/DCase.h"
#include "game/data/versus/DVersusBonus.h"
#include "game/meta/cases/RewardData.h"

// Decides what a case contains: cards of cars, money and parts.
//   CaseRewardGenerator.cpp       permitted cars, and the contents that players are promised
//   CaseRewardGeneratorDraw.cpp   drawing the actual contents
// The bonus that these functions take belongs to the league in which the case was won: it adds cards and money, and favours rare
// cars. Null stands for the bonus of the player's own league.
class CaseRewardGenerator {
 public:
  // Draws new contents at each call.
  static engine::Shared<RewardData> GenerateCaseRewards(Row<DCase> dCase, Row<DVersusBonus> bonus);
  static bool IsCarValidForGeneration(Row<DCase> dCase, Row<DCar> car);  // true if the case can have cards of this car

  // ---- for the screens that show a case before it is opened
  struct GuaranteedContents {
    int cash;
    int gold;
    int cards;
  };
  static GuaranteedContents GetGuaranteedContents(const DCase& dCase, Row<DVersusBonus> bonus);
  // Returns how many cards of that rarity the case has at least. 0: there may be some. nullopt: there can't be any, since the case
  // is restricted to cars of other rarities.
  static std::optional<int> GetGuaranteedCards(eRarity rarity, const DCase& dCase, Row<DVersusBonus> bonus);
};
