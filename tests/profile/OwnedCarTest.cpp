// Upgrades and damage of the player's cars. OwnedCarLooksTest.cpp covers their looks.
#include "core/Timers.h"
#include "game/data/sheets/upgrades/Settings.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/profile/Garage.h"

struct OwnedCar : Garage {
  static int Upgrade(int level) {
    return AwaitAnswer([=](auto callback) { Civic()->UpgradeCarCashAndCards(level, callback); });
  }
  engine::Shared<UserCarData> AddFullyUpgraded(const std::string& model) {
    RefreshAll(Value::Map{{"cars", Value::Map{{"g3", Value::Map{{"name", model}, {"upgrade", lastLevel}}}}}});
    return GarageData().GetCar("g3");
  }
  // Damages the escort, in percent. A further percent is repaired 100 s after the session's start, and then every five minutes.
  static void SetDamage(int damage) {
    Escort()->ParseCarDamage(Value::Map{{"damage", damage}, {"next", sessionStart + 100}, {"changeInterval", 300}});
  }
  static int Repair() {
    return AwaitAnswer([](auto callback) { Escort()->InstantRepairCar(callback); });
  }
};

// ---- upgrades

TEST_F(OwnedCar, AnUpgradeNeedsEnoughCards) {
  const int enough = Civic()->GetNumberOfCardsToUpgrade();
  User().InventoryData().ParseItem(Civic()->DCar(), enough - 1);
  EXPECT_EQ(Civic()->GetUpgradeState(), UpgradeState::NeedCards);
  User().InventoryData().ParseItem(Civic()->DCar(), enough);
  EXPECT_EQ(Civic()->GetUpgradeState(), UpgradeState::Purchase);
}

TEST_F(OwnedCar, AnUpgradeFromAnotherLevelIsNotSent) {
  const int anotherLevel = Civic()->GetUpgradeLevel() + 1;
  EXPECT_EQ(Upgrade(anotherLevel), ErrorCode::CAR_UPGRADE_ALREADY_AT_LEVEL);
  EXPECT_TRUE(Sent("carUpgrade").IsNone());
}

TEST_F(OwnedCar, ARefusedUpgradeReloadsTheLevelReachedOnAnotherDevice) {
  Refuse("carUpgrade", ErrorCode::CAR_UPGRADE_ALREADY_AT_LEVEL);
  Answer("carGetDetails", Value::Map{{"carDetails", Value::Map{{"name", "civic"}, {"upgrade", lastLevel}}}});
  EXPECT_EQ(Upgrade(Civic()->GetUpgradeLevel()), ErrorCode::CAR_UPGRADE_ALREADY_AT_LEVEL);
  EXPECT_TRUE(Civic()->IsMaxUpgradeLevel());
}

TEST_F(OwnedCar, AnUpgradeRaisesItsStrengthAndThePlayersLevel) {
  const int levelBefore = Civic()->GetUpgradeLevel();
  const int strengthBefore = Civic()->CurrentPerformanceIndex();
  const int pointsBefore = User().LevelPoints();
  Answer("carUpgrade", R"({"carDetails": {"name": "civic", "upgrade": 1000}})");
  EXPECT_EQ(Upgrade(levelBefore), ErrorCode::SUCCESS);
  EXPECT_LT(Sent("carUpgrade")["items"]["u_civic"].AsLong(), 0) << "the upgrade doesn't use up cards";
  EXPECT_GT(Civic()->GetUpgradeLevel(), levelBefore);
  EXPECT_GT(Civic()->CurrentPerformanceIndex(), strengthBefore);
  EXPECT_GT(User().LevelPoints(), pointsBefore);
}

TEST_F(OwnedCar, AnUpgradeUnlocksThePartsOfItsLevel) {
  Answer("carUpgrade", R"({"carDetails": {"name": "civic", "upgrade": 1000}})");
  EXPECT_EQ(Upgrade(/*level=*/0), ErrorCode::SUCCESS);
  int newParts = 0;
  for (const Row<DPart> part : DPart::GetPartsForCar(Civic()->DCar())) {
    if (!Civic()->IsPartNew(part)) continue;
    ++newParts;
    EXPECT_EQ(part->levelUnlocked, Civic()->GetUpgradeLevel()) << part->id;
  }
  EXPECT_GT(newParts, 0);
}

