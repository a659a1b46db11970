#include "core/UnbiasedTime.h"
#include "game/data/cars/DCustomiseUnlock.h"
#include "game/data/missions/DTutorialMissionSet.h"
#include "game/data/player/DUserLevel.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/events/Community.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/cases/RewardData.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/events/CommunityEventInfo.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserStatsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

struct Progress : Player {
  static UserProgressData& progress() { return user().ProgressData(); }
};

TEST_F(Progress, ChangedTextsAreSentOnce) {
  Start(existingPlayer);
  progress().SetMiscData("mine", "{\"a\": 1}");
  EXPECT_TRUE(progress().IsRequiredToSendMiscData());
  AwaitAnswer([&](auto callback) { progress().SendMiscDataIfRequired(callback); });
  EXPECT_EQ(Sent("sessionKeepAlive")["data"]["mine"], "{\"a\": 1}");
  EXPECT_FALSE(progress().IsRequiredToSendMiscData());
  server.Calls();
  AwaitAnswer([&](auto callback) { progress().SendMiscDataIfRequired(callback); });
  EXPECT_EQ(server.Calls(), "");

  Value::Map parameters{{"data", 1}};
  progress().SetMiscData("mine", "other");
  progress().GetMiscData(parameters);
  EXPECT_EQ(parameters["data"], 1) << "the call's own data was overwritten";
}

TEST_F(Progress, AnAnswerDoesNotRevertChangesMadeDuringTheCall) {
  Start(existingPlayer);
  const auto steering = KovraEngine::eSteeringType::Drag;
  progress().SetMiscData("mine", "1");
  AwaitAnswer([&](auto callback) {
    progress().SendMiscDataIfRequired(callback);
    progress().SetMiscData("mine", "2");
    user().SettingsData().SetSteerControls(steering);
  });
  EXPECT_EQ(UserSettingsData::SteerControls(), steering);
  EXPECT_EQ(Sent("sessionKeepAlive")["data"]["mine"], "1");

  const auto unsentAfterRestart = [&](const char* serverValue) {
    engine::Reset();
    Storage::ServerSettings().SetServerURL(server.Address());
    Start((R"({"userID": 7, "time": 1800000000, "data": {"mine": ")" + std::string(serverValue) + "\"}}").c_str());
    Value::Map parameters;
    progress().GetMiscData(parameters);
    return parameters["data"]["mine"];
  };
  EXPECT_EQ(unsentAfterRestart("1"), "2") << "the last change was never sent";
  EXPECT_TRUE(unsentAfterRestart("another device's").IsNone()) << "a later change on another device is overwritten";
}

TEST_F(Progress, SettingsOfEarlierVersionsReachOtherDevicesCompletely) {
  Start(existingPlayer);
  user().SettingsData().ParseServerUserSettings(Value("1,1,2"));  // kilometres, inverted controls, boost by multi-touch
  Value::Map sent;
  progress().GetMiscData(sent);
  const Value settings = engine::ReadJson(sent["data"]["settings"].AsText());
  EXPECT_TRUE(settings["metric"].AsBool());
  EXPECT_TRUE(settings["flipped"].AsBool());
  EXPECT_EQ(settings["boost"].ToText(), "MultiTouchTap");
}

TEST_F(Progress, TextsFromTheServerRestoreTheProfile) {
  Start(
      R"({"userID": 7, "time": 1800000000, "data": {"tutorial": "{\"Training\": 99, \"upgrade\": 2}", "playTime": "{\"time\": 120}",
           "settings": "{\"metric\": true, \"steer\": \"Drag\", \"boost\": \"none such\", \"flippedTap\": true, \"flipped\": false}",
           "raceStats": "{\"Race\": 3, \"Series\": 1}"}})");
  EXPECT_EQ(user().TutorialData().GetTutorialProgress(Tutorial::Upgrade), 2);
  EXPECT_TRUE(user().TutorialData().IsTutorialCompleted(Tutorial::Training));
  EXPECT_EQ(user().StatsData().PlayTime(), 120);
  EXPECT_TRUE(UserSettingsData::MetricUnits());
  EXPECT_TRUE(UserSettingsData::TapSteeringFlippedControls());
  EXPECT_FALSE(UserSettingsData::DragSteeringFlippedControls());
  EXPECT_EQ(UserSettingsData::BoostControls(), KovraEngine::eBoostControlType::SwipeUp);
  EXPECT_EQ(progress().FormattedRaceStats(), "{Race=3,Series=1}");
  progress().IncrementRaceStats("Race");
  EXPECT_EQ(progress().FormattedRaceStats(), "{Race=4,Series=1}");
}

