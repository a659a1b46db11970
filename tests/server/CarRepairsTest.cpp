#include "game/profile/UserCarData.h"
#include "tests/server/ServerTest.h"

namespace {

// Damage that a car gets in races, in percent, and how it is repaired.
struct CarRepairsTest : PlayerTest {
  static constexpr int64_t repairInterval = hour / 100;  // s for each percent, since a wreck of the first tier takes an hour
  const std::string car = device.AddCar("civic");

  // Wins a race in which the car is damaged. Returns the damage, and when the next percent is repaired.
  Value Damage(int percent) { return device.EndRace(device.StartRace(car), {{"carDamage", percent}})["carDamage"]; }
  int64_t CurrentDamage() { return device.Call("carGetDetails", {{"carID", car}})["carDetails"]["damage"].AsLong(); }

  // Repairs the car at once, and returns the error code. price: such as {{"c_Cash", -100}}; without a price, the repair has to be
  // free
  int Repair(Value::Map price = {}) {
    device.Call("carRepairNow", {{"carID", car}, {"items", std::move(price)}});
    return device.error;
  }
  // The price of repairs depends on the player's step in this tutorial.
  enum TutorialStep { Begun = 1, Completed = 99 };
  void ReachTutorialStep(TutorialStep step) {
    const std::string steps = "{\"EndlessTakedown\":" + std::to_string(step) + "}";
    device.Call("sessionKeepAlive", {{"data", Value::Map{{"tutorial", steps}}}});
  }
  // Returns the price that the game shows for a repair. damage: as the server describes it
  int ShownPrice(const Value& damage) const {
    UserCarData carInGame(car, "civic");
    carInGame.ParseServerCarData(With({{"name", "civic"}, {"display", "Car=civic"}, {"upgrade", 0}}, damage.AsMap()));
    return carInGame.RepairCost();
  }
};

// ---- damage

TEST_F(CarRepairsTest, AWreckCantRace) {
  Damage(80);
  device.StartRace(car);
  EXPECT_EQ(device.error, ErrorCode::CAR_DAMAGE_TOO_HIGH);
}

TEST_F(CarRepairsTest, LeavingTheGameKeepsTheDamageOfTheRace) {
  const Value race = device.StartRace(car);
  device.Call("raceAppSuspend", {{"raceID", race["raceID"]}, {"carDamage", 40}});
  EXPECT_EQ(CurrentDamage(), 40);
}

// ---- repairs

TEST_F(CarRepairsTest, TakeTime) {
  EXPECT_EQ(Damage(80)["changeInterval"].AsLong(), repairInterval);
  server.PassTime(10 * repairInterval);
  EXPECT_EQ(CurrentDamage(), 80 - 10);
}

TEST_F(CarRepairsTest, ArentDelayedByCalls) {
  Damage(80);
  for (int halves = 0; halves < 20; ++halves) {
    server.PassTime(repairInterval / 2);
    device.Call("carGetAllDetails");
  }
  EXPECT_EQ(CurrentDamage(), 80 - 10);
}

TEST_F(CarRepairsTest, AnAdvertSavesHalfAnHour) {
  Damage(80);
  device.Call("carSpeedupRepair", {{"carID", car}});
  EXPECT_EQ(CurrentDamage(), 80 - 50);
  server.PassTime(repairInterval);
  EXPECT_EQ(CurrentDamage(), 80 - 50 - 1) << "the repair doesn't continue";
}

TEST_F(CarRepairsTest, AreFreeDuringTheTutorial) {
  Damage(50);
  ReachTutorialStep(Begun);
  EXPECT_EQ(Repair(), ErrorCode::SUCCESS);
  EXPECT_EQ(Repair(), ErrorCode::CAR_NOT_DAMAGED);
}

TEST_F(CarRepairsTest, CostCashAfterTheTutorial) {
  Damage(50);
  ReachTutorialStep(Completed);
  EXPECT_EQ(Repair(), ErrorCode::REPAIRS_NO_LONGER_FREE);
}

TEST_F(CarRepairsTest, CostWhatTheGameShows) {
  ReachTutorialStep(Completed);
  for (const int damage : {1, 20, 30, 60, 79}) {
    SCOPED_TRACE(damage);
    const int price = ShownPrice(Damage(damage));
    device.Give("c_Cash", price);
    EXPECT_EQ(Repair({{"c_Cash", 1 - price}}), ErrorCode::REPAIRS_NO_LONGER_FREE);
    EXPECT_EQ(Repair({{"c_Cash", -price}}), ErrorCode::SUCCESS);
    EXPECT_EQ(device.AmountOf("c_Cash"), 0);
  }
}

}  // namespace
