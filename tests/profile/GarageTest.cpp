#include "engine/net/Ciphers.h"
#include "game/data/sheets/cars/car.h"
#include "game/race/modes/DGameMode.h"
#include "tests/profile/Garage.h"

// In all these tests, "g1" is the player's civic and "g2" the escort; see existingPlayer.

// ---- cars

TEST_F(Garage, IsComparedWithTheServerByAHashOfItsCars) {
  EXPECT_EQ(GarageData().HashOfGarage(LoanedCars::Include), engine::ToHex(engine::Md5("civicescort"))) << "their ids in order";
}

TEST_F(Garage, ACompleteAnswerReplacesAllCars) {
  RefreshAll(R"({"cars": {"g3": {"name": "nemesis", "upgrade": 0}, "g4": {"name": "no such car", "upgrade": 0}}})");
  EXPECT_EQ(CarNames(), "nemesis ");
  EXPECT_TRUE(logged.Has("unknown car"));
  RefreshAll(R"({"cars": {}})");
  EXPECT_EQ(CarNames(), "nemesis ") << "an empty answer removes nothing";
}

TEST_F(Garage, AReturnedCarLeavesEvenIfThePlayerOwnsTheSameModel) {
  RefreshAll(R"({"cars": {"g2": {"name": "escort", "upgrade": 0}, "lent": {"name": "escort", "upgrade": 0, "loanExpires": 1}}})");
  ASSERT_TRUE(GarageData().GetSpecialCar("lent"));
  RefreshAll(R"({"cars": {"g2": {"name": "escort", "upgrade": 0}}})");
  EXPECT_FALSE(GarageData().GetSpecialCar("lent"));
  EXPECT_TRUE(GarageData().GetCar("g2"));
}

TEST_F(Garage, KeepsTheLoanedCarOfAWonSeries) {
  RefreshAll(R"({"cars": {"g2": {"name": "escort", "upgrade": 5000, "loanExpires": 1}, "g3": {"name": "nemesis", "upgrade": 0}}})");
  GarageData().LoadLocalCache();  // loads the stored data, as after a restart
  EXPECT_EQ(CarNames(LoanedCars::Include), "escort nemesis ");
  EXPECT_EQ(CarNames(LoanedCars::Exclude), "nemesis ");
  EXPECT_TRUE(GarageData().GetSpecialCar("g2")->IsSpecialCar());
  EXPECT_EQ(GarageData().GetTypeOfCarFromGarage(Data_Cars::car().escort(), LoanedCars::Include), GarageData().GetSpecialCar("g2"));

  GarageData().MigrateSpecialCarToGarage("g2");
  EXPECT_EQ(CarNames(LoanedCars::Exclude), "escort nemesis ");
  EXPECT_FALSE(Escort()->IsSpecialCar());
}

TEST_F(Garage, AnAnswerAboutSomeCarsRemovesNoOthers) {
  RefreshAll(R"({"cars": {"g1": {"name": "civic"}, "g2": {"name": "escort", "upgrade": 0}, "g5": {"name": "nemesis"}}})");
  ASSERT_EQ(GarageData().GetCarsThatRequireRefresh().size(), 1u) << "the server has sent only the name of the last car";
  const char* const missingDetails = R"({"cars": {"g5": {"name": "nemesis", "display": "Car=nemesis", "upgrade": 100}}})";
  EXPECT_EQ(RefreshIncomplete(missingDetails), ErrorCode::SUCCESS);
  EXPECT_EQ(Sent("carGetAllDetails")["carIDs"], Value::List{"g5"});
  EXPECT_EQ(CarNames(), "civic escort nemesis ");
  server.ForgetCalls();
  EXPECT_EQ(RefreshIncomplete("{}"), ErrorCode::SUCCESS);
  EXPECT_EQ(server.TakeCalls(), "") << "a call was sent although the details of all cars are known";
}

TEST_F(Garage, AddsCars) {
  Answer("carAdd", R"({"carID": "g9", "items": {"c_Cash": 400},
      "carDetails": {"name": "challenger1970", "display": "Car=challenger1970", "upgrade": 0}})");
  AwaitSuccess([](auto callback) { GarageData().AddMissingDefaultCar(Data_Cars::car().challenger1970(), callback); });
  EXPECT_TRUE(GarageData().GetCar("g9")->IsNew());
  EXPECT_EQ(User().Cash(), 400);
  const Value sent = Sent("carAdd");
  EXPECT_EQ(sent["carName"], "challenger1970");
  EXPECT_GE(sent["preset"].AsLong(), 1) << "the server counts presets from 1";
  EXPECT_GT(sent["carParts"]["challenger1970"].Count(), 0);
  EXPECT_GT(sent["pi"].AsLong(), 0);
}

TEST_F(Garage, CannotAddNoCar) {
  EXPECT_EQ(AwaitAnswer([](auto callback) { GarageData().AddCar(nullptr, callback); }), ErrorCode::GARAGE_CAR_INVALID);
}

TEST_F(Garage, SellsCars) {
  Answer("carSell", R"({"soldCarID": "g2"})");
  AwaitSuccess([](auto callback) { GarageData().RemoveCar("g2", callback); });
  EXPECT_EQ(CarNames(), "civic ");
}

