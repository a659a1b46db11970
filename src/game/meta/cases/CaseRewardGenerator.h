#pragma once
#include <optional>
#include "game/data/store/DCase.h"
#include "game/data/versus/DVersusBonus.h"
#include "game/meta/cases/RewardData.h"

// Draws what is in a case: cards of cars that the player may get, first so many of each rarity, then of any. Where there is no
// such car it is cash and gold. To them come the case's fixed amounts and parts. A league's bonus adds cards and money, and
// favours rare cars.
class CaseRewardGenerator {
 public:
  struct Certain {
    int cash, gold, cards;
  };
  // bonus: of the league in which the case was won; none: that of the player's own
  static engine::Shared<RewardData> GenerateCaseRewards(Row<DCase> dCase, Row<DVersusBonus> bonus);
  static Certain WhatIsCertain(const DCase& dCase, Row<DVersusBonus> bonus);  // there may be more
  // How many of its cards are certain to be of that rarity. None: there are none, as the case is kept to cars of others.
  static std::optional<int> CardsOf(eRarity rarity, const DCase& dCase, Row<DVersusBonus> bonus);
  static bool IsCarValidForGeneration(Row<DCase> dCase, Row<DCar> car);
};
