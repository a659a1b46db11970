// The game stores some of the server's data locally, and the server omits it at the next start. So whatever the player does, the
// profile has to look the same after a restart, and on the player's other devices.
#include "engine/storage/Files.h"
#include "engine/storage/Settings.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/series/Series.h"
#include "game/meta/cases/RewardData.h"
#include "game/meta/events/EventInfos.h"
#include "game/meta/events/PrizeData.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserGiftsData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerSettings.h"
#include "server/GameServer.h"
#include "tests/ServerAnswers.h"
#include "tests/profile/VisibleProfile.h"
#include "tests/server/Events.h"

using engine::Value;

struct Restart : testing::Test {
  static constexpr int64_t hour = 3600, day = 24 * hour;  // s
  // Slots of the missions in these steps, from 0. Any different slots would do.
  static constexpr size_t completedMission = 0, skippedMission = 2, missionSkippedForGold = 3;
  static constexpr const char* anyLevel = "Level";  // the server doesn't interpret the levels of races
  world::CapturedLog logged;
  server::GameServer server;

  Restart() {
    server.TrustPlayers();  // so that the player gets what the steps need
    server.Start(/*port=*/0, engine::Files::DataFolder() + "/server");
    PassTimeUntilEventsBegin();

    StartGame();
    AwaitSuccess([](auto done) { User().LoginGuest(done, {.age = 30, .didConsentToGDPR = true}); });
    AwaitSuccess([](auto done) { GarageData().AddCar(Data_Cars::car().civic(), done); });
    server.PassTime(hour);  // otherwise, the first gift would become due between two steps
    StartGame();
  }
  static UserData& User() { return Storage::User(); }
  static UserCaseData& CaseData() { return User().CaseData(); }
  static UserGarageData& GarageData() { return User().GarageData(); }
  static UserMissionsData& MissionsData() { return User().MissionsData(); }
  static UserProgressData& ProgressData() { return User().ProgressData(); }
  static auto& Calls() { return Data_Common::ServerCalls(); }
  static engine::Shared<UserCarData> Civic() {
    return GarageData().GetTypeOfCarFromGarage(Data_Cars::car().civic(), LoanedCars::Exclude);
  }

  // Starts the game, for the first time or again.
  void StartGame() {
    engine::Reset();
    Storage::ServerSettings().SetServerURL(server.Address());
    AwaitSuccess([](auto done) { User().InitUserAndServer(done); });
    if (User().IsLoggedIn()) AwaitSuccess([](auto done) { ProgressData().RefreshLiveEvents(done); });
  }
  static void ExpectEqual(const std::set<std::string>& before, const std::set<std::string>& after) {
    std::vector<std::string> lost, added;
    std::ranges::set_difference(before, after, std::back_inserter(lost));
    std::ranges::set_difference(after, before, std::back_inserter(added));
    EXPECT_THAT(lost, testing::IsEmpty());
    EXPECT_THAT(added, testing::IsEmpty());
  }

  struct Step {
    const char* description;
    std::function<void()> run;
  };
  std::vector<Step> Steps();  // what a player can do, in an order in which each step is possible
  // Returns a function that sends a request, and waits for its success.
  static std::function<void()> Request(const std::function<void(const delegateLoaded& done)>& request) {
    return [request] { AwaitSuccess(request); };
  }

 private:
  // Continues an hour after a series and a chain event have begun together.
  void PassTimeUntilEventsBegin() {
    constexpr int64_t period = EventsTest::allEventsPeriod;
    const int64_t now = std::time(nullptr);
    server.PassTime((now / period + 1) * period + hour - now);
  }
  static void WinRewards();
  static void LookAtNewParts();
  static void WinVersusRace();
  static void CompleteMission(const delegateLoaded& done);
  static void FinishDailyRace();
  static void BuyCards(const delegateLoaded& done);
  static void SkipRace();
  static void ReceiveOffer();
  static void ChangeSettings(const delegateLoaded& done);
  static void ClaimPrize();
};

// ---- steps that need more than one line

void Restart::WinRewards() {
  RewardData rewards;
  auto& currencies = Data_Common::CurrencyRewards();
  for (Row<DRewardable> currency : {currencies.Cash(), currencies.Gold(), currencies.Star()}) rewards.AddRewards(currency, 5000);
  rewards.AddRewards(Data_Cars::car().civic(), 500);
  rewards.AddRewards(Data_Cars::car().challenger1970(), 5);
  AwaitSuccess([&](auto done) { User().InventoryData().SendRewardsToServer(rewards, done); });
}

void Restart::LookAtNewParts() {
  Civic()->SetNew(false);
  for (Row<DPart> part : DPart::GetPartsForCar(Civic()->DCar())) GarageData().SetPartAsNotNew(Civic()->DCar(), part);
}

