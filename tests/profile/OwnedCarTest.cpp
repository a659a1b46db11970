// Upgrades, damage and looks of the player's cars.
#include "core/Timers.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/cars/paint.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserTutorialData.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "tests/profile/Garage.h"

using engine::Ref, KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder;

struct OwnedCar : Garage {
  static constexpr int lastLevel = 10000;  // the server counts upgrades in ten-thousandths of the last level

  // Gives the escort this damage in percent. A further percent is repaired at the given time, and then every five minutes.
  static void SetDamage(int damage, int64_t nextRepair = sessionStart + 100) {
    Escort()->ParseCarDamage(Value::Map{{"damage", damage}, {"next", nextRepair}, {"changeInterval", 300}});
  }
};

// ---- upgrades

TEST_F(OwnedCar, AnUpgradeNeedsEnoughCards) {
  const int enough = Civic()->GetNumberOfCardsToUpgrade();
  for (const int cards : {enough - 1, enough}) {
    User().InventoryData().ParseItem(Civic()->DCar(), cards);
    EXPECT_EQ(Civic()->GetUpgradeState(), cards == enough ? UpgradeState::Purchase : UpgradeState::NeedCards);
  }
}

TEST_F(OwnedCar, AnUpgradeOfAnotherLevelIsNotSent) {
  const int anotherLevel = Civic()->GetUpgradeLevel() + 3;
  EXPECT_EQ(AwaitAnswer([=](auto callback) { Civic()->UpgradeCarCashAndCards(anotherLevel, callback); }),
      ErrorCode::CAR_UPGRADE_ALREADY_AT_LEVEL);
  EXPECT_TRUE(Sent("carUpgrade").IsNone());
}

TEST_F(OwnedCar, AnUpgradeRaisesItsLevelAndUnlocksParts) {
  const auto countNewParts = [] {
    return std::ranges::count_if(DPart::GetPartsForCar(Civic()->DCar()), [](Row<DPart> part) { return Civic()->IsPartNew(part); });
  };
  const int indexBefore = Civic()->CurrentPerformanceIndex(), pointsBefore = User().LevelPoints();
  const auto newPartsBefore = countNewParts();
  Answer("carUpgrade", R"({"carDetails": {"name": "civic", "upgrade": 1000}})");
  AwaitSuccess([](auto callback) { Civic()->UpgradeCarCashAndCards(0, callback); });
  EXPECT_LT(Sent("carUpgrade")["items"]["u_civic"].AsLong(), 0) << "the upgrade doesn't use up cards";
  EXPECT_GT(Civic()->GetUpgradeLevel(), 0);
  EXPECT_GT(Civic()->CurrentPerformanceIndex(), indexBefore);
  EXPECT_GT(User().LevelPoints(), pointsBefore);
  EXPECT_GT(countNewParts(), newPartsBefore);
  for (const Row<DPart> part : DPart::GetPartsForCar(Civic()->DCar()))
    EXPECT_TRUE(!Civic()->IsPartNew(part) || part->levelUnlocked == Civic()->GetUpgradeLevel()) << part->id;
}

TEST_F(OwnedCar, ARefusedUpgradeReloadsTheLevelReachedOnAnotherDevice) {
  Refuse("carUpgrade", ErrorCode::CAR_UPGRADE_ALREADY_AT_LEVEL);
  Answer("carGetDetails", Value::Map{{"carDetails", Value::Map{{"name", "civic"}, {"upgrade", lastLevel}}}});
  EXPECT_EQ(AwaitAnswer([&](auto callback) { Civic()->UpgradeCarCashAndCards(Civic()->GetUpgradeLevel(), callback); }),
      ErrorCode::CAR_UPGRADE_ALREADY_AT_LEVEL);
  EXPECT_TRUE(Civic()->IsMaxUpgradeLevel());
}