TEST_F(Progress, TextsOfEarlierVersionsRestoreTheProfile) {
  Start(R"({"userID": 7, "time": 1800000000, "save": {"tutorial": "5,2", "settings": "0,1,2,1", "stats": "6400,1,8"}})");
  EXPECT_EQ(user().TutorialData().GetTutorialProgress(Tutorial::VersusRace1), 2);
  EXPECT_EQ(UserSettingsData::BoostControls(), KovraEngine::eBoostControlType::MultiTouchTap);
  EXPECT_FALSE(UserSettingsData::MetricUnits());
  EXPECT_FLOAT_EQ(user().StatsData().LastVersionPlayed(), 1.8f);
}

TEST_F(Progress, ADeviceWithLessTutorialProgressDoesNotRevertIt) {
  UserTutorialData& tutorials = user().TutorialData();
  Start(R"({"userID": 7, "time": 1800000000})");
  tutorials.SetTutorialProgress(Tutorial::Upgrade, 3);
  for (const int received : {2, 4}) {
    tutorials.ParseServerTutorialProgress(Value::Map{{"Upgrade", received}});
    EXPECT_EQ(tutorials.GetTutorialProgress(Tutorial::Upgrade), std::max(received, 3));
  }
}

TEST_F(Progress, SteeringComesFromThePlayersOtherDevice) {
  Start(R"({"userID": 7, "time": 1800000000, "data": {"settings": "{\"steer\": \"Drag\"}"}})");
  EXPECT_EQ(UserSettingsData::SteerControls(), KovraEngine::eSteeringType::Drag);
}

TEST_F(Progress, SkipsCostMoreAndMore) {
  constexpr int64_t past = 1'700'000'000, future = 1'900'000'000;  // the session starts at 1'800'000'000
  const auto cost = [&](int used, int free, int64_t next) {
    const std::string details = R"({"userID": 7, "time": 1800000000, "skipDetails": {"next": )" + std::to_string(next) +
        R"(, "freeAvailable": )" + std::to_string(free) + R"(, "numberUsed": )" + std::to_string(used) + "}}";
    Start(details.c_str());
    return progress().SkipCost();
  };
  EXPECT_EQ(cost(9, 1, future), 0);
  EXPECT_EQ(cost(9, 0, past), 0) << "the next free skip has become available";
  EXPECT_EQ(cost(0, 0, future), 10);
  EXPECT_LT(cost(4, 0, future), cost(6, 0, future));
  EXPECT_EQ(cost(60, 0, future), cost(600, 0, future));
  EXPECT_EQ(UserProgressData::CalculateExtenderCost(100, 1.5f, 2), 225);
}

static int64_t DaysAgo(int days) { return UnbiasedTime::Now() - (int64_t(days) * 24 * 3600 + 60) * engine::Clock::TicksPerSecond; }

TEST_F(Progress, PlayersGetACaseWhenTheyReturnOrUpdate) {
  const struct {
    int daysAway;
    const char* lastVersion;
    std::set<std::string> cases;  // possible ones, of which the player gets one
  } players[] = {
      {0, "1.8", {}},
      {2, "1.8", {}},
      {5, "1.8", {"Returning_01"}},
      {20, "1.8", {"Returning_01", "Returning_02"}},
      {40, "1.8", {"Returning_02", "Returning_03"}},
      {0, "0", {}},
      {0, "1.0", {"UpdateApp"}},
      {0, "1.3", {}},
  };
  for (auto& [daysAway, lastVersion, possibleCases] : players) {
    SCOPED_TRACE(testing::Message() << daysAway << " days after playing version " << lastVersion);
    engine::Reset();
    user().TutorialData().SetAllTutorialsAsCompleted();
    UserStatsData& stats = user().StatsData();
    const int64_t lastPlayed = DaysAgo(daysAway);
    std::set<std::string> cases;
    for (int attempt = 0; attempt < 20; ++attempt) {
      stats.ParseStatsData(Value::Map{{"lastPlayed", lastPlayed}, {"lastVersion", lastVersion}});
      EXPECT_EQ(stats.CheckVersionAndReturningRewards(), !possibleCases.empty());
      if (stats.PendingVersionUpdateReward()) cases.insert(stats.PendingVersionUpdateReward()->id);
      else if (stats.PendingUserReturnedReward()) cases.insert(stats.PendingUserReturnedReward()->id);
      EXPECT_EQ(stats.LastDatePlayed() == lastPlayed, stats.PendingUserReturnedReward() != nullptr)
          << "the date must change only once the player has the case";
      stats.SetVersionUpdateRewardClaimed();
      stats.SetUserReturnedRewardClaimed();
    }
    EXPECT_EQ(cases, possibleCases);
  }
}