// Returns the parameters of the call that reports a race.
static Value::List Results(const Value& raceId) {
  constexpr int won = 1, stars = 0, gridPlace = 1, finishTime = 60'000, finishPlace = 1, crashes = 0;
  return {raceId, won, stars, gridPlace, finishTime, finishPlace, crashes};
}

void Restart::WinVersusRace() {
  const std::string car = Civic()->GUID();
  const Value id = AnswerTo(Calls().raceGetOpponents_Versus(), {"Versus_1v1_League01_Race01", "Versus_4p", car})["raceID"];
  AnswerTo(Calls().raceStart_Versus(), {id, car, anyLevel, /*gridSize=*/4});
  const Value result = AnswerTo(Calls().raceEnd(), Results(id));
  Civic()->ParseCarDamage(result["carDamage"]);
  ProgressData().GetVersusInfo(Data_Gameplay::Versus().Versus_4p())->UpdateRaceEndVersusData(result["versus"]);
}

void Restart::CompleteMission(const delegateLoaded& done) {
  const auto mission = MissionsData().GetMissions()[completedMission];
  mission->SetLastCarUsed(Civic());
  mission->IncrementAttempts();
  mission->SetProgress(mission->Required());
  mission->SetProgressAsSeen();
  ProgressData().SendMiscDataIfRequired(done);
}

void Restart::FinishDailyRace() {
  const auto challenge = ProgressData().GetChallengeInfo(Data_Gameplay::Challenges().Daily_Distance());
  const Value id =
      AnswerTo(Calls().raceStart_Daily(), {challenge->Race()->id, Civic()->GUID(), anyLevel, /*gridSize=*/1})["raceID"];
  constexpr int distance = 50'000;  // m
  Value::List results = Results(id);
  results.push_back(distance);
  AnswerTo(Calls().raceEnd_Daily(), results);
  User().InventoryData().ParseInventoryItemsChanged(Calls().raceEnd_Daily(), ErrorCode::SUCCESS);
  AwaitSuccess([](auto done) { ProgressData().RefreshLiveEvents(done); });
}

void Restart::ClaimPrize() {
  const auto prize = User().GetNextPrize();
  EXPECT_TRUE(ProgressData().HasClaimableChallenge());
  AwaitSuccess([&](auto done) { CaseData().SetCaseFromPrizeAsPending(prize->PrizeID, prize->GetPrize(), done); });
  EXPECT_FALSE(User().GetPrize(prize->PrizeID)) << "the prize is still offered";
  AwaitSuccess([](auto done) { ProgressData().RefreshLiveEvents(done); });
  EXPECT_FALSE(ProgressData().HasClaimableChallenge());
}

void Restart::BuyCards(const delegateLoaded& done) {
  const auto card = User().StoreData().Cards().at(0);
  User().StoreData().PurchaseUpgrade(card, done);
}

void Restart::SkipRace() {
  AnswerTo(Calls().raceSkip(), {"Race", anyLevel, /*price=*/Value::Map{{"c_Gold", 0}}});
  ProgressData().ParseServerRaceSkipData(Calls().raceSkip(), ErrorCode::SUCCESS);
}

void Restart::ReceiveOffer() {
  User().StoreData().TriggerOffer(User().StoreData().GetOfferData("promoOffer1"));
  EXPECT_TRUE(world::Await([] { return Calls().profileSpecialOffers()->CanStartCall(); }));
}

void Restart::ChangeSettings(const delegateLoaded& done) {
  UserSettingsData::SetSteerControls(KovraEngine::eSteeringType::Drag);
  User().SettingsData().SetMetricUnits(!UserSettingsData::MetricUnits());
  ProgressData().SendMiscDataIfRequired(done);
}

