// Which of the player's cars a race or an event permits and recommends, and how players get others.
#include "game/data/sheets/cars/car.h"
#include "game/race/modes/DGameMode.h"
#include "tests/profile/Garage.h"

// ---- recommended cars

// The player has a civic, a nemesis and an upgraded camaro.
struct RecommendedCars : Garage {
  DGameMode mode;
  DRace race;

  RecommendedCars() {
    RefreshAll(R"({"cars": {"g1": {"name": "civic", "upgrade": 0}, "g3": {"name": "nemesis", "upgrade": 0},
                            "g4": {"name": "camaro", "upgrade": 5000}}})");
    // The race refers to the fixture's own mode, so both are members and live equally long. Tests
    // can change either before they call Recommend.
    race.gameMode = &mode;
  }
  std::vector<std::string> Recommend() const {
    auto& cars = Data_Cars::car();
    std::vector<Row<DCar>> recommended;
    // Offers four cars but has room for two. The agera is among them although the player doesn't
    // own it.
    race.GetRecommendedCars({cars.camaro(), cars.agera(), cars.civic(), cars.nemesis()}, recommended, /*maxCars=*/2);
    std::vector<std::string> ids;
    for (const Row<DCar> car : recommended) ids.push_back(car->id);
    return ids;
  }
};

// The agera drops out as a car of others, and the civic as the weakest of the three owned cars.
// ElementsAre also checks the order, with the nemesis first.
TEST_F(RecommendedCars, AreTheStrongestOfThePlayer) { EXPECT_THAT(Recommend(), testing::ElementsAre("nemesis", "camaro")); }

TEST_F(RecommendedCars, AreHeavyForTakedowns) {
  // The mode alone changes the ranking: the camaro moves from second place to first.
  race.raceMode = DRace::eRaceMode::Takedown;
  EXPECT_EQ(Recommend().at(0), "camaro");
}

// ---- permitted cars

TEST_F(Garage, SomeEventsNeedALevel) {
  DGameMode event;
  event.userLevelRequired = User().UserLevel();
  EXPECT_TRUE(event.IsLevelHighEnough());
  // The required level itself is enough. One level more than the player has is too much.
  ++event.userLevelRequired;
  EXPECT_FALSE(event.IsLevelHighEnough());
}

TEST_F(Garage, SomeEventsNeedATypeOfCar) {
  DGameMode event;
  event.restrictedCarType = Civic()->DCar()->carType;
  EXPECT_TRUE(event.IsRequiredCarOwned());
  event.restrictedCarType = eCarType::Super;
  EXPECT_FALSE(event.IsRequiredCarOwned());
}

TEST_F(Garage, RacesAcceptCarsOfTheRequiredTierAndOfHigherOnes) {
  DGameMode mode;
  DRace race;
  mode.SelectCar(engine::MakeShared<UserCarData>("g3", "gtx"));
  // The loop compares with Tier2, so it relies on the gtx having this tier. The car then passes
  // for Tier1 and Tier2, and fails for Tier3.
  ASSERT_EQ(Data_Cars::car().gtx()->tier, eCarTier::Tier2);
  for (const eCarTier requiredTier : {eCarTier::Tier1, eCarTier::Tier2, eCarTier::Tier3}) {
    race.restrictedCarTier = requiredTier;
    EXPECT_EQ(mode.IsSelectedCarValid(&race), requiredTier <= eCarTier::Tier2) << int(requiredTier);
  }
}

// ---- cars that the player doesn't have yet

TEST_F(Garage, CarsTellHowToUnlockThem) {
  EXPECT_EQ(Data_Cars::car().challenger1970()->HowToUnlock(), "Find this car in reward cases");
  EXPECT_EQ(Data_Cars::car().camaro()->HowToUnlock(), "Unlocks at Garage Level 10");
}

TEST_F(Garage, CarsThatThePlayersLevelPermitsComeFirst) {
  // As usual for comparison functions, a negative result puts the first argument before the
  // second.
  EXPECT_LT(DCar::SortCars(Data_Cars::car().challenger1970(), Data_Cars::car().camaro()), 0);
}
