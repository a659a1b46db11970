// Upgrades, damage and looks of the player's cars.
#include "core/Timers.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/cars/paint.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserTutorialData.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "tests/profile/Garage.h"

using engine::Ref, KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder;

struct OwnedCar : Garage {};

// ---- upgrades

TEST_F(OwnedCar, AnUpgradeNeedsEnoughCards) {
  const int enough = civic()->GetNumberOfCardsToUpgrade();
  for (const int cards : {enough - 1, enough}) {
    user().InventoryData().ParseItem(civic()->DCar(), cards);
    EXPECT_EQ(civic()->GetUpgradeState(), cards == enough ? UpgradeState::Purchase : UpgradeState::NeedCards);
  }
}

TEST_F(OwnedCar, AnUpgradeOfAnotherLevelIsNotSent) {
  EXPECT_EQ(
      AwaitAnswer([](auto callback) { civic()->UpgradeCarCashAndCards(3, callback); }), ErrorCode::CAR_UPGRADE_ALREADY_AT_LEVEL);
  EXPECT_TRUE(Sent("carUpgrade").IsNone());
}

TEST_F(OwnedCar, AnUpgradeRaisesItsLevelAndUnlocksParts) {
  const auto countNewParts = [] {
    return std::ranges::count_if(DPart::GetPartsForCar(civic()->DCar()), [](Row<DPart> part) { return civic()->IsPartNew(part); });
  };
  const int indexBefore = civic()->CurrentPerformanceIndex(), pointsBefore = user().LevelPoints();
  const auto newPartsBefore = countNewParts();
  Answer("carUpgrade", R"({"carDetails": {"name": "civic", "upgrade": 1000}})");
  EXPECT_EQ(AwaitAnswer([](auto callback) { civic()->UpgradeCarCashAndCards(0, callback); }), ErrorCode::SUCCESS);
  EXPECT_LT(Sent("carUpgrade")["items"]["u_civic"].AsLong(), 0) << "the upgrade doesn't use up cards";
  EXPECT_GT(civic()->GetUpgradeLevel(), 0);
  EXPECT_GT(civic()->CurrentPerformanceIndex(), indexBefore);
  EXPECT_GT(user().LevelPoints(), pointsBefore);
  EXPECT_GT(countNewParts(), newPartsBefore);
  for (const Row<DPart> part : DPart::GetPartsForCar(civic()->DCar()))
    EXPECT_TRUE(!civic()->IsPartNew(part) || part->levelUnlocked == civic()->GetUpgradeLevel()) << part->id;
}

TEST_F(OwnedCar, ARefusedUpgradeReloadsTheLevelReachedOnAnotherDevice) {
  Refuse("carUpgrade", ErrorCode::CAR_UPGRADE_ALREADY_AT_LEVEL);
  Answer("carGetDetails", R"({"carDetails": {"name": "civic", "upgrade": 10000}})");
  EXPECT_EQ(AwaitAnswer([&](auto callback) { civic()->UpgradeCarCashAndCards(civic()->GetUpgradeLevel(), callback); }),
      ErrorCode::CAR_UPGRADE_ALREADY_AT_LEVEL);
  EXPECT_TRUE(civic()->IsMaxUpgradeLevel());
}

TEST_F(OwnedCar, TheLastLevelUnlocksThePartsOfAllLevels) {
  for (const char* name : {"toyota86", "impala", "challenger1970"}) {
    RefreshAll((R"({"cars": {"g3": {"name": ")" + std::string(name) + R"(", "upgrade": 10000}}})").c_str());
    const engine::Shared<UserCarData> car = garage().GetCar("g3");
    for (Row<DPart> part : DPart::GetPartsForCar(car->DCar()))
      EXPECT_EQ(car->IsPartOwned(part), part->levelUnlocked >= 0) << part->id;
    garage().SetAllPartForLevelNew(car->DCar(), car->GetUpgradeLevel());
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
    escort()->ParseCarDamage(Value::Map{{"damage", damage}, {"next", 1800000100}, {"changeInterval", 300}});
    EXPECT_EQ(escort()->DamageState(), state);
    EXPECT_EQ(escort()->IsCarDrivable(), isDrivable);
    EXPECT_EQ(escort()->IsRepairInProgress(), damage > 0);
    EXPECT_GE(escort()->RepairCost(), 100);
  }
}

TEST_F(OwnedCar, DamageIsRepairedOverTime) {
  Timers::Instance();  // updates the timers of repairs
  const auto car = escort();
  car->ParseCarDamage(Value::Map{{"damage", 80}, {"next", 1800000100}, {"changeInterval", 300}});
  world::Frames(60, 1);  // one minute
  EXPECT_FLOAT_EQ(car->Damage(), .8f);
  world::Frames(700, 1);  // the interval of five minutes has too many ticks for an int
  EXPECT_FLOAT_EQ(car->Damage(), .77f);
}

