#pragma once
#include "game/data/DData.h"
#include "game/data/store/DCase.h"
#include "game/data/store/DRewardable.h"

// The contents of a day's three free gifts; each slot has one type of contents.
class DFreeGift : public DData {
 public:
  eCurrencyType currency1 = eCurrencyType::None;
  eRarity upgradeCard1 = eRarity::None;
  Row<DCase> case1;
  int amount1 = 0;

  eCurrencyType currency2 = eCurrencyType::None;
  eRarity upgradeCard2 = eRarity::None;
  Row<DCase> case2;
  int amount2 = 0;

  eCurrencyType currency3 = eCurrencyType::None;
  eRarity upgradeCard3 = eRarity::None;
  Row<DCase> case3;
  int amount3 = 0;

  // slot: 0 to 2; other slots are empty.
  bool IsCurrencyGift(int slot) const { return GetCurrencyType(slot) != eCurrencyType::None; }
  eCurrencyType GetCurrencyType(int slot) const;
  Row<DRewardable> GetCurrencyGift(int slot) const { return DRewardable::GetRewardForCurrency(GetCurrencyType(slot)); }
  bool IsCardGift(int slot) const { return GetCardGiftType(slot) != eRarity::None; }
  eRarity GetCardGiftType(int slot) const;
  bool IsCaseGift(int slot) const { return GetCaseGift(slot); }
  Row<DCase> GetCaseGift(int slot) const;
  int GetGiftAmount(int slot) const;

  // For a slot with cards: chooses the player's car that they are for. The choice stays until the gift has been received.
  void GenerateCardReward(int slot);
  Row<DRewardable> GetGeneratedCardReward() const { return generatedCardReward; }
  void ClearGeneratedCardReward() { generatedCardReward = nullptr; }

 private:
  Row<DRewardable> generatedCardReward;
};
