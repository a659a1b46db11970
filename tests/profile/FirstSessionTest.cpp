// What a new player does first, with the server that the game starts itself.
#include "game/data/sheets/cars/Settings.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/gameplay/Settings.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserGiftsData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/race/modes/DGameMode.h"
#include "tests/ServerAnswers.h"

// The constructor starts the user data and the server, then logs in a new guest, so each test
// begins with a fresh account. Start is separate from the login because tests that restart the
// game call it alone: the player must then be recognised without a second login.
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
  // Waits until the call has succeeded, then looks the car up by its model. Cars on loan are
  // excluded, so the result is a car that the player owns.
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

TEST_F(FirstSession, GetsAFreeGift) {
  AddCar(Data_Cars::car().civic());  // gifts can be cards for the player's cars
  UserGiftsData& gifts = User().GiftsData();
  // Read before the claim, because a successful claim has to move NextGiftSlot on to another slot.
  const int slot = gifts.NextGiftSlot();
  AwaitSuccess([&](auto callback) { gifts.ClaimFreeGift(slot, callback); });
  EXPECT_NE(gifts.NextGiftSlot(), slot) << "the same gift can be claimed again";
}

// ---- the first car

struct FirstCar : FirstSession {
  // The members are initialised in this order, so the car must come before the id and the paint
  // that are read from it. Player, id and paint are kept as plain values, which can still be
  // compared after engine::Reset.
  const engine::Shared<UserCarData> car = AddCar(Data_Cars::car().Item(Data_Cars::Settings().Globals()->defaultCar));
  const int64_t player = User().UserID();
  const std::string guid = car->GUID();
  const std::string paint = PaintOf(*car);

  static std::string PaintOf(const UserCarData& car) { return car.CarCustomiseData().GetPart(DPart::ePartType::Paint)->id; }
  // Looks the car up in the garage again instead of using `car`, which dates from before the
  // restart. The ASSERT leaves the function if the car is missing, before the result of GetCar is
  // dereferenced.
  void ExpectFoundAgain() const {
    EXPECT_EQ(User().UserID(), player);
    EXPECT_EQ(User().Gold(), initialGold);
    ASSERT_TRUE(User().GarageData().IsCarInGarage(guid));
    EXPECT_EQ(PaintOf(*User().GarageData().GetCar(guid)), paint);
  }
};

TEST_F(FirstCar, IsNew) {
  EXPECT_TRUE(car->IsDataInitialised());
  EXPECT_TRUE(car->IsNew());
}

TEST_F(FirstCar, IsFoundAgainAfterARestart) {
  engine::Reset();
  Start();
  ExpectFoundAgain();
}

TEST_F(FirstCar, IsFoundAgainIfTheDeviceHasOnlyItsId) {
  engine::Reset();
  // The id has to be read before DeleteAll erases it with the other stored data, and written back
  // before Start, which would otherwise have nothing to recognise the player by.
  const std::string device = Storage::ServerSettings().DeviceID();
  Storage::DeleteAll();
  Storage::Set("deviceID", device);  // the server recognises the player by this id
  Start();
  ExpectFoundAgain();
}

// ---- upgrades and looks

TEST_F(FirstSession, PaysForUpgrades) {
  constexpr int cash = 5000, cards = 50;
  const Row<DCar> civic = Data_Cars::car().civic();
  const auto car = AddCar(civic);
  // Checked before the rewards arrive, so that the same question below shows that the cash and the
  // cards made the difference.
  EXPECT_FALSE(car->CanCarBeUpgraded());

  RewardData rewards;
  rewards.AddRewards(Data_Common::CurrencyRewards().Cash(), cash);
  rewards.AddRewards(civic, cards);
  AwaitSuccess([&](auto callback) { User().InventoryData().SendRewardsToServer(rewards, callback); });
  EXPECT_TRUE(car->CanCarBeUpgraded());

  AwaitSuccess([&](auto callback) { car->UpgradeCarCashAndCards(/*level=*/0, callback); });
  EXPECT_EQ(car->GetUpgradeLevel(), 1);
  // The price comes from the game's data, so the test only demands that both balances fall below
  // the 5000 cash and 50 cards.
  EXPECT_LT(User().Cash(), cash);
  EXPECT_LT(car->GetNumberOfCards(), cards);
}

TEST_F(FirstSession, SavesFavouriteLooksUntilTheyAreDeleted) {
  const auto car = AddCar(Data_Cars::car().civic());
  std::vector<UserCarData::Descriptor> looks;  // one for each paint that the player owns
  // Each look is a copy of the car's current look with the paint replaced, so the looks differ in
  // nothing else.
  for (const Row<DPart> paint : DPart::GetPartsForCar(car->DCar(), DPart::ePartType::Paint))
    if (car->IsPartOwned(paint)) looks.push_back(UserCarData::Descriptor(car->CarCustomiseData()).SetPart(paint));
  // With fewer than three paints, resize would fill the list up with default looks instead of
  // shortening it.
  ASSERT_GE(looks.size(), 3u);
  looks.resize(3);

  for (auto& look : looks) AwaitSuccess([&](auto callback) { car->AddFavourite(look, /*thumb=*/nullptr, callback); });
  // Index 1 is the middle one of three looks. Removing the wrong entry would make one of the
  // checks for its neighbours fail.
  AwaitSuccess([&](auto callback) { car->RemoveFavorite(/*index=*/1, callback); });
  EXPECT_TRUE(car->DoesFavouriteExist(looks[0]));
  EXPECT_FALSE(car->DoesFavouriteExist(looks[1]));
  EXPECT_TRUE(car->DoesFavouriteExist(looks[2]));
}

