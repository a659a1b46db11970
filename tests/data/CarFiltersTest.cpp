/*
 * Checks which cars pass the filters, using rows of the car sheet. Matching runs a filter over
 * five sample cars and returns the ids that pass as one text, which the tests compare with the
 * expected ids. Later tests cover filters built from restrictions, lists of available cars and the
 * order in the garage. Tests that need owned cars call OwnThreeCars first, since it puts the
 * records into the user's data.
 */
#include <gtest/gtest.h>
#include "game/data/cars/CarFilters.h"
#include "game/data/sheets/cars/car.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/race/modes/DGameMode.h"

namespace {

// Five cars of different kinds:
//   civic            street   tier 1   common
//   challenger1970   muscle   tier 1   uncommon
//   escort           sport    tier 1   epic       a hero car, which is the prize of a series
//   nemesis          hyper    tier 5   epic       only available in events
//   suv                                           drives in the traffic; players can't own it
const std::string allFive = "civic challenger1970 escort nemesis suv";

// Returns the ids of those of the five cars that match.
std::string Matching(const ICarFilter& filter) {
  // The ids come out in the order of the loop, whatever order a filter lists its cars in, so
  // expected texts must keep this order too.
  std::string ids;
  for (const char* id : {"civic", "challenger1970", "escort", "nemesis", "suv"})
    if (filter.Match(Data_Cars::car().Item(id))) ids += (ids.empty() ? "" : " ") + std::string(id);
  return ids;
}

}  // namespace

// ---- filters

TEST(CarFilters, CheckAProperty) {
  EXPECT_EQ(Matching(AnyCarFilter()), allFive);
  EXPECT_EQ(Matching(HeroCarFilter()), "escort");
  EXPECT_EQ(Matching(TypeCarFilter(eCarType::Street)), "civic");
  EXPECT_EQ(Matching(TypeCarFilter(eCarType::Hero)), "escort") << "categories of the garage are also types";
  // None switches the type filter off, while the tier filter below takes None literally and finds
  // only cars without a tier.
  EXPECT_EQ(Matching(TypeCarFilter(eCarType::None)), allFive);
  EXPECT_EQ(Matching(TierCarFilter(eCarTier::Tier1)), "civic challenger1970 escort");
  EXPECT_EQ(Matching(TierCarFilter(eCarTier::None)), "suv") << "traffic cars have no tier";
  EXPECT_EQ(Matching(RarityCarFilter(eRarity::Epic)), "escort nemesis");
}

TEST(CarFilters, ListCars) {
  const Row<DCar> civic = Data_Cars::car().civic();
  const Row<DCar> nemesis = Data_Cars::car().nemesis();
  EXPECT_EQ(Matching(SingleCarFilter("civic")), "civic");
  EXPECT_EQ(Matching(SingleCarFilter("no car")), "");
  // The null row is skipped, and listing civic twice does no harm.
  EXPECT_EQ(Matching(MultiCarFilter(std::vector<Row<DCar>>{civic, nullptr, nemesis, civic})), "civic nemesis");
  // An id without a car matches nothing but doesn't spoil the rest of the list.
  EXPECT_EQ(Matching(MultiCarFilter(std::vector<std::string>{"no car", "suv"})), "suv");
}

TEST(CarFilters, CanBeCombined) {
  const auto street = std::make_shared<TypeCarFilter>(eCarType::Street);
  const auto tier1 = std::make_shared<TierCarFilter>(eCarTier::Tier1);
  const auto epic = std::make_shared<RarityCarFilter>(eRarity::Epic);
  EXPECT_EQ(Matching(NegateCarFilter(epic)), "civic challenger1970 suv");
  EXPECT_EQ(Matching(CompoundAllCarFilter({epic, tier1})), "escort");
  // With no filters inside, "all" lets each car pass and "any" lets none pass, so code that builds
  // a combination from a list has to consider the empty list.
  EXPECT_EQ(Matching(CompoundAllCarFilter()), allFive);
  EXPECT_EQ(Matching(CompoundAnyCarFilter({street, epic})), "civic escort nemesis");
  EXPECT_EQ(Matching(CompoundAnyCarFilter()), "");

  // A combination is a filter itself and can be part of another. Nemesis is epic too, but its tier
  // 5 fails the inner filter, so only civic (street) and escort (epic, tier 1) remain.
  const auto epicOfTier1 = std::make_shared<CompoundAllCarFilter>(std::vector<CarFilter>{epic, tier1});
  EXPECT_EQ(Matching(CompoundAnyCarFilter({street, epicOfTier1})), "civic escort");
}

