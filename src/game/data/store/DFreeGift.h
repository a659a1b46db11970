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

  // ---- the gift in a slot. slot: 0 to 2 for the first to the third gift; other slots are empty
  int GetGiftAmount(int slot) const { return InSlot(slot).amount; }

  bool IsCurrencyGift(int slot) const { return GetCurrencyType(slot) != eCurrencyType::None; }
  eCurrencyType GetCurrencyType(int slot) const { return InSlot(slot).currency; }
  Row<DRewardable> GetCurrencyGift(int slot) const { return DRewardable::GetRewardForCurrency(GetCurrencyType(slot)); }

  bool IsCaseGift(int slot) const { return GetCaseGift(slot); }
  Row<DCase> GetCaseGift(int slot) const { return InSlot(slot).caseRow; }

  bool IsCardGift(int slot) const { return GetCardGiftType(slot) != eRarity::None; }
  eRarity GetCardGiftType(int slot) const { return InSlot(slot).upgradeCard; }  // rarity of the car that the cards upgrade

  // ---- the car for a gift of upgrade cards. It is drawn when the player claims the gift, and kept until the cards were shown.
  void GenerateCardReward(int slot);
  Row<DRewardable> GetGeneratedCardReward() const { return generatedCardReward; }  // null if the player has no suitable car
  void ClearGeneratedCardReward() { generatedCardReward = nullptr; }

 private:
  struct Gift {
    eCurrencyType currency = eCurrencyType::None;
    eRarity upgradeCard = eRarity::None;
    Row<DCase> caseRow;
    int amount = 0;
  };
  Gift InSlot(int slot) const;

  Row<DRewardable> generatedCardReward;
};