TEST_F(OwnedCar, TheLastLevelUnlocksThePartsOfAllLevels) {
  for (const char* name : {"toyota86", "impala", "challenger1970"}) {
    RefreshAll(Value::Map{{"cars", Value::Map{{"g3", Value::Map{{"name", name}, {"upgrade", lastLevel}}}}}});
    const engine::Shared<UserCarData> car = GarageData().GetCar("g3");
    for (Row<DPart> part : DPart::GetPartsForCar(car->DCar()))
      EXPECT_EQ(car->IsPartOwned(part), part->levelUnlocked >= 0) << part->id;
    GarageData().SetAllPartForLevelNew(car->DCar(), car->GetUpgradeLevel());
    EXPECT_TRUE(car->IsPartNew(DPart::GetPartsForCar(car->DCar(), DPart::ePartType::Hood).back())) << name;
  }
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
    SCOPED_TRACE(damage);
    SetDamage(damage);
    EXPECT_EQ(Escort()->DamageState(), state);
    EXPECT_EQ(Escort()->IsCarDrivable(), isDrivable);
    EXPECT_EQ(Escort()->IsRepairInProgress(), damage > 0);
    EXPECT_GE(Escort()->RepairCost(), 100);  // the minimum price, see carRepairMinCost
  }
}

TEST_F(OwnedCar, DamageIsRepairedOverTime) {
  Timers::Instance();  // without Timers, the interface's time stands still, and repairs with it
  SetDamage(80);
  world::Frames(60, 1);  // 60 s
  EXPECT_FLOAT_EQ(Escort()->Damage(), .8f);
  world::Frames(700, 1);  // 760 s after the start
  EXPECT_FLOAT_EQ(Escort()->Damage(), .77f) << "a percent is repaired after 100, 400 and 700 s";
}

TEST_F(OwnedCar, AnInstantRepairIsRequestedOnce) {
  const auto car = Escort();
  Answer("carRepairNow", R"({"carDetails": {"name": "escort", "damage": 0}, "items": {"c_Cash": 1}})");
  AwaitSuccess([&](auto callback) { car->InstantRepairCar(callback); });
  EXPECT_EQ(car->Damage(), 0);
  server.ForgetCalls();
  AwaitSuccess([&](auto callback) { car->InstantRepairCar(callback); });
  EXPECT_EQ(server.TakeCalls(), "") << "a repair was requested for an undamaged car";
}

TEST_F(OwnedCar, ARepairThatIsNoLongerFreeReloadsTheDamage) {
  const auto car = Escort();
  SetDamage(10);
  Refuse("carRepairNow", ErrorCode::REPAIRS_NO_LONGER_FREE);
  Answer("carGetAllDetails", R"({"cars": {"g2": {"name": "escort", "display": "Car=escort", "upgrade": 0, "damage": 40}}})");
  AwaitSuccess([&](auto callback) { car->InstantRepairCar(callback); });
  EXPECT_FLOAT_EQ(car->Damage(), .4f);
}

TEST_F(OwnedCar, TheCallerLearnsThatARepairWasNotSpedUp) {
  Refuse("carSpeedupRepair", someError);
  EXPECT_EQ(AwaitAnswer([](auto callback) { Escort()->SpeedUpRepair(callback); }), someError);
}

TEST_F(OwnedCar, RepairsAreFreeDuringTheTutorials) {
  for (const bool isNew : {true, false}) {
    if (!isNew) User().TutorialData().ForceSetAllTutorialProgressComplete();
    SetDamage(60);
    const int price = Escort()->RepairCost();
    AwaitSuccess([&](auto callback) { Escort()->InstantRepairCar(callback); });
    EXPECT_EQ(Sent("carRepairNow")["items"]["c_Cash"].AsInt(), isNew ? 0 : -price);
  }
}

// ---- looks

static UserCarData::Descriptor WithAnotherPaint(UserCarData& car) {
  UserCarData::Descriptor look = car.CarCustomiseData();
  look.SetPart(DPart::GetPartsForCar(car.DCar(), DPart::ePartType::Paint)
                   .at(5));  // any paint but that of the car, which is among the first five
  return look;
}

