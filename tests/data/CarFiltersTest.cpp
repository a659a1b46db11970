#include <gtest/gtest.h>
#include "game/data/cars/CarFilters.h"
#include "game/data/sheets/cars/car.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/race/modes/DGameMode.h"

namespace {

template <class F, class... A> CarFilter Make(A... arguments) { return std::make_shared<F>(arguments...); }

std::string Matching(const CarFilter& filter) {
  std::string ids;
  for (const char* id : {"civic", "challenger1970", "escort", "nemesis", "suv"})
    if (filter->Match(Data_Cars::car().Item(id))) ids += (ids.empty() ? "" : " ") + std::string(id);
  return ids;
}

}  // namespace

// civic: street, tier 1, common. challenger1970: muscle, tier 1, uncommon. escort: hero car, sport, tier 1, epic.
// nemesis: only available in events, hyper, tier 5, epic. suv: traffic, can't be played.
TEST(CarFilters, WorkAloneAndCombined) {
  const std::string all = "civic challenger1970 escort nemesis suv";
  const Row<DCar> civic = Data_Cars::car().civic(), nemesis = Data_Cars::car().nemesis(), none;
  const CarFilter street = Make<TypeCarFilter>(eCarType::Street), epic = Make<RarityCarFilter>(eRarity::Epic),
                  tier1 = Make<TierCarFilter>(eCarTier::Tier1);
  using Filters = std::vector<CarFilter>;
  const struct {
    const char* what;
    CarFilter filter;
    std::string cars;
  } cases[] = {
      {"any", AnyCarFilter::Default(), all},
      {"hero", HeroCarFilter::Default(), "escort"},
      {"type", street, "civic"},
      {"category of the garage", Make<TypeCarFilter>(eCarType::Hero), "escort"},
      {"no type", Make<TypeCarFilter>(), all},
      {"tier", tier1, "civic challenger1970 escort"},
      {"no tier", Make<TierCarFilter>(), "suv"},
      {"rarity", epic, "escort nemesis"},
      {"one car", Make<SingleCarFilter>(std::string("civic")), "civic"},
      {"one car that isn't there", Make<SingleCarFilter>(std::string("no car")), ""},
      {"several cars", Make<MultiCarFilter>(std::vector{civic, none, nemesis, civic}), "civic nemesis"},
      {"several ids", Make<MultiCarFilter>(std::vector<std::string>{"no car", "suv"}), "suv"},
      {"not", Make<NegateCarFilter>(epic), "civic challenger1970 suv"},
      {"all of them", Make<CompoundAllCarFilter>(Filters{epic, tier1}), "escort"},
      {"all of none", Make<CompoundAllCarFilter>(), all},
      {"any of them", Make<CompoundAnyCarFilter>(Filters{street, epic}), "civic escort nemesis"},
      {"any of none", Make<CompoundAnyCarFilter>(), ""},
      {"not any of all",
          Make<NegateCarFilter>(Make<CompoundAnyCarFilter>(Filters{street, Make<CompoundAllCarFilter>(Filters{epic, tier1})})),
          "challenger1970 nemesis suv"},
      // A live event allows the cars that match any of its restrictions.
      {"live event", CarFilters::Create(CarRestriction{{eCarType::Muscle}, {"nemesis"}, {eRarity::Common}}),
          "civic challenger1970 nemesis"},
      {"live event for a type that the game doesn't know", CarFilters::Create(CarRestriction{.carTypes = {eCarType::None}}), ""},
      {"open event", CarFilters::Create(CarRestriction()), all},
  };
  for (auto& c : cases) EXPECT_EQ(Matching(c.filter), c.cars) << c.what;
}

TEST(CarFilters, RacesUseTheirMostExactRestriction) {
  DGameMode mode;
  DRace race;
  race.gameMode = &mode;
  EXPECT_EQ(CarFilters::Create(&race), AnyCarFilter::Default());
  race.restrictedCarTier = eCarTier::Tier5;
  EXPECT_EQ(Matching(CarFilters::Create(&race)), "nemesis");
  race.restrictedCarType = eCarType::Muscle;
  EXPECT_EQ(Matching(CarFilters::Create(&race)), "challenger1970") << "only the most exact restriction counts";
  mode.restrictedCar = "civic";
  EXPECT_EQ(Matching(CarFilters::Create(&race)), "civic") << "a restriction of the mode replaces that of the race";
}