TEST_F(OwnedCar, AnInstantRepairIsRequestedOnce) {
  const auto car = escort();
  Answer("carRepairNow", R"({"carDetails": {"name": "escort", "damage": 0}, "items": {"c_Cash": 1}})");
  EXPECT_EQ(AwaitAnswer([&](auto callback) { car->InstantRepairCar(callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(car->Damage(), 0);
  server.Calls();
  EXPECT_EQ(AwaitAnswer([&](auto callback) { car->InstantRepairCar(callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(server.Calls(), "") << "a repair was requested for an undamaged car";
}

TEST_F(OwnedCar, ARepairThatIsNoLongerFreeReloadsTheDamage) {
  const auto car = escort();
  car->ParseCarDamage(Value::Map{{"damage", 10}, {"next", 1900000000}, {"changeInterval", 300}});
  Refuse("carRepairNow", ErrorCode::REPAIRS_NO_LONGER_FREE);
  Answer("carGetAllDetails", R"({"cars": {"g2": {"name": "escort", "display": "Car=escort", "upgrade": 0, "damage": 40}}})");
  EXPECT_EQ(AwaitAnswer([&](auto callback) { car->InstantRepairCar(callback); }), ErrorCode::SUCCESS);
  EXPECT_FLOAT_EQ(car->Damage(), .4f);
}

TEST_F(OwnedCar, TheCallerLearnsThatARepairWasNotSpedUp) {
  Refuse("carSpeedupRepair", 700);
  EXPECT_EQ(AwaitAnswer([](auto callback) { escort()->SpeedUpRepair(callback); }), 700);
}

TEST_F(OwnedCar, RepairsAreFreeDuringTheTutorials) {
  for (const bool isNew : {true, false}) {
    if (!isNew) user().TutorialData().ForceSetAllTutorialProgressComplete();
    escort()->ParseCarDamage(Value::Map{{"damage", 60}, {"next", 1900000000}, {"changeInterval", 300}});
    const int price = escort()->RepairCost();
    EXPECT_EQ(AwaitAnswer([&](auto callback) { escort()->InstantRepairCar(callback); }), ErrorCode::SUCCESS);
    EXPECT_EQ(Sent("carRepairNow")["items"]["c_Cash"].AsInt(), isNew ? 0 : -price);
  }
}

// ---- looks

static UserCarData::Descriptor WithAnotherPaint(UserCarData& car) {
  UserCarData::Descriptor look = car.CarCustomiseData();
  look.SetPart(DPart::GetPartsForCar(car.DCar(), DPart::ePartType::Paint).at(5));
  return look;
}

TEST_F(OwnedCar, ALookIsTriedOnAndSaved) {
  const auto car = civic();
  int changes = 0;
  const auto subscription = UserCarData::OnCustomisationVisualsChanged.Add([&] { ++changes; });
  const auto save = [&] { return AwaitAnswer([&](auto callback) { car->SendChangedVisualsToServer(callback); }); };
  EXPECT_EQ(save(), ErrorCode::SUCCESS);
  EXPECT_TRUE(Sent("carCosmetics").IsNone()) << "there is nothing to save";

  const UserCarData::Descriptor look = WithAnotherPaint(*car);
  car->SetVisualsChanged(look);
  EXPECT_TRUE(car->HasCustomiseDataChanged());
  EXPECT_EQ(car->CarCustomiseData(), look);

  Answer("carCosmetics", (R"({"carDetails": {"name": "civic", "display": ")" + look.Serialize() + "\"}}").c_str());
  EXPECT_EQ(save(), ErrorCode::SUCCESS);
  EXPECT_FALSE(car->HasCustomiseDataChanged());
  car->ResetCarVisuals();
  EXPECT_EQ(car->CarCustomiseData(), look) << "the look was only tried on";
  EXPECT_EQ(changes, 2);
}

TEST_F(OwnedCar, FavouriteLooksComeFromTheServer) {
  const auto car = civic();
  const UserCarData::Descriptor look = WithAnotherPaint(*car);
  car->SetVisualsChanged(look);
  EXPECT_TRUE(car->CanSaveFavourite());
  EXPECT_EQ(car->GetNextFavouriteSlotCost(), 10);

  Answer("carStoreBodykit",
      (R"({"carDetails": {"name": "civic", "slots": 7, "bodykitSlots": {"1": ")" + look.Serialize() + "\"}}}").c_str());
  EXPECT_EQ(AwaitAnswer([&](auto callback) { car->AddFavourite(look, nullptr, callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(car->GetCurrentCustomiseDataFavouriteIndex(), 0);
  EXPECT_FALSE(car->CanSaveFavourite()) << "the look is a favourite already";
  EXPECT_EQ(car->GetNextFavouriteSlotCost(), 30) << "the price of the eighth slot";
  garage().LoadLocalCache();  // after a restart
  EXPECT_EQ(civic()->GetFavouriteCount(), 1);
  EXPECT_EQ(civic()->GetFavourite(1), nullptr);
}

TEST_F(OwnedCar, ANewCarHasItsDefaultLook) {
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

TEST_F(OwnedCar, RandomisingChoosesAnotherOwnedPart) {
  const auto car = civic();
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
