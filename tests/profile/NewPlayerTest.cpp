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

// The profile together with the server that the game starts itself.
struct NewPlayer : testing::Test {
  int Start() {
    return AwaitAnswer([](auto callback) { Storage::User().InitUserAndServer(callback); });
  }
  int Join() {
    if (const int error = Start(); error != ErrorCode::SUCCESS) return error;
    return AwaitAnswer([](auto callback) { Storage::User().LoginGuest(callback, {.age = 30, .didConsentToGDPR = true}); });
  }
  world::CapturedLog logged;
};

TEST_F(NewPlayer, GetsAProfileAndAFirstCarAndFindsThemAgain) {
  ASSERT_EQ(Join(), ErrorCode::SUCCESS);
  EXPECT_TRUE(Storage::User().IsLoggedIn());
  EXPECT_TRUE(Storage::User().IsNewUser());
  EXPECT_TRUE(Storage::User().IsAdult());
  EXPECT_FALSE(Storage::User().HasPickedUserName());
  EXPECT_EQ(Storage::User().Gold(), 100);
  const Row<DCar> first = Data_Cars::car().Item(Data_Cars::Settings().Globals()->defaultCar);
  ASSERT_EQ(
      AwaitAnswer([&](auto callback) { Storage::User().GarageData().AddMissingDefaultCar(first, callback); }), ErrorCode::SUCCESS);
  const auto car = Storage::User().GarageData().GetTypeOfCarFromGarage(first, LoanedCars::Exclude);
  ASSERT_TRUE(car);
  ASSERT_TRUE(car->IsDataInitialised());
  ASSERT_TRUE(car->IsNew());
  const int64_t player = Storage::User().UserID();
  const std::string guid = car->GUID();
  const std::string paint = car->CarCustomiseData().GetPart(DPart::ePartType::Paint)->id;

  for (const bool isDeviceWiped : {false, true}) {
    engine::Reset();
    if (isDeviceWiped) {  // everything except the device id
      const std::string device = Storage::ServerSettings().DeviceID();
      Storage::DeleteAll();
      Storage::Set("deviceID", device);
    }
    ASSERT_EQ(Start(), ErrorCode::SUCCESS);
    EXPECT_EQ(Storage::User().UserID(), player);
    ASSERT_TRUE(Storage::User().GarageData().IsCarInGarage(guid)) << isDeviceWiped;
    EXPECT_EQ(Storage::User().GarageData().GetCar(guid)->CarCustomiseData().GetPart(DPart::ePartType::Paint)->id, paint);
    EXPECT_EQ(Storage::User().Gold(), 100);
  }
}