TEST(CarFilters, ListsOmitUnavailableCars) {
  auto in = [](CarFilterOptions options, Row<DCar> car) { return options.Match(car); };
  auto& cars = Data_Cars::car();
  EXPECT_TRUE(in({}, cars.civic()));
  EXPECT_FALSE(in({}, cars.suv()));
  EXPECT_TRUE(in({.IncludeUnplayableCars = true}, cars.suv()));
  EXPECT_FALSE(in({}, cars.nemesis()));
  EXPECT_TRUE(in(CarFilterOptions::IncludeSpecialEvent(), cars.nemesis()));
  EXPECT_FALSE(in({.IncludeUnplayableCars = true, .IncludeSpecialEventCars = true}, nullptr));

  DCar::List muscle{cars.civic()};  // FilterCars appends to the list, so the civic must stay the first
  DCar::FilterCars(eCarType::Muscle, muscle);
  EXPECT_EQ(muscle[0], cars.civic());
  EXPECT_EQ(int(muscle.size()) - 1, DCar::GetCarsCount(TypeCarFilter(eCarType::Muscle)));
  EXPECT_GT(muscle.size(), 3u);
  for (Row<DCar> car : muscle) EXPECT_TRUE(in({}, car)) << car->id;
}

// Gives the player a civic with all upgrades, a challenger1970, and a nemesis on loan, with cards for further upgrades.
static void OwnThreeCars() {
  UserData& user = Storage::User();
  for (const char* car : {R"({"name": "civic", "upgrade": 10000})", R"({"name": "challenger1970", "upgrade": 0})",
           R"({"name": "nemesis", "upgrade": 0, "loanExpires": 1})"}) {
    const engine::Value data = engine::ReadJson(car);
    user.GarageData().ParseCar("own " + data["name"].AsText(), data);
    user.InventoryData().ParseItem(Data_Cars::car().Item(data["name"].AsText()), 1000);  // cards
  }
}

TEST(CarFilters, FindOwnedAndUpgradableCars) {
  OwnThreeCars();
  EXPECT_EQ(Matching(Make<OwnedCarFilter>(LoanedCars::Include)), "civic challenger1970 nemesis");
  EXPECT_EQ(Matching(Make<OwnedCarFilter>(LoanedCars::Exclude)), "civic challenger1970");
  EXPECT_EQ(Matching(Make<UpgradeReadyCarFilter>()), "challenger1970 nemesis") << "the civic can't get better";
  EXPECT_EQ(Matching(Make<TypeCarFilter>(eCarType::Owned)), "civic challenger1970 nemesis");
  const engine::Shared<UserCarData> civic = Storage::User().GarageData().GetCar("own civic"), none;
  EXPECT_EQ(Matching(Make<MultiCarFilter>(std::vector{civic, none})), "civic");
  EXPECT_EQ(Matching(Make<SingleCarFilter>(civic)), "civic");
  EXPECT_EQ(Matching(Make<SingleCarFilter>(none)), "");
}

TEST(CarFilters, TheGarageShowsOwnedCarsFirstThenThoseAvailableSoonest) {
  OwnThreeCars();
  DCar::List cars;
  for (const char* id : {"escort", "nemesis", "challenger1970", "civic"}) cars.push_back(Data_Cars::car().Item(id));
  const auto comesFirst = [](Row<DCar> a, Row<DCar> b) { return DCar::SortCars(a, b) < 0; };
  std::ranges::sort(cars, comesFirst);
  std::string order;
  for (Row<DCar> car : cars) order += car->id + " ";
  EXPECT_EQ(order, "civic challenger1970 nemesis escort ") << "the player's own, the strongest first; those on loan; the others";
  cars.clear();
  for (Row<DCar> car : DCar::AllCars())
    if (CarFilterOptions().Match(car)) cars.push_back(car);
  std::ranges::sort(cars, comesFirst);
  const auto afterOwnCars = cars.begin() + 3;
  EXPECT_TRUE(std::ranges::is_sorted(afterOwnCars, cars.end(), {}, [](Row<DCar> car) {
    return car->HasUserLevelUnlockBeenMet() ? 0 : car->userUnlockLevel;
  })) << "cars that are available sooner come first";
}
