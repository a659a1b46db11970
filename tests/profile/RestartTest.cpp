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

using engine::Value;

struct Restart : testing::Test {
  static constexpr int64_t hour = 3600, day = 24 * hour;  // s
  world::CapturedLog logged;
  server::GameServer server;

  Restart() {
    server.TrustPlayers();  // so that the player gets what the steps need
    server.Start(0, engine::Files::DataFolder() + "/server");
    PassTimeUntilEventsBegin();
    Start();
    Await([](auto done) { user().LoginGuest(done, {.age = 30, .didConsentToGDPR = true}); });
    Await([](auto done) { garage().AddCar(Data_Cars::car().civic(), done); });
    server.PassTime(hour);  // otherwise, the first gift would become due between two steps
    Start();
  }
  static UserData& user() { return Storage::User(); }
  static UserCaseData& cases() { return user().CaseData(); }
  static UserGarageData& garage() { return user().GarageData(); }
  static UserMissionsData& missions() { return user().MissionsData(); }
  static UserProgressData& progress() { return user().ProgressData(); }
  static auto& Calls() { return Data_Common::ServerCalls(); }
  static engine::Shared<UserCarData> civic() {
    return garage().GetTypeOfCarFromGarage(Data_Cars::car().civic(), LoanedCars::Exclude);
  }

  // Restarts the game, or starts it for the first time.
  void Start() {
    engine::Reset();
    Storage::ServerSettings().SetServerURL(server.Address());
    Await([](auto done) { user().InitUserAndServer(done); });
    if (user().IsLoggedIn()) Await([](auto done) { progress().RefreshLiveEvents(done); });
  }
  // Sends a request that has to succeed.
  static void Await(const std::function<void(const delegateLoaded& done)>& request) {
    EXPECT_EQ(AwaitAnswer(request), ErrorCode::SUCCESS);
  }
  static void ExpectEqual(const std::set<std::string>& before, const std::set<std::string>& after) {
    std::vector<std::string> lost, added;
    std::ranges::set_difference(before, after, std::back_inserter(lost));
    std::ranges::set_difference(after, before, std::back_inserter(added));
    EXPECT_THAT(lost, testing::IsEmpty());
    EXPECT_THAT(added, testing::IsEmpty());
  }

  // What a player can do, in an order in which each step is possible. `run` or `request` is set.
  struct Step {
    const char* description;
    std::function<void(const delegateLoaded& done)> request;
    std::function<void()> run;
  };
  std::vector<Step> Steps();
  void Play(const Step& step) {
    if (step.request) Await(step.request);
    else step.run();
  }

 private:
  // A series and a chain event begin together every 224 days.
  void PassTimeUntilEventsBegin() {
    constexpr int64_t cycle = 224 * day;
    const int64_t now = std::time(nullptr);
    server.PassTime((now / cycle + 1) * cycle + hour - now);
  }
  static void WinRewards();
  static void WinVersusRace();
  static void FinishDailyRace();
  static void ClaimPrize();
};

// ---- steps that take several calls

void Restart::WinRewards() {
  RewardData rewards;
  auto& currencies = Data_Common::CurrencyRewards();
  for (Row<DRewardable> one : {currencies.Cash(), currencies.Gold(), currencies.Star()}) rewards.AddRewards(one, 5000);
  rewards.AddRewards(Data_Cars::car().civic(), 500);
  rewards.AddRewards(Data_Cars::car().challenger1970(), 5);
  Await([&](auto done) { user().InventoryData().SendRewardsToServer(rewards, done); });
}

