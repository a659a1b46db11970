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
#include "game/race/modes/DGameMode.h"
#include "tests/ServerAnswers.h"

using engine::Value;

// A new player, who uses the server that the game starts itself.
struct FirstSession : testing::Test {
  static constexpr int initialGold = 100;
  world::CapturedLog logged;

  FirstSession() {
    Start();
    AwaitSuccess([](auto callback) { User().LoginGuest(callback, {.age = 30, .didConsentToGDPR = true}); });
  }
  static UserData& User() { return Storage::User(); }
  static void Start() {
    AwaitSuccess([](auto callback) { User().InitUserAndServer(callback); });
  }
  static engine::Shared<UserCarData> AddCar(Row<DCar> car) {
    AwaitSuccess([&](auto callback) { User().GarageData().AddCar(car, callback); });
    return User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Exclude);
  }
};

TEST_F(FirstSession, StartsWithGoldButWithoutAName) {
  EXPECT_TRUE(User().IsLoggedIn());
  EXPECT_TRUE(User().IsNewUser());
  EXPECT_TRUE(User().IsAdult());
  EXPECT_FALSE(User().HasPickedUserName());
  EXPECT_EQ(User().Gold(), initialGold);
}

TEST_F(FirstSession, FindsTheFirstCarAgainAfterARestart) {
  const auto car = AddCar(Data_Cars::car().Item(Data_Cars::Settings().Globals()->defaultCar));
  ASSERT_TRUE(car);
  EXPECT_TRUE(car->IsDataInitialised());
  EXPECT_TRUE(car->IsNew());
  const int64_t player = User().UserID();
  const std::string guid = car->GUID();
  const std::string paint = car->CarCustomiseData().GetPart(DPart::ePartType::Paint)->id;

  for (const bool isDeviceWiped : {false, true}) {
    SCOPED_TRACE(isDeviceWiped ? "without stored data" : "with stored data");
    engine::Reset();
    if (isDeviceWiped) {
      const std::string device = Storage::ServerSettings().DeviceID();
      Storage::DeleteAll();
      Storage::Set("deviceID", device);  // the server recognises the player by this id
    }
    Start();
    EXPECT_EQ(User().UserID(), player);
    EXPECT_EQ(User().Gold(), initialGold);
    ASSERT_TRUE(User().GarageData().IsCarInGarage(guid));
    EXPECT_EQ(User().GarageData().GetCar(guid)->CarCustomiseData().GetPart(DPart::ePartType::Paint)->id, paint);
  }
}

TEST_F(FirstSession, PaysForUpgrades) {
  const Row<DCar> civic = Data_Cars::car().civic();
  const auto car = AddCar(civic);
  EXPECT_FALSE(car->CanCarBeUpgraded());
  RewardData rewards;
  rewards.AddRewards(Data_Common::CurrencyRewards().Cash(), 5000);
  rewards.AddRewards(civic, 50);
  AwaitSuccess([&](auto callback) { User().InventoryData().SendRewardsToServer(rewards, callback); });
  EXPECT_TRUE(car->CanCarBeUpgraded());
  AwaitSuccess([&](auto callback) { car->UpgradeCarCashAndCards(/*level=*/0, callback); });
  EXPECT_EQ(car->GetUpgradeLevel(), 1);
  EXPECT_LT(User().Cash(), 5000);
  EXPECT_LT(car->GetNumberOfCards(), 50);
}