std::vector<Restart::Step> Restart::Steps() {
  return {
      // cars and gifts
      {"win money and cards", WinRewards},
      {"add a second car", Request([](auto done) { GarageData().AddCar(Data_Cars::car().gtx(), done); })},
      {"upgrade a car", Request([](auto done) { Civic()->UpgradeCarCashAndCards(0, done); })},
      {"buy a slot for looks", Request([](auto done) { Civic()->PurchaseNewFavouriteSlot(done); })},
      {"save a look", Request([](auto done) { Civic()->AddFavourite(Civic()->CarCustomiseData(), nullptr, done); })},
      {"claim a gift", Request([](auto done) { User().GiftsData().ClaimFreeGift(0, done); })},
      // cases
      {"win a case", Request([](auto done) { CaseData().SetCaseAsPending(eCaseType::Mystery, done); })},
      {"put the case into a slot", Request([](auto done) { CaseData().SetCaseInSlot(CaseData().GetNextPendingSlotCase(), done); })},
      {"start to open the case", Request([](auto done) { CaseData().ActivateCaseSlot(0, done); })},
      {"shorten the time", Request([](auto done) { CaseData().AttemptToReduceCaseTime(0, .5f, done); })},
      {"open the case for gold", Request([](auto done) { CaseData().AttemptToClaimSlot(0, done, {.rush = true}); })},
      {"win a second case", Request([](auto done) { CaseData().SetCaseAsPending(eCaseType::Mystery, done); })},
      {"open the case without a slot",
          Request([](auto done) { CaseData().AttemptToInstaClaimSlotCase(CaseData().GetNextPendingSlotCase(), done); })},
      {"look at new parts", LookAtNewParts},
      {"buy a case for stars", Request([](auto done) { CaseData().SetMissionCaseAsPending(done); })},
      {"open the case", Request([](auto done) { CaseData().ClaimInstantCase(CaseData().GetNextPendingInstantCase(), done); })},
      // races and missions
      {"complete all tutorials", Request([](auto done) {
         User().TutorialData().SetAllTutorialsAsCompleted();
         ProgressData().SendMiscDataIfRequired(done);
       })},
      {"win a versus race", WinVersusRace},
      {"win a second versus race", WinVersusRace},
      {"win a third versus race", WinVersusRace},
      {"win a fourth versus race, which unlocks the missions", WinVersusRace},
      {"get missions", Request([](auto done) { MissionsData().UpdateMissions(done, {.forceRefresh = true}); })},
      {"skip a mission",
          Request([](auto done) { MissionsData().SpendMissionSkip(MissionsData().GetMissions()[skippedMission], done); })},
      {"skip a mission for gold",
          Request([](auto done) { MissionsData().SpendMissionSkip(MissionsData().GetMissions()[missionSkippedForGold], done); })},
      {"complete a mission", Request(CompleteMission)},
      {"claim the mission",
          Request([](auto done) { MissionsData().ClaimMission(MissionsData().GetMissions()[completedMission], done); })},
      {"finish the daily race", FinishDailyRace},
      // store and events
      {"buy cards in the store", Request(BuyCards)},
      {"borrow the car of a series", Request([](auto done) {
         ProgressData().GetSpecialEventInfo(Data_Series::Series().HeroEscort())->SetupSpecialEventCar(done);
       })},
      {"join a chain event", Request([](auto done) { ProgressData().GetChainEventInfo("VorlanEasy")->Join(done); })},
      {"skip a race", SkipRace},
      {"receive an offer", ReceiveOffer},
      // the player
      {"delete a look", Request([](auto done) { Civic()->RemoveFavorite(0, done); })},
      {"choose a name", Request([](auto done) { User().SetGuestName(/*firstID=*/3, /*lastID=*/4, /*versionID=*/1, done); })},
      {"choose an avatar",
          Request([](auto done) { User().SetInBuiltAvatar(/*inBuiltIndex=*/5, done); })},
      {"change settings", Request(ChangeSettings)},
      // the next day
      {"play on the next day",
          [this] {
            server.PassTime(day + hour);
            StartGame();
          }},
      {"claim the prize of the daily race", ClaimPrize},
  };
}

// ---- tests

// Restarts after each step, since a later step can hide what an earlier one has lost.
TEST_F(Restart, ChangesNothingThatThePlayerSees) {
  for (const Step& step : Steps()) {
    SCOPED_TRACE(step.description);
    step.run();
    const std::set<std::string> before = ListVisibleProfile();
    StartGame();
    ExpectEqual(before, ListVisibleProfile());
  }
}

TEST_F(Restart, OnADeviceWithAnOldCacheShowsTheSame) {
  engine::Settings::Save();
  const std::string settings = engine::Files::DataFolder() + "/settings.json";
  const std::string oldSettings = engine::Files::ReadAllText(settings);

  for (const Step& step : Steps()) step.run();
  const std::set<std::string> before = ListVisibleProfile(DeviceValues::Omit);

  engine::Reset();
  engine::Files::WriteAllText(settings, oldSettings);
  StartGame();
  ExpectEqual(before, ListVisibleProfile(DeviceValues::Omit));
}

TEST_F(Restart, OnANewDeviceShowsTheSame) {
  for (const Step& step : Steps()) step.run();
  const std::set<std::string> before = ListVisibleProfile(DeviceValues::Omit);

  const std::string device = Storage::ServerSettings().DeviceID();
  Storage::DeleteAll();
  Storage::Set("deviceID", device);  // stands for a login: the server recognises the player by this id
  StartGame();
  ExpectEqual(before, ListVisibleProfile(DeviceValues::Omit));
}
