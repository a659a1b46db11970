/*
 * Checks what the store offers: cases, currencies, free gifts and purchases with their prices.
 * Most lookups are tested with a row taken from a sheet, which has to be found again by its id,
 * type or product, and with a value that has no match, which has to give null. Rules for rarities,
 * gifts and discounts are tested with values set up here.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "game/data/sheets/common/CaseNames.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/FreeGiftsOrder.h"
#include "game/data/sheets/common/GoldPacks.h"
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/common/SlotCases.h"

// ---- cases

TEST(Store, CasesAreFoundByIdAndType) {
  for (const eCaseType type :
      {eCaseType::RunnerUp, eCaseType::Tutorial, eCaseType::MissionsStar, eCaseType::LevelUp, eCaseType::Versus}) {
    const Row<DCase> first = DCase::GetCase(type);
    ASSERT_TRUE(first) << int(type);
    EXPECT_EQ(first->caseType, type);
    // Looking up the id of the case that was found by type must lead back to the same row.
    EXPECT_EQ(DCase::GetCase(first->id), first);
  }
  EXPECT_EQ(DCase::GetCase("no case"), nullptr);
  EXPECT_EQ(DCase::GetCase(eCaseType::None), nullptr);
}

TEST(Store, CasesOpenAtOnceOrInASlotDependingOnTheirType) {
  for (const eCaseType type : {eCaseType::RunnerUp, eCaseType::Tutorial}) EXPECT_FALSE(DCase::IsInstantCase(type)) << int(type);
  for (const eCaseType type : {eCaseType::MissionsStar, eCaseType::LevelUp, eCaseType::Versus})
    EXPECT_TRUE(DCase::IsInstantCase(type)) << int(type);
}

// ---- rewards and gifts

TEST(Store, LargerAmountsHaveAHigherRarity) {
  DCurrency cash;
  cash.rarityScale = 1000;  // a legendary amount
  // The amounts are 24.9 %, 25 %, 75 % and 100 % of the scale. A limit belongs to the higher
  // rarity, so 249 is common and 250 is already uncommon.
  const std::pair<int, eRarity> cases[] = {
      {249, eRarity::Common},
      {250, eRarity::Uncommon},
      {-750, eRarity::Epic},  // prices are negative amounts: the sign doesn't matter
      {1000, eRarity::Legendary},
  };
  for (const auto& [amount, rarity] : cases) EXPECT_EQ(cash.GetRarityFromAmount(amount), rarity) << amount;
}

TEST(Store, EachCurrencyHasItsOwnScaleOfRarities) {
  EXPECT_EQ(DCurrency::GetRarityFromAmount(eCurrencyType::Gold, 50), eRarity::Rare);
  EXPECT_EQ(DCurrency::GetRarityFromAmount(eCurrencyType::Level, 50), eRarity::None) << "levels have none";
}

TEST(Store, EachSlotHasItsKindOfGift) {
  // The fields are numbered from 1 but the slots from 0, so currency1 belongs to slot 0,
  // upgradeCard2 to slot 1 and case3 to slot 2. The kind of a gift follows from which of its
  // slot's fields is set.
  DFreeGift gift;
  gift.currency1 = eCurrencyType::Gold;
  gift.amount1 = 5;
  gift.upgradeCard2 = eRarity::Rare;
  gift.amount2 = 7;
  gift.case3 = Data_Common::SlotCases().Item(0);

  const struct {
    bool isCurrency;
    bool isCard;
    bool isCase;
  } slots[] = {
      {.isCurrency = true, .isCard = false, .isCase = false}, {.isCurrency = false, .isCard = true, .isCase = false},
      {.isCurrency = false, .isCard = false, .isCase = true},
      {.isCurrency = false, .isCard = false, .isCase = false},  // there are only three gifts
  };
  for (int slot = 0; slot < int(std::size(slots)); ++slot) {
    SCOPED_TRACE(slot);
    EXPECT_EQ(gift.IsCurrencyGift(slot), slots[slot].isCurrency);
    EXPECT_EQ(gift.IsCardGift(slot), slots[slot].isCard);
    EXPECT_EQ(gift.IsCaseGift(slot), slots[slot].isCase);
  }
  EXPECT_EQ(gift.GetCurrencyGift(0)->id, "Gold");
  EXPECT_EQ(gift.GetGiftAmount(1), 7);
  // A slot without a gift has the amount 0 instead of causing an error.
  EXPECT_EQ(gift.GetGiftAmount(3), 0);
}

// ---- purchases

TEST(Store, PurchasesAreFoundInAnySheet) {
  const Row<DPurchase> anyPack = Data_Common::GoldPacks().Item(3);
  EXPECT_EQ(DPurchase::FindPurchase(anyPack->id), anyPack);
  EXPECT_EQ(DPurchase::FindPurchase(""), nullptr);
}

TEST(Store, PurchasesAreFoundByTheirProduct) {
  const Row<DIAP> product = Data_Common::GoldPacks().Item(3)->iap;
  ASSERT_TRUE(product);
  // The products are compared, not the purchases, so the test also holds if another purchase with
  // the same product is found first.
  EXPECT_EQ(DPurchase::FindPurchaseForIAP(product)->iap, product);
  EXPECT_EQ(DPurchase::FindPurchaseForIAP(nullptr), nullptr);
}

TEST(Store, ProductsHaveAPrice) { EXPECT_EQ(Data_Common::GoldPacks().Item(0)->iap->GetPrice(), "$0.99"); }

TEST(Store, DiscountsShowThePriceBefore) {
  // The result keeps the currency sign, the blanks and the decimal separator of the price: 1
  // 234,56 € times 2 is 2 469,12 €. A multiplier of 1 must return the same text. As 4.05 has no
  // exact binary form, cutting off its cents instead of rounding them could show 4.04.
  const struct {
    const char* price;
    float discountMultiplier;
    const char* before;
  } cases[] = {
      {"$4.99", 2, "$9.98"}, {"120 ¥", 2, "240 ¥"}, {"1 234,56 €", 2, "2 469,12 €"}, {"€4,99", 1, "€4,99"}, {"$4.05", 1, "$4.05"},
      {"$0.99", .5f, "$0.99"},  // not a discount
      {"free", 2, "0"},         // the price isn't known yet
  };
  for (auto& [price, discountMultiplier, before] : cases)
    EXPECT_EQ(DIAP::CalcOriginalPriceString(price, discountMultiplier), before) << price;
}

TEST(Store, ProductsRememberThatTheyWerePurchased) {
  const Row<DIAP> product = Data_Common::GoldPacks().Item(0)->iap;
  // The flag belongs to a row that other tests can reach too, so this first check needs a product
  // that hasn't been marked yet.
  EXPECT_FALSE(product->IsPurchased());
  product->SetIsPurchased(true);
  EXPECT_TRUE(product->IsPurchased());
}