// ---- restrictions

TEST(CarFilters, LiveEventsAllowCarsThatMatchAnyRestriction) {
  // Each list adds cars: muscle gives challenger1970, the id gives nemesis and common gives civic.
  // Escort is in none of them.
  const CarRestriction muscleNemesisOrCommon{
      .carTypes = {eCarType::Muscle}, .carIds = {"nemesis"}, .carRarities = {eRarity::Common}};
  EXPECT_EQ(Matching(*CarFilters::Create(muscleNemesisOrCommon)), "civic challenger1970 nemesis");
  EXPECT_EQ(Matching(*CarFilters::Create(CarRestriction())), allFive);
  // A list that holds only None still counts as a restriction, so no car passes, whereas an empty
  // restriction lets all pass. This differs from TypeCarFilter, where None matches all.
  const CarRestriction unknownType{.carTypes = {eCarType::None}};  // the server has a type that the game doesn't know
  EXPECT_EQ(Matching(*CarFilters::Create(unknownType)), "");
}

TEST(CarFilters, RacesUseTheirMostExactRestriction) {
  DRace race;
  EXPECT_EQ(Matching(*CarFilters::Create(&race)), allFive);
  race.restrictedCarTier = eCarTier::Tier5;
  EXPECT_EQ(Matching(*CarFilters::Create(&race)), "nemesis");
  // The race now has both a tier and a type. challenger1970 is of tier 1, not 5, so it passes by
  // its type alone.
  race.restrictedCarType = eCarType::Muscle;
  EXPECT_EQ(Matching(*CarFilters::Create(&race)), "challenger1970") << "the tier still counts";
}

TEST(CarFilters, TheRestrictionOfAGameModeReplacesThatOfTheRace) {
  DGameMode mode;
  // Civic is a street car, so it would fail the race's muscle restriction if both were applied.
  mode.restrictedCar = "civic";
  DRace race;
  race.gameMode = &mode;
  race.restrictedCarType = eCarType::Muscle;
  EXPECT_EQ(Matching(*CarFilters::Create(&race)), "civic");
}

// ---- lists of cars

TEST(CarFilters, ListsOmitUnavailableCars) {
  const Row<DCar> trafficCar = Data_Cars::car().suv();
  const Row<DCar> eventCar = Data_Cars::car().nemesis();
  EXPECT_TRUE(CarFilterOptions().Match(Data_Cars::car().civic()));
  EXPECT_FALSE(CarFilterOptions().Match(trafficCar));
  EXPECT_TRUE(CarFilterOptions{.IncludeUnplayableCars = true}.Match(trafficCar));
  EXPECT_FALSE(CarFilterOptions().Match(eventCar));
  EXPECT_TRUE(CarFilterOptions::IncludeSpecialEvent().Match(eventCar));
  // Without a car the answer is false, even with both options set. The extra parentheses keep the
  // macro from splitting its argument at the comma within the braces.
  EXPECT_FALSE((CarFilterOptions{.IncludeUnplayableCars = true, .IncludeSpecialEventCars = true}.Match(nullptr)));
}