TEST_F(OwnedCar, ALookIsTriedOnAndSaved) {
  const auto car = Civic();
  int changes = 0;
  const auto subscription = UserCarData::OnCustomisationVisualsChanged.Add([&] { ++changes; });
  const auto save = [&] { return AwaitAnswer([&](auto callback) { car->SendChangedVisualsToServer(callback); }); };
  EXPECT_EQ(save(), ErrorCode::SUCCESS);
  EXPECT_TRUE(Sent("carCosmetics").IsNone()) << "there is nothing to save";

  const UserCarData::Descriptor look = WithAnotherPaint(*car);
  car->SetVisualsChanged(look);
  EXPECT_TRUE(car->HasCustomiseDataChanged());
  EXPECT_EQ(car->CarCustomiseData(), look);

  Answer("carCosmetics", Value::Map{{"carDetails", Value::Map{{"name", "civic"}, {"display", look.Serialize()}}}});
  EXPECT_EQ(save(), ErrorCode::SUCCESS);
  EXPECT_FALSE(car->HasCustomiseDataChanged());
  car->ResetCarVisuals();
  EXPECT_EQ(car->CarCustomiseData(), look) << "the look was only tried on";
  EXPECT_EQ(changes, 2) << "the look was tried on, and saved";
}

TEST_F(OwnedCar, FavouriteLooksComeFromTheServer) {
  const auto car = Civic();
  const UserCarData::Descriptor look = WithAnotherPaint(*car);
  car->SetVisualsChanged(look);
  EXPECT_TRUE(car->CanSaveFavourite());
  EXPECT_EQ(car->GetNextFavouriteSlotCost(), 10) << "the price of the sixth slot, see cars/Settings.tsv";

  const Value looks = Value::Map{{"1", look.Serialize()}};
  Answer("carStoreBodykit", Value::Map{{"carDetails", Value::Map{{"name", "civic"}, {"slots", 7}, {"bodykitSlots", looks}}}});
  AwaitSuccess([&](auto callback) { car->AddFavourite(look, nullptr, callback); });
  EXPECT_EQ(car->GetCurrentCustomiseDataFavouriteIndex(), 0);
  EXPECT_FALSE(car->CanSaveFavourite()) << "the look is a favourite already";
  EXPECT_EQ(car->GetNextFavouriteSlotCost(), 30) << "the price of the eighth slot";
  GarageData().LoadLocalCache();  // loads the stored data, as after a restart
  EXPECT_EQ(Civic()->GetFavouriteCount(), 1);
  EXPECT_EQ(Civic()->GetFavourite(1), nullptr);
}

TEST_F(OwnedCar, ANewCarHasItsDefaultLook) {
  const std::string defaultLook = Data_Cars::car().escort()->GetPresetSerializedDescriptor(0);
  const Value details = Value::Map{{"name", "escort"}, {"preset", 1}, {"slots", 5}, {"upgrade", 0}, {"display", defaultLook}};
  Answer("carAdd", Value::Map{{"carID", "new"}, {"carDetails", details}});
  Answer("carGetAllDetails", Value::Map{{"cars", Value::Map{{"new", details}}}});
  AwaitSuccess([&](auto callback) { GarageData().AddCar(Data_Cars::car().escort(), callback); });
  const auto car = GarageData().GetCar("new");
  for (const char* source : {"after adding the car", "after reloading all cars"}) {
    EXPECT_FALSE(car->HasCustomiseDataChanged()) << source;
    EXPECT_FALSE(car->CanSaveFavourite()) << source;
    AwaitSuccess([&](auto callback) { GarageData().GetMyCarsDetails({.forceRefreshAll = true}, callback); });
  }
}

TEST_F(OwnedCar, RandomisingChoosesAnotherOwnedPart) {
  const auto car = Civic();
  const UserCarData::Descriptor before = car->CarCustomiseData();
  const Row<DPart> fitted = before.GetPart(DPart::ePartType::Paint);
  const std::vector<Row<DPart>> paints = DPart::GetPartsForCar(car->DCar(), DPart::ePartType::Paint);
  const auto findOther = [&](bool isOwned) {
    return *std::ranges::find_if(paints, [&](Row<DPart> paint) { return paint != fitted && car->IsPartOwned(paint) == isOwned; });
  };
  const Row<DPart> owned = findOther(true), locked = findOther(false);
  const Ref<Vehicle> vehicle = VehicleBuilder::Build(before);
  car->RandomiseCar(vehicle, DPart::ePartType::Paint, {fitted, owned, locked});
  EXPECT_EQ(car->CarCustomiseData(), UserCarData::Descriptor(before).SetPart(owned)) << "only the paint changes";
}
