/*
 * Plays the first steps of a new player against the real server code, without any prepared
 * answers. The fixture opens a session and logs in a guest, and each test then changes the profile
 * through calls that it awaits one at a time. The results are read from the game's own profile
 * objects. Where it matters that the server has kept a change, the test restarts the game with
 * engine::Reset and Start, and compares the profile again.
 */
#include "game/data/sheets/cars/Settings.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Settings.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserGiftsData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/ServerAnswers.h"

using engine::Value;

// A new player of the server that the game starts itself.
struct NewPlayer : testing::Test {
  world::CapturedLog logged;

  NewPlayer() {
    // The session has to exist before the guest can log in.
    Start();
    EXPECT_EQ(
        AwaitAnswer([](auto callback) { user().LoginGuest(callback, {.age = 30, .didConsentToGDPR = true}); }), ErrorCode::SUCCESS);
  }
  static UserData& user() { return Storage::User(); }
  // ASSERT_EQ needs a function that returns void, and a failure leaves only this function. The
  // caller goes on, so its own checks will fail as well.
  static void Start() {
    ASSERT_EQ(AwaitAnswer([](auto callback) { user().InitUserAndServer(callback); }), ErrorCode::SUCCESS);
  }
  // Waits until the server has confirmed the car and then returns the garage's own object, not a
  // loaned car of the same type.
  static engine::Shared<UserCarData> AddCar(Row<DCar> car) {
    EXPECT_EQ(AwaitAnswer([&](auto callback) { user().GarageData().AddCar(car, callback); }), ErrorCode::SUCCESS);
    return user().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Exclude);
  }
};

TEST_F(NewPlayer, StartsWithGoldButWithoutAName) {
  EXPECT_TRUE(user().IsLoggedIn());
  EXPECT_TRUE(user().IsNewUser());
  EXPECT_TRUE(user().IsAdult());
  EXPECT_FALSE(user().HasPickedUserName());
  EXPECT_EQ(user().Gold(), 100);
}

TEST_F(NewPlayer, FindsTheFirstCarAgainAfterARestart) {
  const auto car = AddCar(Data_Cars::car().Item(Data_Cars::Settings().Globals()->defaultCar));
  ASSERT_TRUE(car);
  EXPECT_TRUE(car->IsDataInitialised());
  EXPECT_TRUE(car->IsNew());
  // These values are kept for comparison, because the restarts below replace the profile that they
  // come from.
  const int64_t player = user().UserID();
  const std::string guid = car->GUID();
  const std::string paint = car->CarCustomiseData().GetPart(DPart::ePartType::Paint)->id;

  // The first pass may use what the device has stored. In the second, nothing but the device's id
  // is left, so the car and its paint have to come from the server.
  for (const bool isDeviceWiped : {false, true}) {
    SCOPED_TRACE(isDeviceWiped ? "without stored data" : "with stored data");
    engine::Reset();
    if (isDeviceWiped) {
      // The id must be read before everything is deleted and put back before Start opens the
      // session.
      const std::string device = Storage::ServerSettings().DeviceID();
      Storage::DeleteAll();
      Storage::Set("deviceID", device);  // by which the server recognises the player
    }
    Start();
    EXPECT_EQ(user().UserID(), player);
    EXPECT_EQ(user().Gold(), 100);
    ASSERT_TRUE(user().GarageData().IsCarInGarage(guid));
    EXPECT_EQ(user().GarageData().GetCar(guid)->CarCustomiseData().GetPart(DPart::ePartType::Paint)->id, paint);
  }
}

