#include <array>
#include "core/Timers.h"
#include "core/extensions/CoreExtensions.h"
#include "engine/net/Ciphers.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/cars/paint.h"
#include "game/profile/ServerSyncTimer.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/race/modes/DGameMode.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "tests/profile/Player.h"

using engine::Ref, KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder;

struct Garage : Player {
  Garage() { Start(existingPlayer); }
  static UserGarageData& garage() { return user().GarageData(); }
  static engine::Shared<UserCarData> civic() { return garage().GetCar("g1"); }
  static engine::Shared<UserCarData> escort() { return garage().GetCar("g2"); }
  std::string CarNames(LoanedCars loaned = LoanedCars::Include) {
    std::string ids;
    for (auto& id : garage().ListOfGarage(loaned)) ids += id + " ";
    return ids;
  }
  // Have the game fetch the details of all cars, or of those that it doesn't know completely, and the server answer with this.
  int RefreshAll(const char* json) {
    Answer("carGetAllDetails", json);
    return AwaitAnswer([&](auto callback) { garage().GetMyCarsDetails({.forceRefreshAll = true}, callback); });
  }
  int RefreshIncomplete(const char* json) {
    Answer("carGetAllDetails", json);
    return AwaitAnswer([&](auto callback) { garage().GetMyCarsDetails({.forceRefreshAll = false}, callback); });
  }
};

TEST_F(Garage, HasTheCarsThatTheServerLists) {
  EXPECT_EQ(garage().HashOfGarage(LoanedCars::Include), engine::ToHex(engine::Md5("civicescort")));
  RefreshAll(
      R"({"cars": {"g2": {"name": "escort", "loanExpires": 1, "upgrade": 5000}, "g3": {"name": "nemesis", "display": "Car=nemesis", "upgrade": 0},
              "g4": {"name": "no such car", "upgrade": 0}}})");
  EXPECT_EQ(CarNames(), "escort nemesis ") << "cars missing in a full answer are removed";
  EXPECT_EQ(CarNames(LoanedCars::Exclude), "nemesis ");
  EXPECT_TRUE(logged.Has("unknown car"));
  garage().LoadLocalCache();  // the next start
  EXPECT_TRUE(garage().GetSpecialCar("g2")->IsSpecialCar());
  bool isSpecial = false;
  EXPECT_TRUE(garage().GetTypeOfCarFromGarage(Data_Cars::car().escort(), &isSpecial));
  EXPECT_TRUE(isSpecial);
  garage().MigrateSpecialCarToGarage("g2");
  EXPECT_EQ(CarNames(LoanedCars::Exclude), "escort nemesis ");
  EXPECT_FALSE(escort()->IsSpecialCar());

  Answer("carRepairNow", "{}");
  RefreshAll(R"({"cars": {}})");
  EXPECT_EQ(CarNames(), "escort nemesis ") << "an empty answer removes nothing";
}

TEST_F(Garage, AnAnswerAboutSomeCarsRemovesNoOthers) {
  RefreshAll(R"({"cars": {"g1": {"name": "civic"}, "g2": {"name": "escort", "upgrade": 0}, "g5": {"name": "nemesis"}}})");
  ASSERT_EQ(garage().GetCarsThatRequireRefresh().size(), 1u) << "the server has sent only the name of the last car";
  EXPECT_EQ(
      RefreshIncomplete(R"({"cars": {"g5": {"name": "nemesis", "display": "Car=nemesis", "upgrade": 100}}})"), ErrorCode::SUCCESS);
  EXPECT_EQ(Sent("carGetAllDetails")["carIDs"], Value::List{"g5"});
  EXPECT_EQ(CarNames(), "civic escort nemesis ");
  server.Calls();
  EXPECT_EQ(RefreshIncomplete("{}"), ErrorCode::SUCCESS);
  EXPECT_EQ(server.Calls(), "") << "a call was sent although the details of all cars are known";
}

