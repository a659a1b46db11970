#include "game/data/store/DFreeGift.h"
#include "game/data/cars/DCar.h"

template <class T> static T SelectBySlot(int slot, T first, T second, T third, T otherwise) {
  switch (slot) {
    case 0: return first;
    case 1: return second;
    case 2: return third;
    default: return otherwise;
  }
}

eCurrencyType DFreeGift::GetCurrencyType(int slot) const {
  return SelectBySlot(slot, currency1, currency2, currency3, eCurrencyType::None);
}
eRarity DFreeGift::GetCardGiftType(int slot) const {
  return SelectBySlot(slot, upgradeCard1, upgradeCard2, upgradeCard3, eRarity::None);
}
Row<DCase> DFreeGift::GetCaseGift(int slot) const { return SelectBySlot<Row<DCase>>(slot, case1, case2, case3, nullptr); }
int DFreeGift::GetGiftAmount(int slot) const { return SelectBySlot(slot, amount1, amount2, amount3, 0); }

// Chooses one of the player's cars of the slot's rarity. If the player has none, tries the next lower rarities.
void DFreeGift::GenerateCardReward(int slot) {
  int rarity = int(GetCardGiftType(slot));
  do {
    generatedCardReward = DRewardable::FindRandomRewardableOfRarity(eRarity(rarity), DCar::GetAllOwnedCars());
    --rarity;
  } while (!generatedCardReward && rarity >= int(eRarity::Common));
}
