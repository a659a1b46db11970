#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "game/data/sheets/common/CaseNames.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/FreeGiftsOrder.h"
#include "game/data/sheets/common/GoldPacks.h"
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/common/SlotCases.h"

TEST(Store, CasesAreFoundByIdAndType) {
  const struct {
    eCaseType type;
    bool isInstant;  // opens at once, without a slot
  } cases[] = {{eCaseType::RunnerUp, false}, {eCaseType::Tutorial, false}, {eCaseType::MissionsStar, true},
      {eCaseType::LevelUp, true}, {eCaseType::Versus, true}};
  for (const auto& [type, isInstant] : cases) {
    const Row<DCase> first = DCase::GetCase(type);
    ASSERT_TRUE(first) << int(type);
    EXPECT_EQ(first->caseType, type);
    EXPECT_EQ(first->IsInstantCase(), isInstant);
    EXPECT_EQ(DCase::GetCase(first->id), first);
  }
  EXPECT_EQ(DCase::GetCase("no case"), nullptr);
  EXPECT_EQ(DCase::GetCase(eCaseType::None), nullptr);
}

TEST(Store, LargerAmountsHaveAHigherRarity) {
  DCurrency cash;
  cash.rarityScale = 1000;  // a legendary amount
  // Prices are negative amounts: the sign doesn't matter.
  const std::pair<int, eRarity> cases[] = {
      {249, eRarity::Common}, {250, eRarity::Uncommon}, {-750, eRarity::Epic}, {1000, eRarity::Legendary}};
  for (const auto& [amount, rarity] : cases) EXPECT_EQ(cash.GetRarityFromAmount(amount), rarity) << amount;
  EXPECT_EQ(DCurrency::GetRarityFromAmount(eCurrencyType::Gold, 50), eRarity::Rare);
  EXPECT_EQ(DCurrency::GetRarityFromAmount(eCurrencyType::Level, 50), eRarity::None);
}

TEST(Store, PurchasesAreFoundInAnySheet) {
  const Row<DPurchase> gold = Data_Common::GoldPacks().Item(3);  // any pack
  EXPECT_EQ(DPurchase::FindPurchase(gold->id), gold);
  EXPECT_EQ(DPurchase::FindPurchase(""), nullptr);
  EXPECT_EQ(DPurchase::FindPurchaseForIAP(nullptr), nullptr);
  ASSERT_TRUE(gold->iap);
  EXPECT_EQ(DPurchase::FindPurchaseForIAP(gold->iap)->iap, gold->iap);
}

TEST(Store, EachSlotHasItsKindOfGift) {
  DFreeGift gift;
  gift.currency1 = eCurrencyType::Gold;
  gift.amount1 = 5;
  gift.upgradeCard2 = eRarity::Rare;
  gift.amount2 = 7;
  gift.case3 = Data_Common::SlotCases().Item(0);
  EXPECT_TRUE(gift.IsCurrencyGift(0));
  EXPECT_TRUE(gift.IsCardGift(1));
  EXPECT_TRUE(gift.IsCaseGift(2));
  EXPECT_FALSE(gift.IsCurrencyGift(1));
  EXPECT_FALSE(gift.IsCardGift(2));
  EXPECT_FALSE(gift.IsCaseGift(0));
  EXPECT_FALSE(gift.IsCaseGift(3));
  EXPECT_EQ(gift.GetCurrencyGift(0)->id, "Gold");
  EXPECT_EQ(gift.GetGiftAmount(1), 7);
  EXPECT_EQ(gift.GetGiftAmount(3), 0);
}

TEST(Store, ProductsShowTheirPriceAndTheOneBeforeTheDiscount) {
  const Row<DIAP> pack = Data_Common::GoldPacks().Item(0)->iap;
  EXPECT_EQ(pack->GetPrice(), "$0.99");
  const struct {
    const char* price;
    float discountMultiplier;
    const char* before;
  } cases[] = {{"$4.99", 2, "$9.98"}, {"€4,99", 1, "€4,99"}, {"$4.05", 1, "$4.05"}, {"$0.99", /*not a discount*/ .5f, "$0.99"},
      {"120 ¥", 2, "240 ¥"}, {"1 234,56 €", 2, "2 469,12 €"}, {/*not known yet*/ "free", 2, "0"}};
  for (auto& c : cases) EXPECT_EQ(DIAP::CalcOriginalPriceString(c.price, c.discountMultiplier), c.before) << c.price;
  EXPECT_FALSE(pack->IsPurchased());
  pack->SetIsPurchased(true);
  EXPECT_TRUE(pack->IsPurchased());
}