TEST_F(Garage, RemovesCarsThatTheServerDoesNotHave) {
  Refuse("carSell", ErrorCode::GARAGE_CAR_DOES_NOT_EXIST);
  for (const char* guid : {"g1", "no such car"})
    EXPECT_EQ(AwaitAnswer([&](auto callback) { GarageData().RemoveCar(guid, callback); }), ErrorCode::GARAGE_CAR_DOES_NOT_EXIST);
  EXPECT_EQ(CarNames(), "escort ");
}

TEST_F(Garage, CanRemoveAllCars) {
  GarageData().RemoveAllCars();
  EXPECT_TRUE(world::Await([] { return CarNames().empty(); }));
}

// ---- parts

TEST_F(Garage, KnowsWhichPartsAreUnlockedAndNew) {
  const Row<DCar> car = Data_Cars::car().civic();
  const std::vector<Row<DPart>> paints = DPart::GetPartsForCar(car, DPart::ePartType::Paint);
  const Row<DPart> seen = paints.at(1), unseen = paints.at(2), locked = paints.at(3);
  const Row<DPart> fitted = UserCarData::Descriptor(car->defaultParts).GetPart(DPart::ePartType::Paint);
  constexpr int isSeen = 0, isNew = 1, isLocked = 2;  // the server's values
  // Other servers answer with the state of each part. The game's own server only lists the unlocked parts.
  const Value parts = Value::Map{{seen->id, isSeen}, {unseen->id, isNew}, {fitted->id, isNew}, {locked->id, isLocked}};
  RefreshAll(R"({"cars": {}, "carParts": {"civic": )" + engine::WriteJson(parts) + "}}");
  for (const char* source : {"from the server", "from the local cache"}) {
    SCOPED_TRACE(source);
    EXPECT_TRUE(GarageData().IsCustomisePartUnlocked(car, seen));
    EXPECT_TRUE(GarageData().IsCustomisePartUnlocked(car, unseen));
    EXPECT_FALSE(GarageData().IsCustomisePartUnlocked(car, locked));
    EXPECT_FALSE(GarageData().IsCustomisePartNew(car, seen));
    EXPECT_TRUE(GarageData().IsCustomisePartNew(car, unseen));
    EXPECT_FALSE(GarageData().IsCustomisePartNew(car, fitted)) << "the car came with this paint";
    EXPECT_TRUE(GarageData().GetPurchasesForCar(car)->contains("none")) << "every car can do without a part";
    GarageData().LoadLocalCache();
  }
  GarageData().SetPartAsNotNew(car, unseen);
  EXPECT_FALSE(GarageData().IsCustomisePartNew(car, unseen));
}

// ---- races

TEST_F(Garage, ARaceRecommendsTheStrongestCars) {
  RefreshAll(R"({"cars": {"g1": {"name": "civic", "upgrade": 0}, "g3": {"name": "nemesis", "upgrade": 0},
                       "g4": {"name": "camaro", "upgrade": 5000}}})");
  DGameMode mode;
  DRace race;
  race.gameMode = &mode;
  auto& cars = Data_Cars::car();
  std::vector<Row<DCar>> recommended;
  race.GetRecommendedCars({cars.camaro(), cars.agera(), cars.civic(), cars.nemesis()}, recommended, 2);
  EXPECT_EQ(recommended, (std::vector<Row<DCar>>{cars.nemesis(), cars.camaro()})) << "the strongest of the player's cars first";
  race.raceMode = DRace::eRaceMode::Takedown;
  recommended.clear();
  race.GetRecommendedCars({cars.camaro(), cars.civic(), cars.nemesis()}, recommended, 2);
  EXPECT_EQ(recommended[0], cars.camaro()) << "takedowns need heavy cars";
}

TEST_F(Garage, CarsTellHowToUnlockThem) {
  EXPECT_EQ(Data_Cars::car().challenger1970()->HowToUnlock(), "Find this car in reward cases");
  EXPECT_EQ(Data_Cars::car().camaro()->HowToUnlock(), "Unlocks at Garage Level 10");
}

TEST_F(Garage, CarsThatThePlayersLevelPermitsComeFirst) {
  EXPECT_LT(DCar::SortCars(Data_Cars::car().challenger1970(), Data_Cars::car().camaro()), 0);
}

TEST_F(Garage, EventsNeedTheirLevelAndTypeOfCar) {
  DGameMode event;
  for (const int missingLevels : {0, 1}) {
    event.userLevelRequired = User().UserLevel() + missingLevels;
    EXPECT_EQ(event.IsLevelHighEnough(), missingLevels == 0);
  }
  event.restrictedCarType = Civic()->DCar()->carType;
  EXPECT_TRUE(event.IsRequiredCarOwned());
  event.restrictedCarType = eCarType::Super;
  EXPECT_FALSE(event.IsRequiredCarOwned());
}

TEST_F(Garage, RacesAcceptCarsOfTheRequiredTierAndOfHigherOnes) {
  DGameMode mode;
  DRace race;
  mode.SelectCar(engine::MakeShared<UserCarData>("g3", "gtx"));  // tier 2
  for (const eCarTier tier : {eCarTier::Tier1, eCarTier::Tier2, eCarTier::Tier3}) {
    race.restrictedCarTier = tier;
    EXPECT_EQ(mode.IsSelectedCarValid(&race), tier <= eCarTier::Tier2) << int(tier);
  }
}
