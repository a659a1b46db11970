#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "game/data/sheets/common/CaseNames.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/FreeGiftsOrder.h"
#include "game/data/sheets/common/GoldPacks.h"
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/common/SlotCases.h"
#include "game/data/sheets/gameplay/VersusLeagues.h"

TEST(Store, CasesAreFoundByIdAndType) {
  for (eCaseType type :
      {eCaseType::RunnerUp, eCaseType::Tutorial, eCaseType::MissionsStar, eCaseType::LevelUp, eCaseType::Versus}) {
    const Row<DCase> first = DCase::GetCase(type);
    ASSERT_TRUE(first) << int(type);
    EXPECT_EQ(first->caseType, type);
    EXPECT_EQ(first->IsInstantCase(), type > eCaseType::Tutorial);
    EXPECT_EQ(DCase::GetCase(first->id), first);
  }
  EXPECT_EQ(DCase::GetCase("no case"), nullptr);
  EXPECT_EQ(DCase::GetCase(eCaseType::None), nullptr);
}

TEST(Store, LargerAmountsHaveAHigherRarity) {
  DCurrency cash;
  cash.rarityScale = 1000;
  for (auto [amount, rarity] : {std::pair(249, 0), {250, 1}, {-750, 3}, {2000, 8}})
    EXPECT_EQ(int(cash.GetRarityFromAmount(amount)), rarity);
  EXPECT_EQ(DCurrency::GetRarityFromAmount(eCurrencyType::Gold, 50), eRarity::Rare);
  EXPECT_EQ(DCurrency::GetRarityFromAmount(eCurrencyType::Level, 50), eRarity::None);
}

TEST(Store, PurchasesAreFoundInAnySheet) {
  const Row<DPurchase> gold = Data_Common::GoldPacks().Item(3);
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

TEST(Leagues, EachPositionWinsItsCase) {
  const std::string known = Data_Common::InstantCases().Item(2)->id;
  DVersusLeague league;
  league.caseIdsPerPosition = {known, "None", "", "no such case", ""};
  league.caseTypesPerPosition = {"", "rare", "epic", "Common", ""};
  league.Init();
  const struct {
    int position;
    bool given;
    eCaseType type;
  } cases[] = {{0, false, eCaseType::None}, {1, true, Data_Common::InstantCases().Item(2)->caseType}, {2, true, eCaseType::Rare},
      {3, true, eCaseType::Epic}, {4, true, eCaseType::Common}, {5, false, eCaseType::None}, {6, false, eCaseType::None}};
  for (auto& c : cases) {
    eCaseType type;
    Row<DCase> specific;
    EXPECT_EQ(league.TryGetCaseForRacePosition(c.position, type, specific), c.given) << c.position;
    EXPECT_EQ(type, c.type) << c.position;
    EXPECT_EQ(bool(specific), c.position == 1) << c.position;
  }
  EXPECT_EQ(league.FinishPositionsTheGiveCases, 4);
  EXPECT_EQ(league.GetRewardCase(0)->id, known);
  EXPECT_EQ(league.GetRewardCase(1)->caseType, eCaseType::Rare);
  EXPECT_EQ(league.GetRewardCase(4), nullptr);
  EXPECT_EQ(league.GetRewardCase(-1), nullptr);
}

TEST(Leagues, KnowTheirRacesAndIndex) {
  for (Row<DVersusLeague> league : Data_Gameplay::VersusLeagues())
    for (Row<DRace> race : league->races) EXPECT_THAT(DVersusLeague::GetLeagueByTrackID(race->id)->races, testing::Contains(race));
  EXPECT_EQ(Data_Gameplay::VersusLeagues().Versus_1v1_League03()->GetIndexOfLeague(), 2);
}

TEST(Products, ShowTheirPriceAndTheOneBeforeTheDiscount) {
  const Row<DIAP> pack = Data_Common::GoldPacks().Item(0)->iap;
  EXPECT_EQ(pack->GetPrice(), "$0.99");
  const struct {
    const char* price;
    float multiplier;
    const char* before;
  } cases[] = {{"$4.99", 2, "$9.98"}, {"€4,99", 1, "€4,99"}, {"$4.05", 1, "$4.05"}, {"$0.99", .5f, "$0.99"}, {"120 ¥", 2, "240 ¥"},
      {"1 234,56 €", 2, "2 469,12 €"}, {"free", 2, "0"}};
  for (auto& [price, multiplier, before] : cases) EXPECT_EQ(DIAP::CalcOriginalPriceString(price, multiplier), before);
  EXPECT_FALSE(pack->IsPurchased());
  pack->SetIsPurchased(true);
  EXPECT_TRUE(pack->IsPurchased());
}
