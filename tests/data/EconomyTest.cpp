#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <set>
#include "game/data/sheets/common/CaseTypes.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/GoldPacks.h"
#include "game/data/sheets/common/IAP.h"
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/common/Languages.h"
#include "game/data/sheets/common/Levels.h"
#include "game/data/sheets/common/MissionCaseOrder.h"
#include "game/data/sheets/common/RarityWeights.h"
#include "game/data/sheets/common/Settings.h"
#include "game/data/sheets/common/SlotCaseOrder.h"
#include "game/data/sheets/common/SlotCases.h"
#include "game/data/sheets/common/StoreCases.h"
#include "game/data/sheets/common/Subscriptions.h"
#include "game/data/sheets/common/UpdateAppRewards.h"

using testing::ElementsAre;

// The game accesses the rows of these sheets by the value of an enumerator.
TEST(Economy, RaritiesAndCurrenciesAreInTheOrderOfTheirEnumerations) {
  for (int i = 0; i < int(eRarity::MAX); ++i)
    EXPECT_EQ(Data_Common::RarityWeights().Item(i)->id, engine::EnumNames<eRarity>::Of(eRarity(i)));
  for (auto currency : {eCurrencyType::Cash, eCurrencyType::Gold, eCurrencyType::Star})
    EXPECT_EQ(Data_Common::CurrencyRewards().Item(int(currency))->currencyType, currency);
}

TEST(Economy, EachLevelNeedsMorePointsThanTheOneBefore) {
  int previousTotal = 0;
  for (auto level : Data_Common::Levels()) {
    EXPECT_EQ(Data_Common::Levels().Item(level->level - 1), level);
    EXPECT_GT(level->totalToNextLevel, previousTotal);
    previousTotal = level->totalToNextLevel;
  }
}

TEST(Economy, CasesForSlotsComeInAFixedOrder) {
  auto& order = Data_Common::SlotCaseOrder();
  const struct {
    int claimed;  // number of cases that the player has already won; after the last row, the order repeats
    eCaseType next;
  } players[] = {
      {0, eCaseType::Common}, {2, eCaseType::Uncommon}, {10, eCaseType::Rare}, {250, eCaseType::Epic}, {410, eCaseType::Rare}};
  for (auto [claimed, next] : players) EXPECT_EQ(order.Item(claimed % order.Length())->caseType, next) << claimed;
}

// Cases are often requested by their type alone, which returns the first of that type.
TEST(Economy, TheFirstCaseOfATypeIsTheStandardOne) {
  auto first = [](const auto& cases, eCaseType type) {
    for (auto row : cases)
      if (row->caseType == type) return row->id;
    return std::string();
  };
  auto& instant = Data_Common::InstantCases();
  EXPECT_EQ(first(instant, eCaseType::LevelUp), "LevelUp");
  EXPECT_EQ(first(instant, eCaseType::MissionsStar), "MissionsStar");
  EXPECT_EQ(first(instant, eCaseType::ReturningUser), "ReturningUser_Days05");
  EXPECT_EQ(first(instant, eCaseType::StoreCase), "Store_Rare");
  EXPECT_EQ(first(instant, eCaseType::Free), "");  // no instant case has this type
  EXPECT_EQ(first(Data_Common::SlotCases(), eCaseType::Tutorial), "Tutorial_Versus");
  for (auto type : Data_Common::CaseTypes()) EXPECT_TRUE(engine::EnumNames<eCaseType>::Find(type->id)) << type->id;
}

TEST(Economy, CasesHoldWhatTheyPromise) {
  std::set<std::string> ids;
  auto check = [&](Row<DCase> row) {
    EXPECT_TRUE(ids.insert(row->id).second) << row->id << " is in both sheets";
    EXPECT_TRUE(row->caseName) << row->id;
    const int certainCards = row->maxLegendary + row->maxEpic + row->maxRare;  // despite their names, these aren't maximums
    EXPECT_LE(certainCards, row->totalCards) << row->id;
    EXPECT_EQ(row->uniqueLegendary > 0, row->maxLegendary > 0) << row->id;
    EXPECT_EQ(row->uniqueEpic > 0, row->maxEpic > 0) << row->id;
    EXPECT_EQ(row->uniqueRare > 0, row->maxRare > 0) << row->id;
  };
  for (auto row : Data_Common::InstantCases()) check(row);
  for (auto row : Data_Common::SlotCases()) check(row);
}

TEST(Economy, TheFirstVersusCaseOpensSoon) {
  constexpr float hour = 3600;  // s
  EXPECT_FLOAT_EQ(Data_Common::SlotCases().Tutorial_Versus()->timeToOpen * hour, 90);
}

// The platform's store has the same products and prices, so they can't be changed here alone.
TEST(Economy, ProductsHaveTheirPrices) {
  std::vector<int> active;
  for (auto pack : Data_Common::GoldPacks()) {
    EXPECT_EQ(pack->isActive, pack->iap->isEnabled) << pack->id;
    if (pack->isActive) active.push_back(pack->gold);
  }
  EXPECT_THAT(active, ElementsAre(80, 500, 1100, 2500, 7000, 15000));

  auto& products = Data_Common::IAP();
  EXPECT_EQ(products.goldPack_tier_50()->referencePrice, 49.99f);
  EXPECT_EQ(products.goldPack_tier_51()->referencePrice, 54.99f);
  EXPECT_EQ(products.goldPack_tier_60()->referencePrice, 99.99f);
  EXPECT_FALSE(products.removeads_tier2()->isConsumable);
  EXPECT_EQ(Data_Common::Subscriptions().Length(), 0);
}

// These cells cover the formats of the sheets' columns.
TEST(Economy, ListsNumbersAndReferencesAreReadExactly) {
  EXPECT_THAT(Data_Common::Settings().Globals()->reengagementDays, ElementsAre(3, 7, 14, 30));
  EXPECT_EQ(Data_Common::Settings().Globals()->rushGoldPerMinute, 0.1666667f);
  EXPECT_EQ(Data_Common::Languages().en()->fontNames.at(2), "NimbusBold SDF") << "blanks in an item stay";
  EXPECT_EQ(Data_Common::UpdateAppRewards().v13()->appVersion, 1.3f);
  EXPECT_EQ(Data_Common::InstantCases().Cars_Legendary()->restrictedCars.size(), 32u);
  EXPECT_EQ(Data_Common::MissionCaseOrder().m_003()->missionCase, Data_Common::InstantCases().Missions_Legendary());
  EXPECT_EQ(Data_Common::StoreCases().StoreCase_001()->storeCase, Data_Common::InstantCases().Store_Rare());
}
