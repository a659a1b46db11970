#pragma once
#include <optional>
#include "game/data/store/DCase.h"
#include "game/data/versus/DVersusBonus.h"
#include "game/meta/cases/RewardData.h"

// Generates the contents of a case: cards of cars that the player can get, first a certain number of each rarity, then the rest.
// If there are no such cars, the case has cash and gold instead. Then it adds the case's fixed amounts and parts. A league's bonus
// adds cards and money, and favours rare cars.
class CaseRewardGenerator {
 public:
  struct GuaranteedContents {
    int cash;
    int gold;
    int cards;
  };
  // bonus: of the league in which the case was won; null: of the player's own league.
  static engine::Shared<RewardData> GenerateCaseRewards(Row<DCase> dCase, Row<DVersusBonus> bonus);
  static GuaranteedContents GetGuaranteedContents(const DCase& dCase, Row<DVersusBonus> bonus);  // the minimum contents
  // Returns how many cards of that rarity the case contains at least. 0: there may be some. nullopt: there can't be any, since the
  // case is restricted to cars of other rarities.
  static std::optional<int> GetGuaranteedCards(eRarity rarity, const DCase& dCase, Row<DVersusBonus> bonus);
  static bool IsCarValidForGeneration(Row<DCase> dCase, Row<DCar> car);  // the player can get cards of this car from the case
};