TEST_F(Progress, APendingCaseIsNotGivenToAnotherPlayer) {
  user().TutorialData().SetAllTutorialsAsCompleted();
  UserStatsData& stats = user().StatsData();
  for (auto [daysAway, lastVersion] : {std::pair{40, "1.8"}, {0, "1.0"}}) {
    stats.ParseStatsData(Value::Map{{"lastPlayed", DaysAgo(daysAway)}, {"lastVersion", lastVersion}});
    EXPECT_TRUE(stats.CheckVersionAndReturningRewards());
    stats.DeleteLocalCache();  // as when another player signs in
    EXPECT_FALSE(stats.PendingVersionUpdateReward());
    EXPECT_FALSE(stats.PendingUserReturnedReward());
  }
}

TEST_F(Progress, ReturningPlayersGetNoCaseDuringTheTutorial) {
  user().StatsData().ParseStatsData(Value::Map{{"lastPlayed", 1}, {"lastVersion", "1.8"}});
  EXPECT_FALSE(user().StatsData().CheckVersionAndReturningRewards());
}

TEST_F(Progress, UpgradesRaiseTheLevelOnceTheServerAgrees) {
  Start(existingPlayer);
  EXPECT_EQ(user().LevelPoints(), user().GarageData().GetCar("g2")->GetUpgradeLevel() * 100);
  const int enough = DUserLevel::GetLevelData(3)->totalToNextLevel / 100 - user().LevelPoints() / 100;
  for (const int upgrades : {enough - 1, enough}) {
    user().SetBonusUpgradePoints(upgrades);
    user().CalculateUserLevel();
    EXPECT_EQ(user().IsLevelUpPending(), upgrades == enough);
  }
  user().SetBonusUpgradePoints(500);
  user().CalculateUserLevel();
  EXPECT_EQ(user().UserLevel(), 3) << "the level has risen before the server has awarded it";
  EXPECT_TRUE(user().IsLevelUpPending());
  Answer("profileLevelUp", R"({"items": {"c_Level": 4}, "pendingCases": {"p1": {"type": "LevelUp", "category": "instant"}}})");
  EXPECT_EQ(AwaitAnswer([&](auto callback) { user().LevelUp(callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(user().UserLevel(), 4);
  EXPECT_EQ(Sent("profileLevelUp")["newUserLevel"], 4);
  EXPECT_TRUE(user().CaseData().AreAnyInstantCasesPending()) << "the level-up awards no case";
}

// The home screen opens after a pending level-up, so that has to end, whatever the server answers.
struct PendingLevelUp : Progress {
  PendingLevelUp() {
    Start(existingPlayer);
    SetBonusPoints(500);
    EXPECT_TRUE(user().IsLevelUpPending());
  }
  static void SetBonusPoints(int points) {
    user().SetBonusUpgradePoints(points);
    user().CalculateUserLevel();
  }
  static int RequestLevelUp() {
    return AwaitAnswer([](auto callback) { user().LevelUp(callback); });
  }
};

TEST_F(PendingLevelUp, EndsIfTheServerHasFewerPoints) {
  Refuse("profileLevelUp", ErrorCode::UNKNOWN_ERROR);
  Answer("sessionWhoAmI", R"({"userID": 7, "time": 1800000000, "bonusUpgradePoints": 0})");
  EXPECT_EQ(RequestLevelUp(), ErrorCode::UNKNOWN_ERROR);
  EXPECT_FALSE(user().IsLevelUpPending());
}

TEST_F(PendingLevelUp, EndsAfterTheSecondRefusalUntilTheNextUpgrade) {
  Refuse("profileLevelUp", ErrorCode::UNKNOWN_ERROR);
  Answer("sessionWhoAmI", "{}");
  for (const bool isStillPending : {true, false}) {
    EXPECT_EQ(RequestLevelUp(), ErrorCode::UNKNOWN_ERROR);
    EXPECT_EQ(user().IsLevelUpPending(), isStillPending);
  }
  SetBonusPoints(600);
  EXPECT_TRUE(user().IsLevelUpPending());
}

TEST_F(PendingLevelUp, EndsIfTheServerAcceptsItWithoutRaisingTheLevel) {
  Answer("profileLevelUp", "{}");
  for (int attempt = 0; attempt < 2; ++attempt) EXPECT_EQ(RequestLevelUp(), ErrorCode::SUCCESS);
  EXPECT_FALSE(user().IsLevelUpPending());
}

TEST_F(Progress, RewardsAreConvertedToTheServersFormat) {
  Start(existingPlayer);
  RewardData rewards;
  const Row<DCar> owned = Data_Cars::car().civic(), unowned = Data_Cars::car().challenger1970();
  rewards.AddRewards(DRewardable::GetRewardForCurrency(eCurrencyType::Gold), -30);
  rewards.AddRewards(owned, 2);
  rewards.AddRewards(owned, 1);
  rewards.AddRewards(unowned, 1);
  EXPECT_EQ(rewards.NewCars(), std::vector{unowned});
  Value items, newCars, parts;
  rewards.CompileRewardsForServer(items, newCars, parts);
  EXPECT_EQ(items, engine::ReadJson(R"({"c_Gold": -30, "u_civic": 3, "u_challenger1970": 1})"));
  const Value& newCar = newCars["challenger1970"];
  EXPECT_EQ(newCar["carName"], "challenger1970");
  EXPECT_EQ(newCar["carDisplay"].AsText(), unowned->GetPresetSerializedDescriptor(newCar["preset"].AsInt() - 1))
      << "the server counts presets from 1";
  EXPECT_TRUE(std::ranges::count(parts["challenger1970"].AsList(), Value("none")));
  const std::vector<Row<DPart>> paints = DPart::GetPartsForCar(owned, DPart::ePartType::Paint);
  DCustomiseUnlock first(owned, paints.at(1)), second(owned, paints.at(2));
  for (DCustomiseUnlock* part : {&first, &second, &first}) rewards.AddRewards(part, 1);
  rewards.CompileRewardsForServer(items, newCars, parts);
  EXPECT_EQ(parts["civic"], Value(Value::List{paints[1]->id, paints[2]->id})) << "a part is listed twice";
}

TEST_F(Progress, RewardsAreReadFromTheServersFormat) {
  const auto rewards =
      RewardData::ParseServerReturnedRewards(engine::ReadJson(R"({"c_Gold": 20, "u_civic": {"qty": 2}, "x_1": 3})"));
  EXPECT_EQ(rewards.size(), 2u) << "unknown items are ignored";
  EXPECT_EQ(rewards.at(Data_Cars::car().civic()), 2);
}

TEST_F(Progress, SentRewardsUpdateMoneyAndParts) {
  Start(existingPlayer);
  const Row<DCar> car = Data_Cars::car().civic();
  const Row<DPart> paint = DPart::GetPartsForCar(car, DPart::ePartType::Paint).at(1);
  DCustomiseUnlock unlock(car, paint);
  RewardData rewards;
  rewards.AddRewards(&unlock, 1);
  Answer("profileUpdateInventory",
      (R"({"items": {"c_Gold": 2000000001, "c_Cash": -5}, "carParts": {"civic": [")" + paint->id + "\"]}}").c_str());
  EXPECT_EQ(AwaitAnswer([&](auto callback) { user().InventoryData().SendRewardsToServer(rewards, callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(user().Gold(), 2'000'000'000) << "the highest possible balance";
  EXPECT_EQ(user().Cash(), 0) << "the lowest possible balance";
  EXPECT_TRUE(user().GarageData().IsCustomisePartUnlocked(car, paint));
}

// Set_Tobrel is the previous version of the tutorial. Players who had nearly finished it needn't play the current one.
TEST_F(Progress, TutorialsUnlockTheGameStepByStep) {
  const struct {
    const char* data;  // the stored progress
    const char* missionSet;
    int trainingProgress;
    bool isRestricted;
    bool hasMissions;
  } cases[] = {{"{}", "Set_Version2", 0, true, false},
      {R"({\"Training\": 99, \"VersusRace1\": 99})", "Set_Version2", 99, true, false},
      {R"({\"tutorialMissionSet\": \"Set_Tobrel\", \"Training\": 3, \"DailyDistance\": 5})", "Set_Tobrel", 99, false, true},
      {R"({\"tutorialMissionSet\": \"Set_Tobrel\", \"Training\": 3, \"DailyDistance\": 4})", "Set_Version2", 0, true, false}};
  for (auto& c : cases) {
    user().DeleteLocalCache();
    const std::string answer =
        R"({"userID": 7, "time": 1800000000, "versus": {"Versus_4p": {"league": "Versus_4p_League01", "score": )" +
        std::string(c.hasMissions ? "400" : "399") + R"(}}, "data": {"tutorial": ")" + c.data + "\"}}";
    Start(answer.c_str());
    UserTutorialData& tutorials = user().TutorialData();
    EXPECT_EQ(tutorials.TutorialMissionSet()->id, c.missionSet) << c.data;
    EXPECT_EQ(tutorials.GetTutorialProgress(Tutorial::Training), c.trainingProgress) << c.data;
    EXPECT_EQ(tutorials.IsInRestrictedTutorial(), c.isRestricted) << c.data;
    EXPECT_EQ(tutorials.AreMissionsUnlocked(), c.hasMissions) << c.data;
  }
}

TEST_F(Progress, PlayersOfGhostsAreShownAsLeadersIfTheServerSendsNone) {
  Start(existingPlayer);
  Answer("challengeGetAllData", R"({"challenges": {"Daily_Distance": {"currentRound": {"eventRoundID": 9, "seed": 11}}}})");
  AwaitAnswer([&](auto callback) { progress().RefreshChallenges(callback); });
  const auto challenge = progress().GetChallengeInfo(Data_Gameplay::Challenges().Daily_Distance());
  ASSERT_TRUE(challenge);
  ASSERT_TRUE(challenge->Race());
  ASSERT_FALSE(challenge->TopPlayers()[0]);
  const std::string run =
      R"({"userID": 21, "userDisplayName": "Ada", "ghostID": "a", "levelID": ")" + challenge->Race()->LevelName();
  Answer("raceGetChallengeGhosts", (R"({"ghostData": [)" + run + "\"}]}").c_str());
  challenge->GetTopPlayersGhosts();
  ASSERT_TRUE(world::Await([] { return !ChallengeInfo::GetTopPlayersGhostsServerCallInProgress(); }));
  const auto leader = challenge->GetTopPlayerLeaderboardData(21);
  ASSERT_TRUE(leader);
  EXPECT_TRUE(leader->Ghost());
  EXPECT_EQ(leader->UserName(), "Ada");
}

// The connection may be lost during a race; then a new session sends all data again.
TEST_F(Progress, CashEarnedInARaceStaysWhenItsEventIsReceivedAgain) {
  const auto session = [](int round) {
    return R"({"userID": 7, "time": 1800000000, "chainEvents": {"1": {"stringID": "VorlanEasy", "entered": 1}},
      "challenges": {"Daily_Distance": {"currentRound": {"eventRoundID": )" +
        std::to_string(round) + R"(, "seed": 1, "cashCap": {"max": 500, "earned": 100}}}}})";
  };
  const auto challenge = [] { return progress().GetChallengeInfo(Data_Gameplay::Challenges().Daily_Distance()); };
  const auto chain = [] { return progress().GetChainEventInfo("VorlanEasy"); };
  Start(session(9).c_str());
  challenge()->RegisterRaceForCashCap();
  challenge()->TryAddToCashCapAwarded(120);
  challenge()->CashCapLimitMessageSeen = true;
  chain()->AddCashEarned(140);
  for (const int round : {9, 10}) {
    Start(session(round).c_str());
    EXPECT_TRUE(challenge()->TryAddToCashCapAwarded(30)) << round;
    EXPECT_EQ(challenge()->CashCapLimitMessageSeen, round == 9) << "the message appears once a round";
  }
  EXPECT_EQ(challenge()->CashCapAwardedThisRace(), 180);
  EXPECT_EQ(chain()->CashEarned(), 140);
}

TEST_F(Progress, CommunityEventsAreShownWhileTheServerSendsThem) {
  Start(existingPlayer);
  const Row<DGameMode> event = Data_Events::Community().Item(0);
  const std::string running = R"("1": {"stringID": ")" + event->id + R"(", "target": 9})";
  for (const bool runs : {true, false, true}) {
    Answer("eventGetCommunity", (R"({"communityTotal": {)" + (runs ? running : "") + "}}").c_str());
    AwaitAnswer([&](auto callback) { progress().RefreshCommunityEvents(callback); });
    EXPECT_EQ(progress().GetEventInfo<CommunityEventInfo>(event)->IsValid, runs);
  }
}