TEST_F(NewPlayer, PaysForUpgrades) {
  ASSERT_EQ(Join(), ErrorCode::SUCCESS);
  UserData& user = Storage::User();
  const Row<DCar> civic = Data_Cars::car().civic();
  AwaitAnswer([&](auto callback) { user.GarageData().AddCar(civic, callback); });
  const auto car = user.GarageData().GetTypeOfCarFromGarage(civic, LoanedCars::Exclude);
  EXPECT_FALSE(car->CanCarBeUpgraded());
  RewardData rewards;
  rewards.AddRewards(Data_Common::CurrencyRewards().Cash(), 5000);
  rewards.AddRewards(civic, 50);
  EXPECT_EQ(AwaitAnswer([&](auto callback) { user.InventoryData().SendRewardsToServer(rewards, callback); }), ErrorCode::SUCCESS);
  EXPECT_TRUE(car->CanCarBeUpgraded());
  EXPECT_EQ(AwaitAnswer([&](auto callback) { car->UpgradeCarCashAndCards(0, callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(car->GetUpgradeLevel(), 1);
  EXPECT_LT(user.Cash(), 5000);
  EXPECT_LT(car->GetNumberOfCards(), 50);
}

TEST_F(NewPlayer, OpensACase) {
  ASSERT_EQ(Join(), ErrorCode::SUCCESS);
  UserData& user = Storage::User();
  AwaitAnswer([&](auto callback) { user.GarageData().AddCar(Data_Cars::car().civic(), callback); });
  UserCaseData& cases = user.CaseData();
  EXPECT_EQ(AwaitAnswer([&](auto callback) { cases.SetCaseAsPending(eCaseType::Mystery, callback); }), ErrorCode::SUCCESS);
  ASSERT_TRUE(cases.AreAnySlotCasesPending());
  EXPECT_EQ(AwaitAnswer([&](auto callback) { cases.SetCaseInSlot(cases.GetNextPendingSlotCase(), callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(cases.NumberOfFilledSlots(), 1);
  EXPECT_EQ(AwaitAnswer([&](auto callback) { cases.ActivateCaseSlot(0, callback); }), ErrorCode::SUCCESS);
  EXPECT_TRUE(cases.IsSlotActive(0));
  const int gold = user.Gold();
  EXPECT_EQ(AwaitAnswer([&](auto callback) { cases.AttemptToClaimSlot(0, callback, {.rush = true}); }), ErrorCode::SUCCESS);
  ASSERT_TRUE(cases.HasGeneratedCaseRewards());
  EXPECT_TRUE(cases.AreAllCaseSlotsEmpty());
  const RewardData& won = *cases.GeneratedCase()->GeneratedRewardData;
  EXPECT_EQ(user.Cash(), won.GetCurrenyReward("Cash"));
  EXPECT_LT(user.Gold() - won.GetCurrenyReward("Gold"), gold);
  for (auto& [reward, amount] : won.Inventory())
    EXPECT_TRUE(reward->rewardType != eRewardType::Car || user.InventoryData().GetNumberOfCarCards(reward->id) == amount)
        << reward->id;
  EXPECT_EQ(AwaitAnswer([&](auto callback) { user.GiftsData().ClaimFreeGift(user.GiftsData().NextGiftSlot(), callback); }),
      ErrorCode::SUCCESS);
}

TEST_F(NewPlayer, SkipsSomeRacesADayForFreeAndFurtherOnesAtARisingCost) {
  ASSERT_EQ(Join(), ErrorCode::SUCCESS);
  int free = Data_Gameplay::Settings().Globals()->maxFreeRaceSkips, last = 0;
  for (int skips = 0; skips < free + 3; ++skips) {
    SCOPED_TRACE(skips);
    const int cost = Storage::User().ProgressData().SkipCost(), gold = Storage::User().Gold();
    EXPECT_TRUE(skips < free ? cost == 0 : cost > last) << cost;
    last = cost;
    const Row<DServerCall> skip = Data_Common::ServerCalls().raceSkip();
    const Value::List race{"Race", "Level", Value::Map{{"c_Gold", -cost}}};
    EXPECT_EQ(AwaitAnswer([&](auto callback) { skip->Call(race, callback); }), ErrorCode::SUCCESS);
    Storage::User().ProgressData().ParseServerRaceSkipData(skip, ErrorCode::SUCCESS);
    engine::Reset();
    ASSERT_EQ(Start(), ErrorCode::SUCCESS);
    EXPECT_EQ(Storage::User().Gold(), gold - cost);
  }
}

TEST_F(NewPlayer, SavesFavouriteLooksUntilTheyAreDeleted) {
  ASSERT_EQ(Join(), ErrorCode::SUCCESS);
  UserGarageData& garage = Storage::User().GarageData();
  AwaitAnswer([&](auto callback) { garage.AddCar(Data_Cars::car().civic(), callback); });
  const auto car = garage.GetTypeOfCarFromGarage(Data_Cars::car().civic(), LoanedCars::Exclude);
  std::vector<UserCarData::Descriptor> looks;
  for (Row<DPart> paint : DPart::GetPartsForCar(car->DCar(), DPart::ePartType::Paint))
    if (car->IsPartOwned(paint) && looks.size() < 3) looks.emplace_back(car->CarCustomiseData()).SetPart(paint);
  ASSERT_EQ(looks.size(), 3u);
  for (auto& look : looks)
    EXPECT_EQ(AwaitAnswer([&](auto callback) { car->AddFavourite(look, nullptr, callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(AwaitAnswer([&](auto callback) { car->RemoveFavorite(1, callback); }), ErrorCode::SUCCESS);
  for (size_t i = 0; i < looks.size(); ++i) EXPECT_EQ(car->DoesFavouriteExist(looks[i]), i != 1) << i;

  const int places = car->GetAllowedFavouriteSlots();
  for (int more = 1; more <= 2; ++more) {  // the server accepts the price that the game calculates
    EXPECT_EQ(AwaitAnswer([&](auto callback) { car->PurchaseNewFavouriteSlot(callback); }), ErrorCode::SUCCESS);
    EXPECT_EQ(car->GetAllowedFavouriteSlots(), places + more);
  }
}