TEST_F(FirstSession, BuysSlotsForFavouriteLooks) {
  const auto car = AddCar(Data_Cars::car().civic());
  const int slots = car->GetAllowedFavouriteSlots();
  // The second round checks that a price is also accepted when a slot has been bought before.
  for (int bought = 1; bought <= 2; ++bought) {  // the server accepts the price that the game calculates
    AwaitSuccess([&](auto callback) { car->PurchaseNewFavouriteSlot(callback); });
    EXPECT_EQ(car->GetAllowedFavouriteSlots(), slots + bought);
  }
}

// ---- the first case

// The player has won a case and put it into a slot, where its countdown runs.
struct FirstCase : FirstSession {
  // All slots of a new player are empty, so the first case is expected in slot 0. IsInASlot
  // confirms this.
  static constexpr int slot = 0;
  UserCaseData& cases = User().CaseData();

  // Each step needs the one before: the case must be pending before GetNextPendingSlotCase can
  // return it, and lie in a slot before that slot can be activated. AwaitSuccess waits for each
  // answer before the next call is sent.
  FirstCase() {
    AddCar(Data_Cars::car().civic());  // the case can contain cards for it
    AwaitSuccess([&](auto callback) { cases.SetCaseAsPending(eCaseType::Mystery, callback); });
    AwaitSuccess([&](auto callback) { cases.SetCaseInSlot(cases.GetNextPendingSlotCase(), callback); });
    AwaitSuccess([&](auto callback) { cases.ActivateCaseSlot(slot, callback); });
  }
};

TEST_F(FirstCase, IsInASlot) {
  EXPECT_EQ(cases.NumberOfFilledSlots(), 1);
  EXPECT_TRUE(cases.IsSlotActive(slot));
}

TEST_F(FirstCase, CanBeOpenedEarlyForGold) {
  AwaitSuccess([&](auto callback) { cases.AttemptToClaimSlot(slot, callback, {.rush = true}); });
  EXPECT_TRUE(cases.AreAllCaseSlotsEmpty());
  ASSERT_TRUE(cases.HasGeneratedCaseRewards());
  const RewardData& contents = *cases.GeneratedCase()->GeneratedRewardData;
  // The case can contain gold itself, so comparing with the initial 100 is not enough. If it held
  // 30 gold, opening it for nothing would leave 130, and only a lower balance proves that the
  // player has paid.
  EXPECT_LT(User().Gold(), initialGold + contents.GetCurrenyReward("Gold")) << "the player has paid nothing";
  EXPECT_EQ(User().Cash(), contents.GetCurrenyReward("Cash"));
  // Compares only the cards for cars. The amounts can be equal only because the player had no such
  // cards before the case was opened.
  for (auto& [reward, amount] : contents.Inventory()) {
    if (reward->rewardType != eRewardType::Car) continue;
    EXPECT_EQ(User().InventoryData().GetNumberOfCarCards(reward->id), amount) << reward->id;
  }
}

// ---- skipping races

// Skips a race, and restarts the game, so that the server has to remember the number of skips. Returns the gold that this has cost.
static int SkipRaceAndRestart() {
  // Objects on the stack are sufficient here, because AwaitSuccess waits for the callback before
  // the function goes on and returns.
  DGameMode mode;
  DRace race;
  race.gameMode = &mode;
  const int goldBefore = Storage::User().Gold();
  AwaitSuccess([&](auto callback) { Storage::User().ProgressData().SpendRaceSkip(&race, callback); });
  engine::Reset();
  FirstSession::Start();
  return goldBefore - Storage::User().Gold();
}

TEST_F(FirstSession, SkipsSomeRacesADayForFreeAndFurtherOnesAtARisingCost) {
  const int freeSkips = Data_Gameplay::Settings().Globals()->maxFreeRaceSkips;
  for (int skips = 0; skips < freeSkips; ++skips) EXPECT_EQ(SkipRaceAndRestart(), 0) << skips;
  // Starting from 0, the first paid skip must cost something, and each later one more than the one
  // before: 10, 20, 30 would pass, but 10, 10 would not.
  int lastCost = 0;
  for (int paidSkips = 0; paidSkips < 3; ++paidSkips) {
    // The cost must be read before the skip, which changes it. User() is called anew in each round
    // because SkipRaceAndRestart resets the game.
    const int expectedCost = User().ProgressData().SkipCost();
    EXPECT_GT(expectedCost, lastCost);
    EXPECT_EQ(SkipRaceAndRestart(), expectedCost);
    lastCost = expectedCost;
  }
}