TEST_F(OwnedCar, TheLastLevelUnlocksThePartsOfAllLevels) {
  for (const char* model : {"toyota86", "impala", "challenger1970"}) {
    const auto car = AddFullyUpgraded(model);
    for (const Row<DPart> part : DPart::GetPartsForCar(car->DCar()))
      EXPECT_EQ(car->IsPartOwned(part), part->levelUnlocked >= 0) << part->id;
  }
}

TEST_F(OwnedCar, PartsAboveTheLastLevelBelongToTheLastLevel) {
  const auto car = AddFullyUpgraded("impala");
  const Row<DPart> lastHood = DPart::GetPartsForCar(car->DCar(), DPart::ePartType::Hood).back();
  ASSERT_GT(lastHood->levelUnlocked, car->GetUpgradeLevel());
  GarageData().SetAllPartForLevelNew(car->DCar(), car->GetUpgradeLevel());
  EXPECT_TRUE(car->IsPartNew(lastHood));
}

// ---- damage

TEST_F(OwnedCar, CannotRaceWithTooMuchDamage) {
  const struct {
    int damage;  // %
    DamageState state;
    bool isDrivable;
  } cases[] = {
      {.damage = 0, .state = DamageState::Fine, .isDrivable = true},
      {.damage = 49, .state = DamageState::Fine, .isDrivable = true},
      {.damage = 60, .state = DamageState::Warning, .isDrivable = true},
      {.damage = 80, .state = DamageState::Totalled, .isDrivable = false},
  };
  for (auto& [damage, state, isDrivable] : cases) {
    SetDamage(damage);
    EXPECT_EQ(Escort()->DamageState(), state) << damage;
    EXPECT_EQ(Escort()->IsCarDrivable(), isDrivable) << damage;
  }
}

TEST_F(OwnedCar, DamageIsRepairedOverTime) {
  Timers::Instance();  // without Timers, the interface's time stands still, and repairs with it
  SetDamage(80);
  EXPECT_TRUE(Escort()->IsRepairInProgress());
  world::Frames(60, /*elapsed=*/1);  // 60 s after the start
  EXPECT_FLOAT_EQ(Escort()->Damage(), .8f);
  world::Frames(700, /*elapsed=*/1);  // 760 s after the start
  EXPECT_FLOAT_EQ(Escort()->Damage(), .77f) << "a percent is repaired after 100, 400 and 700 s";
}

TEST_F(OwnedCar, RepairsHaveAMinimumPrice) {
  SetDamage(1);
  EXPECT_GE(Escort()->RepairCost(), Data_Upgrades::Settings().Globals()->carRepairMinCost);
}

TEST_F(OwnedCar, RepairsAreFreeDuringTheTutorials) {
  SetDamage(60);
  Repair();
  EXPECT_EQ(Sent("carRepairNow")["items"]["c_Cash"].AsInt(), 0);

  User().TutorialData().ForceSetAllTutorialProgressComplete();
  SetDamage(60);
  const int price = Escort()->RepairCost();
  Repair();
  EXPECT_EQ(Sent("carRepairNow")["items"]["c_Cash"].AsInt(), -price);
}

TEST_F(OwnedCar, AnInstantRepairIsRequestedOnce) {
  Answer("carRepairNow", R"({"carDetails": {"name": "escort", "damage": 0}, "items": {"c_Cash": 1}})");
  EXPECT_EQ(Repair(), ErrorCode::SUCCESS);
  EXPECT_EQ(Escort()->Damage(), 0);
  EXPECT_FALSE(Escort()->IsRepairInProgress());
  server.ForgetCalls();
  EXPECT_EQ(Repair(), ErrorCode::SUCCESS);
  EXPECT_EQ(server.TakeCalls(), "") << "a repair was requested for an undamaged car";
}

TEST_F(OwnedCar, ARepairThatIsNoLongerFreeReloadsTheDamage) {
  SetDamage(10);
  Refuse("carRepairNow", ErrorCode::REPAIRS_NO_LONGER_FREE);
  Answer("carGetAllDetails", R"({"cars": {"g2": {"name": "escort", "display": "Car=escort", "upgrade": 0, "damage": 40}}})");
  EXPECT_EQ(Repair(), ErrorCode::SUCCESS);
  EXPECT_FLOAT_EQ(Escort()->Damage(), .4f);
}

TEST_F(OwnedCar, TheCallerLearnsThatARepairWasNotSpedUp) {
  Refuse("carSpeedupRepair", someError);
  EXPECT_EQ(AwaitAnswer([](auto callback) { Escort()->SpeedUpRepair(callback); }), someError);
}
