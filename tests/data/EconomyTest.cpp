/*
 * Checks the sheets of the game's economy, such as cases, levels, gold packs and products. The
 * code that uses them relies on properties that the type of a row can't express: positions that
 * match enumerators, ids that are unique across two sheets, amounts that fit together. An edit of
 * a sheet that breaks one of them fails here. AllCases() joins the two sheets of cases for the
 * tests that concern every case.
 */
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

// ---- order of the rows

// The game finds the rows of these sheets by the value of an enumerator.
TEST(Economy, RaritiesAndCurrenciesAreInTheOrderOfTheirEnumerations) {
  // MAX serves as the number of rarities, so the enumerators have to run from 0 without gaps.
  for (int i = 0; i < int(eRarity::MAX); ++i)
    EXPECT_EQ(Data_Common::RarityWeights().Item(i)->id, engine::EnumNames<eRarity>::Of(eRarity(i)));
  // The currencies are listed by hand, so a new one is checked only after it is added here.
  for (const eCurrencyType currency : {eCurrencyType::Cash, eCurrencyType::Gold, eCurrencyType::Star})
    EXPECT_EQ(Data_Common::CurrencyRewards().Item(int(currency))->currencyType, currency);
}

TEST(Economy, LevelsAreInOrder) {
  // Level 1 stands at index 0, so level n is found at index n - 1.
  for (int i = 0; i < Data_Common::Levels().Length(); ++i) EXPECT_EQ(Data_Common::Levels().Item(i)->level, i + 1);
}

TEST(Economy, EachLevelNeedsMorePointsThanTheOneBefore) {
  int previousTotal = 0;
  for (const Row<DUserLevel> level : Data_Common::Levels()) {
    // The column holds running totals, not the points of a single level. Totals of 100 and 250
    // pass, but 100 and 100 fail, as the second level would need no points. Starting from 0 also
    // forces the first total to be positive.
    EXPECT_GT(level->totalToNextLevel, previousTotal) << level->id;
    previousTotal = level->totalToNextLevel;
  }
}

// ---- cases

TEST(Economy, CasesForSlotsComeInAFixedOrder) {
  const struct {
    int caseNumber;  // from 0
    eCaseType type;
  } cases[] = {
      {0, eCaseType::Common}, {2, eCaseType::Uncommon}, {10, eCaseType::Rare}, {250, eCaseType::Epic},
      {410, eCaseType::Rare},  // after the last row, the order begins again
  };
  auto& order = Data_Common::SlotCaseOrder();
  // The remainder wraps the number of a case around the sheet. With 400 rows, for example, case
  // 410 would take row 410 % 400 = 10.
  for (const auto& [caseNumber, type] : cases) EXPECT_EQ(order.Item(caseNumber % order.Length())->caseType, type) << caseNumber;
}

// If the game asks for a type of case, it gets the first row of that type. So additional cases have to stand below.
TEST(Economy, UsualCasesStandAboveSpecialOnesOfTheirType) {
  const std::pair<eCaseType, std::string> usualCases[] = {
      {eCaseType::LevelUp, "LevelUp"},
      {eCaseType::MissionsStar, "MissionsStar"},
      {eCaseType::ReturningUser, "ReturningUser_Days05"},
      {eCaseType::StoreCase, "Store_Rare"},
      {eCaseType::Tutorial, "Tutorial_Versus"},
  };
  for (const auto& [type, id] : usualCases) EXPECT_EQ(DCase::GetCase(type)->id, id);
}

// GetCase returns null for a type without a row, so code that may ask for this type has to check
// the result.
TEST(Economy, NoCaseHasTheTypeFree) { EXPECT_EQ(DCase::GetCase(eCaseType::Free), nullptr); }

TEST(Economy, CaseTypesAreEnumerators) {
  // This works in one direction only: a row without an enumerator fails, but an enumerator without
  // a row goes unnoticed.
  for (const auto type : Data_Common::CaseTypes()) EXPECT_TRUE(engine::EnumNames<eCaseType>::Find(type->id)) << type->id;
}

// Returns the rows of InstantCases, followed by those of SlotCases. Both kinds of rows can be used
// as DCase, so tests can treat them alike.
static std::vector<Row<DCase>> AllCases() {
  std::vector<Row<DCase>> cases = Data_Common::InstantCases().As<DCase>().List();
  for (const Row<DCase> slotCase : Data_Common::SlotCases()) cases.push_back(slotCase);
  return cases;
}