TEST_F(NewPlayer, PaysForUpgrades) {
  const Row<DCar> civic = Data_Cars::car().civic();
  const auto car = AddCar(civic);
  EXPECT_FALSE(car->CanCarBeUpgraded());
  // An upgrade costs both cash and cards of the car. They are granted through the server, so that
  // it also knows of them when it checks the upgrade.
  RewardData rewards;
  rewards.AddRewards(Data_Common::CurrencyRewards().Cash(), 5000);
  rewards.AddRewards(civic, 50);
  EXPECT_EQ(AwaitAnswer([&](auto callback) { user().InventoryData().SendRewardsToServer(rewards, callback); }), ErrorCode::SUCCESS);
  EXPECT_TRUE(car->CanCarBeUpgraded());
  EXPECT_EQ(AwaitAnswer([&](auto callback) { car->UpgradeCarCashAndCards(0, callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(car->GetUpgradeLevel(), 1);
  // The price depends on the game's data, so the test only requires that some of each has been
  // spent.
  EXPECT_LT(user().Cash(), 5000);
  EXPECT_LT(car->GetNumberOfCards(), 50);
}

TEST_F(NewPlayer, OpensACaseForGold) {
  AddCar(Data_Cars::car().civic());
  UserCaseData& cases = user().CaseData();
  // A case passes through fixed stages: pending, in a slot, active and claimed. Each call relies
  // on the one before it, which is why they are awaited in this order.
  EXPECT_EQ(AwaitAnswer([&](auto callback) { cases.SetCaseAsPending(eCaseType::Mystery, callback); }), ErrorCode::SUCCESS);
  ASSERT_TRUE(cases.AreAnySlotCasesPending());
  EXPECT_EQ(AwaitAnswer([&](auto callback) { cases.SetCaseInSlot(cases.GetNextPendingSlotCase(), callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(cases.NumberOfFilledSlots(), 1);
  EXPECT_EQ(AwaitAnswer([&](auto callback) { cases.ActivateCaseSlot(0, callback); }), ErrorCode::SUCCESS);
  EXPECT_TRUE(cases.IsSlotActive(0));

  const int goldBefore = user().Gold();
  // With rush, the player pays gold instead of waiting for the case to open.
  EXPECT_EQ(AwaitAnswer([&](auto callback) { cases.AttemptToClaimSlot(0, callback, {.rush = true}); }), ErrorCode::SUCCESS);
  EXPECT_TRUE(cases.AreAllCaseSlotsEmpty());
  ASSERT_TRUE(cases.HasGeneratedCaseRewards());
  const RewardData& contents = *cases.GeneratedCase()->GeneratedRewardData;
  EXPECT_EQ(user().Cash(), contents.GetCurrenyReward("Cash"));
  // The case may contain gold itself, which is subtracted to reveal the price. With 100 before, a
  // price of 20 and 5 in the case, the player has 85, and 85 - 5 = 80 is less than 100.
  EXPECT_LT(user().Gold() - contents.GetCurrenyReward("Gold"), goldBefore) << "opening the case early was free";
  for (auto& [reward, amount] : contents.Inventory()) {
    // Only car rewards are counted as cards, so others have nothing to compare here.
    if (reward->rewardType != eRewardType::Car) continue;
    EXPECT_EQ(user().InventoryData().GetNumberOfCarCards(reward->id), amount) << reward->id;
  }
}

TEST_F(NewPlayer, GetsAFreeGift) {
  AddCar(Data_Cars::car().civic());
  UserGiftsData& gifts = user().GiftsData();
  EXPECT_EQ(AwaitAnswer([&](auto callback) { gifts.ClaimFreeGift(gifts.NextGiftSlot(), callback); }), ErrorCode::SUCCESS);
}

TEST_F(NewPlayer, SkipsSomeRacesADayForFreeAndFurtherOnesAtARisingCost) {
  const int freeSkips = Data_Gameplay::Settings().Globals()->maxFreeRaceSkips;
  int lastCost = 0;
  // Three skips follow the free ones. The first must cost more than 0, and each later one more
  // than its predecessor.
  for (int skips = 0; skips < freeSkips + 3; ++skips) {
    SCOPED_TRACE(skips);
    const int cost = user().ProgressData().SkipCost(), goldBefore = user().Gold();
    if (skips < freeSkips) EXPECT_EQ(cost, 0);
    else EXPECT_GT(cost, lastCost);
    lastCost = cost;
    const Row<DServerCall> skip = Data_Common::ServerCalls().raceSkip();
    // The cost is sent as a change of the player's gold, so it is negative: 5 becomes -5.
    const Value::List race{"Race", "Level", Value::Map{{"c_Gold", -cost}}};
    EXPECT_EQ(AwaitAnswer([&](auto callback) { skip->Call(race, callback); }), ErrorCode::SUCCESS);
    user().ProgressData().ParseServerRaceSkipData(skip, ErrorCode::SUCCESS);
    // The restart shows that the payment and the number of skips were both kept. If the count were
    // lost, the next skip would be free again.
    engine::Reset();
    Start();
    EXPECT_EQ(user().Gold(), goldBefore - cost);
  }
}

TEST_F(NewPlayer, SavesFavouriteLooksUntilTheyAreDeleted) {
  const auto car = AddCar(Data_Cars::car().civic());
  std::vector<UserCarData::Descriptor> looks;
  // Collects three looks that differ only in their paint, each a copy of the current look with
  // another paint that the player owns.
  for (Row<DPart> paint : DPart::GetPartsForCar(car->DCar(), DPart::ePartType::Paint))
    if (car->IsPartOwned(paint) && looks.size() < 3) looks.emplace_back(car->CarCustomiseData()).SetPart(paint);
  ASSERT_EQ(looks.size(), 3u);
  for (auto& look : looks)
    EXPECT_EQ(AwaitAnswer([&](auto callback) { car->AddFavourite(look, nullptr, callback); }), ErrorCode::SUCCESS);
  // The middle look is deleted, so the check covers a neighbour on either side.
  constexpr int deleted = 1;
  EXPECT_EQ(AwaitAnswer([&](auto callback) { car->RemoveFavorite(deleted, callback); }), ErrorCode::SUCCESS);
  for (int i = 0; i < 3; ++i) EXPECT_EQ(car->DoesFavouriteExist(looks[size_t(i)]), i != deleted) << i;
}

TEST_F(NewPlayer, BuysSlotsForFavouriteLooks) {
  const auto car = AddCar(Data_Cars::car().civic());
  // The initial number is read first, since each purchase must add exactly one to it.
  const int slots = car->GetAllowedFavouriteSlots();
  for (int bought = 1; bought <= 2; ++bought) {  // the server accepts the price that the game calculates
    EXPECT_EQ(AwaitAnswer([&](auto callback) { car->PurchaseNewFavouriteSlot(callback); }), ErrorCode::SUCCESS);
    EXPECT_EQ(car->GetAllowedFavouriteSlots(), slots + bought);
  }
}