TEST_F(FirstSession, OpensACaseForGold) {
  AddCar(Data_Cars::car().civic());
  UserCaseData& cases = User().CaseData();
  AwaitSuccess([&](auto callback) { cases.SetCaseAsPending(eCaseType::Mystery, callback); });
  ASSERT_TRUE(cases.AreAnySlotCasesPending());
  AwaitSuccess([&](auto callback) { cases.SetCaseInSlot(cases.GetNextPendingSlotCase(), callback); });
  EXPECT_EQ(cases.NumberOfFilledSlots(), 1);
  AwaitSuccess([&](auto callback) { cases.ActivateCaseSlot(0, callback); });
  EXPECT_TRUE(cases.IsSlotActive(0));

  const int goldBefore = User().Gold();
  AwaitSuccess([&](auto callback) { cases.AttemptToClaimSlot(0, callback, {.rush = true}); });
  EXPECT_TRUE(cases.AreAllCaseSlotsEmpty());
  ASSERT_TRUE(cases.HasGeneratedCaseRewards());
  const RewardData& contents = *cases.GeneratedCase()->GeneratedRewardData;
  EXPECT_EQ(User().Cash(), contents.GetCurrenyReward("Cash"));
  const int goldPaid = goldBefore + contents.GetCurrenyReward("Gold") - User().Gold();
  EXPECT_GT(goldPaid, 0);
  for (auto& [reward, amount] : contents.Inventory()) {
    if (reward->rewardType != eRewardType::Car) continue;
    EXPECT_EQ(User().InventoryData().GetNumberOfCarCards(reward->id), amount) << reward->id;
  }
}

TEST_F(FirstSession, GetsAFreeGift) {
  AddCar(Data_Cars::car().civic());  // gifts can be cards for the player's cars
  UserGiftsData& gifts = User().GiftsData();
  const int slot = gifts.NextGiftSlot();
  AwaitSuccess([&](auto callback) { gifts.ClaimFreeGift(slot, callback); });
  EXPECT_NE(gifts.NextGiftSlot(), slot) << "the same gift can be claimed again";
}

TEST_F(FirstSession, SkipsSomeRacesADayForFreeAndFurtherOnesAtARisingCost) {
  const int freeSkips = Data_Gameplay::Settings().Globals()->maxFreeRaceSkips;
  int lastCost = 0;
  for (int skips = 0; skips < freeSkips + 3; ++skips) {
    SCOPED_TRACE(skips);
    const int cost = User().ProgressData().SkipCost(), goldBefore = User().Gold();
    if (skips < freeSkips) EXPECT_EQ(cost, 0);
    else EXPECT_GT(cost, lastCost);
    lastCost = cost;
    DGameMode mode;
    DRace race;
    race.gameMode = &mode;
    AwaitSuccess([&](auto callback) { User().ProgressData().SpendRaceSkip(&race, callback); });
    engine::Reset();  // the server has to remember the number of skips
    Start();
    EXPECT_EQ(User().Gold(), goldBefore - cost);
  }
}

TEST_F(FirstSession, SavesFavouriteLooksUntilTheyAreDeleted) {
  const auto car = AddCar(Data_Cars::car().civic());
  std::vector<UserCarData::Descriptor> looks;
  for (Row<DPart> paint : DPart::GetPartsForCar(car->DCar(), DPart::ePartType::Paint))
    if (car->IsPartOwned(paint) && looks.size() < 3) looks.emplace_back(car->CarCustomiseData()).SetPart(paint);
  ASSERT_EQ(looks.size(), 3u);
  for (auto& look : looks) AwaitSuccess([&](auto callback) { car->AddFavourite(look, /*thumb=*/nullptr, callback); });
  constexpr int deleted = 1;
  AwaitSuccess([&](auto callback) { car->RemoveFavorite(deleted, callback); });
  for (int i = 0; i < 3; ++i) EXPECT_EQ(car->DoesFavouriteExist(looks[size_t(i)]), i != deleted) << i;
}

TEST_F(FirstSession, BuysSlotsForFavouriteLooks) {
  const auto car = AddCar(Data_Cars::car().civic());
  const int slots = car->GetAllowedFavouriteSlots();
  for (int bought = 1; bought <= 2; ++bought) {  // the server accepts the price that the game calculates
    AwaitSuccess([&](auto callback) { car->PurchaseNewFavouriteSlot(callback); });
    EXPECT_EQ(car->GetAllowedFavouriteSlots(), slots + bought);
  }
}
