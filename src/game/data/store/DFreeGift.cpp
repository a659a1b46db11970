#include "game/data/store/DFreeGift.h"
#include "game/data/cars/DCar.h"

DFreeGift::Gift DFreeGift::InSlot(int slot) const {
  switch (slot) {
    case 0: return {currency1, upgradeCard1, case1, amount1};
    case 1: return {currency2, upgradeCard2, case2, amount2};
    case 2: return {currency3, upgradeCard3, case3, amount3};
    default: return {};
  }
}

// Chooses one of the player's cars of the slot's rarity. If the player has none, tries the next lower rarities.
void DFreeGift::GenerateCardReward(int slot) {
  const DCar::List cars = DCar::GetAllOwnedCars();
  eRarity rarity = GetCardGiftType(slot);
  generatedCardReward = DRewardable::FindRandomRewardableOfRarity(rarity, cars);
  while (!generatedCardReward && rarity > eRarity::Common) {
    rarity = eRarity(int(rarity) - 1);
    generatedCardReward = DRewardable::FindRandomRewardableOfRarity(rarity, cars);
  }
}