void Restart::WinVersusRace() {
  const std::string car = civic()->GUID();
  const Value id = AnswerTo(Calls().raceGetOpponents_Versus(), {"Versus_1v1_League01_Race01", "Versus_4p", car})["raceID"];
  AnswerTo(Calls().raceStart_Versus(), {id, car, "track_LA_RVR_QRY_redRiver", 4});
  const Value result = AnswerTo(Calls().raceEnd(), {id, 1, 0, 1, 60'000, 1, 0});
  civic()->ParseCarDamage(result["carDamage"]);
  progress().GetVersusInfo(Data_Gameplay::Versus().Versus_4p())->UpdateRaceEndVersusData(result["versus"]);
}

void Restart::FinishDailyRace() {
  const auto challenge = progress().GetChallengeInfo(Data_Gameplay::Challenges().Daily_Distance());
  const Value id = AnswerTo(Calls().raceStart_Daily(), {challenge->Race()->id, civic()->GUID(), "L", 1})["raceID"];
  AnswerTo(Calls().raceEnd_Daily(), {id, 1, 0, 1, 60'000, 1, 0, 50'000});
  user().InventoryData().ParseInventoryItemsChanged(Calls().raceEnd_Daily(), ErrorCode::SUCCESS);
  Await([](auto done) { progress().RefreshLiveEvents(done); });
}

void Restart::ClaimPrize() {
  const auto prize = user().GetNextPrize();
  EXPECT_TRUE(progress().HasClaimableChallenge());
  Await([&](auto done) { cases().SetCaseFromPrizeAsPending(prize->PrizeID, prize->GetPrize(), done); });
  EXPECT_FALSE(user().GetPrize(prize->PrizeID)) << "the prize is still offered";
  Await([](auto done) { progress().RefreshLiveEvents(done); });
  EXPECT_FALSE(progress().HasClaimableChallenge());
}

std::vector<Restart::Step> Restart::Steps() {
  return {
      {.description = "win money and cards", .run = WinRewards},
      {"add a second car", [](auto done) { garage().AddCar(Data_Cars::car().gtx(), done); }},
      {"upgrade a car", [](auto done) { civic()->UpgradeCarCashAndCards(0, done); }},
      {"buy a slot for looks", [](auto done) { civic()->PurchaseNewFavouriteSlot(done); }},
      {"save a look", [](auto done) { civic()->AddFavourite(civic()->CarCustomiseData(), nullptr, done); }},
      {"claim a gift", [](auto done) { user().GiftsData().ClaimFreeGift(0, done); }},
      {"win a case", [](auto done) { cases().SetCaseAsPending(eCaseType::Mystery, done); }},
      {"put the case into a slot", [](auto done) { cases().SetCaseInSlot(cases().GetNextPendingSlotCase(), done); }},
      {"start to open the case", [](auto done) { cases().ActivateCaseSlot(0, done); }},
      {"shorten the time", [](auto done) { cases().AttemptToReduceCaseTime(0, .5f, done); }},
      {"open the case for gold", [](auto done) { cases().AttemptToClaimSlot(0, done, {.rush = true}); }},
      {"win a second case", [](auto done) { cases().SetCaseAsPending(eCaseType::Mystery, done); }},
      {"open the case without a slot",
          [](auto done) { cases().AttemptToInstaClaimSlotCase(cases().GetNextPendingSlotCase(), done); }},
      {.description = "look at new parts",
          .run =
              [] {
                civic()->SetNew(false);
                for (Row<DPart> part : DPart::GetPartsForCar(civic()->DCar())) garage().SetPartAsNotNew(civic()->DCar(), part);
              }},
      {"buy a case for stars", [](auto done) { cases().SetMissionCaseAsPending(done); }},
      {"open the case", [](auto done) { cases().ClaimInstantCase(cases().GetNextPendingInstantCase(), done); }},
      {"complete all tutorials",
          [](auto done) {
            user().TutorialData().SetAllTutorialsAsCompleted();
            progress().SendMiscDataIfRequired(done);
          }},
      {.description = "win a versus race", .run = WinVersusRace},
      {.description = "win a second versus race", .run = WinVersusRace},
      {.description = "win a third versus race", .run = WinVersusRace},
      {.description = "win a fourth versus race, which unlocks the missions", .run = WinVersusRace},
      {"get missions", [](auto done) { missions().UpdateMissions(done, {.forceRefresh = true}); }},
      {"skip a mission", [](auto done) { missions().SpendMissionSkip(missions().GetMissions()[2], done); }},
      {"skip a mission for gold", [](auto done) { missions().SpendMissionSkip(missions().GetMissions()[3], done); }},
      {"complete a mission",
          [](auto done) {
            const auto mission = missions().GetMissions()[0];
            mission->SetLastCarUsed(civic());
            mission->IncrementAttempts();
            mission->SetProgress(mission->Required());
            mission->SetProgressAsSeen();
            progress().SendMiscDataIfRequired(done);
          }},
      {"claim the mission", [](auto done) { missions().ClaimMission(missions().GetMissions()[0], done); }},
      {.description = "finish the daily race", .run = FinishDailyRace},
      {"buy cards in the store",
          [](auto done) {
            const auto card = user().StoreData().Cards().at(0);
            user().StoreData().PurchaseUpgrade(card, card->ID, card->Cost.Type, card->Cost.Value, done);
          }},
      {"borrow the car of a series",
          [](auto done) { progress().GetSpecialEventInfo(Data_Series::Series().HeroEscort())->SetupSpecialEventCar(done); }},
      {"join a chain event", [](auto done) { progress().GetChainEventInfo("VorlanEasy")->Join(done); }},
      {.description = "skip a race",
          .run =
              [] {
                AnswerTo(Calls().raceSkip(), {"Race", "L", Value::Map{{"c_Gold", 0}}});
                progress().ParseServerRaceSkipData(Calls().raceSkip(), ErrorCode::SUCCESS);
              }},
      {.description = "receive an offer",
          .run =
              [] {
                user().StoreData().TriggerOffer(user().StoreData().GetOfferData("promoOffer1"));
                world::Await([] { return Calls().profileSpecialOffers()->CanStartCall(); });
              }},
      {"delete a look", [](auto done) { civic()->RemoveFavorite(0, done); }},
      {"choose a name", [](auto done) { user().SetGuestName(3, 4, 1, done); }},
      {"choose an avatar", [](auto done) { user().SetInBuiltAvatar(5, nullptr, done); }},
      {"change settings",
          [](auto done) {
            UserSettingsData::SetSteerControls(KovraEngine::eSteeringType::Drag);
            user().SettingsData().SetMetricUnits(!UserSettingsData::MetricUnits());
            progress().SendMiscDataIfRequired(done);
          }},
      {.description = "play on the next day",
          .run =
              [this] {
                server.PassTime(day + hour);
                Start();
              }},
      {.description = "claim the prize of the daily race", .run = ClaimPrize},
  };
}

// ---- tests

TEST_F(Restart, ChangesNothingThatThePlayerSees) {
  for (const Step& step : Steps()) {
    SCOPED_TRACE(step.description);
    Play(step);
    const std::set<std::string> before = ListVisibleProfile();
    Start();
    ExpectEqual(before, ListVisibleProfile());
  }
}

TEST_F(Restart, OnADeviceWithAnOldCacheShowsTheSame) {
  engine::Settings::Save();
  const std::string settings = engine::Files::DataFolder() + "/settings.json";
  const std::string oldSettings = engine::Files::ReadAllText(settings);
  for (const Step& step : Steps()) Play(step);
  const std::set<std::string> before = ListVisibleProfile(DeviceValues::Omit);
  engine::Reset();
  engine::Files::WriteAllText(settings, oldSettings);
  Start();
  ExpectEqual(before, ListVisibleProfile(DeviceValues::Omit));
}

TEST_F(Restart, OnANewDeviceShowsTheSame) {
  for (const Step& step : Steps()) Play(step);
  const std::set<std::string> before = ListVisibleProfile(DeviceValues::Omit);
  const std::string device = Storage::ServerSettings().DeviceID();
  Storage::DeleteAll();
  Storage::Set("deviceID", device);  // by which the server recognises the player
  Start();
  ExpectEqual(before, ListVisibleProfile(DeviceValues::Omit));
}