TEST(CarFilters, FoundCarsAreAppendedToTheList) {
  const Row<DCar> civic = Data_Cars::car().civic();
  DCar::List cars{civic};
  // FilterCars doesn't clear the list, so a caller that wants only the new cars must pass an empty
  // one.
  DCar::FilterCars(eCarType::Muscle, cars);
  EXPECT_EQ(cars[0], civic);
  const int muscleCars = DCar::GetCarsCount(TypeCarFilter(eCarType::Muscle));
  EXPECT_GT(muscleCars, 2);
  EXPECT_EQ(int(cars.size()), 1 + muscleCars);
}

// ---- the player's cars

// Gives the player three cars, with cards for further upgrades.
static void OwnThreeCars() {
  constexpr int cards = 1000;
  const std::pair<const char*, const char*> records[] = {
      {"civic", R"({"name": "civic", "upgrade": 10000})"},  // has all upgrades
      {"challenger1970", R"({"name": "challenger1970", "upgrade": 0})"},
      {"nemesis", R"({"name": "nemesis", "upgrade": 0, "loanExpires": 1})"},  // on loan
  };
  for (const auto& [id, record] : records) {
    // The first argument is the key of the owned car, which differs from its id in the sheet;
    // GetCar("own civic") uses it later.
    Storage::User().GarageData().ParseCar("own " + std::string(id), engine::ReadJson(record));
    Storage::User().InventoryData().ParseItem(Data_Cars::car().Item(id), cards);
  }
}

TEST(CarFilters, FindOwnedAndUpgradableCars) {
  OwnThreeCars();
  EXPECT_EQ(Matching(OwnedCarFilter(LoanedCars::Include)), "civic challenger1970 nemesis");
  EXPECT_EQ(Matching(TypeCarFilter(eCarType::Owned)), "civic challenger1970 nemesis");
  EXPECT_EQ(Matching(OwnedCarFilter(LoanedCars::Exclude)), "civic challenger1970");
  EXPECT_EQ(Matching(UpgradeReadyCarFilter()), "challenger1970 nemesis") << "the civic has all upgrades";
}

TEST(CarFilters, ListOwnedCars) {
  OwnThreeCars();
  const engine::Shared<UserCarData> civic = Storage::User().GarageData().GetCar("own civic");
  // A null pointer is accepted by the filters and matches nothing.
  const engine::Shared<UserCarData> none;
  EXPECT_EQ(Matching(SingleCarFilter(civic)), "civic");
  EXPECT_EQ(Matching(SingleCarFilter(none)), "");
  EXPECT_EQ(Matching(MultiCarFilter(std::vector{civic, none})), "civic");
}

// ---- order in the garage

static bool ComesFirst(Row<DCar> a, Row<DCar> b) { return DCar::SortCars(a, b) < 0; }

TEST(CarFilters, TheGarageBeginsWithThePlayersCars) {
  OwnThreeCars();
  const Row<DCar> civic = Data_Cars::car().civic();
  const Row<DCar> challenger = Data_Cars::car().challenger1970();
  const Row<DCar> nemesis = Data_Cars::car().nemesis();
  const Row<DCar> escort = Data_Cars::car().escort();
  // The list starts in the reverse of the expected order, so it can't pass unsorted.
  DCar::List cars{escort, nemesis, challenger, civic};
  // ComesFirst is true only if SortCars returns a negative number, so cars that rank equally
  // compare false, as the sort requires.
  std::ranges::sort(cars, ComesFirst);
  EXPECT_EQ(cars, (DCar::List{/*the strongest of the player's own*/ civic, challenger, /*on loan*/ nemesis, /*not owned*/ escort}));
}

TEST(CarFilters, TheGarageShowsCarsThatAreAvailableSoonerFirst) {
  DCar::List cars;
  DCar::GetPlayableCars(cars);
  std::ranges::sort(cars, ComesFirst);
  // Gives 0 for a car whose level the player has reached, so these rank equally and must come
  // before cars that still need a level, lowest level first.
  const auto missingLevel = [](Row<DCar> car) { return car->HasUserLevelUnlockBeenMet() ? 0 : car->userUnlockLevel; };
  EXPECT_TRUE(std::ranges::is_sorted(cars, {}, missingLevel));
}