// The game searches both sheets for an id.
TEST(Economy, CasesHaveUniqueIds) {
  std::set<std::string> ids;
  // insert() reports false if the id is already in the set, so the second row with an id is the
  // one that gets named.
  for (const Row<DCase> row : AllCases()) EXPECT_TRUE(ids.insert(row->id).second) << row->id;
}

TEST(Economy, CasesHaveANameAndALook) {
  for (const Row<DCase> row : AllCases()) EXPECT_TRUE(row->caseName) << row->id;
}

TEST(Economy, CasesCanHoldTheirGuaranteedCards) {
  for (const Row<DCase> row : AllCases()) {
    SCOPED_TRACE(row->id);
    const int guaranteedCards = row->maxLegendary + row->maxEpic + row->maxRare;  // despite their names, these aren't maximums
    // With 1 legendary, 2 epic and 5 rare cards, a case needs room for at least 8. Any cards
    // beyond that are not guaranteed.
    EXPECT_LE(guaranteedCards, row->totalCards);
    // For each rarity, both numbers are 0 or both are positive. Only that is compared, not the
    // amounts, so 3 unique cards with 1 guaranteed card would pass.
    EXPECT_EQ(row->uniqueLegendary > 0, row->maxLegendary > 0);
    EXPECT_EQ(row->uniqueEpic > 0, row->maxEpic > 0);
    EXPECT_EQ(row->uniqueRare > 0, row->maxRare > 0);
  }
}

TEST(Economy, TheFirstVersusCaseOpensSoon) {
  constexpr float secondsPerHour = 3600;
  // The sheet counts in hours: 0.025 hours * 3600 = 90 seconds. As 0.025 has no exact float, the
  // comparison allows for rounding.
  EXPECT_FLOAT_EQ(Data_Common::SlotCases().Tutorial_Versus()->timeToOpen * secondsPerHour, 90);
}

// ---- products, which cost real money

// The platform's store has the same products and prices, so they can't be changed here alone.
TEST(Economy, ProductsHaveTheirPrices) {
  auto& products = Data_Common::IAP();
  // The suffix f matters: the price is a float, and 49.99 as a double is a slightly different
  // number, so an exact comparison would fail.
  EXPECT_EQ(products.goldPack_tier_50()->referencePrice, 49.99f);
  EXPECT_EQ(products.goldPack_tier_51()->referencePrice, 54.99f);
  EXPECT_EQ(products.goldPack_tier_60()->referencePrice, 99.99f);
  EXPECT_FALSE(products.removeads_tier2()->isConsumable);
}

TEST(Economy, SixGoldPacksAreSold) {
  std::vector<int> sold;
  for (const Row<DGoldPack> pack : Data_Common::GoldPacks()) {
    // A pack and its product have to be switched on or off together, or one would be offered
    // without the other.
    EXPECT_EQ(pack->isActive, pack->iap->isEnabled) << pack->id;
    if (pack->isActive) sold.push_back(pack->gold);
  }
  // ElementsAre compares the number and order of the items too, so the active packs have to stand
  // in the sheet from the smallest to the largest.
  EXPECT_THAT(sold, ElementsAre(80, 500, 1100, 2500, 7000, 15000));
}

TEST(Economy, NoSubscriptionsAreSold) { EXPECT_EQ(Data_Common::Subscriptions().Length(), 0); }

// ---- formats of cells

TEST(Economy, ListsAreReadExactly) {
  EXPECT_THAT(Data_Common::Settings().Globals()->reengagementDays, ElementsAre(3, 7, 14, 30));
  EXPECT_EQ(Data_Common::Languages().en()->fontNames.at(2), "NimbusBold SDF") << "blanks in an item stay";
  EXPECT_EQ(Data_Common::InstantCases().Cars_Legendary()->restrictedCars.size(), 32u);
}

TEST(Economy, NumbersAreReadExactly) {
  // This is about one sixth, that is, 1 gold for 6 minutes. The text of the cell has to give the
  // same float as the literal.
  EXPECT_EQ(Data_Common::Settings().Globals()->rushGoldPerMinute, 0.1666667f);
  EXPECT_EQ(Data_Common::UpdateAppRewards().v13()->appVersion, 1.3f);
}

TEST(Economy, ReferencesLeadToTheirRow) {
  // The cell of one sheet leads to a row of another, which has to be the one that the accessor
  // returns.
  EXPECT_EQ(Data_Common::MissionCaseOrder().m_003()->missionCase, Data_Common::InstantCases().Missions_Legendary());
  EXPECT_EQ(Data_Common::StoreCases().StoreCase_001()->storeCase, Data_Common::InstantCases().Store_Rare());
}