TEST_F(Garage, AddsCars) {
  Answer("carAdd",
      R"({"carID": "g9", "carDetails": {"name": "challenger1970", "display": "Car=challenger1970", "upgrade": 0}, "items": {"c_Cash": 400}})");
  EXPECT_EQ(AwaitAnswer([&](auto callback) { garage().AddMissingDefaultCar(Data_Cars::car().challenger1970(), callback); }),
      ErrorCode::SUCCESS);
  EXPECT_TRUE(garage().GetCar("g9")->IsNew());
  EXPECT_EQ(user().Cash(), 400);
  const Value sent = Sent("carAdd");
  EXPECT_EQ(sent["carName"], "challenger1970");
  EXPECT_GE(sent["preset"].AsLong(), 1);
  EXPECT_GT(sent["carParts"]["challenger1970"].Count(), 0);
  EXPECT_GT(sent["pi"].AsLong(), 0);

  EXPECT_EQ(AwaitAnswer([&](auto callback) { garage().AddCar(nullptr, callback); }), ErrorCode::GARAGE_CAR_INVALID);
}

TEST_F(Garage, SellsCars) {
  EXPECT_EQ(AwaitAnswer([&](auto callback) { garage().RemoveCar("g77", callback); }), ErrorCode::GARAGE_CAR_DOES_NOT_EXIST);
  RefreshAll(R"({"cars": {"g1": {"name": "civic"}, "g2": {"name": "escort"}, "g9": {"name": "nemesis"}}})");
  Answer("carSell", R"({"soldCarID": "g9"})");
  EXPECT_EQ(AwaitAnswer([&](auto callback) { garage().RemoveCar("g9", callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(CarNames(), "civic escort ");
  Refuse("carSell", ErrorCode::GARAGE_CAR_DOES_NOT_EXIST);
  EXPECT_EQ(AwaitAnswer([&](auto callback) { garage().RemoveCar("g1", callback); }), ErrorCode::GARAGE_CAR_DOES_NOT_EXIST);
  EXPECT_EQ(CarNames(), "escort ") << "cars that the server doesn't have are removed";
  garage().RemoveAllCars();
  EXPECT_TRUE(world::Await([&] { return CarNames().empty(); }));
}

TEST_F(Garage, KnowsWhichPartsAreUnlockedAndNew) {
  const Row<DCar> car = Data_Cars::car().civic();
  const std::vector<Row<DPart>> paints = DPart::GetPartsForCar(car, DPart::ePartType::Paint);
  const Row<DPart> seen = paints.at(1), unseen = paints.at(2), locked = paints.at(3);
  const Row<DPart> fitted = UserCarData::Descriptor(car->defaultParts).GetPart(DPart::ePartType::Paint);
  Answer("carGetAllDetails",
      ("{\"cars\": {}, \"carParts\": {\"civic\": {\"" + seen->id + "\": 0, \"" + unseen->id + "\": 1, \"" + fitted->id +
          "\": 1, \"" + locked->id + "\": 2}}}")
          .c_str());
  AwaitAnswer([&](auto callback) { garage().GetMyCarsDetails({.forceRefreshAll = true}, callback); });
  for (int run = 0; run < 2; ++run) {  // as received, then as stored locally
    EXPECT_TRUE(garage().IsCustomisePartUnlocked(car, seen));
    EXPECT_TRUE(garage().IsCustomisePartUnlocked(car, unseen));
    EXPECT_FALSE(garage().IsCustomisePartUnlocked(car, locked));
    EXPECT_FALSE(garage().IsCustomisePartNew(car, seen));
    EXPECT_TRUE(garage().IsCustomisePartNew(car, unseen));
    EXPECT_FALSE(garage().IsCustomisePartNew(car, fitted));
    EXPECT_TRUE(garage().GetPurchasesForCar(car)->contains("none"));
    garage().LoadLocalCache();
  }
  garage().SetPartAsNotNew(car, unseen);
  EXPECT_FALSE(garage().IsCustomisePartNew(car, unseen));
}

// ---- one car

TEST_F(Garage, AnUpgradeRaisesTheCarAndUnlocksParts) {
  Answer("carUpgrade", R"({"carDetails": {"name": "civic", "upgrade": 1000}})");
  EXPECT_EQ(
      AwaitAnswer([&](auto callback) { civic()->UpgradeCarCashAndCards(3, callback); }), ErrorCode::CAR_UPGRADE_ALREADY_AT_LEVEL);
  EXPECT_EQ(
      civic()->GetUpgradeState(), civic()->GetNumberOfCardsToUpgrade() <= 4 ? UpgradeState::Purchase : UpgradeState::NeedCards);
  const int indexBefore = civic()->CurrentPerformanceIndex(), pointsBefore = user().LevelPoints();
  const auto countNewParts = [] {
    return std::ranges::count_if(DPart::GetPartsForCar(civic()->DCar()), [](Row<DPart> part) { return civic()->IsPartNew(part); });
  };
  const auto newPartsBefore = countNewParts();
  EXPECT_EQ(AwaitAnswer([&](auto callback) { civic()->UpgradeCarCashAndCards(0, callback); }), ErrorCode::SUCCESS);
  EXPECT_GT(civic()->GetUpgradeLevel(), 0);
  EXPECT_GT(civic()->CurrentPerformanceIndex(), indexBefore);
  EXPECT_GT(user().LevelPoints(), pointsBefore);
  EXPECT_GT(countNewParts(), newPartsBefore);
  for (Row<DPart> part : DPart::GetPartsForCar(civic()->DCar()))
    if (civic()->IsPartNew(part)) {
      EXPECT_EQ(part->levelUnlocked, civic()->GetUpgradeLevel()) << part->id;
    }
  EXPECT_LT(Sent("carUpgrade")["items"]["u_civic"].AsLong(), 0) << "the upgrade doesn't use up cards";
}

TEST_F(Garage, ARefusedUpgradeReloadsTheLevelReachedOnAnotherDevice) {
  Refuse("carUpgrade", ErrorCode::CAR_UPGRADE_ALREADY_AT_LEVEL);
  Answer("carGetDetails", R"({"carDetails": {"name": "civic", "upgrade": 10000}})");
  EXPECT_EQ(AwaitAnswer([&](auto callback) { civic()->UpgradeCarCashAndCards(civic()->GetUpgradeLevel(), callback); }),
      ErrorCode::CAR_UPGRADE_ALREADY_AT_LEVEL);
  EXPECT_TRUE(civic()->IsMaxUpgradeLevel());
}

TEST_F(Garage, TheLastLevelUnlocksThePartsOfAllLevels) {
  for (const char* name : {"toyota86", "impala", "challenger1970"}) {
    RefreshAll((R"({"cars": {"g3": {"name": ")" + std::string(name) + R"(", "upgrade": 10000}}})").c_str());
    const engine::Shared<UserCarData> car = garage().GetCar("g3");
    for (Row<DPart> part : DPart::GetPartsForCar(car->DCar()))
      EXPECT_EQ(car->IsPartOwned(part), part->levelUnlocked >= 0) << part->id;
    garage().SetAllPartForLevelNew(car->DCar(), car->GetUpgradeLevel());
    EXPECT_TRUE(car->IsPartNew(DPart::GetPartsForCar(car->DCar(), DPart::ePartType::Hood).back())) << name;
  }
}

TEST_F(Garage, DamageDeterminesWhetherACarCanRace) {
  const auto car = escort();
  const struct {
    int damage;
    DamageState state;
    bool drivable;
  } cases[] = {{0, DamageState::Fine, true}, {49, DamageState::Fine, true}, {60, DamageState::Warning, true},
      {80, DamageState::Totalled, false}};
  for (auto& c : cases) {
    car->ParseCarDamage(Value::Map{{"damage", c.damage}, {"next", 1800000100}, {"changeInterval", 300}});
    EXPECT_EQ(car->DamageState(), c.state) << c.damage;
    EXPECT_EQ(car->IsCarDrivable(), c.drivable) << c.damage;
    EXPECT_GE(car->RepairCost(), 100);
    EXPECT_EQ(car->IsRepairInProgress(), c.damage > 0);
  }
}

TEST_F(Garage, DamageIsRepairedOverTime) {
  Timers::Instance();  // updates the timers of repairs
  const auto car = escort();
  car->ParseCarDamage(Value::Map{{"damage", 80}, {"next", 1800000100}, {"changeInterval", 300}});
  world::Frames(60, 1);  // one minute
  EXPECT_FLOAT_EQ(car->Damage(), .8f);
  world::Frames(700, 1);  // the interval of five minutes has too many ticks for an int
  EXPECT_FLOAT_EQ(car->Damage(), .77f);
}

TEST_F(Garage, AnInstantRepairIsRequestedOnce) {
  const auto car = escort();
  Answer("carRepairNow", R"({"carDetails": {"name": "escort", "damage": 0}, "items": {"c_Cash": 1}})");
  EXPECT_EQ(AwaitAnswer([&](auto callback) { car->InstantRepairCar(callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(car->Damage(), 0);
  server.Calls();
  EXPECT_EQ(AwaitAnswer([&](auto callback) { car->InstantRepairCar(callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(server.Calls(), "") << "a repair was requested for an undamaged car";
}

TEST_F(Garage, ARefusedRepairReloadsTheDamage) {
  const auto car = escort();
  car->ParseCarDamage(Value::Map{{"damage", 10}, {"next", 1900000000}, {"changeInterval", 300}});
  Refuse("carRepairNow", ErrorCode::REPAIRS_NO_LONGER_FREE);
  Answer("carGetAllDetails", R"({"cars": {"g2": {"name": "escort", "display": "Car=escort", "upgrade": 0, "damage": 40}}})");
  EXPECT_EQ(AwaitAnswer([&](auto callback) { car->InstantRepairCar(callback); }), ErrorCode::SUCCESS);
  EXPECT_FLOAT_EQ(car->Damage(), .4f);
  Refuse("carSpeedupRepair", 700);
  EXPECT_EQ(AwaitAnswer([&](auto callback) { car->SpeedUpRepair(callback); }), 700);
}

TEST_F(Garage, RepairsAreFreeDuringTheTutorials) {
  for (const bool isNew : {true, false}) {
    if (!isNew) user().TutorialData().ForceSetAllTutorialProgressComplete();
    escort()->ParseCarDamage(Value::Map{{"damage", 60}, {"next", 1900000000}, {"changeInterval", 300}});
    const int price = escort()->RepairCost();
    EXPECT_EQ(AwaitAnswer([&](auto callback) { escort()->InstantRepairCar(callback); }), ErrorCode::SUCCESS);
    EXPECT_EQ(Sent("carRepairNow")["items"]["c_Cash"].AsInt(), isNew ? 0 : -price);
  }
}

static UserCarData::Descriptor WithAnotherPaint(UserCarData& car) {
  UserCarData::Descriptor look = car.CarCustomiseData();
  look.SetPart(DPart::GetPartsForCar(car.DCar(), DPart::ePartType::Paint).at(5));
  return look;
}

TEST_F(Garage, ALookIsTriedOnAndSaved) {
  const auto car = civic();
  int changes = 0;
  const auto subscription = UserCarData::OnCustomisationVisualsChanged.Add([&] { ++changes; });
  const UserCarData::Descriptor red = WithAnotherPaint(*car);
  EXPECT_EQ(AwaitAnswer([&](auto callback) { car->SendChangedVisualsToServer(callback); }), ErrorCode::SUCCESS);
  car->SetVisualsChanged(red);
  EXPECT_TRUE(car->HasCustomiseDataChanged());
  EXPECT_EQ(car->CarCustomiseData(), red);
  Answer("carCosmetics", ("{\"carDetails\": {\"name\": \"civic\", \"display\": \"" + red.Serialize() + "\"}}").c_str());
  EXPECT_EQ(AwaitAnswer([&](auto callback) { car->SendChangedVisualsToServer(callback); }), ErrorCode::SUCCESS);
  EXPECT_FALSE(car->HasCustomiseDataChanged());
  car->ResetCarVisuals();
  EXPECT_EQ(car->CarCustomiseData(), red);
  EXPECT_EQ(changes, 2);
}

TEST_F(Garage, FavouriteLooksComeFromTheServer) {
  const auto car = civic();
  const UserCarData::Descriptor red = WithAnotherPaint(*car);
  car->SetVisualsChanged(red);
  EXPECT_EQ(car->GetNextFavouriteSlotCost(), 10);
  EXPECT_TRUE(car->CanSaveFavourite());
  Answer("carStoreBodykit",
      ("{\"carDetails\": {\"name\": \"civic\", \"slots\": 7, \"bodykitSlots\": {\"1\": \"" + red.Serialize() + "\"}}}").c_str());
  EXPECT_EQ(AwaitAnswer([&](auto callback) { car->AddFavourite(red, nullptr, callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(car->GetCurrentCustomiseDataFavouriteIndex(), 0);
  EXPECT_EQ(car->GetNextFavouriteSlotCost(), 30);
  EXPECT_FALSE(car->CanSaveFavourite());
  garage().LoadLocalCache();
  EXPECT_EQ(civic()->GetFavouriteCount(), 1);
  EXPECT_EQ(civic()->GetFavourite(1), nullptr);
}

TEST_F(Garage, ANewCarHasItsDefaultLook) {
  const std::string own = Data_Cars::car().escort()->GetPresetSerializedDescriptor(0);
  const std::string details = "{\"name\": \"escort\", \"preset\": 1, \"slots\": 5, \"upgrade\": 0, \"display\": \"" + own + "\"}";
  Answer("carAdd", ("{\"carID\": \"new\", \"carDetails\": " + details + "}").c_str());
  Answer("carGetAllDetails", ("{\"cars\": {\"new\": " + details + "}}").c_str());
  EXPECT_EQ(AwaitAnswer([&](auto callback) { garage().AddCar(Data_Cars::car().escort(), callback); }), ErrorCode::SUCCESS);
  const auto car = garage().GetCar("new");
  for (const char* source : {"after adding the car", "after reloading all cars"}) {
    EXPECT_FALSE(car->HasCustomiseDataChanged()) << source;
    EXPECT_FALSE(car->CanSaveFavourite()) << source;
    EXPECT_EQ(
        AwaitAnswer([&](auto callback) { garage().GetMyCarsDetails({.forceRefreshAll = true}, callback); }), ErrorCode::SUCCESS);
  }
}

TEST_F(Garage, RandomisingChoosesAnotherOwnedPart) {
  const auto car = civic();
  const Ref<Vehicle> vehicle = VehicleBuilder::Build(car->CarCustomiseData());
  UserCarData::Descriptor wanted = car->CarCustomiseData();
  const std::vector<Row<DPart>> paints = DPart::GetPartsForCar(car->DCar(), DPart::ePartType::Paint);
  const auto find = [&](bool isOwned) {
    return *std::ranges::find_if(
        paints, [&](Row<DPart> paint) { return car->IsPartOwned(paint) == isOwned && paint != wanted.GetPart(paint->partType); });
  };
  const Row<DPart> owned = find(true), locked = find(false);
  car->RandomiseCar(vehicle, DPart::ePartType::Paint, {wanted.GetPart(DPart::ePartType::Paint), owned, locked});
  EXPECT_EQ(car->CarCustomiseData(), wanted.SetPart(owned)) << "only the chosen part changes";
}

TEST_F(Garage, ARaceRecommendsTheStrongestCars) {
  RefreshAll(R"({"cars": {"g1": {"name": "civic", "upgrade": 0}, "g3": {"name": "nemesis", "upgrade": 0},
                       "g4": {"name": "camaro", "upgrade": 5000}}})");
  DGameMode mode;
  DRace race;
  race.gameMode = &mode;
  auto& cars = Data_Cars::car();
  std::vector<Row<DCar>> recommended;
  race.GetRecommendedCars({cars.camaro(), cars.agera(), cars.civic(), cars.nemesis()}, recommended, 2);
  EXPECT_EQ(recommended, (std::vector<Row<DCar>>{cars.nemesis(), cars.camaro()}));
  race.raceMode = DRace::eRaceMode::Takedown;
  recommended.clear();
  race.GetRecommendedCars({cars.camaro(), cars.civic(), cars.nemesis()}, recommended, 2);
  EXPECT_EQ(recommended[0], cars.camaro()) << "takedowns need heavy cars";
}

TEST_F(Garage, CarsTellHowToUnlockThem) {
  EXPECT_EQ(Data_Cars::car().challenger1970()->HowToUnlock(), "Find this car in reward cases");
  EXPECT_EQ(Data_Cars::car().camaro()->HowToUnlock(), "Unlocks at Garage Level 10");
  EXPECT_LT(DCar::SortCars(Data_Cars::car().challenger1970(), Data_Cars::car().camaro()), 0)
      << "cars that the player's level permits come first";
}

TEST_F(Garage, DeterminesWhichRacesItsCarsMayEnter) {
  DGameMode event;
  for (const int missingLevels : {0, 1}) {
    event.userLevelRequired = user().UserLevel() + missingLevels;
    EXPECT_EQ(event.IsLevelHighEnough(), missingLevels == 0);
  }
  for (auto [type, isOwned] : {std::pair{civic()->DCar()->carType, true}, {eCarType::Super, false}}) {
    event.restrictedCarType = type;
    EXPECT_EQ(event.IsRequiredCarOwned(), isOwned);
  }
  DGameMode any;
  DRace race;
  any.SelectCar(engine::MakeShared<UserCarData>("g3", "gtx"));
  for (auto [tier, isAllowed] : {std::pair{eCarTier::Tier1, true}, {eCarTier::Tier2, true}, {eCarTier::Tier3, false}}) {
    race.restrictedCarTier = tier;
    EXPECT_EQ(any.IsSelectedCarValid(&race), isAllowed) << "races accept cars of the required tier and of higher ones";
  }
}

// ---- values that change over time

TEST(ServerSyncTimer, StepsUntilItsLimit) {
  constexpr int64_t second = engine::Clock::TicksPerSecond, start = DateTimeHelpers::Epoch + 1000 * second;
  const struct {
    const char* description;
    const char* data;
    std::array<int, 4> values;  // after 0, 1, 25 and 100 s
  } cases[] = {
      {.description = "falls to its limit",
          .data = R"({"direction": "decrease", "qty": 5, "changeAmount": 2, "changeInterval": 10, "limit": 1, "next": 1000})",
          .values = {3, 3, 1, 1}},
      {.description = "grows to its limit",
          .data = R"({"direction": "increase", "qty": 0, "changeAmount": 1, "changeInterval": 10, "outerLimit": 3, "next": 1000})",
          .values = {1, 1, 3, 3}},
      {.description = "starts beyond a soft limit, and stays there",
          .data = R"({"direction": "increase", "qty": 9, "changeAmount": 1, "changeInterval": 10, "softLimit": 5, "next": 1000})",
          .values = {9, 9, 9, 9}},
      {.description = "grows without a limit",
          .data = R"({"direction": "increase", "qty": 0, "changeAmount": 1, "changeInterval": 10, "next": 1000})",
          .values = {1, 1, 3, 11}},
      {.description = "is stopped",
          .data = R"({"direction": "increase", "qty": 4, "changeAmount": 1, "changeInterval": 10, "limit": 9, "next": -1})",
          .values = {4, 4, 4, 4}},
  };
  for (auto& c : cases) {
    SCOPED_TRACE(c.description);
    ServerSyncTimer timer;
    timer.SyncFromServer(engine::ReadJson(c.data));
    std::array<int, 4> values{};
    for (size_t i = 0; i < values.size(); ++i) {
      constexpr int64_t seconds[] = {0, 1, 25, 100};
      timer.Update(start + seconds[i] * second);
      values[i] = timer.Current();
    }
    EXPECT_EQ(values, c.values);
  }
}

TEST(ServerSyncTimer, TellsWhenARepairWillBeComplete) {
  constexpr int64_t second = engine::Clock::TicksPerSecond, start = DateTimeHelpers::Epoch + 1000 * second;
  ServerSyncTimer repair;
  repair.SyncFromServerForCarRepair(3, start, second);
  EXPECT_EQ(repair.GetTimeWhenWillReachValue(3), 0);
  const int64_t completion = repair.GetTimeWhenWillReachValue(0);
  repair.Update(completion - 1);
  EXPECT_EQ(repair.Current(), 1);
  repair.Update(completion);
  EXPECT_EQ(repair.Current(), 0);
}
