#pragma once
#include "game/data/DData.h"
#include "game/data/store/DCase.h"
#include "game/data/store/DRewardable.h"

// A set of three free gifts, which the player gets one after another. Each is an amount of a currency, upgrade cards for a car of a
// certain rarity, or a case; the other columns of the gift are None or empty.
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

  // slot: 0 to 2 for the first to the third gift; other slots are empty.
  bool IsCurrencyGift(int slot) const { return GetCurrencyType(slot) != eCurrencyType::None; }
  eCurrencyType GetCurrencyType(int slot) const;
  Row<DRewardable> GetCurrencyGift(int slot) const { return DRewardable::GetRewardForCurrency(GetCurrencyType(slot)); }
  bool IsCardGift(int slot) const { return GetCardGiftType(slot) != eRarity::None; }
  eRarity GetCardGiftType(int slot) const;  // rarity of the car for which the cards are
  bool IsCaseGift(int slot) const { return GetCaseGift(slot); }
  Row<DCase> GetCaseGift(int slot) const;
  int GetGiftAmount(int slot) const;

  // Draws one of the player's cars, if possible of the slot's rarity, for a gift of upgrade cards. Call ClearGeneratedCardReward
  // once the player has received the gift.
  void GenerateCardReward(int slot);
  Row<DRewardable> GetGeneratedCardReward() const { return generatedCardReward; }
  void ClearGeneratedCardReward() { generatedCardReward = nullptr; }

 private:
  Row<DRewardable> generatedCardReward;
};
