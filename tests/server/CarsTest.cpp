// Purchase, upgrades, looks, damage and repair of cars.
#include <algorithm>
#include "game/profile/UserCarData.h"
#include "tests/server/Device.h"

using engine::Value;

namespace {

struct CarsTest : PlayerTest {
  // Prices of a civic's first two upgrades
  static constexpr int firstLevelCash = 1500, firstLevelCards = 5;
  static constexpr int secondLevelCash = 2000, secondLevelCards = 10;

  Value Upgrade(const std::string& car, int level, Value::Map items) {
    return device.Call("carUpgrade",
        Value::Map{
            {"carID", car}, {"carUpgrade", Device::UpgradeShare(level)}, {"carUpgradeLevel", level}, {"items", std::move(items)}});
  }
  int RepairNow(const std::string& car) {  // returns the error code
    device.Call("carRepairNow", Value::Map{{"carID", car}});
    return device.error;
  }
  int64_t DamageOf(const std::string& car) {  // percent
    return device.Call("carGetDetails", Value::Map{{"carID", car}})["carDetails"]["damage"].AsLong();
  }
  static constexpr int lastTutorialStep = 99;  // after this step, repairs cost cash
  void CompleteTutorialStep(int step) {
    const std::string steps = "{\"EndlessTakedown\":" + std::to_string(step) + "}";
    device.Call("sessionKeepAlive", Value::Map{{"data", Value::Map{{"tutorial", steps}}}});
  }
};

TEST_F(CarsTest, EachCarIsBoughtOnce) {
  EXPECT_FALSE(device.AddCar("civic").empty());
  device.AddCar("civic");
  EXPECT_EQ(device.error, ErrorCode::CAR_ALREADY_OWNED);
  device.AddCar("batmobile");
  EXPECT_EQ(device.error, ErrorCode::GARAGE_CAR_INVALID);
}

TEST_F(CarsTest, UpgradesCostCashAndCards) {
  const std::string car = device.AddCar("civic");
  device.Give("c_Cash", firstLevelCash);
  device.Give("u_civic", firstLevelCards);
  Upgrade(car, 1, {{"c_Cash", -1}, {"u_civic", -firstLevelCards}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR) << "the first level was sold for a single coin";
  EXPECT_EQ(Upgrade(car, 1, {{"c_Cash", -firstLevelCash}, {"u_civic", -firstLevelCards}})["carDetails"]["upgrade"].AsLong(),
      Device::UpgradeShare(1));
  EXPECT_EQ(device.AmountOf("c_Cash"), 0);
}

TEST_F(CarsTest, UpgradesAreNeitherRepeatedNorTakenBack) {
  const std::string car = device.AddCar("civic");
  device.Give("c_Cash", 2 * firstLevelCash);
  device.Give("u_civic", 2 * firstLevelCards);
  for (const int error : {ErrorCode::SUCCESS, ErrorCode::CAR_UPGRADE_ALREADY_AT_LEVEL}) {
    Upgrade(car, 1, {{"c_Cash", -firstLevelCash}, {"u_civic", -firstLevelCards}});
    EXPECT_EQ(device.error, error);
  }
  Upgrade(car, 0, {});
  EXPECT_EQ(device.error, ErrorCode::CAR_UPGRADE_CANNOT_DOWNGRADE);
}

TEST_F(CarsTest, TwoUpgradesRaiseThePlayersLevel) {
  const std::string car = device.AddCar("civic");
  const auto levelUp = [&] {
    device.Call("profileLevelUp",
        Value::Map{{"newUserLevel", 2}, {"caseID", "LevelUp"}, {"caseType", "LevelUp"}, {"caseCategory", "instant"}});
    return device.error;
  };
  device.Give("c_Cash", firstLevelCash + secondLevelCash);
  device.Give("u_civic", firstLevelCards + secondLevelCards);
  Upgrade(car, 1, {{"c_Cash", -firstLevelCash}, {"u_civic", -firstLevelCards}});
  EXPECT_EQ(levelUp(), ErrorCode::UNKNOWN_ERROR);
  Upgrade(car, 2, {{"c_Cash", -secondLevelCash}, {"u_civic", -secondLevelCards}});
  EXPECT_EQ(levelUp(), ErrorCode::SUCCESS);
}

TEST_F(CarsTest, GoldReplacesMissingCash) {
  const std::string car = device.AddCar("civic");
  constexpr int missingCash = 170;
  device.Give("c_Cash", firstLevelCash - missingCash);
  device.Give("u_civic", firstLevelCards);
  Upgrade(car, 1, {{"c_Cash", missingCash - firstLevelCash}, {"c_Gold", -9}, {"u_civic", -firstLevelCards}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR) << "170 cash were sold for less than 10 gold";
  Upgrade(car, 1, {{"c_Cash", missingCash - firstLevelCash}, {"c_Gold", -10}, {"u_civic", -firstLevelCards}});
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
}

TEST_F(CarsTest, TheLastCarIsOnlySoldOnRequest) {
  const std::string car = device.AddCar("civic");
  device.Call("carSell", Value::Map{{"carID", car}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  EXPECT_EQ(device.Call("carSell", Value::Map{{"carID", car}, {"canRemoveLastCar", 1}})["soldCarID"].AsText(), car);
  EXPECT_EQ(device.Call("carGetAllDetails")["cars"].Count(), 0u);
}

// A positive amount of gold is a gift to the player, not a payment. But converted to cash, this amount would overflow to a negative
// number, which the server must not accept as a payment.
TEST_F(CarsTest, OverflowingPricesPayNothing) {
  const std::string car = device.AddCar("civic");
  device.Give("u_civic", firstLevelCards);
  constexpr int64_t gift = 600'000'000'000'000'000;
  Upgrade(car, 1, {{"c_Gold", gift}, {"u_civic", -firstLevelCards}});
  EXPECT_EQ(device.error, ErrorCode::PARSE_SERVER_DATA_FAILURE) << "the server accepts an integer that a double can't hold exactly";
  ExpectUnharmed();
}

TEST_F(CarsTest, OnlyOwnedPartsAreSaved) {
  const std::string car = device.AddCar("civic");
  const auto save = [&](const std::string& look) {
    device.Call("carCosmetics", Value::Map{{"carID", car}, {"carDisplay", look}});
    return device.error;
  };
  EXPECT_EQ(save("Car=civic;Wing=none;Paint=paint_gloss_redbright"), ErrorCode::SUCCESS);
  for (const char* look :
      {"Car=gtx", "Car=civic;Wing=wing-civicFury", "Car=civic;Hat=red", "Car=civic;Rim=noSuchRim", "Car=civic;=;Wing"})
    EXPECT_EQ(save(look), ErrorCode::UNKNOWN_ERROR) << look;
  EXPECT_EQ(device.Call("carGetDetails", Value::Map{{"carID", car}})["carDetails"]["display"].AsText(),
      "Car=civic;Wing=none;Paint=paint_gloss_redbright");
}

// The sheets name level 20 for some parts, but cars only reach level 19. These parts are unlocked at the highest level.
TEST_F(CarsTest, FullyUpgradedCarsHaveAllPartsOfUpgrades) {
  const std::string car = device.AddCar("toyota86");
  device.UpgradeFully(car, "toyota86");
  device.Call("carCosmetics", Value::Map{{"carID", car}, {"carDisplay", "Car=toyota86;Hood=toyota86_hood_ventrillo"}});
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
}

TEST_F(CarsTest, WonPartsAreAddedToExistingOnes) {
  const std::string car = device.AddCar("civic");
  const auto win = [&](const char* part) {
    const Value answer = device.Call("profileUpdateInventory", Value::Map{{"carParts", Value::Map{{"civic", Value::List{part}}}}});
    EXPECT_TRUE(answer.Has("carParts"));
    EXPECT_TRUE(answer["items"].Count()) << "the game ignores parts in an answer without items";
  };
  for (const char* part : {"wing-civicFury", "rimHyper"}) win(part);
  const Value parts = device.Call("carGetAllDetails")["carParts"]["civic"];
  for (const char* part : {"wing-civicFury", "rimHyper"}) EXPECT_TRUE(std::ranges::count(parts.AsList(), Value(part))) << part;
  device.Call("carCosmetics", Value::Map{{"carID", car}, {"carDisplay", "Car=civic;Wing=wing-civicFury"}});
  EXPECT_EQ(device.error, ErrorCode::SUCCESS) << "the car can't wear a part that was won";
}

TEST_F(CarsTest, SlotsForLooksCostGold) {
  const std::string car = device.AddCar("civic");
  device.Give("c_Gold", 1000);
  const auto buysSlot = [&](int price) {
    device.Call("carBodykitSlots", Value::Map{{"carID", car}, {"items", Value::Map{{"c_Gold", -price}}}});
    return device.error == ErrorCode::SUCCESS;
  };
  for (const int price : {10, 20, 30, 30, 30}) {
    EXPECT_FALSE(buysSlot(price - 1)) << price;
    EXPECT_TRUE(buysSlot(price)) << price;
  }
  EXPECT_FALSE(buysSlot(30)) << "more slots were sold than a car has";
  EXPECT_EQ(device.AmountOf("c_Gold"), startingGold + 1000 - (10 + 20 + 30 + 30 + 30));
}

TEST_F(CarsTest, CarsStoreAsManyLooksAsTheyHaveSlots) {
  const Value look = Value::Map{{"carID", device.AddCar("civic")}, {"carDisplay", "Car=civic"}};
  const int64_t slots = device.Call("carGetDetails", look)["carDetails"]["slots"].AsLong();
  for (int64_t slot = 1; slot <= slots; ++slot) {
    device.Call("carStoreBodykit", look);
    EXPECT_EQ(device.error, ErrorCode::SUCCESS) << slot;
  }
  device.Call("carStoreBodykit", look);
  EXPECT_NE(device.error, ErrorCode::SUCCESS) << "a look was stored although all slots are full";
}

TEST_F(CarsTest, RemovedLooksMakeRoomForOthers) {
  const Value first = Value::Map{{"carID", device.AddCar("civic")}, {"carDisplay", "Car=civic"}};
  const Value second = With(first, {{"carDisplay", "Car=civic;Wing=none"}});
  device.Call("carStoreBodykit", first);
  device.Call("carStoreBodykit", second);
  const Value looks = device.Call("carRemoveBodykit", With(first, {{"bodyKitSlot", 1}}))["carDetails"]["bodykitSlots"];
  ASSERT_EQ(looks.Count(), 1u);
  EXPECT_EQ(looks["1"], second["carDisplay"]);
}

// The player has damaged a car by 80 percent.
struct DamagedCarTest : CarsTest {
  static constexpr int64_t repairInterval = hour / 100;  // s for each percent, since a wreck of the first tier takes an hour
  const std::string car = device.AddCar("civic");

  DamagedCarTest() { EXPECT_EQ(WinRace(StartRace(car), 80)["carDamage"]["damage"].AsLong(), 80); }
};

TEST_F(DamagedCarTest, CantRace) {
  StartRace(car);
  EXPECT_EQ(device.error, ErrorCode::CAR_DAMAGE_TOO_HIGH);
}

TEST_F(DamagedCarTest, IsRepairedByTime) {
  const Value details = device.Call("carGetDetails", Value::Map{{"carID", car}})["carDetails"];
  EXPECT_EQ(details["changeInterval"].AsLong(), repairInterval);
  for (int i = 0; i < 20; ++i) {
    server.PassTime(repairInterval / 2);
    device.Call("carGetAllDetails");  // calls in between don't delay the repair
  }
  EXPECT_EQ(StartRace(car)["carDamage"]["damage"].AsLong(), 80 - 20 / 2);
}

TEST_F(DamagedCarTest, IsRepairedSoonerAfterAnAdvert) {
  EXPECT_EQ(device.Call("carSpeedupRepair", Value::Map{{"carID", car}})["carDetails"]["damage"].AsLong(), 80 - 50)
      << "an advert doesn't save half an hour";
  server.PassTime(repairInterval);
  EXPECT_EQ(DamageOf(car), 30 - 1);
}

TEST_F(CarsTest, LeavingTheGameKeepsTheDamageOfTheRace) {
  const std::string car = device.AddCar("civic");
  const Value race = StartRace(car);
  device.Call("raceAppSuspend", Value::Map{{"raceID", race["raceID"]}, {"carDamage", 40}});
  EXPECT_EQ(DamageOf(car), 40);
}

TEST_F(CarsTest, RepairsAreFreeForBeginners) {
  const std::string car = device.AddCar("civic");
  WinRace(StartRace(car), 50);
  CompleteTutorialStep(1);
  EXPECT_EQ(RepairNow(car), ErrorCode::SUCCESS);
  EXPECT_EQ(RepairNow(car), ErrorCode::CAR_NOT_DAMAGED);
  WinRace(StartRace(car), 50);
  CompleteTutorialStep(lastTutorialStep);
  EXPECT_EQ(RepairNow(car), ErrorCode::REPAIRS_NO_LONGER_FREE);
}

TEST_F(CarsTest, ARepairCostsWhatTheGameShows) {
  const std::string id = device.AddCar("civic");
  CompleteTutorialStep(lastTutorialStep);
  for (const int damage : {1, 20, 30, 60, 79}) {
    const Value left = WinRace(StartRace(id), damage)["carDamage"];
    UserCarData shown(id, "civic");
    shown.ParseServerCarData(Value::Map{{"name", "civic"}, {"display", "Car=civic"}, {"upgrade", 0}, {"damage", damage},
        {"next", left["next"]}, {"changeInterval", left["changeInterval"]}});
    const int price = shown.RepairCost();
    device.Give("c_Cash", price);
    const auto pay = [&](int cash) {
      device.Call("carRepairNow", Value::Map{{"carID", id}, {"items", Value::Map{{"c_Cash", -cash}}}});
    };
    pay(price - 1);
    EXPECT_EQ(device.error, ErrorCode::REPAIRS_NO_LONGER_FREE) << damage;
    pay(price);
    EXPECT_EQ(device.error, ErrorCode::SUCCESS) << damage;
    EXPECT_EQ(device.AmountOf("c_Cash"), 0);
  }
}

}  // namespace
